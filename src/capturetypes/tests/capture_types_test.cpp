#include "capturetypes/capture_config_vantel.h"
#include "capturetypes/capture_target.h"

#include <QTest>

class CaptureTypesTest : public QObject
{
    Q_OBJECT

private slots:
    void AddressesCaptureUnits();
    void NamesTheRawFile_data();
    void NamesTheRawFile();
};

void CaptureTypesTest::AddressesCaptureUnits()
{
    const CaptureTarget whole("SN1", 5, CaptureTarget::none);
    QCOMPARE(whole.getLogicalUnit(), 5u);
    QCOMPARE(whole.CaptureUnitIndexCount(), 0u);
    QCOMPARE(whole.CaptureUnitIndexAt(0), 0xFFFFFFFFu);

    CaptureTarget units("SN1", 5, 2);
    units.AddCaptureUnitIndex(2);
    QCOMPARE(units.CaptureUnitIndexCount(), 2u);
    QCOMPARE(units.CaptureUnitIndexAt(1), 2u);
    QCOMPARE(units.CaptureUnitIndexAt(0xFFFFFFFF), 0xFFFFFFFFu);
}

void CaptureTypesTest::NamesTheRawFile_data()
{
    QTest::addColumn<QString>("samplesFile");
    QTest::addColumn<QString>("rawFile");
    QTest::newRow("only the last suffix") << "/d/x.y.sdf"
                                          << "/d/x.y.rawd";
    QTest::newRow("no folder") << "cu0_dg0.sdf"
                               << "./cu0_dg0.rawd";
}

void CaptureTypesTest::NamesTheRawFile()
{
    QFETCH(QString, samplesFile);
    CaptureConfigVantel config;
    config.setSamplesFile(samplesFile);
    QTEST(config.getRawSamplesFile(), "rawFile");
}

QTEST_APPLESS_MAIN(CaptureTypesTest)
#include "capture_types_test.moc"
