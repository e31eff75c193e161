#pragma once

#include <QString>

/// The inputs of a data group on the debug core: "cu0_dg1_Trig" or "cu0_dg1_Data". Units and groups count
/// from 0.
inline QString ProbePortName(int unit, int group, bool trigger)
{
    return QString("cu%1_dg%2_%3").arg(unit).arg(group).arg(trigger ? "Trig" : "Data");
}
