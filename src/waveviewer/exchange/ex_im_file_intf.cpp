#include "waveviewer/exchange/ex_im_file_intf.h"

#include "foundation/files/replace_file.h"
#include "waveviewer/exchange/ex_im_file_intf_csv.h"
#include "waveviewer/exchange/ex_im_file_intf_vcd.h"

#include <charconv>
#include <cstdio>
#include <QFileInfo>
#include <QRegularExpression>
#include <unistd.h>

std::unique_ptr<ExImFileIntf> ExImFileIntf::New(const ExImCfg &cfg)
{
    switch (cfg.fileFormat) {
    case ExportFileFormat::Csv:
    case ExportFileFormat::CsvTransitions:
        return std::make_unique<ExImFileIntfCsv>(cfg);
    case ExportFileFormat::Vcd:
        return std::make_unique<ExImFileIntfVcd>(cfg);
    case ExportFileFormat::RawFiles: // these two are copied
    case ExportFileFormat::SdfCopy:
    case ExportFileFormat::FormatCount:
        break;
    }
    return nullptr;
}

/// What was never closed is worth nothing.
ExImFileIntf::~ExImFileIntf()
{
    if (file.isOpen())
        unlink(QFile::encodeName(temporary));
}

QString ExImFileIntf::ExportFileName(const QString &folder, const QString &name, ExportFileFormat format)
{
    // Another dot belongs to the name: run.1 and run.2 are two exports.
    static const QRegularExpression knownSuffix("\\.(csv|vcd|txt|sdf)$",
                                                QRegularExpression::CaseInsensitiveOption);
    const QString path = folder + '/' + QFileInfo(name).fileName().remove(knownSuffix);
    const QString suffix = exportFormats[int(format)].suffix;
    return path.endsWith(suffix) ? path : path + suffix;
}

ExImFileIntf::Result ExImFileIntf::Open()
{
    const QFileInfo older(target);
    if (older.exists() && !(older.isFile() && older.isWritable()))
        problem = older.isFile() ? QObject::tr("Permission denied") : QObject::tr("Not a regular file");
    else if (!OpenWithoutName(file, older.path())) {
        file.setFileName(temporary = TemporaryName(target));
        if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
            problem = file.errorString();
    }
    if (!problem.isEmpty())
        return CannotCreate;
    WriteHeader();
    return Written;
}

void ExImFileIntf::AppendDigits(QByteArray &text, const uchar *value, quint32 count, quint32 bitsPerDigit)
{
    text.resize(text.size() + count);
    char *digit = text.data() + text.size();
    for (quint32 bit = 0; bit < count * bitsPerDigit; bit += bitsPerDigit)
        *--digit = "0123456789abcdef"[value[bit / 8] >> bit % 8 & ((1 << bitsPerDigit) - 1)];
}

void ExImFileIntf::AppendNumber(quint64 number)
{
    char digits[20];
    text.append(digits, std::to_chars(digits, std::end(digits), number).ptr - digits);
}

bool ExImFileIntf::FlushWhenFull()
{
    constexpr qsizetype enough = 256 << 10; // stays in the processor's cache
    return text.size() < enough ? problem.isEmpty() : Flush();
}

bool ExImFileIntf::Flush()
{
    // A full disk takes a part of the text without an error; the next attempt says what is wrong.
    for (qsizetype done = 0; done < text.size() && problem.isEmpty();) {
        const qint64 count = file.write(text.constData() + done, text.size() - done);
        if (count <= 0)
            problem = file.errorString();
        done += count;
    }
    text.resize(0); // keeps its memory
    return problem.isEmpty();
}

ExImFileIntf::Result ExImFileIntf::Close(quint64 nrOfSamples, bool aborted)
{
    if (!aborted)
        WriteEnd(nrOfSamples);
    if (Flush() && temporary.isEmpty()) {
        temporary = TemporaryName(target);
        GiveName(file, temporary, problem);
    }
    file.close();
    if (problem.isEmpty() && file.error() != QFile::NoError)
        problem = file.errorString();
    if (problem.isEmpty()) {
        QString name = target;
        if (const QFileInfo older(target); aborted && older.exists())
            name = older.path() + '/' + older.completeBaseName() + "_aborted." + older.suffix();
        if (std::rename(QFile::encodeName(temporary), QFile::encodeName(name)) == 0)
            return Written;
        problem = qt_error_string();
    }
    unlink(QFile::encodeName(temporary));
    return CannotWrite;
}

QString ExImFileIntf::Problem() const
{
    return QObject::tr("Failed to write file %1: %2.").arg(target, problem);
}
