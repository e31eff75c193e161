#pragma once

#include "capturetypes/zem_err_codes.h"

/// Why a request isn't carried out, as LastError will tell the client.
inline ZemRes Refusal(const QString &text, qint32 code = ZemErrCodes::RequestRefused)
{
    return ZemErrCodes::PlainFailure(code, text);
}
