#include "waveviewer/model/korvan_persistent_settings.h"

#include <QTest>

class KorvanPersistentSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void StartsWithTheDefaults();
    void KeepsWhatIsSet();
    void ShowsColoursAsThePresetAsks_data();
    void ShowsColoursAsThePresetAsks();

private:
    KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
};

void KorvanPersistentSettingsTest::init()
{
    settings->clear();
    settings->ApplySettings();
}

void KorvanPersistentSettingsTest::StartsWithTheDefaults()
{
    QCOMPARE(settings->getColorPreset(), KorvanPersistentSettings::CustomColors);
    QCOMPARE(settings->getBackGroundColor(), QColor(Qt::black));
    QCOMPARE(settings->getDefaultWaveColor(), QColor(Qt::green));
    QCOMPARE(settings->getDefaultWaveHeight(), 18u);
    QCOMPARE(settings->getWaveSpacing(), 4u);
    QCOMPARE(settings->getDefaultFont().family(), "Arial");
    QCOMPARE(settings->getDefaultFont().pointSize(), 10);
    QCOMPARE(settings->getDefaultFont().styleStrategy(), QFont::PreferDefault);
    QVERIFY(settings->getSdfFile().isEmpty());
    QVERIFY(settings->getShowBusSignalOrderDialog());
    QVERIFY(settings->getExportImportGlobal());
    QVERIFY(!settings->getAllSignalsShortNames());
}

void KorvanPersistentSettingsTest::KeepsWhatIsSet()
{
    settings->setKeyMap("mine");
    settings->setDefaultWaveColor(QColor(1, 2, 3, 100));
    settings->setWaveSpacing(5);
    settings->setDefaultFont(QFont("Arial", 14));
    settings->setBusSignalOrder(KorvanPersistentSettings::BusDetection);
    settings->setAllSignalsShortNames(true);
    QCOMPARE(settings->getWaveMarginTop(), 3u);
    QCOMPARE(settings->getWaveMarginBottom(), 2u);

    // As the next session reads them. The store has the names that earlier versions wrote.
    settings->ApplySettings();
    QCOMPARE(settings->value("Custom/Default Wave Color").toString(), "#010203");
    QCOMPARE(settings->getKeyMap(), "mine");
    QCOMPARE(settings->getDefaultWaveColor(), QColor(1, 2, 3));
    QCOMPARE(settings->getWaveSpacing(), 5u);
    QCOMPARE(settings->getDefaultFont().pointSize(), 14);
    QCOMPARE(settings->getBusSignalOrder(), KorvanPersistentSettings::BusDetection);
    QVERIFY(settings->getAllSignalsShortNames());

    settings->setValue("Custom/Default Wave Height", -3);
    settings->setValue("All Signals/Short Names", "yes");
    settings->ApplySettings();
    QCOMPARE(settings->getDefaultWaveHeight(), 0u);
    QVERIFY(!settings->getAllSignalsShortNames());
}

void KorvanPersistentSettingsTest::ShowsColoursAsThePresetAsks_data()
{
    using Settings = KorvanPersistentSettings;
    QTest::addColumn<Settings::ColorPreset>("preset");
    QTest::addColumn<QColor>("background");
    QTest::addColumn<QColor>("whiteWave");
    QTest::addColumn<QColor>("redWave");
    QTest::addColumn<QColor>("redMarker");
    const QColor white = Qt::white, black = Qt::black, red = Qt::red, blue = Qt::blue;
    QTest::newRow("custom") << Settings::CustomColors << blue << white << red << red;
    QTest::newRow("printer") << Settings::PrinterFriendly << white << black << red << red;
    QTest::newRow("black and white") << Settings::PrinterFriendlyBlackWhite << white << black << black
                                     << black;
}

void KorvanPersistentSettingsTest::ShowsColoursAsThePresetAsks()
{
    QFETCH(KorvanPersistentSettings::ColorPreset, preset);
    settings->setCustomBackGroundColor(Qt::blue);
    settings->setColorPreset(preset);
    QTEST(settings->getBackGroundColor(), "background");
    QTEST(settings->getWaveColor(Qt::white), "whiteWave");
    QTEST(settings->getFontColor(Qt::red), "redWave");
    QTEST(settings->getPrinterFriendlyBaWColor(Qt::red), "redMarker");
}

QTEST_MAIN(KorvanPersistentSettingsTest)
#include "korvan_persistent_settings_test.moc"
