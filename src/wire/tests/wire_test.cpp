/*
 * Pins down the bytes of messages from four protobuf schemas, and the calls that their gRPC
 * services offer. The _data functions give rows with a type name, the content in protobuf's text
 * format and the bytes in hex; the tests make the messages by name through the descriptor pool, so
 * a row needs no C++ type of its own. That only works once initTestCase has linked the schemas in,
 * which Qt Test runs before the other slots. The last test instead calls a real server within the
 * process.
 */
#include "DovGrpc.grpc.pb.h"
#include "Mediator.pb.h"
#include "Python.pb.h"
#include "VdGrpc.pb.h"

#include <google/protobuf/text_format.h>
#include <google/protobuf/util/message_differencer.h>
#include <grpcpp/grpcpp.h>
#include <QTest>

using google::protobuf::DescriptorPool;
using google::protobuf::Message;
using google::protobuf::MessageFactory;
using google::protobuf::MethodDescriptor;
using google::protobuf::TextFormat;

namespace
{
const DescriptorPool &schemas = *DescriptorPool::generated_pool();

// An empty message by its full name, such as "dovGrpc.Empty".
std::unique_ptr<Message> MakeMessage(const QByteArray &type)
{
    // The name has to be that of a type in a linked schema, because the pool gives null for
    // others. The prototype stays with the factory; New makes a separate message that the caller
    // owns.
    const auto *descriptor = schemas.FindMessageTypeByName(type.toStdString());
    return std::unique_ptr<Message>(MessageFactory::generated_factory()->GetPrototype(descriptor)->New());
}

// QFETCH looks the columns up by these names and types, in both tests that work on messages.
void AddMessageColumns()
{
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QByteArray>("bytes");
}

void AddMessage(const char *what, const char *type, const char *content, const char *bytes)
{
    // A null content stays a null QByteArray here, which differs from an empty one.
    // ReadsWhatOthersWrite depends on that difference.
    QTest::newRow(what) << QByteArray(type) << QByteArray(content) << QByteArray(bytes);
}
} // namespace

// Appliances, scripts and the mediator are built apart from this program, so every byte counts.
class WireTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void SpeaksTheAgreedBytes_data();
    void SpeaksTheAgreedBytes();
    void ReadsWhatOthersWrite_data();
    void ReadsWhatOthersWrite();
    void OffersEveryCall_data();
    void OffersEveryCall();
    void TellsACallerWhatAServerLacks();
};

void WireTest::initTestCase()
{
    // A schema is only linked in when one of its types is named.
    google::protobuf::LinkMessageReflection<dovGrpc::Empty>();
    google::protobuf::LinkMessageReflection<vdGrpc::Res>();
    google::protobuf::LinkMessageReflection<pythonGrpc::Empty>();
    google::protobuf::LinkMessageReflection<dbGrpc::Empty>();
}

