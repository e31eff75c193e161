#include "foundation/hand_over.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_progress_dialog.h"
#include "waveviewer/exchange/import_intf.h"
#include "waveviewer/exchange/rsdf_file.h"
#include "waveviewer/tests/small_dump.h"

#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>

class ImportTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void Imports_data();
    void Imports();
    void ImportsTheSameFileTwiceAtOnce();
    void AsksBeforeItOverwrites_data();
    void AsksBeforeItOverwrites();
    void StopsWhenAsked();
    void ImportsRawCaptures_data();
    void ImportsRawCaptures();
    void ReadsReferences_data();
    void ReadsReferences();
    void WritesReferences();

private:
    QString Path(const QString &name) const { return folder->filePath(name); }
    bool IsDatabase(const QString &name) const
    {
        auto file = std::make_unique<SdfFileLocal>();
        file->setFileName(Path(name));
        return SdfIntf().SetSource(std::move(file)) == 0;
    }

    std::unique_ptr<QTemporaryDir> folder;
};

void ImportTest::init()
{
    WorkFor::SetBoxes(false);
    folder = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/import.vcd");
    WriteFile(Path("run.vcd"), smallDump);
    WriteFile(Path("wrong.vcd"), "$var wire 1 a bit $end\n$enddefinitions $end\n#0\nr1.5 a\n");
    WriteFile(Path("other.VCD"), smallDump);
    QDir().mkdir(Path("folder.vcd"));
}

void ImportTest::Imports_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<int>("result");
    QTest::addColumn<QString>("database");
    QTest::addColumn<QString>("message");
    QTest::newRow("dump") << "run.vcd" << 0 << "run.sdf"
                          << "";
    QTest::newRow("another kind") << "other.VCD" << 0 << ""
                                  << "";
    QTest::newRow("missing") << "none.vcd" << -1 << ""
                             << "File %1 not found.";
    QTest::newRow("out of reach") << "folder.vcd" << -1 << ""
                                  << "File %1 can't be opened: file to open is a directory.";
    QTest::newRow("wrong") << "wrong.vcd" << -1 << ""
                           << "Real values are not supported.\nLine nr is : 4\nLine content is : r1.5 a";
}

void ImportTest::Imports()
{
    QFETCH(QString, file);
    QFETCH(QString, message);
    QFETCH(QString, database);
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QString made;
    int result = -100;
    const HandOver done;
    const std::unique_ptr<QThread> thread(QThread::create([&] { // from where the viewer loads files
        result = ImportIntf().Run(Path(file), made);
        done.MarkDone();
    }));
    thread->start();
    done.Wait();
    thread->wait();
    QCoreApplication::processEvents(); // its messages come from the GUI thread
    QTEST(result, "result");
    QCOMPARE(made, database.isEmpty() ? QString() : Path(database));
    QVERIFY(database.isEmpty() || IsDatabase(database));
    QCOMPARE(messages.isEmpty() ? QString() : messages[0][0].toString().trimmed(),
             message.contains('%') ? message.arg(Path(file)) : message);
    QCOMPARE(QDir(folder->path()).entryList({"*.sdf*"}),
             database.isEmpty() ? QStringList() : QStringList(database));
}

