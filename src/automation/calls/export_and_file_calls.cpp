// The export of the current capture unit's waves, and the files of the appliance.

#include "automation/calls/calls.h"
#include "automation/calls/extensions.h"
#include "foundation/export_choices.h"
#include "foundation/files/sdf_file_manip.h"

#include <QMap>
#include <QRegularExpression>

namespace Calls
{

static constexpr char exportContext[] = "design_debugging.capture_unit.wave_viewer.export_waves";
static constexpr char applianceContext[] = "vantel";

// Clients have numbers of their own. What has none there isn't for them.
constexpr int noNumber = -1;

template <class Value>
struct ClientNumber {
    Value value;
    int number;
};
constexpr ClientNumber<ExportFileFormat> clientFormats[] = {
    {ExportFileFormat::Csv, WavesExportFormat::Csv},
    {ExportFileFormat::CsvTransitions, WavesExportFormat::CsvDiff},
    {ExportFileFormat::Vcd, WavesExportFormat::Vcd},
    {ExportFileFormat::RawFiles, WavesExportFormat::Raw},
    {ExportFileFormat::SdfCopy, noNumber},
};
static_assert(IsComplete(clientFormats, ExportFileFormat::FormatCount),
              "Clients don't know an export format.");
constexpr ClientNumber<ExportRadix> clientRadixes[] = {
    {ExportRadix::Binary, WavesExportRadix::Bin},
    {ExportRadix::Hexadecimal, WavesExportRadix::Hex},
    {ExportRadix::Unsigned, WavesExportRadix::UInt},
    {ExportRadix::TwosComplement, noNumber},
    {ExportRadix::SignBit, noNumber},
};
static_assert(IsComplete(clientRadixes, ExportRadix::RadixCount), "Clients don't know an export radix.");

/// The handler's words by those numbers. An unknown number gives the empty word, which the handler refuses.
using Words = QMap<int, QString>;

static Words WordsOf(const auto &clientRows, const auto &rows, Words words = {})
{
    for (const auto &[value, number] : clientRows)
        if (number != noNumber)
            words[number] = rows[size_t(value)].waveWord;
    return words;
}

static const Words formats = WordsOf(clientFormats, exportFormats, {{WavesExportFormat::Bin, "binary"}});
static const Words radixes = WordsOf(clientRadixes, exportRadixes);

static void SetExport(ScriptCall &call, const QString &name, const QString &value, Success &reply)
{
    call.SelectContext(exportContext);
    call.Set(name, value);
    HandleErrors(call, reply);
}

static QString GetExport(ScriptCall &call, const QString &name)
{
    call.SelectContext(exportContext);
    return call.Get(name);
}

void SetExportWavesSamples(ScriptCall &call, const WavesExportSamples &request, Success &reply)
{
    SetExport(call, "samples", exportRangeWords.value(request.type()), reply);
}

void GetExportWavesSamples(ScriptCall &call, const Empty &, WavesExportSamples &reply)
{
    reply.set_type(WavesExportSamples::Type(
        NumberOfWord(exportRangeWords, GetExport(call, "samples"), WavesExportSamples::RangeOfSamples)));
}

void SetExportWavesRange(ScriptCall &call, const WavesExportRange &request, Success &reply)
{
    SetExport(call, "range", Text(request.range()), reply);
}

void GetExportWavesRange(ScriptCall &call, const Empty &, WavesExportRange &reply)
{
    reply.set_range(GetExport(call, "range").toStdString());
}

void SetExportWavesFormat(ScriptCall &call, const WavesExportFormat &request, Success &reply)
{
    SetExport(call, "file_format", formats.value(request.type()), reply);
}

void GetExportWavesFormat(ScriptCall &call, const Empty &, WavesExportFormat &reply)
{
    reply.set_type(
        WavesExportFormat::Type(formats.key(GetExport(call, "file_format"), WavesExportFormat::Raw)));
}

void SetExportWavesRadix(ScriptCall &call, const WavesExportRadix &request, Success &reply)
{
    SetExport(call, "radix", radixes.value(request.type()), reply);
}

void GetExportWavesRadix(ScriptCall &call, const Empty &, WavesExportRadix &reply)
{
    reply.set_type(WavesExportRadix::Type(radixes.key(GetExport(call, "radix"), WavesExportRadix::UInt)));
}

void ExportWaves(Dispatch &dispatch, const ExportWavesRequest &request,
                 const ReplyStream<ExportWavesReply> &stream)
{
    QStringList words = {SceExportWavesBase::besideTheCapture};
    for (const std::string &name : request.wavenames())
        words += Text(name);
    SceExportWaves progress(stream);
    ExportWavesReply last;
    dispatch.Run([&](ScriptCall &call) {
        call.SelectContext(exportContext);
        const QString path =
            call.Execute("export", {words.join(SceExportWavesBase::betweenWords)}, &progress);
        if (call.Failed())
            return HandleErrors(call, *last.mutable_success());
        last.mutable_success()->set_success(true);
        last.set_progress(100);
        last.set_filename(SdfFileManip::MakeSymbolic(path).toStdString());
    });
    progress.SendLast(last);
}

void ExportRawWaves(ScriptCall &call, const ExportRawWavesRequest &, ExportRawWavesReply &reply)
{
    call.SelectContext(exportContext);
    const QRegularExpression betweenNames(R"((?<=\.raw[di]) - )"); // a folder's name may hold a dash too
    for (const QString &name : call.Execute("export_raw", {SceExportWavesBase::besideTheCapture})
                                   .split(betweenNames, Qt::SkipEmptyParts))
        reply.add_filename(name.toStdString());
    HandleErrors(call, *reply.mutable_success());
}

void GetVantelFile(Dispatch &dispatch, const GetVantelFileRequest &request,
                   const ReplyStream<GetVantelFileReply> &stream)
{
    GetVantelFileReply failure;
    dispatch.Run([&](ScriptCall &call) {
        QStringList words = {Text(request.filename())};
        if (request.removefile())
            words += "RemoveFile";
        call.SelectContext(applianceContext);
        // A client that doesn't read would keep the program from ending.
        const std::stop_callback atTheEnd(dispatch.Closing(), stream.Cancel);
        SceStreamVantelFile file(stream);
        call.Execute("get_file", words, &file);
        if (call.Failed())
            HandleErrors(call, *failure.mutable_success());
    });
    if (failure.has_success())
        stream.Write(failure);
}

void DeleteVantelFiles(ScriptCall &call, const DeleteVantelFilesRequest &request, Success &reply)
{
    QStringList names;
    for (const std::string &name : request.filenames())
        names += Text(name);
    call.SelectContext(applianceContext);
    call.Execute("remove_files", names);
    HandleErrors(call, reply);
}

void GetDirInfo(ScriptCall &call, const GetDirInfoRequest &request, GetDirInfoReply &reply)
{
    SceListVantelFolder folder(Text(request.path()), reply);
    call.SelectContext(applianceContext);
    call.Execute("get_dir_info", {}, &folder);
    HandleErrors(call, *reply.mutable_success());
}

} // namespace Calls
