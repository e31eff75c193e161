#include "waveviewer/actions/user_action.h"
#include "waveviewer/settings/gui_settings_dialog.h"
#include "waveviewer/settings/keyboard_actions_sets.h"
#include "waveviewer/settings/settings_export_import_dialog.h"
#include "waveviewer/settings/shortcut_edit_dialog.h"
#include "waveviewer/settings/shortcuts_widget.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QInputDialog>
#include <QListWidget>
#include <QMessageBox>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>
#include <QTimer>

class SettingsDialogsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();

    void StoresWhatIsTyped_data();
    void StoresWhatIsTyped();
    void TellsWhetherTheLookChanged();
    void ClosesAsTheUserMeans();
    void ANoteTakesWhatTheClipboardHas();

    void KeepsTheProgramsSet();
    void EditsASetOfTheUsers();
};

template <typename Widget>
static Widget *Find(const QWidget &window, const char *name)
{
    return window.findChild<Widget *>(name);
}

static void Click(const QWidget &window, const char *name)
{
    QTest::mouseClick(Find<QPushButton>(window, name), Qt::LeftButton);
}

void SettingsDialogsTest::init()
{
    KorvanPersistentSettings::GetInstance()->clear();
    KorvanPersistentSettings::GetInstance()->ApplySettings();
    QFile::remove(KeyboardActionsSets::CfgFile());
}

void SettingsDialogsTest::StoresWhatIsTyped_data()
{
    QTest::addColumn<QString>("height");
    QTest::addColumn<QString>("spacing");
    QTest::addColumn<quint32>("storedHeight");
    QTest::addColumn<bool>("acceptable");

    QTest::newRow("untouched") << "18"
                               << "4" << 18u << true;
    QTest::newRow("higher") << "30"
                            << "4" << 30u << true;
    QTest::newRow("higher and wider") << "30"
                                      << "10" << 36u << true;
    QTest::newRow("too low") << "10"
                             << "6" << 20u << false;
    QTest::newRow("no height") << ""
                               << "2" << 16u << false;
    QTest::newRow("no spacing") << "30"
                                << "" << 30u << false;
}

void SettingsDialogsTest::StoresWhatIsTyped()
{
    QFETCH(const QString, height);
    QFETCH(const QString, spacing);
    QFETCH(const bool, acceptable);
    const GuiSettingsDialog dialog;
    auto *heightField = Find<QLineEdit>(dialog, "defaultWaveHeight_lineEdit");
    Find<QLineEdit>(dialog, "waveSpacing_lineEdit")->setText(spacing);
    QCOMPARE(heightField->text(), "18"); // whatever the spacing
    heightField->setText(height);

    const DisplaySettings stored = DisplaySettings::Current();
    QTEST(stored.waveHeight, "storedHeight");
    QCOMPARE(stored.waveSpacing, spacing.isEmpty() ? 4 : spacing.toUInt());
    QCOMPARE(Find<QPushButton>(dialog, "done_pushButton")->isEnabled(), acceptable);
    QCOMPARE(Find<QLineEdit>(GuiSettingsDialog(), "defaultWaveHeight_lineEdit")->text().toUInt(),
             stored.waveHeight + 4 - stored.waveSpacing);
}

void SettingsDialogsTest::TellsWhetherTheLookChanged()
{
    const GuiSettingsDialog dialog;
    QVERIFY(dialog.getInitial() == DisplaySettings::Current());
    auto *preset = Find<QComboBox>(dialog, "colorPreset_comboBox");
    preset->setCurrentIndex(KorvanPersistentSettings::PrinterFriendly);
    QVERIFY(dialog.getInitial() != DisplaySettings::Current());
    preset->setCurrentIndex(KorvanPersistentSettings::CustomColors);
    QVERIFY(dialog.getInitial() == DisplaySettings::Current());
    Find<QLineEdit>(dialog, "waveSpacing_lineEdit")->setText("6");
    QVERIFY(dialog.getInitial() != DisplaySettings::Current());
    QCOMPARE(dialog.getInitial().waveSpacing, 4u);
}

void SettingsDialogsTest::ClosesAsTheUserMeans()
{
    GuiSettingsDialog dialog;
    dialog.show();
    QTest::keyClick(&dialog, Qt::Key_Escape);
    QVERIFY(dialog.isVisible());
    QTest::keyClick(&dialog, Qt::Key_Return); // Done
    QVERIFY(!dialog.isVisible());

    std::unique_ptr<UserAction> action;
    connect(&dialog, &GuiSettingsDialog::UserActionEvent, this,
            [&](UserAction *asked) { action.reset(asked); });
    dialog.show();
    Click(dialog, "resetSettings_pushButton");
    QVERIFY(!dialog.isVisible());
    QVERIFY(action);
    QCOMPARE(action->getType(), UserAction::ResetSettings);
}

