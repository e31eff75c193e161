// Buses and names of probes, and their list.

#include "automation/calls/calls.h"

namespace Calls
{

static QString EditProbes(ScriptCall &call, const QString &edit, const QStringList &words, Success &reply)
{
    call.SelectContext("design_debugging.capture_unit.data_group.edit_probes");
    const QString answer = call.Execute(edit, words);
    HandleErrors(call, reply);
    return answer;
}

void MakeRuvirBus(ScriptCall &call, const MakeRuvirBusRequest &request, Success &reply)
{
    EditProbes(call, "make_bus",
               {QString::number(request.ruviroffset()), QString::number(request.buswidth()),
                Text(request.busname())},
               reply);
}

void RenameRuvir(ScriptCall &call, const RenameRuvirRequest &request, Success &reply)
{
    EditProbes(call, "rename", {QString::number(request.ruviroffset()), Text(request.newname())}, reply);
}

void RestoreRuvir(ScriptCall &call, const RestoreRuvirRequest &request, Success &reply)
{
    EditProbes(call, "restore", {QString::number(request.ruviroffset())}, reply);
}

void SplitRuvirBus(ScriptCall &call, const SplitRuvirBusRequest &request, Success &reply)
{
    EditProbes(call, "split_bus", {QString::number(request.ruviroffset())}, reply);
}

void RenameProbes(ScriptCall &call, const RenameProbesRequest &request, Success &reply)
{
    EditProbes(call, "rename_probes", {Text(request.filename())}, reply);
}

/// An empty piece ends the list. After a failure it is the only one.
void GetProbes(Dispatch &dispatch, const GetProbesRequest &request, const ReplyStream<GetProbesReply> &stream)
{
    GetProbesReply reply;
    QString list;
    dispatch.Run([&](ScriptCall &call) {
        list = EditProbes(call, "get_probes", {Text(request.captureunit()), Text(request.datagroup())},
                          *reply.mutable_success());
    });
    for (qsizetype position = 0;;) {
        QString piece = list.mid(position, 16);
        if (piece.size() > 1 && piece.back().isHighSurrogate())
            piece.chop(1); // half a character has no UTF-8
        position += piece.size();
        reply.set_probes(piece.toStdString());
        if (!stream.Write(reply) || piece.isEmpty())
            return;
    }
}

} // namespace Calls
