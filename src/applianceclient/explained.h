#pragma once

#include "applianceclient/records/vt_cfg_vantel.h"
#include "capturetypes/zem_err_codes.h"

// How the client words its failures: after the link's entries, which say why, comes one that says what
// failed.

enum class Shown { InLog, InBox };

template <typename Result>
Result Explained(Result result, qint32 code, const QString &text, Shown shown = Shown::InLog)
{
    if (result.HasError())
        result += ZemErrCodes::Failure(code, text, shown == Shown::InBox);
    return result;
}

/// In the words of the error table.
inline ZemRes Explained(const ZemRes &result, qint32 code, Shown shown = Shown::InLog)
{
    return result.HasError() ? Explained(result, code, ZemErrCodes::GetInstance()->Text(code), shown)
                             : result;
}

inline QString NameOf(const VtCfgVantel *vantel)
{
    const QString name = vantel ? vantel->getName() : QString();
    return name.isEmpty() ? "???" : name;
}
