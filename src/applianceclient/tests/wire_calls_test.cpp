/*
 * Runs a client against a scripted appliance and checks what goes out as requests, what comes back
 * as codes and values, and what ends up in memory or on disk. A test first scripts replies with
 * On(), then makes the call, then compares; where one test scripts the same call twice, it counts
 * on the later script taking effect. The data-driven tests store the call itself as a column, so
 * the code in a row's lambda runs long after the function that added the row has returned. Result
 * codes are compared as text, where an empty string stands for no code at all.
 */
#include "applianceclient/commands/vs_ibert.h"
#include "applianceclient/files/vt_rfm_file_item.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/tests/standins/result_codes.h"
#include "applianceclient/tests/standins/scripted_appliance.h"
#include "applianceclient/transport/eye_scan_handler.h"
#include "applianceclient/transport/eye_scan_proxy.h"
#include "applianceclient/transport/vt_grpc_client.h"
#include "capturetypes/capture_ranges.h"
#include "capturetypes/capture_state.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"

#include <future>
#include <QDirIterator>
#include <QTemporaryDir>
#include <QTest>

using Call = std::function<ZemRes(VtGrpcClient &)>;
using Then = ScriptedAppliance::Then;
using enum ScriptedAppliance::Then;

/// The fields of the calls, and what becomes of replies that no sound appliance gives.
class WireCallsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void SendsTheFields_data();
    void SendsTheFields();
    void ReadsASession();
    void ReadsStatesAndConfigurations();
    void TellsFailureFromSuccess_data();
    void TellsFailureFromSuccess();
    void TakesNoMoreThanFits();
    void DownloadsSafely_data();
    void DownloadsSafely();
    void KeepsTheOldFileOnAFullDisk();
    void CutsOffAStreamWhoseAbortFails();
    void EndsEveryEyeScan();

private:
    // Declared before the client, so at destruction the client goes first. Between tests it is the
    // other way round: init() replaces the appliance while the previous client still exists.
    std::unique_ptr<ScriptedAppliance> appliance;
    std::unique_ptr<VtGrpcClient> client;
};

