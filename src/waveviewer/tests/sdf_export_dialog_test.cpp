#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/exchange/sdf_export_dialog.h"
#include "waveviewer/exchange/sdf_export_progress_dialog.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg.h"
#include "waveviewer/model/waves_cfg_action.h"
#include "waveviewer/tests/small_database.h"
#include "waveviewer/tests/small_dump.h"

#include <QComboBox>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>

class SdfExportDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void AsksOnlyWhatTheFormatNeeds_data();
    void AsksOnlyWhatTheFormatNeeds();
    void AsksForARange();
    void ExportsNoWrongRange();
    void LeadsThroughTheFields();
    void RemembersTheChoices();
    void StandsBesideTheDatabase();
    void GoesWhereItsNameSays_data();
    void GoesWhereItsNameSays();
    void ExportsTheChosenSamples_data();
    void ExportsTheChosenSamples();
    void ExportsWavesByName();
    void TellsASwappedBusFromItsSource();
    void ProposesTheProjectsFolder();
    void AsksBeforeItReplacesAFile();
    void WaitsForTheDatabase();
    void SaysWhatBecameOfTheExport_data();
    void SaysWhatBecameOfTheExport();
    void StopsWhenAsked_data();
    void StopsWhenAsked();
    void ItsProgressGoesWithTheWork();

private:
    std::unique_ptr<SdfExportDialog> MakeDialog()
    {
        return std::make_unique<SdfExportDialog>(&sdfIntf, &wavesCfg);
    }

    std::unique_ptr<QTemporaryDir> folder;
    SdfIntf sdfIntf;
    WavesCfg wavesCfg{&sdfIntf};
};

void SdfExportDialogTest::init()
{
    WorkFor::SetBoxes(false);
    KorvanPersistentSettings::GetInstance()->clear();
    KorvanPersistentSettings::GetInstance()->ApplySettings();
    folder = std::make_unique<QTemporaryDir>();
    AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFolder, folder->path());
    QVERIFY(OpenDump(sdfIntf, smallDump, folder->filePath("run.sdf")));
    wavesCfg.UpdateFromSdf();
}

void SdfExportDialogTest::AsksOnlyWhatTheFormatNeeds_data()
{
    QTest::addColumn<SdfExportDialog::FileFormat>("format");
    QTest::addColumn<QStringList>("disabled");
    QTest::newRow("table") << SdfExportDialog::Csv << QStringList();
    QTest::newRow("dump") << SdfExportDialog::Vcd << QStringList("radix_comboBox");
    QTest::newRow("raw files") << SdfExportDialog::RawFiles
                               << QStringList{"fileName_lineEdit", "radix_comboBox", "range_comboBox",
                                              "signals_comboBox"};
    QTest::newRow("database") << SdfExportDialog::SdfCopy
                              << QStringList{"radix_comboBox", "range_comboBox", "signals_comboBox"};
}

void SdfExportDialogTest::AsksOnlyWhatTheFormatNeeds()
{
    QFETCH(SdfExportDialog::FileFormat, format);
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetAvailableFileFormats(SdfExportDialog::FileFormats(31));
    QVERIFY(dialog->SetFileFormat(format));
    QStringList disabled;
    for (const QWidget *field : dialog->findChildren<QWidget *>())
        if (!field->isEnabled() && field->objectName().contains('_'))
            disabled.append(field->objectName());
    disabled.sort();
    QTEST(disabled, "disabled");
}

void SdfExportDialogTest::AsksForARange()
{
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->show();
    QCOMPARE(dialog->GetOutputFolder(), folder->path());
    auto *range = dialog->findChild<QLineEdit *>("range_lineEdit");
    QVERIFY(!range->isVisible());
    dialog->SetSamples(ExportRangeType::Captures);
    QVERIFY(range->isVisible());
    QTest::keyClicks(range, "x,--1-5, 7 ,a9");
    QCOMPARE(dialog->GetRange(), "1-5, 7 ,9");
    dialog->SetSamples(ExportRangeType::AllSamples);
    QVERIFY(!range->isVisible());
    QCOMPARE(dialog->GetRange(), "1-5, 7 ,9");
}

