#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/settings/keyboard_actions_sets.h"

#include <QTest>

class KeyboardActionsTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QFile::remove(KeyboardActionsSets::CfgFile()); }

    void HasTheProgramsSet();
    void MatchesKeys_data();
    void MatchesKeys();
    void KeepsTheUsersSets();
    void ReadsWhatOthersWrote_data();
    void ReadsWhatOthersWrote();
    void KeepsTheOldFileWhenTheDiskIsFull();
    void NamesActionsThatShareAKey();
};

static KeyboardActions SetWith(const QString &name, const QStringList &shortcuts)
{
    KeyboardAction action{"SC_ZOOM_IN", "Zoom in", {}};
    for (const QString &shortcut : shortcuts)
        action.shortcuts.append(shortcut);
    return {name, false, {action}};
}

void KeyboardActionsTest::HasTheProgramsSet()
{
    const KeyboardActionsSets sets;
    QCOMPARE(sets.sets.size(), 1);
    const KeyboardActions &standard = sets.sets.first();
    QCOMPARE(standard.name, "Default");
    QVERIFY(standard.readOnly);
    const QByteArray rows = Content(InProject("src/waveviewer/settings/default_shortcuts.txt"));
    QCOMPARE(standard.actions.size(), rows.count("\n\""));
    for (const KeyboardAction &action : standard.actions) {
        QVERIFY2(!action.shortcuts.isEmpty(), qPrintable(action.id));
        QVERIFY2(standard.FindDuplicates(action).isEmpty(), qPrintable(action.id));
    }

    QCOMPARE(sets.Store(), 0);
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), "");
    QCOMPARE(KeyboardActionsSets().sets.size(), 1);
}

void KeyboardActionsTest::MatchesKeys_data()
{
    QTest::addColumn<int>("key");
    QTest::addColumn<Qt::KeyboardModifiers>("modifiers");
    QTest::addColumn<QString>("id");

    const auto none = Qt::KeyboardModifiers();
    QTest::newRow("letter") << int(Qt::Key_Z) << none << "SC_ZOOM_IN";
    QTest::newRow("with Shift") << int(Qt::Key_Z) << Qt::KeyboardModifiers(Qt::ShiftModifier)
                                << "SC_ZOOM_OUT";
    QTest::newRow("sign") << int(Qt::Key_Plus) << none << "SC_ZOOM_IN";
    QTest::newRow("sign above another")
        << int(Qt::Key_Plus) << Qt::KeyboardModifiers(Qt::ShiftModifier) << "SC_ZOOM_IN";
    QTest::newRow("number pad") << int(Qt::Key_Minus) << Qt::KeyboardModifiers(Qt::KeypadModifier)
                                << "SC_ZOOM_OUT";
    QTest::newRow("three modifiers") << int(Qt::Key_B)
                                     << (Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier)
                                     << "SC_BUS_SPLIT";
    QTest::newRow("named key") << int(Qt::Key_PageUp) << none << "SC_MOVE_PAGE_UP";
    QTest::newRow("function key") << int(Qt::Key_F2) << none << "SC_WAVE_RENAME";
    QTest::newRow("key of nobody") << int(Qt::Key_Q) << none << "";
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Tab, Qt::Key_Return, Qt::Key_Shift, Qt::Key_Control})
        QTest::addRow("never %x", key) << int(key) << none << "";
}

void KeyboardActionsTest::MatchesKeys()
{
    QFETCH(const int, key);
    QFETCH(const Qt::KeyboardModifiers, modifiers);
    const KeyboardActionsSets sets;
    QString matching;
    for (const KeyboardAction &action : sets.sets.first().actions)
        if (sets.sets.first().Match(action.id, key, modifiers))
            matching += action.id;
    QTEST(matching, "id");
}

