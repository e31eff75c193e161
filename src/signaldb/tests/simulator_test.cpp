#include "foundation/tests/standins/run_tool.h"
#include "foundation/tests/standins/test_files.h"
#include "signaldb/tests/database_text.h"
#include "signaldb/vcd/vcd_reader.h"

#include <QTemporaryDir>
#include <QTest>

/// Lets a simulator dump a design and print the values it settled on, and compares.
class SimulatorTest : public QObject
{
    Q_OBJECT

private slots:
    void StoresTheValuesThatTheSimulatorPrints();
};

static const QByteArray design = R"(
module sub(input clk, input [7:0] d, output reg [99:0] wide);
    reg half = 0;
    always @(posedge clk) begin
        wide = 0;           // held for no time
        wide = {d, 84'bz, d};
        half = ~half;
    end
endmodule

module top;
    reg clk = 0;
    reg [7:0] count = 8'hfe;
    wire [99:0] wide;
    sub u(clk, count, wide);
    always #5 clk = ~clk;
    always @(negedge clk) count <= count + 1;
    initial begin
        $dumpfile("dump.vcd");
        $dumpvars;
        repeat (300) begin
            $strobe("%0d %b %b %b %b %b %b %b", $time, top.clk, top.count, top.wide, top.u.clk, top.u.d, top.u.wide, top.u.half);
            #1;
        end
        $finish;
    end
endmodule
)";

void SimulatorTest::StoresTheValuesThatTheSimulatorPrints()
{
    const QTemporaryDir folder;
    WriteFile(folder.filePath("top.v"), design);
    QCOMPARE(RunTool("iverilog", {"-otop", "top.v"}, folder.path()).output, "");
    const QByteArray printed = RunTool("vvp", {"top"}, folder.path()).output.toUtf8();

    const QString database = folder.filePath(QStringLiteral("dump.sdf"));
    VcdReader reader;
    reader.SetFileNames(folder.filePath(QStringLiteral("dump.vcd")), database);
    QCOMPARE(reader.Run(), 0);
    SignalDataBaseDecoder decoder;
    SdfFileLocal file;
    file.setFileName(database);
    QCOMPARE(decoder.Open(&file), 0);
    QHash<QString, const SignalInfo *> signalsByName;
    for (const SignalInfo *signal : decoder.GetSignalInfoList())
        signalsByName.insert(signal->getName(), signal);

    const char *const names[] = {"/top/clk", "/top/count",  "/top/wide",  "/top/u/clk",
                                 "/top/u/d", "/top/u/wide", "/top/u/half"};
    QCOMPARE(signalsByName.size(), std::size(names));
    int lines = 0;
    for (QByteArray line : printed.split('\n')) {
        const QByteArrayList words = line.replace('x', '0').replace('z', '0').split(' ');
        if (words.size() != 1 + std::size(names))
            continue;
        ++lines;
        for (qsizetype i = 0; i < qsizetype(std::size(names)); ++i) {
            const SignalInfo *signal = signalsByName.value(QString::fromLatin1(names[i]));
            QVERIFY(signal);
            const SignalValue *value = decoder.FindSignalValue({signal->getId(), words[0].toULongLong()});
            QVERIFY(value);
            QCOMPARE(ToBinary(value->getValueBuffer(), signal->getWidthInBits()), words[i + 1]);
        }
    }
    QCOMPARE(lines, 300);
}

QTEST_GUILESS_MAIN(SimulatorTest)
#include "simulator_test.moc"