void SdfExportDialogTest::ExportsNoWrongRange()
{
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    const auto *button = dialog->findChild<QPushButton *>("export_pushButton");
    auto *range = dialog->findChild<QLineEdit *>("range_lineEdit");
    for (const char *text : {"6-", "", "12345678901234567890"}) {
        dialog->SetSamples(ExportRangeType::Samples);
        range->setText(text);
        QVERIFY(!button->isEnabled());
        QVERIFY(!dialog->SetRange(text));
        QVERIFY(!dialog->Export({}));
        QVERIFY(QDir(folder->path()).entryList({"export*"}).isEmpty());
        dialog->SetSamples(ExportRangeType::AllSamples);
        QVERIFY(button->isEnabled()); // it doesn't count now
    }
    dialog->SetSamples(ExportRangeType::Samples);
    range->setText("6-7");
    QVERIFY(button->isEnabled());
}

/// From the Export button on, also when the dialog opens again; a name left empty comes back.
void SdfExportDialogTest::LeadsThroughTheFields()
{
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileFormat(SdfExportDialog::Csv);
    dialog->SetFileName("");
    for (int opening = 0; opening < 2; ++opening) {
        dialog->show();
        dialog->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(dialog.get()));
        QCOMPARE(dialog->GetFileName(), "export");
        for (const char *field :
             {"export_pushButton", "range_comboBox", "signals_comboBox", "outputFolder_lineEdit",
              "outputFolderBrowse_pushButton", "fileName_lineEdit", "fileFormat_comboBox"}) {
            QCOMPARE(dialog->focusWidget()->objectName(), field);
            QTest::keyClick(dialog->focusWidget(), Qt::Key_Tab);
        }
        dialog->close();
    }
}

void SdfExportDialogTest::RemembersTheChoices()
{
    const auto choices = [](const SdfExportDialog &dialog) {
        return QStringList{QString::number(int(dialog.GetSamples())),
                           dialog.GetRange(),
                           dialog.GetOutputFolder(),
                           dialog.GetFileName(),
                           QString::number(dialog.GetFileFormat()),
                           QString::number(int(dialog.GetRadix()))};
    };
    std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    QCOMPARE(choices(*dialog), QStringList({"0", "", "", "export", "4", "1"}));

    QVERIFY(dialog->SetSamples(ExportRangeType::Samples));
    QVERIFY(dialog->SetRange("2-5"));
    QVERIFY(dialog->SetOutputFolder("/somewhere"));
    QVERIFY(dialog->SetFileName("mine"));
    QVERIFY(dialog->SetFileFormat(SdfExportDialog::CsvTransitions));
    QVERIFY(dialog->SetRadix(ExportRadix::SignBit));
    QVERIFY(!dialog->SetSamples(ExportRangeType(exportRangeWords.size())));
    QVERIFY(!dialog->SetFileFormat(SdfExportDialog::SdfCopy));
    QVERIFY(!dialog->SetRadix(ExportRadix::RadixCount));
    QCOMPARE(choices(*dialog), QStringList({"3", "2-5", "/somewhere", "mine", "2", "4"}));
    dialog = MakeDialog();
    QCOMPARE(choices(*dialog), QStringList({"3", "2-5", "", "mine", "2", "4"}));
}

void SdfExportDialogTest::StandsBesideTheDatabase()
{
    QDir(folder->path()).mkdir("my.sdf.d");
    WriteFile(folder->filePath("my.sdf.d/run.vcd"), smallDump);
    QVERIFY(OpenDump(sdfIntf, smallDump, folder->filePath("my.sdf.d/run.sdf")));
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    const std::pair<SdfExportDialog::FileFormat, QString> cases[] = {{SdfExportDialog::Csv, "run.csv"},
                                                                     {SdfExportDialog::Vcd, "run_export.vcd"},
                                                                     {SdfExportDialog::RawFiles, "run"}};
    for (const auto &[format, name] : cases) {
        dialog->SetFileFormat(format);
        QCOMPARE(dialog->UseSessionFolder(), folder->filePath("my.sdf.d/" + name));
        QCOMPARE(dialog->GetOutputFolder(), folder->filePath("my.sdf.d"));
        QCOMPARE(dialog->GetFileName(), name);
    }
}

/// Its raw files can be copied.
class CopyingAppliance : public VantelStandIn
{
public:
    ZemRes StreamFile(const QString &, const ChunkReceiver &receive) override
    {
        receive(qCompress("samples").mid(4), 100, true); // without the length that Qt adds
        return {};
    }
};

