#pragma once

#include "foundation/text/wide_number.h"
#include "waveviewer/exchange/ex_im_file_intf.h"

/// A table of samples: one line for each, or only for those at which a signal changes.
class ExImFileIntfCsv : public ExImFileIntf
{
public:
    explicit ExImFileIntfCsv(const ExImCfg &cfg);

    bool Write(quint64 sample, const std::vector<ValueChange> &changes) override;

private:
    void WriteHeader() override;
    void MakeLine(const std::vector<ValueChange> &changes);
    void AppendValue(const ExImSignal &signal, const uchar *value);

    // The values as the last line shows them, each behind a comma, and where each ends. Only what changes is
    // made anew.
    QByteArray line;
    QByteArray lineBefore;
    std::vector<qsizetype> fieldEnds;

    NumberConversions numbers;
    QString number;
};