void WireTest::SpeaksTheAgreedBytes_data()
{
    AddMessageColumns();
    // The first byte holds the field number and the wire type: 0x28 is 5 * 8 + 0, so field 5 as a
    // varint, and 01 is true.
    AddMessage("heartbeat", "dovGrpc.KeepAliveRequest", "heartBeat: true", "2801");
    // Varints carry 7 bits a byte, the lowest first: 30000 is 234 * 128 + 48, and 234 is 128 +
    // 106, which gives b0 ea 01.
    AddMessage("first heartbeat", "dovGrpc.KeepAliveRequest", "start: true setMaxDelay: true maxDelay: 30000",
               "0801180120b0ea01");
    AddMessage("last heartbeat", "dovGrpc.KeepAliveRequest", "stop: true", "1001");
    // An int32 is extended to 64 bits before it is written, so a negative one takes ten bytes. The
    // sint32 in the next row is zigzag coded instead, and -1 becomes 1.
    AddMessage("negative int32", "dovGrpc.KeepAliveRequest", "maxDelay: -1", "20ffffffffffffffffff01");
    AddMessage("negative sint32", "dovGrpc.ErrorReply", "error: -1", "0801");
    // The code as a signed number is -1878982655. Zigzag turns it into 2 * 1878982655 - 1 =
    // 3757965309, which takes five bytes.
    AddMessage("error 0x90010001", "dovGrpc.ErrorReply", "error: -1878982655", "08fdfff7ff0d");
    AddMessage("user", "dovGrpc.DeleteUserRequest", "userInfo { userName: 'ab' }", "0a0412026162");
    // The target is set to 0 but isn't in the bytes: a field without presence is left out when it
    // has its default value.
    AddMessage("fallback image", "dovGrpc.ProgramFlashRequest", "target: 0 last: true data: 'a'",
               "18012a0161");
    AddMessage("debug core", "dovGrpc.IpInfoRequest", "ecoId: 1 projectEcoid: 2", "38014002");
    AddMessage("register read", "dovGrpc.MmrAccessRequest", "write: false address: 16", "1010");
    AddMessage("hardware link", "dovGrpc.UnitLink", "maxLineRate: 1 maxTransceivers: 2 transceiver: 3",
               "10012802320103");
    AddMessage("session", "dovGrpc.SessionInfo", "uuid: 1", "0801");
    // Here false is written, as 3800, because the field tracks presence. A reader can tell it from
    // the row above, where the field isn't set at all. Dropping "optional" from such a field would
    // change the bytes.
    AddMessage("broken session", "dovGrpc.SessionInfo", "uuid: 1 isFunctional: false", "08013800");
    AddMessage("session use", "dovGrpc.SessionUseRequest",
               "connect: true clientName: 'a' irqPort: 2 force: false closeClient: false",
               "1801320161480250005800");
    // Nested messages carry their length: 09 counts the two bytes of uuid, four of usedLanes and
    // three of notes.
    AddMessage("session update", "dovGrpc.SessionUpdateRequest",
               "logicUnitUpdate { uuid: 1 usedLanes: [2, 3] notes: 'a' }", "1a0908011a020203220161");
    AddMessage("project file", "dovGrpc.SendProjectFileRequest",
               "ibertMode: true xceiverEqual: DFE ecoId: 5 ipType: ExtendedWidthIp", "5001600168057001");
    // A latency of 0 is written too, so it differs from one that isn't given.
    AddMessage("capture summary", "dovGrpc.CaptureConfigVantel", "triggerLatency: 0", "4000");
    // Field 16 is the first whose tag needs two bytes: 16 * 8 = 128 becomes 80 01.
    AddMessage("capture settings", "dovGrpc.GetCaptureConfigReply",
               "transferMode: Streaming triggerCounterContiguous: true samplingFrequency: 1",
               "18017001800101");
    AddMessage("capture start", "dovGrpc.CaptureStartStopRequest",
               "logicalUnitUuid: [7, 7] captureUnitIndex: [2, 5] start: true", "0a020707120202051801");
    // A double is eight bytes, the lowest first, so 1.0 ends in f03f.
    AddMessage("eye of a link", "dovGrpc.EyeScanValueReply", "value { value: 1 }", "120921000000000000f03f");

    // An empty login still counts as set, and goes out as 3a with the length 0.
    AddMessage("shut-down", "vdGrpc.RestartRequest", "requiresLogin: true login {} shutdown: true",
               "30013a004001");

    AddMessage("client may stay", "pythonGrpc.SessionConnectionRequest", "closeClient: false", "2800");
    AddMessage("window still open", "pythonGrpc.WaitGuiClosedReply", "timeout: true", "1001");
    // All three values are defaults without presence, so nothing is sent. An empty reply therefore
    // reads as a failure without a code or a text.
    AddMessage("plain failure", "pythonGrpc.Success", "success: false errCode: 0 errMsg: ''", "");
    // Numbers in a list are packed: one tag, the length 2, then both values.
    AddMessage("list of numbers", "pythonGrpc.GetCaptureRangeReply", "samplesPerCaptureList: [1, 2]",
               "2a020102");
    // A number without a name in the enum is kept, not refused, so a newer peer's value survives
    // the way through.
    AddMessage("unknown format", "pythonGrpc.WavesExportFormat", "type: 7", "0807");
    AddMessage("folder", "pythonGrpc.GetDirInfoReply",
               "dirInfoItem { type: Directory dirInfoItem { type: File } } success { success: true }",
               "0a0608023202080112020801");

    AddMessage("presence", "dbGrpc.Host", "uuid: 'ab' portNr: 5001", "0a026162108927");
}

