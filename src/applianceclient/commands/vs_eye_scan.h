/*
 * Carries an eye scan from what is asked to what is measured. The control command holds its
 * request by value, so the issuer fills it through getRequest() before handing the command over.
 * The reply is only pointed to and belongs to the issuer. It gives the step counts of each
 * channel's grid, and the values come in batches, each value naming its channel and position.
 */
#pragma once

#include "capturetypes/vs_cmd.h"

// The eye scan of transceiver channels: the request, the grids that the appliance chooses, and the values.

class VsEyeScanRequest
{
public:
    enum ScanType : qint32 { Fast = 0, HighRes = 1 };
    struct Config {
        quint32 chId = 0;
        qint32 scanType = Fast;
    };

    void AddConfig(const Config &config) { configs.append(config); }
    int ConfigCount() const { return int(configs.size()); }
    // The index must lie between 0 and ConfigCount() - 1, since nothing checks it here. The
    // reference points into the list, so a later AddConfig may leave it dangling.
    const Config &ConfigAt(int index) const { return configs[index]; }

    bool getStart() const { return start; }
    void setStart(bool value) { start = value; }
    bool getStop() const { return stop; }
    void setStop(bool value) { stop = value; }

private:
    QList<Config> configs;
    bool start = false;
    bool stop = false;
};

class VsEyeScanReply
{
public:
    struct Config {
        quint32 chId = 0;
        quint32 horizontalSteps = 0;
        quint32 verticalSteps = 0;
    };

    void AddConfig(const Config &config) { configs.append(config); }
    int ConfigCount() const { return int(configs.size()); }
    const Config &ConfigAt(int index) const { return configs[index]; }

private:
    QList<Config> configs;
};

class VsCmdEyeScanControl : public VsCmd
{
public:
    VsCmdEyeScanControl() : VsCmd(0x14004, QueueThread) {}

    quint32 getLinkUuid() const { return linkUuid; }
    void setLinkUuid(quint32 value) { linkUuid = value; }
    VsEyeScanRequest *getRequest() { return &request; }
    const VsEyeScanRequest *getRequest() const { return &request; }
    /// The issuer's.
    VsEyeScanReply *getReply() const { return reply; }
    // Keeps the bare pointer and takes no ownership, so the reply has to live for as long as the
    // command may use it.
    void setReply(VsEyeScanReply *value) { reply = value; }

private:
    quint32 linkUuid = 0;
    VsEyeScanReply *reply = nullptr;
    VsEyeScanRequest request;
};

/// One batch of the results of a channel.
class VsEyeScanValue
{
public:
    struct Value {
        quint32 chId = 0;
        quint32 horizontalPos = 0;
        quint32 verticalPos = 0;
        double value = 0;
    };

    void AddValue(const Value &value) { values.append(value); }
    int ValueCount() const { return int(values.size()); }
    const Value &ValueAt(int index) const { return values[index]; }

    bool getDone() const { return done; }
    void setDone(bool value) { done = value; }

private:
    QList<Value> values;
    bool done = false;
};
