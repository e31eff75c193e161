#pragma once

#include "applianceclient/commands/vt_cmd_events.h"

// The new command for each event of an appliance. The message stream and the callback server bring them in
// different messages with the same fields.

VtCmd *NewHwUnitMsg(const auto &event)
{
    auto *command = new VtCmdHwUnitMsg(ZemCmd::QueueThread);
    command->setType(VtCmdHwUnitMsg::Type(event.type()));
    command->setErrCode(event.errcode());
    command->setMessage(QString::fromStdString(event.message()));
    return command;
}

VtCmd *NewUsbRuvirEvent(const auto &event)
{
    auto *command = new VtCmdUsbRuvirEvent;
    command->setAttached(event.attached());
    command->setDetached(event.detached());
    command->setName(QString::fromStdString(event.name()));
    command->setVendorid(event.vendorid());
    command->setProductid(event.productid());
    return command;
}

VtCmd *NewIpLinkState(const auto &event)
{
    auto *command = new VtCmdIpLinkState;
    command->setLogicalUnitUuid(event.logicalunituuid());
    command->setLinkUp(event.linkup());
    return command;
}

VtCmd *NewIpInfo(const auto &event)
{
    auto *command = new VtCmdIpInfo;
    command->setLogicalUnitUuid(event.logicalunituuid());
    command->setMatchingIpUuid(event.matchingipuuid());
    command->setIpUuid(QString::fromStdString(event.ipuuid()));
    command->setProjectIpUuid(QString::fromStdString(event.projectipuuid()));
    command->setEcoCompatible(event.ecocompatible());
    command->setMatchingEcoId(event.matchingecoid());
    command->setEcoId(quint16(event.ecoid()));
    command->setProjectEcoId(quint16(event.projectecoid()));
    return command;
}
