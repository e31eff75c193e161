#include "foundation/files/replace_file.h"
#include "zpserver/service/call.h"

namespace
{

using Segments = google::protobuf::RepeatedPtrField<pb::MemorySegment>;

ZemRes CheckSegments(const Segments &segments)
{
    constexpr int mostCaptureUnits = 64;
    for (const pb::MemorySegment &segment : segments)
        if (segment.uuid() < 0 || segment.uuid() >= mostCaptureUnits || segment.size() < 0)
            return Refusal(QString("There can't be a capture unit %1 with %2 MiB.")
                               .arg(segment.uuid())
                               .arg(segment.size()));
    return {};
}

/// The segments also tell which capture units there are.
void Allocate(Simulator &simulator, LogicalUnit &unit, const Segments &segments)
{
    std::erase_if(unit.captureUnits, [&](const auto &entry) {
        return std::ranges::count(segments, int(entry.first), &pb::MemorySegment::uuid) == 0;
    });
    for (const pb::MemorySegment &segment : segments)
        unit.captureUnits.try_emplace(quint32(segment.uuid()), simulator.options.captures, simulator.log)
            .first->second.memoryInMiB = quint32(segment.size());
}

ZemRes StoreProject(const Storage &storage, const NamedUnit &unit, const QString &name,
                    const QByteArray &content)
{
    if (!Storage::IsPlainName(name))
        return Refusal(QString("'%1' is no plain name for a project file.").arg(name));
    QString path;
    ZemRes result = storage.MakeFolder(unit.Folder(), path);
    if (!result.HasError())
        result = storage.Resolve(path + '/' + name, Storage::ForWriting, path);
    if (!result.HasError() && !ReplaceFile(path, content))
        return Refusal(QString("Failed to write project file '%1'. The disk may be full.").arg(name));
    return result;
}

void Greet(const Simulator &simulator, const NamedUnit &unit)
{
    EventLine::Events found;
    found.add_iplinkstate()->set_logicalunituuid(unit.info.uuid());
    found.mutable_iplinkstate(0)->set_linkup(true);
    *found.add_ipinfo() = simulator.CoreInfo(unit.info.uuid(), *unit.state.project);
    unit.TellHolder(found);

    constexpr quint32 warningType = 2;
    EventLine::Events warning;
    warning.add_generic()->set_type(warningType);
    warning.mutable_generic(0)->set_message(
        "Simulated probe: captures show a test pattern, not your design.");
    unit.TellHolder(warning);
}

ZemRes SendProjectFile(Call &call, const NamedUnit &unit, const pb::SendProjectFileRequest &request,
                       pb::SendProjectFileReply &)
{
    const QByteArray streamed = std::exchange(unit.state.streamedProject, {});
    const QByteArray content =
        request.filecontent().empty() ? streamed : QByteArray::fromStdString(request.filecontent());
    const QString name = Text(request.filename());
    if (request.sessionuuid() != unit.session.Id())
        return Refusal(QString("This is not the port of session %1.").arg(request.sessionuuid()));
    ZemRes result = CheckSegments(request.memorysegment());
    if (!result.HasError())
        result = StoreProject(call.simulator.storage, unit, name, content);
    if (result.HasError())
        return result;

    if (unit.state.project && unit.state.project->fileName != name)
        unit.state.captureUnits.clear();
    unit.state.project = {name, QUuid::fromString(Text(request.ipuuid())), request.ecoid()};
    Allocate(call.simulator, unit.state, request.memorysegment());
    if (!call.simulator.options.coreStays)
        call.simulator.options.core.reset();
    Greet(call.simulator, unit);
    return {};
}

ZemRes StreamProjectFile(Call &call, const pb::StreamProjectFileRequest &first, pb::StreamProjectFileReply &)
{
    constexpr qsizetype largestProject = 256 << 20;
    QByteArray content = QByteArray::fromStdString(first.data());
    for (pb::StreamProjectFileRequest slice = first; !slice.last();) {
        if (content.size() > largestProject)
            return Refusal("The project file is larger than 256 MiB.");
        if (!call.Read(slice))
            return Refusal("The project file broke off before its last slice.");
        content.append(slice.data().data(), qsizetype(slice.data().size()));
    }
    const std::optional<NamedUnit> unit = NamedUnit::Find(call, first.logicalunituuid());
    if (!unit)
        return NamedUnit::Missing(first.logicalunituuid());
    unit->state.streamedProject = content;
    return {};
}

ZemRes CloseProjectFile(Call &, const NamedUnit &unit, const pb::CloseProjectFileRequest &,
                        pb::CloseProjectFileReply &)
{
    unit.state.captureUnits.clear();
    unit.state.project.reset();
    return {};
}

ZemRes LinkMemoryAllocation(Call &call, const NamedUnit &unit, const pb::LinkMemoryAllocationRequest &request,
                            pb::LinkMemoryAllocationReply &)
{
    if (const ZemRes checked = CheckSegments(request.memorysegment()); checked.HasError())
        return checked;
    qint64 total = 0;
    for (const pb::MemorySegment &segment : request.memorysegment())
        total += segment.size();
    if (total > unit.info.memory())
        return Refusal(QString("%1 MiB are more than the %2 MiB of the logical unit.")
                           .arg(total)
                           .arg(unit.info.memory()));
    Allocate(call.simulator, unit.state, request.memorysegment());
    return {};
}

} // namespace

Routes ProjectRoutes()
{
    return {
        {"SendProjectFile", SendProjectFile},
        {"StreamProjectFile", Access::CapturePort, StreamProjectFile},
        {"CloseProjectFile", CloseProjectFile},
        {"LinkMemoryAllocation", LinkMemoryAllocation},
    };
}
