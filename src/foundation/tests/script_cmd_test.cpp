#include "foundation/commands/script_cmd.h"

#include <QTest>

class RecordingHandler : public ScriptCmdHandler
{
public:
    explicit RecordingHandler(bool takesAll) : takesAll(takesAll) {}

    void Handle(ScriptCmd *cmd, ScriptCmdReply *) override
    {
        ++calls;
        cmd->setHandled(takesAll);
    }

    const bool takesAll;
    int calls = 0;
};

class ScriptCmdTest : public QObject
{
    Q_OBJECT

private slots:
    void WalksTheLevelsOfItsContext()
    {
        ScriptCmd cmd("execute", "project.open");
        QCOMPARE(cmd.CurrentContext(), QString("project.open"));
        QCOMPARE(cmd.ContextDown(1), 0);
        QCOMPARE(cmd.ContextDown(1), -1);
        QCOMPARE(cmd.LocalContext(), QString("open"));
        QCOMPARE(cmd.CurrentContext(), QString("open"));
        QCOMPARE(cmd.FullContext(), QString("project.open"));
        cmd.SetContext("capture..start");
        QCOMPARE(cmd.CurrentContext(), QString(".start"));
        QCOMPARE(cmd.FullContext(), QString("capture..start"));
        QCOMPARE(cmd.ContextUp(2), -1);
        QCOMPARE(cmd.ContextUp(1), 0);
        QCOMPARE(cmd.LocalContext(), QString("capture"));
    }

    void HasNoLevelBelowAnEmptyContext()
    {
        for (ScriptCmd cmd : {ScriptCmd(), ScriptCmd("execute", "")}) {
            QCOMPARE(cmd.ContextDown(1), -1);
            QCOMPARE(cmd.LocalContext() + cmd.CurrentContext() + cmd.FullContext(), QString());
        }
    }

    void StopsAtTheHandlerThatTakesTheCommand()
    {
        RecordingHandler passes(false), takes(true), isNotAsked(true);
        ScriptCmdHandler root;
        ScriptCmd cmd;
        ScriptCmdReply reply;
        root.Handle(&cmd, &reply);
        QVERIFY(!cmd.getHandled());
        for (RecordingHandler *handler : {&passes, &takes, &isNotAsked})
            root.AddHandler(handler);
        root.Handle(&cmd, &reply);
        QVERIFY(cmd.getHandled());
        QCOMPARE(passes.calls, 1);
        QCOMPARE(isNotAsked.calls, 0);
    }

    void AnswersUnsupportedCommands()
    {
        ScriptCmd cmd("get_property", "gui.%1");
        cmd.ContextDown(1);
        ScriptCmdReply reply;
        reply.setReply("kept");
        reply.setErrCode(7);
        ScriptCmdHandler::UnsupportedCmdForContext(&cmd, &reply);
        QVERIFY(cmd.getHandled());
        QCOMPARE(reply.getErrCode(), -1);
        QCOMPARE(reply.getErrMsg(), QString("Command 'get_property' is not supported for context 'gui.%1'."));
        QCOMPARE(reply.getReply(), QString("kept"));
    }

    void EveryNewReplyEmptiesTheDialogMessage()
    {
        const ScriptCmdReply reply;
        ScriptCmdReply::setDialogMessage("Saved.");
        const ScriptCmdReply copy = reply;
        QCOMPARE(ScriptCmdReply::getDialogMessage(), QString("Saved."));
        const ScriptCmdReply another;
        QCOMPARE(ScriptCmdReply::getDialogMessage(), QString());
    }

    void DropsQuotesAroundAWord()
    {
        const ScriptCmd cmd("execute", "add", {"\"a b\"", "x \"1\"", "\"c\" \"d\"", "\"", ""});
        const QStringList words = {"a b", "x \"1\"", "\"c\" \"d\"", "\"", ""};
        QCOMPARE(cmd.Words(), words);
        QCOMPARE(cmd.getArguments(), QString("\"a b\" x \"1\" \"c\" \"d\" \" "));
    }

    void ValuesMayComeInOneWord()
    {
        const ScriptCmd cmd("set_property", "radix", {"hex  \"a b\" bin", ""});
        QCOMPARE(cmd.Values(), QStringList({"hex", "a b", "bin"}));
    }
};

QTEST_GUILESS_MAIN(ScriptCmdTest)
#include "script_cmd_test.moc"
