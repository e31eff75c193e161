// The calls to an appliance that have to be fast, each beside the plain way in the same run.
// Wanted: a burst at least 10 times as fast as its calls in series; the state in at most twice the time of
// the bare call, also during a download; 16 silent addresses in at most 1.5 times the time of one.

#include "applianceclient/director/vt_emergency_discovery.h"
#include "applianceclient/tests/standins/link_with_records.h"
#include "applianceclient/transport/grpc_call.h"
#include "capturetypes/capture_state.h"
#include "foundation/files/replace_file.h"
#include "seconds.h"

#include <benchmark/benchmark.h>
#include <DovGrpc.grpc.pb.h>
#include <future>
#include <QTcpServer>

namespace
{

double Median(std::vector<double> times)
{
    std::ranges::sort(times);
    return times[times.size() / 2];
}

void Expect(const ZemRes &result)
{
    if (result.HasError())
        qFatal("%s", qPrintable(ZemRes(result).getErrMsgs(false)));
}

/// A server with one file of 1 MiB, and a link that is logged in to it.
struct Connection {
    Connection()
    {
        ReplaceFile(server.getHomeFolder() + "/a.bin", QByteArray(1 << 20, 'x'));
        Expect(client.link.Start());
    }

    ZpServerProcess server{QList<ZpServerProcess::Account>{{"ann", "secret"}}};
    LinkWithRecords client{server.getAddress(), "ann", "secret"};
};

/// 256 ranges of 4 KiB, each reply delayed by 5 ms. Wanted: at least 10 times as fast as in series.
void FileMapBurst(benchmark::State &state)
{
    Connection connection;
    VtVantelLink &link = connection.client.link;
    unsigned handle = 0;
    Expect(link.FileOpen("HOME/a.bin", QIODevice::ReadOnly, handle));
    connection.server.Tell("--delay 5");
    std::vector<uchar> memory(1 << 20);
    QList<MapBurstItem *> items;
    for (qint64 offset = 0; offset < (1 << 20); offset += 4096)
        items.append(new MapBurstItem(offset, 4096, memory.data() + offset));

    for (auto _ : state) {
        const double burst = Seconds([&] { Expect(link.FileMapBurst(handle, &items)); });
        const double series = Seconds([&] {
            for (const MapBurstItem *item : std::as_const(items))
                Expect(link.FileMap(handle, item->offset, item->size, item->pieceBuffers.first()));
        });
        state.SetIterationTime(burst);
        state.counters["times as fast"] = series / burst;
    }
    qDeleteAll(items);
}

/// While a download stands on the same link. Wanted: at most twice the time of the bare stub's call.
void CaptureState(benchmark::State &state)
{
    Connection connection;
    VtVantelLink &link = connection.client.link;
    Expect(connection.client.TakeSession(1));
    ProjectFileTransfer project;
    project.sessionUuid = 1;
    project.logicalUnitUuid = 101;
    project.fileName = "a.vpf";
    project.content = "<Project/>";
    project.memoryAllocation = {{0, 64}};
    Expect(link.SendProjectFile(project));
    connection.server.Tell("--hang DownloadFile");
    const auto download = std::async([&] { return link.StreamFile("HOME/a.bin", [](auto...) {}); });

    const auto stub = dovGrpc::DovGrpc::NewStub(
        NewGrpcChannel(connection.client.nic->getAddress(), connection.client.cfg->getServerCapturePortNr()));
    for (auto _ : state) {
        std::vector<double> ours, bare;
        for (int poll = 0; poll < 1000; ++poll) {
            CaptureInfo info;
            ours.push_back(Seconds([&] { Expect(link.CaptureOf(101)->CaptureState(101, 0, info)); }));
            bare.push_back(Seconds([&] {
                grpc::ClientContext context;
                dovGrpc::CaptureStateRequest request;
                request.set_logicalunituuid(101);
                dovGrpc::CaptureStateReply reply;
                stub->CaptureState(&context, request, &reply);
            }));
        }
        state.SetIterationTime(Median(ours));
        state.counters["times the bare call"] = Median(ours) / Median(bare);
    }
    link.Stop();
}

double ScanOfSilentAddresses(int count)
{
    VtCfg cfg;
    VtCfgVantel *vantel = cfg.AddVantel(std::make_unique<VtCfgVantel>());
    std::vector<QTcpServer> directors(count);
    for (QTcpServer &director : directors) {
        director.listen(QHostAddress(ZpServerProcess::RandomAddress()), 4999);
        vantel->AddNic(std::make_unique<VtCfgNic>(vantel), true)->setAddress(director.serverAddress());
    }
    return Seconds([&] { VtEmergencyDiscovery(&cfg, nullptr).Run(); });
}

/// Wanted: 16 silent addresses take at most 1.5 times as long as one.
void RecoveryScan(benchmark::State &state)
{
    for (auto _ : state) {
        const double many = ScanOfSilentAddresses(16);
        state.SetIterationTime(many);
        state.counters["times one address"] = many / ScanOfSilentAddresses(1);
    }
}

BENCHMARK(FileMapBurst)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CaptureState)->Iterations(1)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(RecoveryScan)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    const QTemporaryDir data; // for the login store
    qputenv("XDG_DATA_HOME", data.path().toLocal8Bit());
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
