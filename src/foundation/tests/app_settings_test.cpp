#include "foundation/settings/app_persistent_settings.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/system/vivado_features.h"

#include <QTest>
#include <QThread>

class AppSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void AskingForAnUnsetValueDoesNotSetIt()
    {
        AppVolatileSettings *settings = AppVolatileSettings::GetInstance();
        QCOMPARE(settings->Value(VolatileKeys::ProjectName, "none"), QString("none"));
        QVERIFY(!settings->Contains(VolatileKeys::ProjectName));
        settings->SetValue(VolatileKeys::ProjectName, "");
        QVERIFY(settings->Contains(VolatileKeys::ProjectName));
        QCOMPARE(settings->Value(VolatileKeys::ProjectName, "none"), QString());
    }

    void TheUsersLimitCapsTheThreadsOfTheVendorTool()
    {
        const int available = QThread::idealThreadCount();
        AppPersistentSettings().remove("Vivado/MaxThreadCount");
        QCOMPARE(VivadoFeatures().IdealThreadCount(), std::min(available, 32));
        for (const auto &[limit, expected] :
             {std::pair{0, std::min(available, 32)}, {1, 1}, {100000, available}}) {
            AppPersistentSettings().setValue("Vivado/MaxThreadCount", limit);
            QCOMPARE(VivadoFeatures().IdealThreadCount(), expected);
        }
    }
};

QTEST_GUILESS_MAIN(AppSettingsTest)
#include "app_settings_test.moc"