void WireTest::SpeaksTheAgreedBytes()
{
    QFETCH(QByteArray, type);
    QFETCH(QByteArray, content);
    QFETCH(QByteArray, bytes);

    const std::unique_ptr<Message> sent = MakeMessage(type);
    // Parsing fails on a field or enum name that the schema lacks, so the rows pin down names as
    // well as numbers.
    QVERIFY(TextFormat::ParseFromString(content.toStdString(), sent.get()));
    QCOMPARE(QByteArray::fromStdString(sent->SerializeAsString()).toHex(), bytes);

    // The other direction: the agreed bytes, and not those just made, have to give the same
    // message.
    const std::unique_ptr<Message> received = MakeMessage(type);
    QVERIFY(received->ParseFromString(QByteArray::fromHex(bytes).toStdString()));
    QVERIFY(google::protobuf::util::MessageDifferencer::Equals(*received, *sent));
}

void WireTest::ReadsWhatOthersWrite_data()
{
    // A null content marks bytes that the parser has to refuse.
    const char *const refused = nullptr;
    AddMessageColumns();
    // The same list as above but unpacked, with the tag 28 before each number. A parser has to
    // take both forms.
    AddMessage("numbers one by one", "pythonGrpc.GetCaptureRangeReply", "samplesPerCaptureList: [1, 2]",
               "28012802");
    // The doubled backslash leaves the escape to the text format, which turns it into the byte ff.
    // A bytes field takes it, while the string field in the next row refuses it.
    AddMessage("data in any bytes", "pythonGrpc.ProjectFileSendRequest", "data: '\\xff'", "1a01ff");
    AddMessage("text that isn't UTF-8", "pythonGrpc.Name", refused, "0a01ff");
    // The length says 5, but only one byte follows.
    AddMessage("text that breaks off", "dovGrpc.ErrorReply", refused, "120561");
}

void WireTest::ReadsWhatOthersWrite()
{
    QFETCH(QByteArray, type);
    QFETCH(QByteArray, content);
    QFETCH(QByteArray, bytes);

    const std::unique_ptr<Message> received = MakeMessage(type);
    // Parsing has to succeed exactly when the row has a content. For a refused row there is
    // nothing left to compare.
    QCOMPARE(received->ParseFromString(QByteArray::fromHex(bytes).toStdString()), !content.isNull());
    if (content.isNull())
        return;
    const std::unique_ptr<Message> expected = MakeMessage(type);
    QVERIFY(TextFormat::ParseFromString(content.toStdString(), expected.get()));
    QVERIFY(google::protobuf::util::MessageDifferencer::Equals(*received, *expected));
}

