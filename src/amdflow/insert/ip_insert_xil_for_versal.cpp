#include "amdflow/insert/ip_insert_xil_for_versal.h"

#include "amdflow/hdl/link_clocks.h"
#include "config/insertion/cfg_db_run_insertion.h"
#include "config/link/cfg_db_link_settings.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "vendortool/hdl/template_file.h"
#include "vendortool/hdl/template_text.h"
#include "vendortool/links/link_codes.h"
#include "vendortool/links/tcl_text.h"

static QStringList RemoveHierarchy(QStringList pins)
{
    for (QString &pin : pins)
        pin.remove(0, pin.lastIndexOf('/') + 1);
    return pins;
}

/// What a result of the script means; any other reply speaks for itself.
static QString Explained(const QString &reply)
{
    static const QMap<QString, const char *> meanings{
        {"1", QT_TR_NOOP("The debug core is in the design already.")},
        {"-1", QT_TR_NOOP("The design has no instance of the debug core's wrapper.")},
        {"-2", QT_TR_NOOP("The design has more than one instance of the debug core's wrapper.")},
        {"-3", QT_TR_NOOP("The debug core's wrapper holds neither the dummy nor the core.")},
    };
    return meanings.contains(reply) ? IpInsertBase::tr(meanings[reply]) : reply;
}

int IPInsertXilForVersal::Start(const QString &)
{
    BeginStep(FlowStep::InsertCore);
    EmitLog(tr("Inserting debug core..."));
    const QString path = runInsertion->OutputFolderAbsolute() + "/insert_ip_core.tcl";
    const int code = StoreScript(path);
    return EndStep(code != 0 ? code : RunScript(path));
}

/// Asks the same as the archive's script, which comes after the core was built. And whether the wrapper was
/// generated for the same link.
QString IPInsertXilForVersal::FindPlace() const
{
    const CfgDBLinkSettingsUpstream &up = *linkSettings->UpstreamSettings();
    const CfgDBLinkSettingsDownstream &down = *linkSettings->DownstreamSettings();
    const int lanes = up.NrTransceiverLinks();
    const int sent = lanes * up.MgtUserDataWidth(linkSettings->RefClockSettings()->LineRate());
    const int received = down.MgtUserDataWidth(quint64(DownstreamLineRate(*linkSettings)));
    return FilledScript(":/insertion_scripts/FindDummy.tcl", {{"core", runInsertion->IpInstanceName()},
                                                              {"lanes", Decimal(lanes)},
                                                              {"bitsSent", Decimal(sent)},
                                                              {"bitsReceived", Decimal(received)}});
}

QByteArray IPInsertXilForVersal::ConfigureTemplate(const QByteArray &text) const
{
    const auto [data, trigger] = ProbesByKind();
    const Connections clocks = Clocks();
    return ReplaceTemplate(text, {{"EntityName", TclListItem(runInsertion->IpInstanceName())},
                                  {"DATA_NET_NAMES", ListItems(data.nets)},
                                  {"DATA_RUVIR_NAMES", ListItems(RemoveHierarchy(data.pins))},
                                  {"TRIGGER_NET_NAMES", ListItems(trigger.nets)},
                                  {"TRIGGER_RUVIR_NAMES", ListItems(RemoveHierarchy(trigger.pins))},
                                  {"CLOCK_NETS", ListItems(clocks.nets)},
                                  {"CLOCK_PINS", ListItems(RemoveHierarchy(clocks.pins))}});
}

int IPInsertXilForVersal::StoreScript(const QString &path)
{
    const std::optional<QByteArray> text = TakeTemplate(folder + "/src/insert_ip_core_x.tcl");
    if (!text)
        return Fail(MessageCode::InsertionScriptNotRead, false);
    if (runInsertion->OutputFolderAbsolute().isEmpty() || !ReplaceFile(path, ConfigureTemplate(*text)))
        return Fail(MessageCode::InsertionScriptNotSaved, false);
    return 0;
}

int IPInsertXilForVersal::RunScript(const QString &path)
{
    QString reply;
    const int code = Source(path, reply);
    designChanged = code != 0 || reply == "0";
    if (code == 0 && reply == "0")
        return 0;
    if (code == 0)
        EmitLog(reply, LogMessage::Error);
    EmitLog(MakeErrorMessage(MessageCode::CoreNotInserted, Explained(reply)), LogMessage::Error, true);
    const bool toolHasAnswered = code == 0 || code == LinkCode::errorReply || code == LinkCode::warningReply;
    return toolHasAnswered ? MessageCode::CoreNotInserted : code;
}
