#include "signaldb/encoder/file_encoder.h"
#include "signaldb/encoder/signal_list.h"
#include "signaldb/encoder/store_and_fold.h"
#include "signaldb/format/signal_data_base_close_actions.h"
#include "signaldb/tests/database_text.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

/// What a signal did in a window of time. Values are binary digits, so the order of texts is the order of
/// numbers.
struct Window {
    quint64 time;
    QByteArray first;
    QByteArray last;
    QByteArray smallest;
    QByteArray largest;

    Window(quint64 time, const QByteArray &value)
        : time(time), first(value), last(value), smallest(value), largest(value)
    {
    }
};
using Windows = QList<Window>;

/// The next level, from the description of the format alone: a window begins with the first one that falls
/// behind the one before.
static Windows Fold(const Windows &windows, int level)
{
    Windows folded;
    for (const Window &window : windows) {
        if (folded.isEmpty() || window.time - folded.last().time >= 1ULL << 4 * level) {
            folded.append(window);
            continue;
        }
        Window &open = folded.last();
        open.last = window.last;
        open.smallest = std::min(open.smallest, window.smallest);
        open.largest = std::max(open.largest, window.largest);
    }
    return folded;
}

static QByteArray ToText(const Windows &windows, int level)
{
    QByteArray text = "s:";
    for (const Window &window : windows) {
        text += ' ' + QByteArray::number(window.time) + '=' + window.first;
        if (level > 0 && window.first.size() > 1)
            text += '/' + window.last + '/' + window.smallest + '/' + window.largest;
        else if (level > 0)
            text += '/' + window.last + '/' + (window.smallest == window.largest ? '0' : '1');
    }
    return text;
}

class StoreAndFoldTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsEveryChangeAtEveryLevel_data();
    void KeepsEveryChangeAtEveryLevel();
    void WritesTheBytesOfTheFormat_data();
    void WritesTheBytesOfTheFormat();

private:
    /// Stores the values in lists of so many.
    void Write(const Windows &values, int width, qsizetype listLength)
    {
        SignalDefinition signal;
        signal.setId(1);
        signal.setName(QStringLiteral("s"));
        signal.setWidthInBits(width);
        SignalDefinitions definitions;
        definitions.AddSignal(signal);
        FileInfo info;
        info.setNrOfSamples(2);
        info.setNrOfCaptures(1);
        FileEncoder fileEncoder;
        fileEncoder.setSignalDefinitions(&definitions);
        fileEncoder.SetFileInfo(&info);
        fileEncoder.setFilePath(path);
        QCOMPARE(fileEncoder.Open(false), 0);

        BlockMemory blockMemory(1);
        const auto store = StoreAndFold::New(definitions.SignalFromId(1), &fileEncoder, &blockMemory);
        AllSignalsList list(1);
        AllSignalsList::SortMemory memory;
        const auto storeList = [&] {
            AllSignalsList::ForEachSignal({{&list}}, 0, memory,
                                          [&](size_t, const SignalList &changes) { store->Store(changes); });
            list.Clear();
        };
        for (qsizetype i = 0; i < values.size(); ++i) {
            quint64 *word = list.Add(0, quint32(width + 63) / 64, values[i].time);
            for (int end = width; end > 0; end -= 64)
                *word++ =
                    values[i].first.mid(std::max(end - 64, 0), std::min(end, 64)).toULongLong(nullptr, 2);
            if ((i + 1) % listLength == 0)
                storeList();
        }
        storeList();
        QVERIFY(fileEncoder.WriteGathered());
        store->Flush();
        SignalDataBaseCloseActions actions;
        actions.SetDefault();
        QCOMPARE(fileEncoder.Close(actions), 0);
    }

    QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("values.sdf"));
};