/// As in two viewers. The last one wins.
void ImportTest::ImportsTheSameFileTwiceAtOnce()
{
    QByteArray dump = smallDump;
    for (int i = 10; i < 200'000; ++i)
        dump += '#' + QByteArray::number(i) + (i % 2 ? "\n0a\n" : "\n1a\n");
    WriteFile(Path("run.vcd"), dump);
    WriteFile(Path("cap.rawi"), "<R Uuid='da9cf284-1b1f-4852-9de5-1849e0804fd0'><Signals><Signal Name='a' "
                                "Width='9'/></Signals><Capture NrOfCaptures='1'/></R>");
    WriteFile(Path("cap.rawd"), QByteArray(10'000'000, 'x'));
    for (const QString name : {"run.vcd", "cap.rawi"}) {
        int results[] = {-100, -100};
        std::vector<std::unique_ptr<QThread>> viewers;
        const HandOver done[2];
        for (int i : {0, 1}) {
            viewers.emplace_back(QThread::create([&, i] {
                const WorkFor script(WorkFor::Script); // the first may be through when the second begins
                QString made;
                results[i] = ImportIntf().Run(Path(name), made);
                done[i].MarkDone();
            }));
            viewers.back()->start();
        }
        for (int i : {0, 1}) {
            done[i].Wait();
            viewers[size_t(i)]->wait();
            QCOMPARE(results[i], 0);
        }
        QVERIFY(IsDatabase(name.section('.', 0, 0) + ".sdf"));
    }
    QCOMPARE(QDir(folder->path()).entryList({"*.sdf*"}), QStringList({"cap.sdf", "run.sdf"}));
}

void ImportTest::AsksBeforeItOverwrites_data()
{
    QTest::addColumn<QString>("button");
    QTest::addColumn<QString>("saveAs");
    QTest::addColumn<QString>("file");
    QTest::addColumn<QString>("database"); // none when the import fails
    const auto row = [](const char *name, const char *button, const char *saveAs, const char *file,
                        const char *database) {
        QTest::newRow(name) << button << saveAs << file << database;
    };
    row("yes", "Yes", "", "run", "run.sdf");
    row("no", "No", "", "run", "");
    row("elsewhere", "Save As", "new", "run", "new.sdf");
    row("in place of the dump", "Save As", "run.vcd", "run", "run.vcd.sdf");
    row("yes, but the dump is wrong", "Yes", "", "wrong", "");
}

void ImportTest::AsksBeforeItOverwrites()
{
    QFETCH(QString, button);
    QFETCH(QString, saveAs);
    QFETCH(QString, file);
    QFETCH(QString, database);
    WriteFile(Path(file + ".sdf"), "old");
    WorkFor::SetBoxes(true);
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    QTimer user;
    connect(&user, &QTimer::timeout, this, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        if (auto *save = qobject_cast<QFileDialog *>(dialog)) {
            save->setOption(QFileDialog::DontConfirmOverwrite); // it would ask inside this slot
            save->setDirectory(folder->path());
            save->findChild<QLineEdit *>()->setText(saveAs);
            static_cast<QDialog *>(save)->accept();
        } else if (auto *box = qobject_cast<QMessageBox *>(dialog)) {
            const bool asked = box->windowTitle() == "Overwrite File";
            for (QAbstractButton *choice : box->buttons())
                if (choice->text().remove('&') == (asked ? button : "OK"))
                    choice->click();
        }
    });
    user.start(1);
    QString made;
    QCOMPARE(ImportIntf().Run(Path(file + ".vcd"), made), database.isEmpty() ? -1 : 0);
    QCOMPARE(made, database.isEmpty() ? QString() : Path(database));
    QVERIFY(database.isEmpty() || IsDatabase(database));
    if (database != file + ".sdf")
        QCOMPARE(Content(Path(file + ".sdf")), "old");
    QCOMPARE(Content(Path("run.vcd")), smallDump);
}

void ImportTest::StopsWhenAsked()
{
    const LateDump dump(Path("late.vcd"));
    WriteFile(Path("late.sdf"), "old"); // overwritten without a question when there are no boxes
    QTimer user;
    connect(&user, &QTimer::timeout, this, [&] {
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (auto *progress = qobject_cast<ZemProgressDialog *>(window);
                progress && progress->isVisible()) {
                progress->on_cancel_pushButton_clicked();
                dump.Come();
            }
        }
    });
    user.start(1);
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QString made;
    QCOMPARE(ImportIntf().Run(dump.path, made), -1);
    QCOMPARE(messages.size(), 1); // the question
    QCOMPARE(Content(Path("late.sdf")), "old");
    QCOMPARE(QDir(folder->path()).entryList({"late.sdf*"}), QStringList("late.sdf"));
}

void ImportTest::ImportsRawCaptures_data()
{
    QTest::addColumn<quint32>("result");
    QTest::addColumn<QString>("message");
    const auto row = [](const char *name, quint32 result, const char *message) {
        QTest::newRow(name) << result << message;
    };
    row("whole", 0, "");
    row("cancelled", -1, "");
    row("damaged description", 0x80040009, "Raw data info file error:");
    row("no samples", 0x80050003, "Failed to open raw sample file");
    row("odd size", 0x80050004, "Raw samples file size 7 is not");
    row("empty samples", 0x80050004, "holds too few samples");
    row("no captures", 0x8004000a, "Raw data info file is not valid.");
    row("full disk", 0x80050001, "Failed to write file");
    row("folder in the way", -11, "could not be renamed");
}