void WireTest::OffersEveryCall_data()
{
    QTest::addColumn<QByteArray>("service");
    QTest::addColumn<int>("calls");
    QTest::addColumn<QByteArrayList>("streams"); // the other calls have one request and one reply
    // Spellings that must stay, since a gRPC request names its method in the path: a client that
    // asks for the old name would get UNIMPLEMENTED after a rename.
    QTest::addColumn<QByteArrayList>("oddNames");

    // The number counts all calls, with the streaming ones among them. The streams stand in the
    // order of the schema, because the lists are compared item by item.
    QTest::newRow("appliance management")
        << QByteArray("dovGrpc.DovGrpc") << 80
        << QByteArrayList{"ProgramFlash both",    "MsgStream both",       "StreamProjectFile both",
                          "DownloadFile replies", "SdfExpandBus replies", "SdfCreateBus replies",
                          "SdfSwapBus replies",   "SdfExport replies",    "EyeScanValue replies"}
        << QByteArrayList{"MmrAccess", "MmrAccesRuvir", "MmrAccesIp"};
    QTest::newRow("appliance director")
        << QByteArray("vdGrpc.VdGrpc") << 5 << QByteArrayList{"Restart replies", "SystemUpdate both"}
        << QByteArrayList{};
    QTest::newRow("automation") << QByteArray("pythonGrpc.PythonGrpc") << 76
                                << QByteArrayList{"ProjectFileSend requests", "GetProbes replies",
                                                  "ExportWaves replies", "GetVantelFile replies",
                                                  "MsgStream both"}
                                << QByteArrayList{"MakeRuvirBus"};
    QTest::newRow("mediator") << QByteArray("dbGrpc.DbGrpc") << 8 << QByteArrayList{}
                              << QByteArrayList{"StartRawMeldor", "Commmand"};
}

void WireTest::OffersEveryCall()
{
    QFETCH(QByteArray, service);
    QFETCH(int, calls);
    QFETCH(QByteArrayList, streams);
    QFETCH(QByteArrayList, oddNames);

    const auto *descriptor = schemas.FindServiceByName(service.toStdString());
    QVERIFY(descriptor);
    // Checked before the loop, which uses the expected number as its bound.
    QCOMPARE(descriptor->method_count(), calls);

    QByteArrayList found;
    for (int i = 0; i < calls; ++i) {
        const MethodDescriptor &call = *descriptor->method(i);
        if (call.client_streaming() || call.server_streaming())
            found << QByteArray::fromStdString(call.name()) + (!call.server_streaming()  ? " requests"
                                                               : call.client_streaming() ? " both"
                                                                                         : " replies");
    }
    QCOMPARE(found, streams);
    // The name is passed as the message, so a failure tells which call is gone.
    for (const QByteArray &name : oddNames)
        QVERIFY2(descriptor->FindMethodByName(name.toStdString()), name.constData());
}

// The client asks each appliance for its message stream and lives with this answer.
void WireTest::TellsACallerWhatAServerLacks()
{
    // Only LastError is overridden. The generated base class answers the other calls with
    // UNIMPLEMENTED.
    class EventServer : public dovGrpc::DovGrpc::Service
    {
        grpc::Status LastError(grpc::ServerContext *, const dovGrpc::LastErrorRequest *,
                               dovGrpc::LastErrorReply *reply) override
        {
            reply->add_error()->set_error(7);
            return grpc::Status::OK;
        }
    };
    // Declared before the server, which only borrows it, so that it is destroyed after the server.
    EventServer service;
    // No port is opened; the client comes in through the in-process channel.
    const std::unique_ptr<grpc::Server> server =
        grpc::ServerBuilder().RegisterService(&service).BuildAndStart();
    QVERIFY(server);
    const auto client = dovGrpc::DovGrpc::NewStub(server->InProcessChannel({}));

    grpc::ClientContext errorContext;
    dovGrpc::LastErrorReply errors;
    // Shows first that the channel and the service work, so that the failure below can only come
    // from the missing call.
    QVERIFY(client->LastError(&errorContext, {}, &errors).ok());
    QCOMPARE(errors.error(0).error(), 7);

    // A ClientContext serves one call, hence a second one.
    grpc::ClientContext streamContext;
    const auto stream = client->MsgStream(&streamContext);
    dovGrpc::MsgStreamReply reply;
    // Starting the stream reports no error. Read merely returns false, and the reason comes with
    // Finish.
    QVERIFY(!stream->Read(&reply));
    const grpc::Status status = stream->Finish();
    QCOMPARE(status.error_code(), grpc::StatusCode::UNIMPLEMENTED);
    // The text is empty, so a caller has only the code to go by.
    QCOMPARE(status.error_message(), std::string());
}

QTEST_GUILESS_MAIN(WireTest)
#include "wire_test.moc"