namespace
{

// The general failure code. The rows expect it for a broken connection, for a refusal whose reason
// carries no code, for replies that don't fit the request and for target paths outside the
// download folder.
const QString network = "90010001";

VtCfgUser Ann()
{
    VtCfgUser ann("ann", "old");
    ann.setFullName("Ann Lee");
    ann.setEmailAddress("ann@lab");
    ann.setRole(VtCfgUser::Administrator);
    // No expected request has a field for this, so the account rows also show that it stays
    // behind.
    ann.setOnline(true);
    return ann;
}

VtCfgSession Bench()
{
    VtCfgSession session;
    session.setUuid(3);
    session.setName("bench");
    session.setNotes("left");
    session.setAllowedUser({"ann", "bob"});
    // The session takes ownership; the returned pointer only serves to fill in the unit while the
    // session holds it.
    VtCfgLogicalUnit *unit = session.AddLogicalUnit(std::make_unique<VtCfgLogicalUnit>());
    unit->setUuid(7);
    unit->setName("unit");
    unit->setNotes("new");
    unit->setUsedLanes({0, 2});
    // Neither SessionAdd nor SessionUpdate is expected to send the memory, so a unit that carries
    // one shows that it is left out.
    unit->setMemory(64);
    return session;
}

// Adds one row for SendsTheFields(). The call's name is also the key under which the appliance is
// asked for its requests, and the list holds one text per message, so a streaming call has
// several. The running number keeps row names unique across all groups; inserting a row renumbers
// those after it.
void Sends(const char *call, const QStringList &requests, const Call &make)
{
    static int row = 0;
    QTest::addRow("%s %d", call, ++row) << call << requests << make;
}

void AccountAndSessionRows()
{
    // Static because the lambdas capture nothing and run after this function has returned; a plain
    // local could not be used there.
    static const VtCfgUser ann = Ann();
    static const VtCfgSession bench = Bench();
    const QString info =
        R"(userInfo { fullName: "Ann Lee" userName: "ann" role: 1 emailAddress: "ann@lab" })";
    const QString name = R"(userInfo { userName: "ann" })";
    Sends("AddUser", {info + R"( password: "old")"}, [](auto &client) { return client.AddUser(&ann); });
    Sends("EditUser", {info}, [](auto &client) { return client.EditUser(&ann); });
    Sends("DeleteUser", {name}, [](auto &client) { return client.DeleteUser(&ann); });
    // The old password comes from the user record, and only the new one is an argument.
    Sends("ChangePassword", {name + R"( password: "old" newPassword: "new")"},
          [](auto &client) { return client.ChangePassword(&ann, "new"); });
    Sends("SessionAdd",
          {R"(sessionInfo { uuid: 3 name: "bench" notes: "left" logicalUnit { uuid: 7 name: "unit" )"
           R"(notes: "new" usedLanes: 0 usedLanes: 2 } users { allowedUsers: "ann" allowedUsers: "bob" } })"},
          [](auto &client) { return client.SessionAdd(&bench); });
    // An update splits the session into three parts, while SessionAdd nests the units and users
    // inside sessionInfo.
    Sends("SessionUpdate",
          {R"(sessionUpdate { uuid: 3 name: "bench" notes: "left" } usersUpdate { allowedUsers: "ann" )"
           R"(allowedUsers: "bob" } logicUnitUpdate { uuid: 7 name: "unit" usedLanes: 0 usedLanes: 2 )"
           R"(notes: "new" })"},
          [](auto &client) { return client.SessionUpdate(&bench); });
    Sends("SessionRemove", {"uuid: 3"}, [](auto &client) { return client.SessionRemove(&bench); });
    // Disconnecting travels as a SessionUse request with disconnect set. The client UUID is not an
    // argument, so the null UUID is expected in its place.
    Sends("SessionUse",
          {R"(sessionUuid: 3 userName: "ann" disconnect: true )"
           R"(clientUuid: "{00000000-0000-0000-0000-000000000000}" dataPortNr: 6000 force: true )"
           "closeClient: false"},
          [](auto &client) { return client.DisconnectSession(3, "ann", 6000, true, false); });
}

void CaptureRows()
{
    // The receive rate of 6600000000 is above 4294967295, so it would not survive a 32-bit field
    // or variable. The memory segments are handed over as 1, 0 and expected as 0, 1, and segment 0
    // shows only its size because a zero uuid is not printed.
    Sends("SendProjectFile",
          {R"(sessionUuid: 1 logicalUnitUuid: 2 fileName: "a.vpf" fileContent: "xml" txLaneRate: 3 )"
           "rxLaneRate: 6600000000 nrOfLanes: 4 memorySegment { size: 256 } memorySegment { uuid: 1 "
           R"(size: 128 } ipUuid: "id" ibertMode: true xceiverType: "gtyu" xceiverEqual: DFE ecoId: 5)"},
          [](auto &client) {
              return client.SendProjectFile({1,
                                             2,
                                             "a.vpf",
                                             "xml",
                                             3,
                                             6'600'000'000,
                                             4,
                                             "gtyu",
                                             VtCfgLogicalUnit::DFE,
                                             {{1, 128}, {0, 256}},
                                             "id",
                                             5,
                                             true,
                                             2});
          });
    // The numbers all differ, so two swapped fields would show up in the comparison.
    Sends("CaptureRanges",
          {"logicalUnitUuid: 7 captureUnitIndex: 2 sampleWidth: 3 ipMemory: 4 transferType: Streaming "
           "nrOfCaptures: 5 samplesPerCapture: 6 samplesPerCaptureChanged: true triggerPosition: 8 "
           "ipType: ExtendedWidthIp"},
          [](auto &client) {
              CaptureRangesRequest query;
              query.setSampleWidth(3);
              query.setIpMemory(4);
              query.setTransferType(CaptureConfigVantel::Streaming);
              query.setNrOfCaptures(5);
              query.setSamplesPerCapture(6);
              query.setSamplesPerCaptureChanged(true);
              query.setTriggerPosition(8);
              query.setIpType(9);
              // Only the request matters here; what the reply puts into the ranges is not looked
              // at.
              CaptureRangesReply ranges;
              return client.CaptureRanges(7, 2, query, ranges);
          });
    // Trigger latency is not set below and is still expected as 0, so the client must write that
    // field explicitly. The second argument, also 0, leaves no trace in the text.
    Sends(
        "SetCaptureConfig",
        {R"(logicalUnitUuid: 7 data: "xml" vantelConfig { ruvirInfo { name: "a" width: 8 isTrigger: true } )"
         R"(samplesFile: "a.sdf" manualDataDownload: true dataPadding: 2 samplingFrequency: 3 )"
         "crossTriggerFrequency: 4 triggerLatency: 0 }"},
        [](auto &client) {
            CaptureConfigVantel config;
            config.AddSignal({"a", 8, true});
            config.setSamplesFile("a.sdf");
            config.setManualDataDownload(true);
            config.setDataPadding(2);
            config.setSamplingFrequency(3);
            config.setCrossTriggeringFrequency(4);
            return client.SetCaptureConfig(7, 0, "xml", &config);
        });
}

void DiagnosticRows()
{
    // Passed to two rows that both expect value 6, so if the first call changed the word, the
    // second row's request would differ.
    static unsigned word = 6;
    const QString access = "mmrAcces { type: 3 mode: 4 addr: 5 data { value: 6 mask: 7 } }";
    Sends("MmrAccess", {"write: true address: 1 data: 2 mask: 3"},
          [](auto &client) { return client.MmrWrite(1, 2, 3); });
    Sends("MmrAccesRuvir", {"bank: 1 index: 2 " + access},
          [](auto &client) { return client.MmrAccessRuvir(1, 2, 3, 4, 5, word, 7); });
    Sends("MmrAccesIp", {"linkIndex: 2 " + access},
          [](auto &client) { return client.MmrAccessIp(2, 3, 4, 5, word, 7); });
    // The caller names only the kind; the delay of 30000 is filled in by the client.
    Sends("KeepAlive", {"start: true setMaxDelay: true maxDelay: 30000"},
          [](auto &client) { return client.KeepAlive(KeepAliveKind::Start); });
    // The image is one byte longer than a piece of 32768 bytes, which forces a second message. Its
    // address is 16 + 32768 = 32784, start appears only in the first message and last only in the
    // second. The long piece is shown by its length.
    Sends("ProgramFlash",
          {R"(target: 1 start: true address: 16 data: "<32768>")",
           R"(target: 1 last: true address: 32784 data: "x")"},
          [](auto &client) {
              const QByteArray image(32769, 'x');
              return client.ProgramFlash(1, 16, &image);
          });
    Sends("IbertConfig",
          {"logicalUnitUuid: 7 ibertConfig { channelIndex: 1 prbsType: Prbs31 txDiffCtrl: 800 "
           "rxInvPolarity: true txReset: true }"},
          [](auto &client) {
              VsIbertConfig lane;
              lane.setChId(1);
              lane.setPrbsType(VsIbertConfig::Prbs31);
              lane.setTxDiffCtrl(800);
              lane.setRxInvPolarity(true);
              lane.setTxReset(true);
              VsCmdConfigIbert command;
              command.setLinkUuid(7);
              command.AddConfig(1, lane);
              return client.ConfigIbert(command);
          });
    Sends("EyeScanControl",
          {"logicalUnitUuid: 7 config { chId: 1 scanType: HighRes } config { chId: 2 } start: true"},
          [](auto &client) {
              VsCmdEyeScanControl command;
              command.getRequest()->setStart(true);
              command.getRequest()->AddConfig({1, VsEyeScanRequest::HighRes});
              // A scan type of 9 is expected to go out without any scanType, unlike HighRes in the
              // config before it.
              command.getRequest()->AddConfig({2, 9});
              return client.EyeScanControl(7, command);
          });
}

void DatabaseRows()
{
    // These are handed to calls that take variables rather than plain values, so they must outlive
    // this function just like the rows.
    static int id = 9;
    static QList<int> ids{4, 5};
    static QString output;
    Sends("SdfExpandBus", {R"(fileName: "a" busId: 2 newBusId: 4 newBusId: 5)"},
          [](auto &client) { return client.SdfExpandBus("a", 2, ids, nullptr); });
    Sends("SdfCreateBus", {R"(fileName: "a" signalId: 3 signalId: 1 newBusId: 9 newBusName: "b")"},
          [](auto &client) {
              // The assignment yields the variable itself, so the call gets id freshly reset to 9,
              // whatever an earlier call left in it. The signals 3, 1 must keep the order given.
              return client.SdfCreateBus("a", {3, 1}, id = 9, "b", nullptr);
          });
    Sends("SdfSwapBus", {R"(fileName: "a" busId: 2 newBusId: 9)"},
          [](auto &client) { return client.SdfSwapBus("a", 2, id = 9, nullptr); });
    // Plain numbers in the arguments are expected on the wire as named values, so this row pins
    // the mapping as well as the fields.
    Sends("SdfExport",
          {R"(sdfFile: "a" ranges: "2,5-9" selectedSignals: SelectedSignals selectedSignalIds: 8 )"
           "fileFormat: Vcd radix: SignBit"},
          [](auto &client) { return client.SdfExport("a", 7, "2,5-9", 2, {8}, 3, 4, output, nullptr); });
}

QString Piece(const QByteArray &content) { return " fileData: " + ScriptedAppliance::Packed(content); }
// First message of a download, carrying the first half of the content. Together with Whole() it
// makes "new file", which the rows look for on disk.
QString Begin(const QString &name) { return "startOfFile: true fileName: \"" + name + '"' + Piece("new "); }
// Last message of a download: the rest of the content, the end mark and the success flag. Rows
// that leave out either the end mark or the flag expect the old file to stay.
QString Whole() { return "endOfFile: true success: true" + Piece("file"); }

/// Every file below the folder, as "path=content".
QStringList FilesIn(const QDir &folder)
{
    QStringList files;
    // Hidden files are included so that a leftover temporary file with a leading dot would be seen
    // too. Empty folders don't show up.
    for (QDirIterator entry(folder.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         entry.hasNext();) {
        QFile file(entry.next());
        file.open(QIODevice::ReadOnly);
        files.append(folder.relativeFilePath(file.fileName()) + '=' + file.readAll());
    }
    // The iterator promises no order, and the lists are compared element by element.
    files.sort();
    return files;
}

} // namespace

// Qt Test runs this before each test function and before each data row, so no script or recorded
// request carries over. If the comparison fails, the test that would follow is not run.
void WireCallsTest::init()
{
    appliance = std::make_unique<ScriptedAppliance>();
    client = std::make_unique<VtGrpcClient>();
    QCOMPARE(CodesOf(client->Start(appliance->getAddress(), 5000)), "");
}

// The columns must stay in the order in which Sends() streams its values.
void WireCallsTest::SendsTheFields_data()
{
    QTest::addColumn<QString>("call");
    QTest::addColumn<QStringList>("requests");
    QTest::addColumn<Call>("make");
    AccountAndSessionRows();
    CaptureRows();
    DiagnosticRows();
    DatabaseRows();
}

void WireCallsTest::SendsTheFields()
{
    QFETCH(QString, call);
    QFETCH(Call, make);
    // ProgramFlash sends several messages and needs a scripted reply after which the appliance
    // keeps reading. The other calls must succeed on what the appliance answers by itself.
    appliance->On("ProgramFlash", {"success: true"}, ReadOn);
    QCOMPARE(CodesOf(make(*client)), "");
    QTEST(appliance->Requests(call), "requests");

    // The same call on a client that was never started must fail with its own code. This is the
    // second run of the lambda in each row, so a lambda must be repeatable.
    VtGrpcClient unstarted;
    QCOMPARE(CodesOf(make(unstarted)), "8000000f");
}

void WireCallsTest::ReadsASession()
{
    // The reply leaves out isFunctional, which must then read as true; the second reply below sets
    // it to false explicitly.
    appliance->On("GetSessionInfo", {R"(success: true sessionInfo { uuid: 3 users { allowedUsers: "bob" }
        logicalUnit { uuid: 7 memory: 64 usedLanes: 300 connectorId: 0x20005 projectFile: "a.vpf" }
        state { inUse: true userName: "ann" clientUuid: "00000000-0000-0000-0000-000000000001" } })"});
    // The result hands over a raw pointer, and the caller has to delete the session.
    const std::unique_ptr<VtCfgSession> session(client->GetSessionInfoByUuid(3).getValue());
    QVERIFY(session && session->getIsFunctional() && session->getState().getInUse());
    QCOMPARE(session->getAllowedUsers(), QStringList{"bob"});
    QCOMPARE(session->getState().getClientUuid(), QUuid(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1));
    const VtCfgLogicalUnit *unit = session->LogicalUnitByUuid(7);
    // Lanes are kept in 8 bits, so 300 becomes 300 - 256 = 44.
    QCOMPARE(unit->getUsedLanes(), QList<quint8>{44});
    // The connector id packs two numbers: 0x20005 is slot 2 in the upper 16 bits and connector 5
    // in the lower ones.
    QCOMPARE(unit->getConnectorIds().first().slotNr, 2);
    QCOMPARE(unit->getConnectorIds().first().connectorNr, 5);
    QCOMPARE(unit->getProjectFileName(), "a.vpf");

    appliance->On("GetSessionInfo", {"success: true sessionInfo { isFunctional: false }"});
    QVERIFY(!std::unique_ptr<VtCfgSession>(client->GetSessionInfoByIndex(0).getValue())->getIsFunctional());
}

void WireCallsTest::ReadsStatesAndConfigurations()
{
    appliance->On("CaptureState", {"success: true state: 9 captureNr: 2 sampleNr: 3 transferAborted: true"});
    CaptureInfo info;
    client->CaptureState(7, 0, info);
    // Without success the call must fail and leave info as the first reply filled it, so the
    // checks below still see captureNr 2 and not state 1. State 9 of the first reply reads as
    // Done.
    appliance->On("CaptureState", {"state: 1"});
    QVERIFY(client->CaptureState(7, 0, info).HasError());
    QCOMPARE(info.getState(), CaptureInfo::Done);
    QCOMPARE(info.getCaptureNr(), 2u);
    QCOMPARE(info.getSampleNr(), 3u);
    QVERIFY(info.getTransferAborted() && !info.getCaptureAborted() && !info.getEncodingAborted());

    appliance->On("GetCaptureConfig", {"success: true found: true nrOfCapturesRequested: 2 nrOfCaptures: 3 "
                                       "triggerCounterValue: 4 manualDataDownload: true"});
    bool found = false;
    CaptureConfigVantel config;
    client->GetCaptureConfig(7, 0, found, config);
    // The reply's manualDataDownload is expected not to reach the config. Of the two capture
    // counts the requested one, 2, is taken, and a reply without a transfer mode reads as Burst.
    QVERIFY(found && !config.getManualDataDownload());
    QCOMPARE(config.getTransferMode(), CaptureConfigVantel::Burst);
    QCOMPARE(config.getNrOfCapturesRequested(), 2u);
    QCOMPARE(config.getTriggerCounterValue(), 4);

    // The success flag is missing, so the call reports an error, yet the lane states in the reply
    // must still be delivered. That differs from CaptureState above, which leaves its output
    // alone.
    appliance->On("IbertState", {"ibertState { channelIndex: 1 locked: true bits: 1e9 errors: 2 }"});
    VsIbertState lanes;
    QVERIFY(client->ReqIbertState(VsCmdIbertState(), lanes).HasError());
    QCOMPARE(lanes.StatesCount(), 1);
    QCOMPARE(lanes.StateAt(0)->getErrors(), 2.0);
}

void WireCallsTest::TellsFailureFromSuccess_data()
{
    QTest::addColumn<QString>("call");
    QTest::addColumn<QStringList>("replies");
    QTest::addColumn<Then>("then");
    QTest::addColumn<QString>("lastError");
    QTest::addColumn<Call>("make");
    QTest::addColumn<QString>("codes");
    // Kept apart from the codes because a warning gives a code without being a failure.
    QTest::addColumn<bool>("failed");
    // One empty reply, which counts as a refusal because success is not set. An empty list, by
    // contrast, means that no reply comes at all.
    const QStringList no{""};
    const QString error = "error { error: 5 severity: Error }";
    const QString warning = "error { error: 6 severity: Warning }";
    const auto row = [](const char *name, const char *call, const QStringList &replies, Then then,
                        const QString &lastError, const Call &make, const QString &codes,
                        bool failed = true) {
        QTest::newRow(name) << call << replies << then << lastError << make << codes << failed;
    };

    const Call close = [](auto &client) { return client.CloseProjectFile(1); };
    // After a refusal the client asks for LastError; the warning and the error must both arrive,
    // in that order.
    row("a reason", "CloseProjectFile", no, End, warning + error, close, "6 5");
    row("no reason", "CloseProjectFile", no, End, "", close, network);
    row("a reason without a code", "CloseProjectFile", no, End, "error { severity: Error }", close, network);
    // The reply is the same refusal, but a reason that holds nothing worse than a warning does not
    // make the result an error.
    row("only a warning", "CloseProjectFile", no, End, warning, close, "6", false);
    // LastError would offer code 5 here, but a broken connection must be reported as such.
    row("broken", "CloseProjectFile", {}, Break, error, close, network);
    // A refused login can't pass for a success even if the reason is only a warning, so the
    // general code is added after 6.
    row(
        "a login refused with a warning", "ConnectUser", no, End, warning,
        [](auto &client) { return ZemRes(client.ConnectUser("a", "b", {}, 5000)); }, "6 " + network);
    row(
        "no count", "SessionCount", {"sessions: -1"}, End, error,
        [](auto &client) { return ZemRes(client.SessionCount()); }, "5");
    // LastError offers code 5, yet the general code is expected: this call does not take its
    // reason from there.
    row(
        "an address refused without a code", "SetNicAddress", no, End, error,
        [](auto &client) {
            VtCfgVantel vantel;
            return client.SetNicAddress(VtCfgNic(&vantel), {}, {}, {}, 0);
        },
        network);
    row(
        "two words for one", "MmrAccesIp", {"success: true data: 1 data: 2"}, End, "",
        [](auto &client) {
            unsigned word = 0;
            return client.MmrAccessIp(0, 0, 0, 0, word, 0);
        },
        "90040001");

    const Call flash = [](auto &client) {
        // Four pieces: three of 32768 bytes make 98304, and 1696 remain. The appliance can
        // therefore refuse while there is still more to send.
        const QByteArray image(100'000, 'x');
        return client.ProgramFlash(0, 0, &image);
    };
    row("flash refused", "ProgramFlash", no, ReadOn, error, flash, "5");
    // Two refusals in one stream must still give the reason once.
    row("flash refused twice", "ProgramFlash", {"", ""}, End, error, flash, "5");
    row("flash broken", "ProgramFlash", {"success: true"}, Break, "", flash, network);
    row(
        "project stream broken", "StreamProjectFile", {}, Break, "",
        [](auto &client) { return client.StreamProjectFile(1, 2, "a", "xml"); }, "90010007");

    const Call exportAll = [](auto &client) {
        QString output;
        return client.SdfExport("a", 0, "", 0, {}, 1, 0, output, nullptr);
    };
    row("export broken", "SdfExport", {"progress: 5"}, Break, "", exportAll, network);
    row("export refused", "SdfExport", no, End, error, exportAll, "5");
    // An aborted export is neither a failure nor a source of codes.
    row("export aborted", "SdfExport", {"aborted: true"}, End, "", exportAll, "", false);
    // The last message may come without data. The appliance then leaves the stream open, so the
    // client has to finish on the end mark and not wait for the stream to close.
    row(
        "a file's end without data", "DownloadFile", {Begin("a"), "endOfFile: true success: true"}, Hang, "",
        [](auto &client) { return client.StreamFile("a", [](auto...) {}); }, "", false);
    row(
        "a stream that the appliance gave up", "DownloadFile", {Begin("a"), "aborted: true"}, End, "",
        [](auto &client) { return client.StreamFile("a", [](auto...) {}); }, network);
    // DownloadFileAbort() called from the callback does not count as a request to end this stream,
    // so its abort stays a failure, as in the row before.
    row(
        "a stream that ended with another download", "DownloadFile", {Begin("a"), "aborted: true"}, End, "",
        [](auto &client) { return client.StreamFile("a", [&](auto...) { client.DownloadFileAbort(); }); },
        network);
}

void WireCallsTest::TellsFailureFromSuccess()
{
    QFETCH(QString, call);
    QFETCH(QStringList, replies);
    QFETCH(Then, then);
    QFETCH(QString, lastError);
    QFETCH(Call, make);
    appliance->On(call, replies, then);
    // Scripted for every row, including those whose expected codes show that the reason must not
    // be used.
    appliance->On("LastError", {lastError});
    const ZemRes result = make(*client);
    QTEST(CodesOf(result), "codes");
    QTEST(result.HasError(), "failed");
}

void WireCallsTest::TakesNoMoreThanFits()
{
    QByteArray memory;
    // Refills the eight bytes with dots before each call, so a byte written beyond the four
    // requested ones is visible. The pointer goes into memory, which must not be resized while a
    // call uses it.
    const auto buffer = [&] { return reinterpret_cast<uchar *>(memory.fill('.', 8).data()); };

    // Each read asks for four bytes. Eight arriving bytes are cut to four, a claim of 4000 with
    // two bytes delivered counts as two, and a count of -1 as none. None of these is an error.
    const std::pair<QString, QByteArray> reads[] = {{R"(data: "abcdefgh" bytesRead: 8)", "abcd...."},
                                                    {R"(data: "ab" bytesRead: 4000)", "ab......"},
                                                    {R"(data: "ab" bytesRead: -1)", "........"}};
    for (const auto &[reply, expected] : reads) {
        appliance->On("FileRead", {"success: true " + reply});
        quint64 length = 4;
        QCOMPARE(CodesOf(client->FileRead(1, buffer(), length)), "");
        QCOMPARE(memory, expected);
        // The first untouched dot marks how many bytes were written: 4, 2 and 0.
        QCOMPARE(length, quint64(expected.indexOf('.')));
    }

    // Mapping is stricter than reading: exactly four bytes must arrive. Three or 99999 are refused
    // before anything is written, whatever size the reply claims.
    for (const QByteArray &sent : {QByteArray("abcd"), QByteArray("abc"), QByteArray(99'999, 'a')}) {
        appliance->On("FileMap", {"success: true size: 1000000 buf: " + ScriptedAppliance::Packed(sent)});
        const bool fits = sent.size() == 4;
        QCOMPARE(CodesOf(client->FileMap(1, 0, 4, buffer())), fits ? "" : network);
        QCOMPARE(memory, fits ? "abcd...." : "........");

        uchar *start = buffer();
        // The burst scatters one range over two targets: its first byte goes to position 7 and the
        // next three to position 0, which turns "abcd" into "bcd....a".
        MapBurstItem item(0, 1, start + 7);
        item.AddPiece(3, start);
        const QList<MapBurstItem *> items{&item};
        QCOMPARE(CodesOf(client->FileMapBurst(1, &items)), fits ? "" : network);
        QCOMPARE(memory, fits ? "bcd....a" : "........");
    }
}

void WireCallsTest::DownloadsSafely_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<QStringList>("replies");
    QTest::addColumn<Then>("then");
    QTest::addColumn<bool>("keepPath");
    QTest::addColumn<QString>("codes");
    QTest::addColumn<QStringList>("files");
    const QString x = Begin("HOME/x");
    // Varies the replies for one fixed path. Unless a row says otherwise, the old file must
    // survive unchanged with nothing beside it.
    const auto reply = [](const char *name, const QStringList &replies, const QString &codes,
                          const QStringList &files = {"log/x=old"}, Then then = End) {
        QTest::newRow(name) << "HOME/x" << replies << then << true << codes << files;
    };
    reply("whole", {x, "progress: 50", Whole()}, "", {"log/x=new file"});
    // The name the appliance sends has no say in where the file is stored; the requested path
    // decides.
    reply("under another name", {Begin("HOME/.config/autostart/x.desktop"), Whole()}, "", {"log/x=new file"});
    reply("no beginning", {Whole()}, network);
    reply("broken", {x}, network, {"log/x=old"}, Break);
    reply("ended early", {x}, network);
    // The middle piece can't be unpacked, and the appliance leaves the stream open, so the client
    // must give up by itself.
    reply("damaged", {x, R"(fileData: "rubbish")", Whole()}, network, {"log/x=old"}, Hang);
    reply("refused at the end", {x, "endOfFile: true"}, network);
    reply("aborted", {x, "aborted: true"}, "");

    // Varies the requested path while the replies stay those of a good download.
    const auto file = [&](const char *name, const QString &path, const QString &codes,
                          const QStringList &files = {"log/x=old"}, bool keepPath = true) {
        QTest::newRow(name) << path << QStringList{x, Whole()} << End << keepPath << codes << files;
    };
    // Only the leading HOME/ is dropped. Removing it wherever it occurs would turn MYHOME/x into
    // MYx.
    file("with its path", "HOME/MYHOME/x", "", {"log/MYHOME/x=new file", "log/x=old"});
    // Without its path only the last part, x, counts, so the dots before it have no effect.
    file("without its path", "HOME/../../x", "", {"log/x=new file"}, false);
    file("out and in again", "HOME/../log/x", "", {"log/x=new file"});
    file("out of the folder", "HOME/../x", network);
    // The target lies in log2, whose name starts with log. Comparing bare path prefixes would let
    // it through.
    file("into a folder that begins alike", "HOME/../log2/x", network);
    // Even without its path the last part can be "..", which names the parent folder and must be
    // refused.
    file("the folder above", "HOME/..", network, {"log/x=old"}, false);
    // The old x is a file, so no folder of that name can be made for y.
    file("below a file", "HOME/x/y", "80050001");
}

void WireCallsTest::DownloadsSafely()
{
    QFETCH(QString, file);
    QFETCH(QStringList, replies);
    QFETCH(Then, then);
    QFETCH(bool, keepPath);
    const QTemporaryDir folder;
    // The download folder is a subfolder of the temporary one, so a file written one level too
    // high still shows up in the listing below.
    WriteFile(folder.filePath("log/x"), "old");
    appliance->On("DownloadFile", replies, then);
    bool aborted = false;
    QTEST(CodesOf(client->DownloadFile(file, folder.filePath("log"), keepPath, &aborted)), "codes");
    QTEST(FilesIn(folder.path()), "files");
    // An abort gives no code, so this flag is the only way for the caller to tell it from a
    // finished download.
    QCOMPARE(aborted, replies.last() == "aborted: true");
}

void WireCallsTest::KeepsTheOldFileOnAFullDisk()
{
    const QTemporaryDir folder;
    WriteFile(folder.filePath("x"), "old");
    appliance->On("DownloadFile", {Begin("HOME/x"), Whole()});
    ZemRes result;
    {
        // The limit of 5 lets the first piece of 4 bytes through and stops the second, which would
        // make 8. The block ends the limit before the results are checked.
        const SmallDisk disk(5);
        result = client->DownloadFile("HOME/x", folder.path(), false);
    }
    QCOMPARE(CodesOf(result), "80050001");
    QVERIFY(result.getErrMsgs(false).contains(": File too large."));
    QCOMPARE(FilesIn(folder.path()), QStringList{"x=old"});
}

void WireCallsTest::CutsOffAStreamWhoseAbortFails()
{
    const QTemporaryDir folder;
    appliance->On("DownloadFile", {Begin("HOME/x")}, Hang);
    appliance->On("DownloadFileAbort", {}, Break);
    auto download = std::async([&] { return client->DownloadFile("HOME/x", folder.path(), false); });
    // The abort must not come before the download has reached the appliance, or there would be
    // nothing to cut off.
    EVENTUALLY(!appliance->Requests("DownloadFile").isEmpty());
    QCOMPARE(CodesOf(client->DownloadFileAbort()), network);
    // The appliance never ends this stream, so get() returns only if the failed abort made the
    // client cut it off locally.
    QCOMPARE(CodesOf(download.get()), network);
    QCOMPARE(FilesIn(folder.path()), QStringList());
}

void WireCallsTest::EndsEveryEyeScan()
{
    EyeScanHandler handler;
    const auto scan = [&](EyeScanProxy &proxy, const QStringList &replies, Then then) {
        appliance->On("EyeScanValue", replies, then);
        // The work holds a reference to the proxy, so the proxy has to live until its scan has
        // ended.
        return CodesOf(handler.AddChannel(&proxy, [this, &proxy](std::stop_token cancel) {
            return client->EyeScanValue(7, 1, &proxy, cancel);
        }));
    };

    EyeScanProxy whole;
    QStringList seen;
    connect(&whole, &EyeScanProxy::NewEyeScanValue, this, [&](const VsEyeScanValue &batch) {
        seen.append(QString("%1,%2%3")
                        .arg(batch.ValueAt(0).horizontalPos)
                        .arg(batch.ValueAt(0).verticalPos)
                        .arg(batch.getDone() ? " done" : ""));
    });
    connect(&whole, &EyeScanProxy::Ended, this, [&] { seen.append("ended"); });
    QCOMPARE(scan(whole, {"started: true", "value { xPos: 1 }", "value { yPos: 2 } done: true"}, Hang), "");
    // Each batch must arrive separately and in order, with "ended" after the one marked done,
    // although the appliance leaves the stream open.
    EVENTUALLY_EQUAL(seen, QStringList({"1,0", "0,2 done", "ended"}));

    // Adding a channel must fail both when the connection breaks and when the appliance stays
    // silent; the latter would otherwise block for good.
    for (const Then then : {Break, Hang}) {
        EyeScanProxy neverStarted;
        QCOMPARE(scan(neverStarted, {}, then), network);
        QVERIFY(neverStarted.getEnded() && !neverStarted.getStarted());
    }

    // All of these scans stay open together, so none may wait for another to free a thread. The
    // vector gets its final size at once because the handler keeps addresses of its elements.
    std::vector<EyeScanProxy> lanes(40); // more than any pool has threads
    for (EyeScanProxy &lane : lanes)
        QCOMPARE(scan(lane, {"started: true"}, Hang), "");
    handler.StopAll();
    // Checked without waiting, so StopAll() may return only after every scan has ended.
    QVERIFY(std::ranges::all_of(lanes, &EyeScanProxy::getEnded));
}

QTEST_GUILESS_MAIN(WireCallsTest)
#include "wire_calls_test.moc"
