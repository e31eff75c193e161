#include "foundation/results/zem_err_codes_base.h"
#include "foundation/results/zem_res.h"

#include <QTest>

class ZemResTest : public QObject
{
    Q_OBJECT

private slots:
    void EmptyResultIsSuccess()
    {
        ZemRes result;
        LogMessage::Type type = LogMessage::Error;
        bool showDialog = true;
        QVERIFY(!result.HasError());
        QCOMPARE(result.getErrMsgs(true, &type, &showDialog), QString());
        QCOMPARE(type, LogMessage::Info);
        QVERIFY(!showDialog);
    }

    void ReportsEachCodeOnceACall()
    {
        ZemRes result;
        result.AddErr("first", ZemResErr::Warning, false);
        result.AddErr("second", ZemResErr::Error, true);
        result.AddErr(7, "third", ZemResErr::Debug, false, false);
        result.AddErr(7, "fourth", ZemResErr::Debug, false, true);
        LogMessage::Type type;
        bool showDialog = true;
        QCOMPARE(result.getErrMsgs(true, &type, &showDialog), QString("first\nthird"));
        QCOMPARE(type, LogMessage::Warning);
        QVERIFY(!showDialog);
        QCOMPARE(result.getErrMsgs(true, &type), QString("second\nfourth"));
        QCOMPARE(type, LogMessage::Error);
    }

    void KeepsCodeZeroOnlyWithAMessageOfItsOwn()
    {
        ZemRes result;
        result.AddErr(0, "success", ZemResErr::Error, false, false);
        result.AddErr(0);
        QCOMPARE(result.ErrCount(), 0);
        result.AddErr("failure", ZemResErr::Error, false);
        QVERIFY(result.HasError());
    }

    void TakesTextsFromTheClientsCodes()
    {
        ZemErrCodesBase::GetInstance()->AddText(int(0x90000001), "No answer.");
        ZemRes result;
        result.AddErr(int(0x90000001));
        result.AddErr(0xab);
        QCOMPARE(result.ErrAt(0).getErrMsg(), QString("No answer. (ERROR : 0x90000001)"));
        QCOMPARE(result.ErrAt(1).getErrMsg(), QString("Unkown error. (ERROR : 0x000000ab)"));
        QCOMPARE(result.ErrAt(1).getSeverity(), ZemResErr::Error);

        // Some texts are templates that their reporter fills.
        ZemErrCodesBase::GetInstance()->AddText(2, "Can't read '%1' at %2.");
        result.AddErr(2);
        QCOMPARE(result.ErrAt(2).getErrMsg(), QString("Can't read '%1' at %2. (ERROR : 0x00000002)"));
    }

    void TellsTheLogAboutErrorsOnce()
    {
        QStringList lines;
        const auto log = [&lines](const QString &text, LogMessage::Type type, bool msgBox) {
            lines.append(QString("%1 %2 %3").arg(text).arg(type).arg(msgBox));
        };
        ZemRes result;
        result.AddErr(1, "careful", ZemResErr::Warning, false, true);
        ReportErrors(result, log);
        QCOMPARE(lines, QStringList());
        result.AddErr(2, "broken", ZemResErr::Error, false, false);
        ReportErrors(result, log);
        ReportErrors(result, log);
        QCOMPARE(lines, QStringList{"careful\nbroken 2 1"});
    }

    void MergesWithTheRightFlag()
    {
        ZemRes warning;
        warning.AddErr("careful", ZemResErr::Warning, false);
        warning.setShowDialog(false);

        ZemRes sum;
        sum.AddIfError(warning);
        QCOMPARE(sum.ErrCount(), 0);
        sum.AddErrs(warning);
        QVERIFY(sum.getShowDialog());
        sum += warning;
        QVERIFY(!sum.getShowDialog());
        QCOMPARE(sum.ErrCount(), 2);
        sum += sum;
        QCOMPARE(sum.ErrCount(), 4);
    }

    void AssigningAValueKeepsFormerEntries()
    {
        ZemResV<int> source;
        source.setValue(7);
        source.AddErr("late", ZemResErr::Error, false);
        source.setShowDialog(false);
        ZemResV<int> target;
        target.AddErr("early", ZemResErr::Warning, false);
        target = source;
        QCOMPARE(target.getValue(), 7);
        QCOMPARE(target.ErrCount(), 2);
        QVERIFY(target.getShowDialog());
    }
};

QTEST_GUILESS_MAIN(ZemResTest)
#include "zem_res_test.moc"
