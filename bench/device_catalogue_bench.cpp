// The start with the database of a full installation of the vendor's tool.

#include "foundation/files/zip_archive.h"
#include "fpga/catalogue/fpga_db.h"

#include <benchmark/benchmark.h>
#include <QTemporaryDir>

namespace
{

constexpr int deviceCount = 400;
constexpr int packageCount = 4;
constexpr int gradeCount = 5;
constexpr int pinCount = 1500;

class Database
{
public:
    Database()
    {
        QByteArray pins = "<Fpga>\n";
        for (int pin = 0; pin < pinCount; ++pin) {
            pins += "<Pin Name=\"IO_L" + QByteArray::number(pin) + "P_T0_N1_65\" Location=\"A" +
                    QByteArray::number(pin) + "\" Bank=\"65\" SLR=\"\" IoType=\"HP\"/>\n";
        }
        pins += "</Fpga>\n";

        ZipFiles files;
        QByteArray index = "<FpgaDb>\n<Family Name=\"kintexuplus\">\n";
        for (int device = 0; device < deviceCount; ++device) {
            for (int package = 0; package < packageCount; ++package) {
                for (int grade = 1; grade <= gradeCount; ++grade) {
                    const QByteArray name =
                        QString("xcku%1p-ffvb%2-%3-e").arg(device).arg(package).arg(grade).toUtf8();
                    index += "<Fpga Device=\"xcku" + QByteArray::number(device) + "p\" Package=\"ffvb" +
                             QByteArray::number(package) + "\" SpeedGrade=\"-" + QByteArray::number(grade) +
                             "\" TileType=\"GTH GTY\" Part=\"" + name + "\"/>\n";
                    files.emplaceBack(name + ".xml", pins);
                }
            }
        }
        files.emplaceBack("FpgaDb.xml", index + "</Family>\n</FpgaDb>\n");
        WriteZipArchive(folder.filePath("Fpga.db"), files);
    }

    QString Index() const { return folder.filePath("FpgaDb/FpgaDb.xml"); }

    static const Database &Get()
    {
        static const Database database;
        return database;
    }

private:
    QTemporaryDir folder;
};

/// Below 100 ms for 8000 parts.
void ReadCatalogue(benchmark::State &state)
{
    const QString index = Database::Get().Index();
    for (auto _ : state) {
        FpgaDb db;
        db.ReadFpgaDb(index);
        if (db.Families().empty())
            state.SkipWithError("The database wasn't read.");
    }
}
BENCHMARK(ReadCatalogue)->Unit(benchmark::kMillisecond);

void ReadPinsOfAPart(benchmark::State &state)
{
    for (auto _ : state) {
        state.PauseTiming();
        FpgaDb db;
        db.ReadFpgaDb(Database::Get().Index());
        const Fpga *part =
            db.FindFamilyByPartName("xcku399p-ffvb3-5-e")->FindFpgaByPartName("xcku399p-ffvb3-5-e");
        state.ResumeTiming();
        benchmark::DoNotOptimize(part->QuadBanks());
        if (part->Pins().size() != pinCount)
            state.SkipWithError("The pins weren't read.");
    }
}
BENCHMARK(ReadPinsOfAPart)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