void SdfExportDialogTest::GoesWhereItsNameSays_data()
{
    QTest::addColumn<SdfExportDialog::FileFormat>("format");
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("file"); // none for an error
    using enum SdfExportDialog::FileFormat;
    QTest::newRow("a name") << Csv << "x"
                            << "x.csv";
    QTest::newRow("with a folder") << Vcd << "sub.1/x"
                                   << "sub.1/x.vcd";
    QTest::newRow("a full path") << CsvTransitions << "FOLDER/sub.1/x.csv"
                                 << "sub.1/x.csv";
    QTest::newRow("only a folder") << Csv << "sub.1/"
                                   << "sub.1/export.csv";
    QTest::newRow("with a folder that is missing") << Csv << "none/x"
                                                   << "";
    QTest::newRow("raw files") << RawFiles << "sub.1/x"
                               << "sub.1/run.rawd";
    QTest::newRow("raw files, the folder is missing") << RawFiles << "none/x"
                                                      << "";
}

void SdfExportDialogTest::GoesWhereItsNameSays()
{
    QFETCH(SdfExportDialog::FileFormat, format);
    QFETCH(QString, name);
    QFETCH(QString, file);
    QDir(folder->path()).mkdir("sub.1");
    CopyingAppliance appliance;
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    if (format == SdfExportDialog::RawFiles) {
        appliance.files["/data/run.sdf"] = Content(folder->filePath("run.sdf"));
        auto source = std::make_unique<SdfFileRemote>();
        source->setFileName("/data/run.sdf");
        source->setVantelIntf(&appliance);
        QCOMPARE(sdfIntf.SetSource(std::move(source)), 0);
        dialog->SetVantelIntf(&appliance);
    }
    dialog->SetFileFormat(format);
    dialog->SetFileName(name.replace("FOLDER", folder->path()));
    QCOMPARE(dialog->Export({}), !file.isEmpty());
    QVERIFY(QFile::exists(folder->filePath(file)));
    QVERIFY(file.isEmpty() == dialog->Told().contains(folder->filePath("none/")));
    if (format != SdfExportDialog::RawFiles) { // by a click, too
        QVERIFY(file.isEmpty() || QFile::remove(folder->filePath(file)));
        dialog->show();
        QTest::keyClick(dialog.get(), Qt::Key_Return);
        QVERIFY(QFile::exists(folder->filePath(file)));
    }
    sdfIntf.Close();
}

void SdfExportDialogTest::ExportsTheChosenSamples_data()
{
    QTest::addColumn<SdfExportDialog::Samples>("samples");
    QTest::addColumn<QByteArray>("values"); // first and last line
    QTest::newRow("all") << ExportRangeType::AllSamples << QByteArray("0,0 299,9");
    QTest::newRow("visible") << ExportRangeType::VisibleSamples << QByteArray("0,1 50,2");
    QTest::newRow("captures") << ExportRangeType::Captures << QByteArray("0,3 199,9");
    QTest::newRow("range") << ExportRangeType::Samples << QByteArray("0,0 1,0");
}

/// Of three captures of 100 samples; the value goes up by one every 32.
void SdfExportDialogTest::ExportsTheChosenSamples()
{
    const QString database = folder->filePath("captures.sdf");
    QVERIFY(WriteSmallDatabase(database, 300, 3));
    auto source = std::make_unique<SdfFileLocal>();
    source->setFileName(database);
    QCOMPARE(sdfIntf.SetSource(std::move(source)), 0);
    wavesCfg.UpdateFromSdf();

    QFETCH(SdfExportDialog::Samples, samples);
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileFormat(SdfExportDialog::Csv);
    dialog->SetRadix(ExportRadix::Unsigned);
    dialog->setVisibleSamples(32, 82);
    dialog->SetSamples(samples);
    dialog->SetRange("2-3");
    dialog->Export({"top/data"});
    const QByteArrayList lines = Content(folder->filePath("export.csv")).split('\n');
    QTEST(lines.value(4) + ' ' + lines.value(lines.size() - 2), "values");
}

/// Also those that a folded group hides, and those without a row.
void SdfExportDialogTest::ExportsWavesByName()
{
    auto group = std::make_unique<GroupCfg>();
    group->Insert(0,
                  wavesCfg.TakeChildren([](const CfgObject *row) { return row->getName() == "/top/late"; }));
    wavesCfg.addChild(std::move(group));
    wavesCfg.TakeChildren([](const CfgObject *row) { return row->getName() == "/top/bus"; });
    wavesCfg.UpdateObjects();
    QCOMPARE(wavesCfg.Objects().size(), 2);

    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    const QSignalSpy log(dialog.get(), &SdfExportDialog::Log);
    dialog->SetFileFormat(SdfExportDialog::CsvTransitions);
    dialog->Export({"/top/late", "/top/bus", "/top/bit", "/top/BIT"});
    QVERIFY(Content(folder->filePath("export.csv")).startsWith("# Sample Nr,/top/bit,/top/late,/top/bus\n"));
    QCOMPARE(log.size(), 1);
    QVERIFY(log[0][0].toString().contains("/top/BIT"));
    dialog->Export({});
    QVERIFY(Content(folder->filePath("export.csv")).startsWith("# Sample Nr,/top/bit,/top/bus,/top/late\n"));
}

