#include "signaldb/signal_data_base_encoder_incr.h"
#include "waveviewer/exchange/export_sdf_local.h"
#include "waveviewer/model/sdf_intf.h"
#include "zpserver/service/call.h"

#include <future>
#include <QFileInfo>
#include <QRegularExpression>

namespace
{

ZemRes NoDatabase(const std::string &path)
{
    return Refusal(QString("'%1' can't be opened as a signal database.").arg(Text(path)));
}

/// From here on the call doesn't hold up the others.
ZemRes FindDatabase(Call &call, const std::string &path, SdfFileLocal &file)
{
    call.Unlock();
    QString real;
    const ZemRes allowed = call.simulator.storage.Resolve(Text(path), Storage::ForWriting, real);
    file.setFileName(real);
    return allowed.HasError() || QFileInfo(real).isFile() ? allowed : NoDatabase(path);
}

/// Returns 0 when the database has the new signals.
using Edit = std::function<int(SignalDataBaseEncoderIncr &, SignalDataBaseEncoderIncr::Progress *)>;

/// Tells the client how far the edit is.
template <typename Reply>
ZemRes EditBus(Call &call, const std::string &path, const QList<int> &sourceIds, Reply &reply,
               const Edit &edit)
{
    SdfFileLocal file;
    if (const ZemRes found = FindDatabase(call, path, file); found.HasError())
        return found;
    if (!call.Write(reply))
        return Refusal("The client is gone.");
    static std::mutex oneAtATime; // an edit needs a database that was opened after the edit before
    const std::lock_guard lock(oneAtATime);
    SignalDataBaseDecoder decoder;
    if (decoder.Open(&file) != 0)
        return NoDatabase(path);
    if (sourceIds.isEmpty() || !decoder.ValidSignalIds(sourceIds))
        return Refusal("The signal database has no signal with such an id.");

    SignalDataBaseEncoderIncr encoder(&decoder);
    SignalDataBaseEncoderIncr::Progress progress = 0;
    std::future<int> result = std::async(std::launch::async, edit, std::ref(encoder), &progress);
    while (result.wait_for(std::chrono::milliseconds(100)) == std::future_status::timeout) {
        reply.set_progress(progress);
        call.Write(reply);
    }
    reply.set_progress(100);
    return result.get() == 0
               ? ZemRes()
               : Refusal("Failed to add to the signal database: a new id is in use, or the disk is full.");
}

ZemRes SdfExpandBus(Call &call, const pb::SdfExpandBusRequest &request, pb::SdfExpandBusReply &reply)
{
    QList<int> ids(request.newbusid().begin(), request.newbusid().end());
    const ZemRes result =
        EditBus(call, request.filename(), {request.busid()}, reply,
                [&](auto &encoder, auto *done) { return encoder.RunExpandBus(request.busid(), ids, done); });
    reply.mutable_newbusid()->Assign(ids.cbegin(), ids.cend());
    return result;
}

ZemRes SdfCreateBus(Call &call, const pb::SdfCreateBusRequest &request, pb::SdfCreateBusReply &reply)
{
    const QList<int> members(request.signalid().begin(), request.signalid().end());
    int id = request.newbusid();
    const ZemRes result = EditBus(call, request.filename(), members, reply, [&](auto &encoder, auto *done) {
        return encoder.RunCreateBus(members, id, Text(request.newbusname()), done);
    });
    reply.set_newbusid(id);
    return result;
}

ZemRes SdfSwapBus(Call &call, const pb::SdfSwapBusRequest &request, pb::SdfSwapBusReply &reply)
{
    int id = request.newbusid();
    const ZemRes result =
        EditBus(call, request.filename(), {request.busid()}, reply,
                [&](auto &encoder, auto *done) { return encoder.RunSwapBus(request.busid(), id, done); });
    reply.set_newbusid(id);
    return result;
}

ZemRes ChooseSamples(const pb::SdfExportRequest &request, const SdfIntf &database, ExportCfg &cfg)
{
    const auto samples = qint64(database.GetNrOfSamples());
    const QString text = Text(request.ranges()).remove(' ');
    // What is visible only the client knows.
    cfg.allSamples = request.rangetype() == pb::SdfExportRequest::AllSamples ||
                     (request.rangetype() == pb::SdfExportRequest::VisibleSamples && text.isEmpty());
    if (cfg.allSamples) {
        if (samples > 0)
            cfg.ranges = {ExRange(0, samples - 1)};
        return {};
    }
    ExRangeParser parser;
    if (request.rangetype() == pb::SdfExportRequest::RangeOfCaptures)
        parser.setCaptureWidth(qint64(database.GetNrOfSamplesPerCaptures()));
    parser.setRange(text);
    cfg.ranges = parser.getRanges();
    const QRegularExpression form(R"(^\d{1,18}(-\d{1,18})?(,\d{1,18}(-\d{1,18})?)*$)");
    const auto isThere = [&](const ExRange &range) {
        return range.getStart() >= 0 && range.Last() < samples;
    };
    if (form.match(text).hasMatch() && std::ranges::all_of(cfg.ranges, isThere))
        return {};
    return Refusal(QString("The signal database doesn't have the range '%1'.").arg(text));
}

ZemRes ChooseExport(const pb::SdfExportRequest &request, const SdfIntf &database, ExportCfg &cfg)
{
    if (request.fileformat() == pb::SdfExportRequest::Bin ||
        !pb::SdfExportRequest::FileFormat_IsValid(request.fileformat()) ||
        !pb::SdfExportRequest::Radix_IsValid(request.radix()))
        return Refusal("Only CSV and VCD files can be exported, in one of the five radixes.");
    static_assert(pb::SdfExportRequest::Vcd - pb::SdfExportRequest::Csv == int(ExportFileFormat::Vcd) &&
                      pb::SdfExportRequest::FileFormat_MAX == pb::SdfExportRequest::Vcd &&
                      int(pb::SdfExportRequest::SignBit) == int(ExportRadix::SignBit) &&
                      pb::SdfExportRequest::Radix_MAX == pb::SdfExportRequest::SignBit,
                  "The numbers of requests are no longer those of the export.");
    cfg.fileFormat = ExportFileFormat(request.fileformat() - pb::SdfExportRequest::Csv);
    cfg.radix = ExportRadix(request.radix());

    const QList<int> ids(request.selectedsignalids().begin(), request.selectedsignalids().end());
    if (request.selectedsignals() != pb::SdfExportRequest::AllSignals) {
        if (ids.isEmpty() || !database.HasSignals(ids))
            return Refusal("The signal database has no signal with such an id.");
        cfg.signalIds.emplace(ids.begin(), ids.end());
    } else {
        cfg.signalIds.emplace();
        for (const SignalInfo *signal : database.GetSignalInfoList())
            cfg.signalIds->append(signal->getId());
    }
    // Two exports never meet, and none replaces a file of the user.
    const QFileInfo source(database.GetFileName());
    cfg.outputFolder = source.path();
    cfg.fileName = source.baseName() + '_' + QUuid::createUuid().toString(QUuid::Id128).first(8);
    return ChooseSamples(request, database, cfg);
}

ZemRes SdfExport(Call &call, const pb::SdfExportRequest &request, pb::SdfExportReply &reply)
{
    const int aborts = call.connection.exportAborts;
    auto file = std::make_unique<SdfFileLocal>();
    if (const ZemRes found = FindDatabase(call, request.sdffile(), *file); found.HasError())
        return found;
    SdfIntf database;
    if (database.SetSource(std::move(file)) != 0)
        return NoDatabase(request.sdffile());
    ExportCfg cfg;
    if (const ZemRes chosen = ChooseExport(request, database, cfg); chosen.HasError())
        return chosen;

    ExportSdfLocal job(&database, nullptr, cfg);
    const auto tell = [&](double percent) {
        reply.set_progress(int(percent));
        if (!call.Write(reply) || call.connection.exportAborts != aborts)
            job.Abort();
    };
    QObject::connect(&job, &ExportSdf::Progress, tell);
    tell(0);
    bool aborted = false;
    if (job.Exec(aborted) != 0)
        return Refusal("Failed to write the exported file. The disk may be full.");
    const QString output = ExImFileIntf::ExportFileName(cfg.outputFolder, cfg.fileName, cfg.fileFormat);
    reply.set_aborted(aborted);
    if (aborted)
        QFile::remove(output);
    else
        reply.set_outputfile(call.simulator.storage.Symbolic(output).toStdString());
    return {};
}

ZemRes SdfExportAbort(Call &call, const pb::SdfExportAbortRequest &, pb::SdfExportAbortReply &)
{
    ++call.connection.exportAborts;
    return {};
}

} // namespace

Routes DatabaseRoutes()
{
    return {
        {"SdfExpandBus", Access::User, SdfExpandBus},     {"SdfCreateBus", Access::User, SdfCreateBus},
        {"SdfSwapBus", Access::User, SdfSwapBus},         {"SdfExport", Access::User, SdfExport},
        {"SdfExportAbort", Access::User, SdfExportAbort},
    };
}