void KeyboardActionsTest::KeepsTheUsersSets()
{
    KeyboardActionsSets sets;
    // Signs that the file also uses between the keys, and a line of more than a thousand characters.
    const QStringList awkward{",", "\"", "Ctrl+,", "Shift+\"", "Space", "Ctrl+Shift+Alt+F12", "I"};
    QStringList many;
    for (int key = 1; key <= 35; ++key)
        for (const char *modifiers : {"", "Ctrl+", "Alt+", "Ctrl+Shift+", "Ctrl+Alt+"})
            many += QString("%1F%2").arg(modifiers).arg(key);
    sets.sets += {SetWith("Mine [1]", awkward), SetWith(" M\u00fcller ", {}), SetWith("Mine [1]", many)};
    sets.sets += KeyboardActions{"Shared", true, {}};
    QCOMPARE(sets.Store(), 0);
    QVERIFY(!Content(KeyboardActionsSets::CfgFile()).contains("Default"));
    QVERIFY(!Content(KeyboardActionsSets::CfgFile()).endsWith("\n\n"));

    const KeyboardActionsSets again;
    QCOMPARE(again.sets.size(), 5);
    for (int i = 0; i < 5; ++i) {
        QCOMPARE(again.sets[i].name, sets.sets[i].name);
        QCOMPARE(again.sets[i].readOnly, sets.sets[i].readOnly);
        QCOMPARE(again.sets[i].getShortcuts("SC_ZOOM_IN"), sets.sets[i].getShortcuts("SC_ZOOM_IN"));
    }

    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    settings->setKeyMap("Mine [1]");
    QCOMPARE(&again.Selected(), &again.sets[1]);
    settings->setKeyMap("gone");
    QCOMPARE(&again.Selected(), &again.sets[0]);
}

void KeyboardActionsTest::ReadsWhatOthersWrote_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QString>("expected"); // each set and its shortcuts

    QTest::newRow("two sets") << QByteArray("[a]\n\"X\",\"x\",\"I, Z\"\n\n[b]\n\"X\",\"x\",\"\"\n")
                              << "a:I, Z;b:;";
    QTest::newRow("no line between") << QByteArray("[a]\n\"X\",\"x\",\"I\"\n[b]") << "a:I;b:;";
    QTest::newRow("Windows lines") << QByteArray("[a]\r\n\"X\",\"x\",\"I\"\r\n\r\n[b]\r\n") << "a:I;b:;";
    QTest::newRow("half a name") << QByteArray("[a\n\"X\",\"x\",\"I\"\n") << ":I;";
    QTest::newRow("not of a set") << QByteArray("[a]\n\n\"X\",\"x\",\"I\"\n") << "a:;";
    QTest::newRow("no description") << QByteArray("[a]\n\"X\",\"\",\"I\"\n") << "a:;";
    QTest::newRow("another file") << QByteArray("hello\n[a]\n") << "";
    QTest::newRow("empty first line") << QByteArray("\n[a]\n") << "";
}

void KeyboardActionsTest::ReadsWhatOthersWrote()
{
    QFETCH(const QByteArray, content);
    WriteFile(KeyboardActionsSets::CfgFile(), content);
    QString found;
    for (const KeyboardActions &set : KeyboardActionsSets().sets.mid(1)) {
        found += set.name + ':';
        for (const KeyboardAction &action : set.actions)
            found += action.getShortCutsString();
        found += ';';
    }
    QTEST(found, "expected");
}

void KeyboardActionsTest::KeepsTheOldFileWhenTheDiskIsFull()
{
    WriteFile(KeyboardActionsSets::CfgFile(), "[a]\n");
    KeyboardActionsSets sets;
    sets.sets.last() = SetWith("longer than the disk has room for", {"I"});

    const SmallDisk smallDisk;
    QCOMPARE(sets.Store(), -1);
    QCOMPARE(Content(KeyboardActionsSets::CfgFile()), "[a]\n");
}

void KeyboardActionsTest::NamesActionsThatShareAKey()
{
    KeyboardActions set = KeyboardActionsSets().sets.first();
    set.actions[0].shortcuts = {QKeySequence("Ctrl+B")}; // as "Radix binary"
    set.actions.append(set.actions[0]);                  // of the same id
    QCOMPARE(set.FindDuplicates(set.actions[0]),
             "Action \"Radix binary\" contains the same shortcut \"Ctrl+B\".");
    const auto binary = std::ranges::find(set.actions, QString("SC_RADIX_BIN"), &KeyboardAction::id);
    QVERIFY(set.FindDuplicates(*binary).contains("\"Bus create\""));
}

QTEST_GUILESS_MAIN(KeyboardActionsTest)
#include "keyboard_actions_test.moc"