/// Both have one name, and only the swapped one has a row.
void SdfExportDialogTest::TellsASwappedBusFromItsSource()
{
    bool written = false;
    QCOMPARE(WavesCfgAction::SwapBus(&wavesCfg, wavesCfg.AllWaves()[1], nullptr, written), 0);
    QCOMPARE(sdfIntf.ReloadSource(), 0);
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileFormat(SdfExportDialog::CsvTransitions);
    dialog->Export({"/top/bus"});
    QVERIFY(Content(folder->filePath("export.csv")).startsWith("# Sample Nr,/top/bus\n"));
    dialog->Export({});
    QVERIFY(Content(folder->filePath("export.csv"))
                .startsWith("# Sample Nr,/top/bit,/top/bus,/top/late,/top/bus[0..11]\n"));
    dialog->Export({"/top/bus[0..11]"});
    QVERIFY(Content(folder->filePath("export.csv")).startsWith("# Sample Nr,/top/bus[0..11]\n"));
}

void SdfExportDialogTest::ProposesTheProjectsFolder()
{
    SdfExportDialog dialog(&sdfIntf, &wavesCfg);
    const auto folderWith = [&](const QString &openProject) {
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFolder, openProject);
        dialog.show();
        dialog.hide();
        return dialog.GetOutputFolder();
    };
    QCOMPARE(folderWith("/first"), "/first");
    QCOMPARE(folderWith("/second"), "/second");
    dialog.UseSessionFolder();
    QCOMPARE(folderWith("/second"), folder->path());
    QCOMPARE(folderWith("/third"), "/third"); // not that of the former project's capture
    dialog.SetOutputFolder("/second");
    QCOMPARE(folderWith("/fourth"), "/second"); // somebody's choice
}

/// A click asks. A script's export replaces what was exported before, but not the dump from which the open
/// database was made.
void SdfExportDialogTest::AsksBeforeItReplacesAFile()
{
    WriteFile(folder->filePath("run.vcd"), smallDump);
    WriteFile(folder->filePath("old.vcd"), "old");
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileName("run");
    QVERIFY(!dialog->Export({}));
    QVERIFY(dialog->Told().contains("run.vcd"));
    WorkFor::SetBoxes(true);
    for (const QString name : {"run", "old"}) {
        const BoxAnswer no(QMessageBox::No);
        dialog->show();
        dialog->SetFileName(name);
        dialog->findChild<QPushButton *>("export_pushButton")->click();
        QCOMPARE(no.text,
                 QString("Are you sure you want to overwrite file %1?").arg(folder->filePath(name + ".vcd")));
        QVERIFY(!dialog->isVisible());
    }
    QCOMPARE(Content(folder->filePath("run.vcd")), smallDump);
    QCOMPARE(Content(folder->filePath("old.vcd")), "old");
    const BoxAnswer ok(QMessageBox::Ok);
    int clicksBefore = -1;
    connect(dialog.get(), &SdfExportDialog::Over, this, [&] { clicksBefore = ok.count; });
    QVERIFY(dialog->Export({}));
    QCOMPARE(ok.text, "Data exported successfully.");
    QCOMPARE(clicksBefore, 0); // the next debug core may be waiting for the end of the export
    QVERIFY(Content(folder->filePath("old.vcd")).startsWith("$date"));
    QVERIFY(dialog->Export({}));
    QCOMPARE(Content(folder->filePath("old.vcd.old")), "old"); // may be a simulator's
    QVERIFY(!QFile::exists(folder->filePath("old.vcd.old2")));
}

/// Another thread holds it as a script begins its export, and leaves another one there.
void SdfExportDialogTest::WaitsForTheDatabase()
{
    const QString database = folder->filePath("captures.sdf");
    QVERIFY(WriteSmallDatabase(database));
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileFormat(SdfExportDialog::Csv);
    const HandOver holding;
    const HandOver windowLives;
    bool lived = false;
    const std::unique_ptr<QThread> loader(QThread::create([&] {
        const SdfAccess held(&sdfIntf);
        holding.MarkDone();
        lived = windowLives.WaitFor(std::chrono::seconds(5));
        auto source = std::make_unique<SdfFileLocal>();
        source->setFileName(database);
        sdfIntf.SetSource(std::move(source));
    }));
    loader->start();
    holding.Wait();
    QTimer::singleShot(0, this, [&] { windowLives.MarkDone(); });
    QString path;
    QVERIFY(dialog->Export({}, &path));
    QVERIFY(loader->wait());
    QVERIFY(lived);
    QCOMPARE(path, folder->filePath("captures.csv"));
    const QByteArrayList lines = Content(path).split('\n');
    QVERIFY(lines.first().startsWith("# Sample Nr,top/clk"));
    QVERIFY(lines.value(lines.size() - 2).startsWith("299,"));
}

