#include "signaldb/vcd/vcd_reader.h"

#include "signaldb/signal_data_base_encoder_for_signals.h"
#include "signaldb/vcd/vcd_header.h"

#include <algorithm>
#include <new>
#include <QFile>
#include <utility>

namespace
{
/// Bytes of the dump that are read as one piece. In a few bytes a very wide signal can change, or many that
/// share a code, which takes far more memory than text.
qint64 PieceLength(qint64 heaviestChange)
{
    constexpr qint64 shortestChange = 3;
    return std::max(qint64(EncoderInput::mostChangeBytes) / heaviestChange, 1LL) * shortestChange;
}

/// Each signal keeps two values, whether it ever changes or not.
bool FitsIntoMemory(const SignalDefinitions &definitions)
{
    constexpr qint64 mostBits = 1LL << 30;
    qint64 bits = 0;
    for (const auto &[id, signal] : definitions.getAllSignals())
        bits += signal.getSharedId() == 0 ? signal.getWidthInBits() : 0;
    return bits <= mostBits;
}

QString ErrorText(VcdProgress::Error error)
{
    switch (error) {
    case VcdProgress::Error::Real:
        return QStringLiteral("Real values are not supported.\n");
    case VcdProgress::Error::String:
        return QStringLiteral("String values are not supported.\n");
    case VcdProgress::Error::Time:
        return QStringLiteral("Times of 2^56 and more are not supported.\n");
    case VcdProgress::Error::Memory:
        return QStringLiteral("The signals are too wide to be imported.\n");
    default:
        return QStringLiteral("Syntax error.\n");
    }
}
} // namespace

VcdReader::VcdReader(QObject *parent)
    : QObject(parent), encoder(std::make_unique<SignalDataBaseEncoderForSignals>())
{
}

VcdReader::~VcdReader() = default;

void VcdReader::SetFileNames(const QString &vcdFile, const QString &sdfFile)
{
    vcdFileName = vcdFile;
    sdfFileName = sdfFile;
}

void VcdReader::Cancel()
{
    canceled = true;
    encoder->Cancel();
}

int VcdReader::Run()
{
    try {
        return Convert();
    } catch (const std::bad_alloc &) {
        encoder->Cancel();
        encoder->WaitDone();
        encoder->CloseOutputFile({});
        errorMessage = FailedToWrite(SignalDataBaseEncoder::OutOfMemory());
        return -1;
    }
}

QString VcdReader::FailedToWrite(const QString &reason) const
{
    return QStringLiteral("Failed to write file %1: %2.").arg(sdfFileName, reason);
}

int VcdReader::Convert()
{
    emit ProgressValue(0);
    QFile file(vcdFileName);
    if (!file.open(QIODevice::ReadOnly)) {
        errorMessage = QStringLiteral("File %1 can't be opened: %2.").arg(vcdFileName, file.errorString());
        return -1;
    }
    VcdHeader header;
    if (!header.Read(file)) {
        progress.error = VcdProgress::Error::Syntax;
        progress.errorPosition = file.pos() - 1;
        errorMessage = DescribeError(file);
        return -1;
    }

    DefineSignals(header);
    if (!FitsIntoMemory(definitions)) {
        progress.error = VcdProgress::Error::Memory;
        errorMessage = ErrorText(progress.error).trimmed();
        return -1;
    }
    encoder->OpenOutputFile(sdfFileName);
    encoder->SetSignalDefinition(&definitions);
    encoder->SetFileInfo(&info);
    bool isRead = true;
    if (encoder->Init(false) == 0)
        isRead = ReadValues(file, PieceLength(codes.HeaviestChange()));
    if (!isRead) {
        encoder->Cancel();
    } else if (!canceled) {
        emit ProgressText(QStringLiteral("Post processing..."));
        emit ProgressBusy(true);
    }

    encoder->WaitDone();
    info.setNrOfSamples(std::max(progress.time + 1, quint64(2))); // readers want more samples than captures
    info.setNrOfCaptures(1);
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    const bool isWritten = encoder->CloseOutputFile(actions) == 0;
    if (isWritten || canceled)
        return 0;
    if (progress.error != VcdProgress::Error::None)
        errorMessage = DescribeError(file);
    else if (!isRead)
        errorMessage = QStringLiteral("Failed to read file %1.").arg(vcdFileName);
    else
        errorMessage = FailedToWrite(encoder->FailureReason());
    return -1;
}

