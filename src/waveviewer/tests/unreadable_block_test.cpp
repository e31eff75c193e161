#include "signaldb/decoder/value_type.h"
#include "waveviewer/display/panel_painter.h"
#include "waveviewer/display/wave_search.h"
#include "waveviewer/exchange/export_sdf.h"
#include "waveviewer/tests/small_database.h"

#include <QTemporaryDir>
#include <QTest>

/// A clock of 600,000 values, of which one block in the middle is damaged.
class UnreadableBlockTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(WriteSmallDatabase(database, 600'000));
        SdfFileLocal source;
        source.setFileName(database);
        SignalDataBaseDecoder decoder;
        QCOMPARE(decoder.Open(&source), 0);
        const QList<const FileIndexItem *> blocks = decoder.GetBlockIndex({clock, 0, 0, ~0ULL});
        QVERIFY(blocks.size() > 2);
        lost = {blocks[1]->getTimestamp(), blocks[2]->getTimestamp() - 1};
        QFile file(database);
        QVERIFY(file.open(QIODevice::ReadWrite) && file.seek(qint64(blocks[1]->getOffset())) &&
                file.putChar('\xff'));
        file.close();

        connect(
            &sdfIntf, &SdfIntf::Log, this,
            [this](const QString &, ZemLog::MessageType type) { errors += type == ZemLog::Error; },
            Qt::DirectConnection);
        QCOMPARE(sdfIntf.SetSource(std::make_unique<SdfFileLocal>(source)), 0);
        wavesCfg.UpdateFromSdf();
    }

    void StaysBlankBetweenTheWholeBlocks()
    {
        for (const quint64 edge : {lost.first, lost.last + 1}) {
            ViewPort viewPort;
            viewPort.SetNrOfSamples(600'000);
            viewPort.SetSize({100, 100});
            viewPort.SetPixelRatio(2);
            viewPort.SetSamples({edge - 500, edge + 500});
            const PanelPicture picture = PanelPainter(&wavesCfg).Paint(viewPort, lost.first + 1);
            const QImage &row = picture.waves.first().image;
            QCOMPARE(row.width(), 200);
            const auto isBlank = [&](int x) {
                QImage blank(1, row.height(), row.format());
                blank.fill(row.pixel(0, 0));
                return row.copy(x, 0, 1, row.height()) == blank;
            };
            QCOMPARE(isBlank(90), edge != lost.first);
            QCOMPARE(isBlank(110), edge == lost.first);
            QCOMPARE(picture.values.first().text, QString());
        }
    }

    void FailsAnExportThatReachesIt()
    {
        for (const quint64 last : {lost.first - 1, quint64(599'999)}) {
            ExportCfg cfg;
            cfg.ranges = {ExRange(qint64(lost.first) - 10, qint64(last))};
            cfg.outputFolder = folder.path();
            cfg.fileName = QString::number(last);
            const auto job = ExportSdf::New(&sdfIntf, &wavesCfg, cfg);
            bool aborted = false;
            const bool isWhole = last < lost.first;
            QCOMPARE(job->Exec(aborted), isWhole ? 0 : ExportSdf::unreadable);
            QCOMPARE(job->Problem().contains("top/clk"), !isWhole);
            QCOMPARE(QDir(folder.path()).entryList({cfg.fileName + '*'}).size(), isWhole ? 1 : 0);
        }
    }

    void IsNoEndOfASearch()
    {
        for (const bool forward : {true, false}) {
            const std::atomic<bool> cancelled = false;
            std::atomic<quint64> progress;
            QString error;
            const ValueSearch search{clock, 1, RadixHex, "1", true, forward};
            QVERIFY(
                !search.Run(&sdfIntf, forward ? lost.first - 1 : lost.last + 1, cancelled, progress, &error));
            QVERIFY(error.contains(database));
        }
    }

    void FailsABusEditAndIsLoggedOnce()
    {
        int id = 0;
        QVERIFY(sdfIntf.CreateBus({clock, 2}, id, "bus", nullptr, nullptr) != 0);
        QCOMPARE(errors.load(), 1);
    }

private:
    static constexpr int clock = 1;

    QTemporaryDir folder;
    const QString database = folder.filePath("small.sdf");
    SampleRange lost;
    std::atomic<int> errors = 0;
    SdfIntf sdfIntf;
    WavesCfg wavesCfg{&sdfIntf};
};

QTEST_MAIN(UnreadableBlockTest)
#include "unreadable_block_test.moc"