void SettingsDialogsTest::ANoteTakesWhatTheClipboardHas()
{
    const SettingsExportImportDialog dialog(nullptr);
    auto *note = Find<QPlainTextEdit>(dialog, "note_textEdit");
    QGuiApplication::clipboard()->setMimeData(new QMimeData); // as the desktop's is before the first copy
    note->paste();                                            // a plain field would crash
    QCOMPARE(dialog.getNote(), "");
    QGuiApplication::clipboard()->setText("two\nlines");
    note->paste();
    QCOMPARE(dialog.getNote(), "two\nlines");
}

void SettingsDialogsTest::KeepsTheProgramsSet()
{
    ShortcutsWidget widget(nullptr);
    widget.show();
    QVERIFY(!Find<QPushButton>(widget, "remove_pushButton")->isEnabled());
    QVERIFY(!Find<QPushButton>(widget, "rename_pushButton")->isEnabled());

    auto *list = Find<ShortcutsList>(widget, "treeWidget");
    QString title;
    QTimer::singleShot(0, this, [&] {
        auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        title = box->windowTitle();
        box->accept();
    });
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, {},
                       list->visualItemRect(list->topLevelItem(0)).center());
    QCOMPARE(title, "Default Shortcut Set");
}

void SettingsDialogsTest::EditsASetOfTheUsers()
{
    ShortcutsWidget widget(nullptr);
    ShortcutsWidget unchanged(nullptr);
    widget.show();
    Click(widget, "cloneSet_pushButton");
    auto *question = widget.findChild<QInputDialog *>();
    QCOMPARE(question->textValue(), "Default (Clone)");
    question->setTextValue("Mine");
    question->accept();
    QCOMPARE(Find<QComboBox>(widget, "sets_comboBox")->currentText(), "Mine");
    QVERIFY(Find<QPushButton>(widget, "remove_pushButton")->isEnabled());

    auto *list = Find<ShortcutsList>(widget, "treeWidget");
    QCOMPARE(list->topLevelItemCount(), KeyboardActionsSets().Selected().actions.size());
    QTest::mouseClick(Find<QWidget>(widget, "showFiltered_radioButton"), Qt::LeftButton);
    QTest::keyClicks(Find<QLineEdit>(widget, "filter_lineEdit"), "zoom");
    QCOMPARE(list->topLevelItemCount(), 4);

    // "Zoom out" gets a key of "Radix binary" in place of its own.
    list->setCurrentItem(list->topLevelItem(1));
    QTest::keyClick(list, Qt::Key_Space);
    const auto *dialog = widget.findChild<ShortcutEditDialog *>();
    auto *shortcuts = Find<QListWidget>(*dialog, "currentShortcuts_listWidget");
    QCOMPARE(shortcuts->count(), 3);
    shortcuts->selectAll();
    Click(*dialog, "removepushButton");
    auto *recorder = Find<QLineEdit>(*dialog, "newShortcut_lineEdit");
    for (int i = 0; i < 2; ++i)
        QTest::keyClick(recorder, Qt::Key_B, Qt::ControlModifier);
    QTest::keyClick(recorder, Qt::Key_Return);
    QTest::keyClick(recorder, Qt::Key_Escape);
    QCOMPARE(shortcuts->count(), 1);
    QCOMPARE(recorder->text(), "");
    Click(*dialog, "apply_pushButton");
    QCOMPARE(list->topLevelItem(1)->text(1), "Ctrl+B");
    QCOMPARE(list->currentItem(), list->topLevelItem(1));
    QVERIFY(list->topLevelItem(1)->toolTip(1).contains("Radix binary"));
    QVERIFY(!list->topLevelItem(1)->icon(1).isNull());

    QCOMPARE(KeyboardActionsSets().sets.size(), 1); // not before it is stored
    QCOMPARE(widget.StoreCfg(), 0);
    const KeyboardActionsSets stored;
    QCOMPARE(stored.Selected().name, "Mine");
    QVERIFY(stored.Selected().Match("SC_ZOOM_OUT", Qt::Key_B, Qt::ControlModifier));
    QCOMPARE(unchanged.StoreCfg(), 0);
    QCOMPARE(KeyboardActionsSets().sets.size(), 2);

    Click(widget, "remove_pushButton");
    QCOMPARE(Find<QComboBox>(widget, "sets_comboBox")->currentText(), "Default");
}

QTEST_MAIN(SettingsDialogsTest)
#include "settings_dialogs_test.moc"
