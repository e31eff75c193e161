#pragma once

#include "appliance/sce_vantel_files.h"
#include "automation/calls/streams.h"
#include "waveviewer/script/sce_export_waves_base.h"

#include <Python.pb.h>
#include <QThreadPool>

// The extensions through which a handler's work reaches the client while the command runs.

/// The export's progress. The GUI thread never waits for the client to read it.
class SceExportWaves : public SceExportWavesBase
{
public:
    explicit SceExportWaves(const ReplyStream<pythonGrpc::ExportWavesReply> &stream);

    /// After the command: writes this behind all progress.
    void SendLast(const pythonGrpc::ExportWavesReply &reply);

private:
    void ProgressHandler(short percent) override;

    const ReplyStream<pythonGrpc::ExportWavesReply> &stream;
    QThreadPool writer; // one thread, to keep the order
};

/// Passes a file on piece by piece, still compressed. Fails unless every piece went out to the client.
class SceStreamVantelFile : public SceGetVantelFile
{
public:
    explicit SceStreamVantelFile(const ReplyStream<pythonGrpc::GetVantelFileReply> &stream) : stream(stream)
    {
    }

    ZemRes Run(VantelIntf *vantelIntf, const QString &fileName) override;

private:
    ZemRes PassOn(VantelIntf &vantelIntf, const QString &fileName);

    const ReplyStream<pythonGrpc::GetVantelFileReply> &stream;
};

/// Puts the tree below a folder into the reply.
class SceListVantelFolder : public SceGetDirInfo
{
public:
    SceListVantelFolder(const QString &path, pythonGrpc::GetDirInfoReply &reply) : path(path), reply(reply) {}

    ZemRes Run(VantelIntf *vantelIntf, const QString &appliance) override;

private:
    const QString path;
    pythonGrpc::GetDirInfoReply &reply;
};
