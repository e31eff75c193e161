#include "foundation/widgets/default_styles.h"

#include <QDirIterator>
#include <QImageReader>
#include <QPixmap>
#include <QRegularExpression>
#include <QTest>

// A picture that isn't there only leaves an empty button, so nobody notices a name that was mistyped.
class PicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void EveryPictureThatTheCodeNamesExists();
    void StyleSheetIsCompleteAndCorrect();
};

static QString Content(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

static QStringList MissingPictures(const QString &text)
{
    static const QRegularExpression pictureName(R"(://?[\w /.-]+?(?:\.png|\.ico|/FlowArrow)\b)");
    QStringList missing;
    for (const QRegularExpressionMatch &match : pictureName.globalMatch(text)) {
        if (!QImageReader(match.captured()).canRead())
            missing += match.captured();
    }
    return missing;
}

void PicturesTest::EveryPictureThatTheCodeNamesExists()
{
    QStringList missing;
    QDirIterator files(SOURCE_FOLDER, {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next();
        for (const QString &picture : MissingPictures(Content(path)))
            missing += path + ": " + picture;
    }
    QCOMPARE(missing, QStringList());
}

void PicturesTest::StyleSheetIsCompleteAndCorrect()
{
    const QString styleSheet = Content(":/styles/default_style_linux.qss");
    QVERIFY(!styleSheet.isEmpty());
    QCOMPARE(MissingPictures(styleSheet), QStringList());
    QCOMPARE(Content(":resources/styles/default_style_linux.qss"),
             styleSheet); // the wave viewer's name for it

    // Qt drops the whole sheet for one mistake, with a line on the console.
    QTest::failOnWarning(QRegularExpression(".*"));
    SetApplicationLook();
    QWidget window;
    window.ensurePolished();
    QCOMPARE(window.palette().color(QPalette::Window), QColor("#262626"));
}

QTEST_MAIN(PicturesTest)
#include "pictures_test.moc"
