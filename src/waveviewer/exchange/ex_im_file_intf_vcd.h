#pragma once

#include "waveviewer/exchange/ex_im_file_intf.h"

/// A value change dump, whose unit of time is one exported sample.
class ExImFileIntfVcd : public ExImFileIntf
{
public:
    explicit ExImFileIntfVcd(const ExImCfg &cfg) : ExImFileIntf(cfg) {}

    bool Write(quint64 sample, const std::vector<ValueChange> &changes) override;

    static QString FreqToTimescale(quint64 hertz);
    /// Tells an export from a simulator's dump.
    static constexpr char versionOfExports[] = "$version ZEMBREL";

private:
    void WriteHeader() override;
    void WriteEnd(quint64 nrOfSamples) override;
    void WriteTime(quint64 sample);
    void WriteValue(const ValueChange &change);

    std::vector<QByteArray> codes; // of the signals
    quint64 nextSample = 0;
};
