#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/look.h"

#include <QComboBox>
#include <QDirIterator>
#include <QFileDialog>
#include <QHeaderView>
#include <QImageReader>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPixmap>
#include <QPushButton>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTest>
#include <QTreeView>
#include <QVBoxLayout>

// A picture that isn't there only leaves an empty button, so nobody notices a name that was mistyped.
class PicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void EveryPictureThatTheCodeNamesExists();
    void StyleSheetIsCompleteAndCorrect();
    void WhatIsWrongTurnsRedAndBack();
    void NoDialogOpensLargerThanTheScreen();
    void FileDialogsHaveRoomForAllColumns();
    void NoDialogOpensBeyondTheScreen();
    void ThousandsAreReadWithoutTheirComma();
};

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
    QDirIterator files(InProject("src"), {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next();
        for (const QString &picture : MissingPictures(TextOf(path)))
            missing += path + ": " + picture;
    }
    QCOMPARE(missing, QStringList());
}

void PicturesTest::StyleSheetIsCompleteAndCorrect()
{
    const QString styleSheet = TextOf(":/styles/default_style_linux.qss");
    QVERIFY(styleSheet.contains('{'));
    QCOMPARE(MissingPictures(styleSheet), QStringList());
    QCOMPARE(TextOf(":resources/styles/default_style_linux.qss"),
             styleSheet); // the wave viewer's name for it

    // Qt drops the whole sheet for one mistake, with a line on the console.
    QTest::failOnWarning(QRegularExpression(".*"));
    SetApplicationLook();
    QWidget window;
    window.ensurePolished();
    QCOMPARE(window.palette().color(QPalette::Window), QColor("#262626"));
}

// The pages' tests see only the property, not whether the style sheet answers it.
void PicturesTest::WhatIsWrongTurnsRedAndBack()
{
    SetApplicationLook();
    QLabel label("MMMM");
    QLineEdit field("MMMM");
    QComboBox list;
    list.setEditable(true);
    list.setCurrentText("MMMM");
    for (QWidget *widget : std::initializer_list<QWidget *>{&label, &field, &list}) {
        widget->resize(120, 24);
        const auto textIsRed = [widget] {
            const QImage picture = widget->grab().toImage();
            int red = 0;
            for (int x = 3; x < 60; ++x)
                red += picture.pixelColor(x, 12).red() - picture.pixelColor(x, 12).blue();
            return red > 1000;
        };
        for (const bool wrong : {false, true, false}) {
            ShowAsWrong(widget, wrong);
            QVERIFY2(textIsRed() == wrong, widget->metaObject()->className());
        }
    }
}

void PicturesTest::NoDialogOpensLargerThanTheScreen()
{
    SetApplicationLook();
    const QSize screen = QGuiApplication::primaryScreen()->size();
    QDialog dialog;
    dialog.resize(5000, 4000);
    QMessageBox lines(QMessageBox::Warning, "", QString("line\n").repeated(200), QMessageBox::Ok);
    QMessageBox paragraph(QMessageBox::Warning, "", QString("word ").repeated(5000), QMessageBox::Ok);
    for (QDialog *opened : {&dialog, static_cast<QDialog *>(&lines), static_cast<QDialog *>(&paragraph)}) {
        opened->show();
        QVERIFY(opened->width() <= screen.width() && opened->height() < screen.height());
        for (const QPushButton *button : opened->findChildren<QPushButton *>())
            QVERIFY(opened->rect().contains({button->mapTo(opened, QPoint()), button->size()}));
    }
    for (const QMessageBox *box : {&lines, &paragraph})
        QVERIFY(!box->findChild<QLabel *>("qt_msgbox_label")->visibleRegion().isEmpty());
    QMessageBox shortText(QMessageBox::Warning, "", "word", QMessageBox::Ok);
    shortText.show();
    QVERIFY(shortText.height() < 200);
}

void PicturesTest::FileDialogsHaveRoomForAllColumns()
{
    SetApplicationLook();
    const QTemporaryDir folder;
    WriteFile(folder.filePath("counter_cu0_dg0_before_the_fix.sdf"), "waves");
    QFileDialog dialog(nullptr, {}, folder.path());
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.show();
    const auto *list = dialog.findChild<QTreeView *>("treeView");
    QTRY_COMPARE(list->model()->rowCount(list->rootIndex()), 1);
    QTRY_VERIFY(list->header()->length() <= list->viewport()->width());
    const int dates = list->header()->count() - 1;
    const QAbstractItemView *const items = list;
    QTRY_VERIFY(list->header()->sectionSize(dates) >= items->sizeHintForColumn(dates));
}

void PicturesTest::NoDialogOpensBeyondTheScreen()
{
    struct Table : QWidget { // which knows its columns once it shows
        void showEvent(QShowEvent *) override { setMinimumWidth(screen()->size().width() - 60); }
    };
    SetApplicationLook();
    QDialog dialog;
    (new QVBoxLayout(&dialog))->addWidget(new Table);
    dialog.show();
    QTRY_VERIFY(dialog.width() > 700 && dialog.screen()->geometry().contains(dialog.geometry()));

    dialog.move(300, 100); // as the user likes it
    const QPoint stands = dialog.pos();
    dialog.showMinimized();
    dialog.showNormal();
    QTest::qWait(50);
    QCOMPARE(dialog.pos(), stands);
}

void PicturesTest::ThousandsAreReadWithoutTheirComma()
{
    SetApplicationLook();
    QLineEdit field;
    field.setValidator(new QIntValidator(0, 2048, &field));
    QTest::keyClicks(&field, "1,024");
    QCOMPARE(field.text().toInt(), 1024);
}

QTEST_MAIN(PicturesTest)
#include "pictures_test.moc"
