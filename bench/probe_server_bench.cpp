// The simulated probe server as its client sees it, each figure the first time in a fresh process. Wanted:
// "ready" within 0.2 s; the first example done within 0.3 s; 4 million samples of 256 bits in at most twice
// the time of their conversion alone; while no trigger comes, below a tenth of a core and a stop within 0.2
// s.

#include "rawcapture/encode_raw_samples.h"
#include "rawcapture/raw_data_info.h"
#include "zpserver/tests/plain_client.h"

#include <QElapsedTimer>

template <typename Work>
static double Seconds(Work work)
{
    QElapsedTimer timer;
    timer.start();
    if (!work())
        qFatal("The server failed.");
    return double(timer.nsecsElapsed()) / 1e9;
}

static double ProcessorSeconds(qint64 process)
{
    clockid_t clock{};
    timespec time{};
    if (clock_getcpuclockid(pid_t(process), &clock) != 0 || clock_gettime(clock, &time) != 0)
        qFatal("The server's time can't be read.");
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

static bool IsDone(const PlainClient &client)
{
    const pb::CaptureStateReply end = client.WaitFor(9);
    return end.state() == 9 && !end.transferaborted() && !end.encodingaborted();
}

static void CaptureMuch(const ZpServerProcess &server, PlainClient &client, const QString &trigger)
{
    QString summary;
    for (int i = 0; i < 8; ++i)
        summary += QString("ruvirInfo {name: 'bus%1' width: 32 isTrigger: true} ").arg(i);
    const CaptureXml xml{
        .trigger = trigger, .position = 200, .size = 4'000'000, .probes = 256, .streaming = true};
    const double captured = Seconds([&] { return client.Start(xml, summary) && IsDone(client); });

    const QString files = server.getHomeFolder() + "/ann/1/101/c.";
    RawDataInfo info;
    info.ReadFile(files + "rawi");
    const CaptureConfigVantel config = info.MakeVantelConfig(files + "sdf");
    const double converted = Seconds([&] { return !EncodeRawSamples().Encode(0, &config).HasError(); });
    std::printf("4 million samples: %.3f s, their conversion alone %.3f s, ratio %.2f\n", captured, converted,
                captured / converted);
}

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    std::optional<ZpServerProcess> server;
    std::printf("start: %.3f s\n", Seconds([&] {
                    return server.emplace(QList<ZpServerProcess::Account>{{"ann", "ann"}}).IsReady();
                }));
    PlainClient client(*server, "ann");
    if (!client.Take() || !client.SendProject())
        return 1;

    const QString trigger = CaptureXml::Equation(CaptureXml::Signal(0, "01011010"));
    std::printf("the example: %.3f s\n", Seconds([&] {
                    return client.Start({.trigger = trigger, .position = 200, .size = 1024}) &&
                           IsDone(client);
                }));

    if (!client.Start({.trigger = CaptureXml::Equation(CaptureXml::Signal(0, "N"))}))
        return 1;
    const double before = ProcessorSeconds(server->getProcess().processId());
    for (int poll = 0; poll < 20 && client.State().state() != 9; ++poll)
        QThread::msleep(100);
    std::printf("no trigger: %.3f of a core\n",
                (ProcessorSeconds(server->getProcess().processId()) - before) / 2);
    std::printf("its stop: %.3f s\n",
                Seconds([&] { return client.Control("stop") && client.WaitFor(9).captureaborted(); }));

    CaptureMuch(*server, client, trigger);
    return 0;
}