/// Variables that share a code and a width always have the same values, which are stored once.
void VcdReader::DefineSignals(const VcdHeader &header)
{
    for (const VcdSignalInfo &variable : header.AllSignals()) {
        SignalDefinition definition;
        definition.setId(definitions.NextSignalId());
        definition.setName(variable.name);
        definition.setWidthInBits(variable.width);
        const bool isBus = variable.width > 1 || !variable.ids.empty();
        definition.setType(isBus ? SignalDefinition::Bus : SignalDefinition::Bit);

        const auto signal = quint32(definitions.getSignalCount());
        if (variable.ids.empty()) {
            const int sameSignal = codes.FindSignal(variable.id, variable.width);
            if (sameSignal == VcdCodes::none)
                codes.Add(variable.id, signal, variable.width);
            else
                definition.setSharedId(sameSignal + 1);
        }
        int bit = 0;
        for (const auto &[index, id] : variable.ids)
            codes.Add(id, signal, variable.width, bit++);
        definitions.AddSignal(definition);
    }
    for (const QByteArray &id : header.ReplacedIds())
        codes.Add(id);
}

/// False when the file can't be read to its end.
bool VcdReader::ReadValues(QFile &file, qint64 pieceLength)
{
    constexpr size_t longestLine = 1 << 20; // a longer one is cut at a blank, if it has any
    QByteArray rest;                        // the beginning of a line
    VcdProgress guess;
    for (bool atEnd = false; !atEnd && !canceled;) {
        const qint64 position = file.pos() - rest.size();
        // A very long line gets ever more room.
        size_t room = size_t(std::max(pieceLength, 2 * rest.size() + qint64(VcdText::padding) + 1));
        auto text = NewEncoderBuffer<char>(room);
        const qint64 wanted = qint64(room - VcdText::padding) - rest.size();
        std::copy(rest.cbegin(), rest.cend(), text.get());
        const qint64 count = file.read(text.get() + rest.size(), wanted);
        if (count < 0)
            return false;
        atEnd = count < wanted;

        const std::string_view all(text.get(), size_t(rest.size() + count));
        size_t lines = all.rfind('\n') + 1;
        if (lines == 0 && all.size() > longestLine)
            lines = all.find_last_of(" \t") + 1;
        const std::string_view piece = all.substr(0, atEnd ? all.size() : lines);
        rest = QByteArray(all.data() + piece.size(), qsizetype(all.size() - piece.size()));
        const VcdProgress start = std::exchange(guess, VcdText::Guess(piece, guess));
        if (!encoder->AddSignals(std::make_unique<VcdText>(std::move(text), piece.size(), lines, position,
                                                           start, codes, progress)))
            break;
        ShowProgress(file);
    }
    return true;
}

void VcdReader::ShowProgress(const QFile &file)
{
    const qint64 reached = 100 * file.pos() / std::max(file.size(), qint64(1));
    if (reached > percentage && reached <= 100)
        emit ProgressValue(percentage = quint8(reached));
}

QString VcdReader::DescribeError(QFile &file) const
{
    const QString text = ErrorText(progress.error);
    if (file.isSequential()) // a pipe gives its dump but once
        return text.trimmed();
    file.seek(0);
    QByteArray line;
    int lineNumber = 0;
    while (file.pos() <= progress.errorPosition && !file.atEnd()) {
        line = file.readLine();
        ++lineNumber;
    }
    return text + QStringLiteral("Line nr is : %1\nLine content is : %2")
                      .arg(QString::number(lineNumber), QString::fromUtf8(line.trimmed()));
}