void StoreAndFoldTest::KeepsEveryChangeAtEveryLevel_data()
{
    QTest::addColumn<int>("width");
    QTest::addColumn<int>("count"); // of values: more than a block of them has, and fewer
    QTest::addColumn<int>("largestStep");
    QTest::addColumn<int>("distance"); // added to each step for a while, and then not
    QTest::addColumn<int>("listLength");
    QTest::newRow("just a block") << 1 << 65536 << 3 << 0 << 777;
    for (const int listLength : {1, 777, 1000000}) {
        QTest::addRow("a busy bit, lists of %d", listLength) << 1 << 70000 << 3 << 0 << listLength;
        QTest::addRow("a quiet bit, lists of %d", listLength) << 1 << 12000 << 1000 << 0 << listLength;
        QTest::addRow("a busy bus, lists of %d", listLength) << 12 << 12000 << 3 << 0 << listLength;
        QTest::addRow("a quiet bus, lists of %d", listLength) << 64 << 12000 << 1000 << 0 << listLength;
        QTest::addRow("a clock in ps, lists of %d", listLength) << 1 << 16000 << 3 << 5000 << listLength;
        QTest::addRow("a register in ps, lists of %d", listLength) << 12 << 16000 << 100 << 500 << listLength;
        QTest::addRow("a wide bus, lists of %d", listLength) << 512 << 4000 << 1000 << 0 << listLength;
    }
}

void StoreAndFoldTest::KeepsEveryChangeAtEveryLevel()
{
    QFETCH(const int, width);
    QFETCH(const int, count);
    QFETCH(const int, largestStep);
    QFETCH(const int, distance);
    QFETCH(const int, listLength);

    // Every value comes three times and twice at its time, so that lists begin with repeats.
    QRandomGenerator random(1);
    Windows values;
    Windows delivered;
    quint64 time = 5;
    for (int i = 0; i < count; ++i) {
        QByteArray digits(width, '0');
        if (width == 1) {
            digits[0] = char('0' + i % 2);
        } else {
            // Few different values, so that a signal often returns to the one before the last.
            digits[random.bounded(width < 20 ? 2 : width)] = '1';
            if (i > 0 && values.last().last == digits)
                digits[width - 1] = '1';
            if (i > 0 && values.last().last == digits)
                digits[width - 1] = '0';
        }
        values.append({time, digits});
        delivered.append({time, QByteArray(width, i % 3 ? '1' : '0')});
        delivered.append({time, digits});
        if (i % 5 == 1)
            delivered.append({time + 1, digits});
        time += 2 + random.bounded(largestStep) + (i / 5000 % 2 ? distance : 0);
    }
    Write(delivered, width, listLength);

    int level = 0;
    for (; values.size() > 2048; values = Fold(values, ++level))
        QVERIFY(DatabaseText(path, quint8(level)) == QByteArrayList{ToText(values, level)});
    QVERIFY(level >= 2);
    QCOMPARE(DatabaseText(path, quint8(level)), QByteArrayList{"s:"}); // no level without a full block
}

void StoreAndFoldTest::WritesTheBytesOfTheFormat_data()
{
    QTest::addColumn<int>("width");
    QTest::addColumn<QByteArray>("first");
    QTest::addColumn<QByteArray>("second");
    QTest::addColumn<QByteArray>("third");
    QTest::addColumn<QByteArray>("block");
    QTest::newRow("one bit") << 1 << QByteArray("0") << QByteArray("1") << QByteArray("0")
                             << QByteArray::fromHex("1000 1501 20c800");
    QTest::newRow("12 bits") << 12 << QByteArray("101010111100") << QByteArray("000000000001")
                             << QByteArray("100000000000") << QByteArray::fromHex("10bc0a 150100 20c80008");
}

void StoreAndFoldTest::WritesTheBytesOfTheFormat()
{
    QFETCH(const int, width);
    QFETCH(const QByteArray, first);
    QFETCH(const QByteArray, second);
    QFETCH(const QByteArray, third);
    QFETCH(const QByteArray, block);
    Write({{100, first}, {105, second}, {300, third}}, width, 2);
    QFile file(path);
    QVERIFY(file.open(QIODevice::ReadOnly));
    const QByteArray bytes = file.readAll();
    QCOMPARE(bytes.mid(1024, block.size()), block);
    QCOMPARE(bytes[1024 + block.size()], char(3)); // the index follows
}

QTEST_GUILESS_MAIN(StoreAndFoldTest)
#include "store_and_fold_test.moc"
