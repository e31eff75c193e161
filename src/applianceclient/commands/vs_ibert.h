/*
 * Holds the settings, the start and stop orders and the counts of a bit error test as plain
 * values, beside the commands for them. The commands share a base that adds the uuid of the link
 * and its line in the dump. Settings go into one command per channel, the channels to start or
 * stop into another. Both copy what they are given, so the issuer may change or drop its own
 * object afterwards.
 */
#pragma once

#include "capturetypes/vs_cmd.h"

#include <QMap>

// The bit error test of transceiver channels: what is asked of the appliance, and what it counts.

/// The settings of one channel.
class VsIbertConfig
{
public:
    // Numbered in order from 0, so Prbs31 is 4 and SquareN is 6. A new entry in the middle would
    // shift the numbers of those after it.
    enum PrbsType : qint32 { Prbs7 = 0, Prbs9, Prbs15, Prbs23, Prbs31, Square2, SquareN };

    quint32 getChId() const { return chId; }
    void setChId(quint32 value) { chId = value; }
    bool getResetStats() const { return resetStats; }
    void setResetStats(bool value) { resetStats = value; }
    PrbsType getPrbsType() const { return prbsType; }
    void setPrbsType(PrbsType value) { prbsType = value; }
    quint32 getTxDiffCtrl() const { return txDiffCtrl; }
    void setTxDiffCtrl(quint32 value) { txDiffCtrl = value; }
    bool getDfeEnable() const { return dfeEnable; }
    void setDfeEnable(bool value) { dfeEnable = value; }
    bool getRxInvPolarity() const { return rxInvPolarity; }
    void setRxInvPolarity(bool value) { rxInvPolarity = value; }
    bool getTxInvPolarity() const { return txInvPolarity; }
    void setTxInvPolarity(bool value) { txInvPolarity = value; }
    bool getTxReset() const { return txReset; }
    void setTxReset(bool value) { txReset = value; }
    bool getRxReset() const { return rxReset; }
    void setRxReset(bool value) { rxReset = value; }
    bool getTxInjectError() const { return txInjectError; }
    void setTxInjectError(bool value) { txInjectError = value; }

private:
    // A config in which only the channel is set asks for Prbs7, with both polarities as they are
    // and no reset or injected error.
    quint32 chId = 0;
    bool resetStats = false;
    PrbsType prbsType = Prbs7;
    quint32 txDiffCtrl = 0;
    bool dfeEnable = false;
    bool rxInvPolarity = false;
    bool txInvPolarity = false;
    bool txReset = false;
    bool rxReset = false;
    bool txInjectError = false;
};

class VsIbertControl
{
public:
    // The ids are signed here, though VsIbertConfig has them unsigned. An id of -1 could not be
    // told from ChIdAt's answer for a bad index.
    void AddChId(qint32 id) { chIds.append(id); }
    int ChIdCount() const { return int(chIds.size()); }
    /// -1 for an index outside the list.
    qint32 ChIdAt(int index) const { return chIds.value(index, -1); }

    bool getStart() const { return start; }
    void setStart(bool value) { start = value; }
    bool getStop() const { return stop; }
    void setStop(bool value) { stop = value; }

private:
    QList<qint32> chIds;
    bool start = false;
    bool stop = false;
};

// The rate is stored as given and not worked out from the counts: after setBits(1e12) and
// setErrors(10) it is still 0. As doubles, the counts are exact for whole numbers up to 2^53.
class VsIbertChannelState
{
public:
    quint32 getChId() const { return chId; }
    void setChId(quint32 value) { chId = value; }
    bool getLocked() const { return locked; }
    void setLocked(bool value) { locked = value; }
    double getBits() const { return bits; }
    void setBits(double value) { bits = value; }
    double getErrors() const { return errors; }
    void setErrors(double value) { errors = value; }
    double getBitErrorRate() const { return bitErrorRate; }
    void setBitErrorRate(double value) { bitErrorRate = value; }

private:
    quint32 chId = 0;
    bool locked = false;
    double bits = 0;
    double errors = 0;
    double bitErrorRate = 0;
};

/// The channels in the order in which the appliance reports them.
class VsIbertState
{
public:
    void AddState(const VsIbertChannelState &state) { states.append(state); }
    int StatesCount() const { return int(states.size()); }
    /// Null for an index outside the list.
    const VsIbertChannelState *StateAt(int index) const
    {
        // The pointer leads into the list, so it may dangle once AddState has made the list grow.
        return index >= 0 && index < StatesCount() ? &states[index] : nullptr;
    }

private:
    QList<VsIbertChannelState> states;
};

/// What the three requests share.
class VsCmdIbert : public VsCmd
{
public:
    /// The client puts the logical unit's uuid here before it sends the request.
    quint32 getLinkUuid() const { return linkUuid; }
    void setLinkUuid(quint32 value) { linkUuid = value; }

    void Dump(QString &text) const override
    {
        VsCmd::Dump(text);
        text += QString("linkUuid : %1\n").arg(linkUuid);
    }

protected:
    explicit VsCmdIbert(int type) : VsCmd(type, QueueThread) {}

private:
    quint32 linkUuid = 0;
};

class VsCmdConfigIbert : public VsCmdIbert
{
public:
    VsCmdConfigIbert() : VsCmdIbert(0x14001) {}

    // A second config for the same channel replaces the first. The key is the channel argument,
    // and nothing compares it with the config's own getChId().
    void AddConfig(int channel, const VsIbertConfig &config) { configs.insert(channel, config); }
    /// In ascending order.
    QList<int> ConfigChannels() const { return configs.keys(); }
    /// Null for a channel without one.
    const VsIbertConfig *Config(int channel) const
    {
        // Looks the entry up in place, because value() would return a copy whose address could not
        // be handed out.
        const auto found = configs.find(channel);
        return found == configs.end() ? nullptr : &*found;
    }

private:
    // The map sorts by channel, which gives ConfigChannels its order: channels added as 5, 1, 3
    // come back as 1, 3, 5.
    QMap<int, VsIbertConfig> configs;
};

class VsCmdControlIbert : public VsCmdIbert
{
public:
    VsCmdControlIbert() : VsCmdIbert(0x14002) {}

    /// Null until one is set.
    const VsIbertControl *getIbertControl() const { return control ? &*control : nullptr; }
    void setIbertControl(const VsIbertControl &value) { control = value; }

private:
    // Being optional, it tells a command without any control from one whose control has neither
    // start nor stop set.
    std::optional<VsIbertControl> control;
};

class VsCmdIbertState : public VsCmdIbert
{
public:
    VsCmdIbertState() : VsCmdIbert(0x14003) {}
};