void SdfExportDialogTest::SaysWhatBecameOfTheExport_data()
{
    QTest::addColumn<std::function<void(SdfExportDialog &)>>("choose");
    QTest::addColumn<QString>("message");
    const auto row = [](const char *message, const std::function<void(SdfExportDialog &)> &choose) {
        QTest::newRow(message) << choose << message;
    };
    row("Data exported successfully.", [](SdfExportDialog &) {});
    row("Failed to export the database.\n"
        "Failed to write file /no/folder/export.vcd: No such file or directory.",
        [](SdfExportDialog &dialog) { dialog.SetOutputFolder("/no/folder"); });
    row("Raw file export is only available when connected to a Vantel.",
        [](SdfExportDialog &dialog) { dialog.SetFileFormat(SdfExportDialog::RawFiles); });
    row("The selected samples are exceeding the last sample number, which is 9.",
        [](SdfExportDialog &dialog) {
            dialog.SetSamples(ExportRangeType::VisibleSamples);
            dialog.setVisibleSamples(5, 10);
        });
    row("No waves to export.", [](SdfExportDialog &dialog) { dialog.getSdfIntf()->Close(); });
}

void SdfExportDialogTest::SaysWhatBecameOfTheExport()
{
    using Choose = std::function<void(SdfExportDialog &)>;
    QFETCH(Choose, choose);
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->show();
    choose(*dialog);
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    QTest::keyClick(dialog.get(), Qt::Key_Return);
    QCOMPARE(messages.size(), 1);
    QTEST(messages[0][0].toString(), "message");
    QVERIFY(dialog->isEnabled());
}

/// A table of a billion samples, of which nobody wants to see the end.
void SdfExportDialogTest::StopsWhenAsked_data()
{
    QTest::addColumn<bool>("closeViewer");
    QTest::newRow("by a click") << false;
    QTest::newRow("by closing the viewer") << true;
}

void SdfExportDialogTest::StopsWhenAsked()
{
    QFETCH(bool, closeViewer);
    QVERIFY(OpenDump(sdfIntf, smallDump + "#1000000000\n0a\n", folder->filePath("long.sdf")));
    std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileFormat(SdfExportDialog::Csv);
    WorkFor::SetBoxes(true);
    QTimer stop;
    connect(&stop, &QTimer::timeout, this, [&] {
        auto *progress = qobject_cast<SdfExportProgressDialog *>(QApplication::activeModalWidget());
        if (progress && closeViewer)
            dialog.reset();
        else if (progress)
            progress->findChild<QPushButton *>()->click();
    });
    stop.start(1);
    const BoxAnswer ok(QMessageBox::Ok);
    QVERIFY(!dialog->Export({}));
    QCOMPARE(ok.text, closeViewer ? "" : "Data export aborted.");
    QCOMPARE(QDir(folder->path()).entryList({"export*"}), QStringList("export.csv"));
}

/// The user opens another window at once, and the export can't return before that one closes.
void SdfExportDialogTest::ItsProgressGoesWithTheWork()
{
    QVERIFY(OpenDump(sdfIntf, smallDump + "#100000\n0a\n", folder->filePath("long.sdf")));
    const std::unique_ptr<SdfExportDialog> dialog = MakeDialog();
    dialog->SetFileFormat(SdfExportDialog::Csv);
    WorkFor::SetBoxes(true);
    const BoxAnswer ok(QMessageBox::Ok);
    QDialog other;
    bool inFront = false;
    connect(dialog.get(), &SdfExportDialog::SdfExportProgress, &other, [&](short percent) {
        if (percent == 100)
            QTimer::singleShot(300, &other, [&] {
                inFront = QApplication::activeModalWidget() == &other;
                other.reject();
            });
    });
    QTimer::singleShot(0, &other, [&] { other.exec(); });
    QVERIFY(dialog->Export({}));
    QVERIFY(inFront);
}

QTEST_MAIN(SdfExportDialogTest)
#include "sdf_export_dialog_test.moc"
