#include "foundation/results/return_messages.h"

#include <QTest>

class ReturnMessagesTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsTexts_data()
    {
        QTest::addColumn<quint32>("code");
        QTest::addColumn<QString>("shortMsg");
        QTest::addColumn<QString>("longMsg");
        QTest::addColumn<QString>("msgId");
        const auto row = [](const char *name, quint32 code, const QString &text, const QString &codeLine) {
            QTest::newRow(name) << code << text << text + codeLine << codeLine;
        };
        row("first", 0x80010001, "Failed to open project file in write mode.", "\nMessage id : 0x80010001");
        row("last", 0x80030606, "IP cache failed to delete folder.", "\nMessage id : 0x80030606");
        row("with a name", 0x80020002, "The device driver failed to send data to the Zembrel Ruvir.",
            "\nMessage id : 0x80020002");
        row("without text", 0x8003051d, "", "\nMessage id : 0x8003051d");

        const auto unknown = [](const char *name, quint32 code, const QString &text) {
            QTest::newRow(name) << code << text << text << text;
        };
        unknown("zero", 0, "Unexpected message.\nMessage id : 0x00000000");
        unknown("in a gap", 0x80010008, "Unexpected message.\nMessage id : 0x80010008");
        unknown("above the last", 0xffffffff, "Unexpected message.\nMessage id : 0xffffffff");
    }

    void FindsTexts()
    {
        QFETCH(quint32, code);
        const ReturnMessages *messages = ReturnMessages::GetInstance();
        QTEST(messages->ShortMsg(int(code)), "shortMsg");
        QTEST(messages->LongMsg(int(code)), "longMsg");
        QTEST(messages->MsgId(int(code)), "msgId");
    }
};

QTEST_GUILESS_MAIN(ReturnMessagesTest)
#include "return_messages_test.moc"