void ImportTest::ImportsRawCaptures()
{
    QFETCH(quint32, result);
    QFETCH(QString, message);
    const QByteArray fault = QTest::currentDataTag();
    QByteArray description = "<R Uuid='da9cf284-1b1f-4852-9de5-1849e0804fd0'><Signals>"
                             "<Signal Name='a' Width='9'/></Signals><Capture NrOfCaptures='1'/></R>";
    if (fault == "no captures")
        description.replace("NrOfCaptures", "Other");
    WriteFile(Path("cap.rawi"), description.chopped(fault == "damaged description" ? 2 : 0));
    if (fault != "no samples")
        WriteFile(Path("cap.rawd"), fault == "odd size"        ? "1234567"
                                    : fault == "empty samples" ? ""
                                                               : "12345678");
    if (fault == "folder in the way")
        QVERIFY(QDir().mkdir(Path("cap.sdf")));
    else
        WriteFile(Path("cap.sdf"), "old");

    std::stop_source user;
    if (fault == "cancelled") {
        QVERIFY(QFile::resize(Path("cap.rawd"), 64LL << 30)); // a hole, which takes no room
        QTimer::singleShot(0, [&] { user.request_stop(); });
    }
    std::optional<SmallDisk> disk;
    if (fault == "full disk")
        disk.emplace();
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QString made;
    const auto got = quint32(ImportIntf(user.get_token()).Run(Path("cap.rawi"), made));
    disk.reset();

    QCOMPARE(got, result);
    QCOMPARE(messages.size(), message.isEmpty() ? 0 : 1);
    QVERIFY(message.isEmpty() || messages[0][0].toString().contains(message));
    QCOMPARE(QDir(folder->path()).entryList({"cap.sdf*"}), QStringList("cap.sdf"));
    if (result == 0)
        QVERIFY(made == Path("cap.sdf") && IsDatabase("cap.sdf"));
    else if (fault != "folder in the way")
        QCOMPARE(Content(Path("cap.sdf")), "old");
}

void ImportTest::ReadsReferences_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QStringList>("read"); // the path, the address and the user; a message after a failure
    const QByteArray id = "2c1a4d14-9391-11eb-a8b3-0242ac130003";

    QTest::newRow("whole") << "<Root uuid='" + id +
                                  "'><fileInfo ipAddress='10.0.0.7' user='me' filePath='/a.sdf'/></Root>"
                           << QStringList{"/a.sdf", "10.0.0.7", "me"};
    QTest::newRow("path alone") << "<Any uuid='{" + id.toUpper() +
                                       "}'><more/><fileInfo filePath='/a.sdf'/></Any>"
                                << QStringList{"/a.sdf", "", ""};
    QTest::newRow("nothing") << "<Root uuid='" + id + "'/>" << QStringList{"", "", ""};
    QTest::newRow("another kind") << QByteArray("<Root><fileInfo filePath='/a.sdf'/></Root>")
                                  << QStringList("File %1 is not a valid .rsdf file.");
    QTest::newRow("cut off") << "<Root uuid='" + id + "'><fileInfo" << QStringList("File %1 is corrupted.");
}

void ImportTest::ReadsReferences()
{
    QFETCH(QByteArray, content);
    QFETCH(QStringList, read);
    const QString path = Path("capture.rsdf");
    WriteFile(path, content);
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    RsdfFile reference;
    if (reference.ReadFile(path) == 0) {
        QCOMPARE(QStringList(
                     {reference.getFilePath(), reference.getIpAddress().toString(), reference.getUserName()}),
                 read);
        return;
    }
    QCOMPARE(messages.size(), 1);
    QCOMPARE(messages[0][0].toString(), read.first().arg(path));
    QVERIFY(reference.getFilePath().isEmpty());
    // What can't be read is out of the way, but not lost.
    const bool corrupted = read.first().contains("corrupted");
    QCOMPARE(Content(corrupted ? path + ".old" : path), content);
    QCOMPARE(QFile::exists(path), !corrupted);
}

void ImportTest::WritesReferences()
{
    const QString path = Path("capture.rsdf");
    RsdfFile reference;
    reference.setFilePath("/data/Größe & <1>.sdf");
    QCOMPARE(reference.WriteFile(path), 0);
    QVERIFY(Content(path).startsWith(
        "<Root uuid=\"2c1a4d14-9391-11eb-a8b3-0242ac130003\">\n <fileInfo filePath="));
    RsdfFile read;
    QCOMPARE(read.ReadFile(path), 0);
    QCOMPARE(read.getFilePath(), reference.getFilePath());
    QVERIFY(read.getIpAddress().isNull());

    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QCOMPARE(reference.WriteFile("/no/folder/a.rsdf"), -1);
    QCOMPARE(messages[0][0].toString(), "Failed to write file /no/folder/a.rsdf: No such file or directory.");
    const SmallDisk disk;
    read.setFilePath("/data/other.sdf");
    QCOMPARE(read.WriteFile(path), -1);
    QCOMPARE(read.ReadFile(path), 0);
    QCOMPARE(read.getFilePath(), reference.getFilePath());
}

QTEST_MAIN(ImportTest)
#include "import_test.moc"
