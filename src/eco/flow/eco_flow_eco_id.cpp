#include "eco/flow/eco_flow_eco_id.h"

#include "config/dbg_cfg_ini.h"
#include "eco/flow/eco_core.h"
#include "eco/flow/eco_flow_tools.h"
#include "eco/state/eco_error.h"
#include "foundation/results/message_code.h"
#include "vendortool/links/tcl_text.h"

static QString MakeIdNetsDictionary(quint16 id)
{
    QString pairs;
    for (int bit = 0; bit < 16; ++bit)
        pairs += QString("%1 <const%2> ").arg(bit).arg(id >> bit & 1);
    return pairs;
}

ZemRes EcoFlowEcoId::GetEcoIdNets(QStringList &nets)
{
    const ToolReply reply = core.Source(EcoScript("GetEcoIdNets.tcl"));
    if (!reply.ok)
        return EcoError(MessageCode::EcoIdNetsNotRead, Shown::InBox,
                        QObject::tr("Failed to get ECO identification nets."), reply.text);
    if (ResultValue(reply.text, "foundEcoReg") == "1")
        idInDesign = ResultValue(reply.text, "ecoId").toUShort();
    nets = SplitTclList(ResultValue(reply.text, "nets"));
    return {};
}

ZemRes EcoFlowEcoId::EcoCompatible()
{
    QStringList nets;
    ZemRes result = GetEcoIdNets(nets);
    if (!result.HasError() && !idInDesign)
        result =
            EcoError(MessageCode::EcoIdRegistersNotFound, Shown::InBox,
                     QObject::tr("Failed to find the ECO identification registers.\n"
                                 "Please re-run the Zembrel IP generation with the latest Core Kalvion"));
    return DbgCfgIni().IsOn(DbgCfgIni::IgnoreEcoCompatible) ? ZemRes() : result;
}

ZemRes EcoFlowEcoId::SetEcoId(quint16 id)
{
    QStringList nets;
    ZemRes result = GetEcoIdNets(nets);
    if (!result.HasError())
        result = RemoveDontTouch(core.Link(), nets);
    if (result.HasError())
        return result;
    const ToolReply reply = core.Source(EcoScript("SetEcoId.tcl"), {{"newId", MakeIdNetsDictionary(id)}});
    if (reply.ok)
        return {};
    return EcoError(MessageCode::EcoIdNotSet, Shown::InBox,
                    QObject::tr("Failed to set ECO identification value to 0x%1.").arg(id, 4, 16, QChar('0')),
                    reply.text);
}
