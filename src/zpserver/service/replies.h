#pragma once

#include "foundation/results/zem_res.h"

namespace google::protobuf
{
class Message;
}

/// Says in the last reply of a call whether it succeeded, in the way of that kind of reply. False for a
/// failure that the reply has no way to tell.
bool SetOutcome(google::protobuf::Message &reply, const ZemRes &result);

/// A request on one line, without passwords and the contents of files.
QString TraceOf(const google::protobuf::Message &request);
