#pragma once

#include "foundation/export_choices.h"
#include "waveviewer/exchange/value_changes.h"

#include <QFile>

/// One column of a table of samples, or one wire of a value change dump.
struct ExImSignal {
    quint32 id; // in the signal database
    QString name;
    quint32 width; // in bits
};

/// What an export file holds, and where it goes.
struct ExImCfg {
    ExportFileFormat fileFormat = ExportFileFormat::Csv;
    ExportRadix radix = ExportRadix::Hexadecimal;
    QString outputFolder;
    QString fileName;
    quint64 samplingFrequency = 0; // in hertz
    std::vector<ExImSignal> signalList;
};

/// Writes samples into a file. A file of this name that is there already stays until the new one is complete.
/// Of two exports under one name, the later one stays.
class ExImFileIntf
{
public:
    /// The last number is also one of ZemErrCodes, with another meaning.
    enum Result : int { Written = 0, CannotCreate = -1, CannotWrite = int(0x80000001) };

    /// The writer for the format that the configuration names; null for one that isn't written here.
    static std::unique_ptr<ExImFileIntf> New(const ExImCfg &cfg);
    virtual ~ExImFileIntf();

    /// Where a file of this name goes. The name may have any suffix or none.
    static QString ExportFileName(const QString &folder, const QString &name, ExportFileFormat format);

    /// Writes the header too.
    Result Open();
    /// Samples count from 0 over the whole export. The first ones must name every signal. False when the disk
    /// takes no more.
    virtual bool Write(quint64 sample, const std::vector<ValueChange> &changes) = 0;
    /// The number of samples is that of the whole export. What was aborted takes no older file's place.
    Result Close(quint64 nrOfSamples, bool aborted);
    /// Why the file couldn't be created or written.
    QString Problem() const;

protected:
    explicit ExImFileIntf(const ExImCfg &cfg)
        : cfg(cfg), target(ExportFileName(cfg.outputFolder, cfg.fileName, cfg.fileFormat))
    {
    }

    virtual void WriteHeader() = 0;
    virtual void WriteEnd(quint64) {}
    /// The value in digits of 1, 2 or 4 bits, the highest first.
    static void AppendDigits(QByteArray &text, const uchar *value, quint32 count, quint32 bitsPerDigit);
    void AppendNumber(quint64 number);
    /// To be called after each piece of text.
    bool FlushWhenFull();

    const ExImCfg cfg;
    QByteArray text; // what goes to the disk next

private:
    bool Flush();

    const QString target;
    QFile file;
    QString temporary; // its name until it is complete; empty where it can do without
    QString problem;
};
