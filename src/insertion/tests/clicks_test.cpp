/*
 * Drives the example pages' window with real mouse and key events, once per flow and step. Each
 * run opens a step's page, lists its editable fields, then pairs every field with each part a
 * click can reach: type into the field, click the part. Beyond the window becoming active nothing
 * is compared, so a run passes by surviving the clicks.
 */
#include "foundation/tests/standins/dialog_user.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/tests/standins/example_pages.h"

#include <QDialog>
#include <QLineEdit>
#include <QMenu>
#include <QTest>
#include <QWindow>

/// Who types into a field ends that with a click elsewhere, perhaps on what the edit is about to replace.
class ClicksTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ReadCatalogues(); }

    void AnyClickEndsAnEdit_data()
    {
        QTest::addColumn<MainAppCfgDB::FlowTypes>("flow");
        QTest::addColumn<QString>("step");
        for (const auto flow : {MainAppCfgDB::Netlist, MainAppCfgDB::Rtl}) {
            // Two flows times four steps give eight rows, such as "linkCfg netlist". The step also
            // names the widgets: linkCfg leads to linkCfg_pushButton and linkCfg_page.
            for (const char *step : {"linkCfg", "generateWrapper", "captureUnits", "runInsertion"})
                QTest::addRow("%s %s", step, flow == MainAppCfgDB::Rtl ? "RTL" : "netlist") << flow << step;
        }
    }
    void AnyClickEndsAnEdit()
    {
        QFETCH(const MainAppCfgDB::FlowTypes, flow);
        QFETCH(const QString, step);
        ExamplePages pages(flow);
        pages.link.SetPart("xcvm");
        QWidget &window = *pages.page;
        window.resize(1400, 900);
        window.show();
        window.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        Click(window, qPrintable(step + "_pushButton"));

        const auto *form = window.findChild<QWidget *>(step + "_page");
        // Goes through the window handle, so Qt itself picks the widget under the point and moves
        // the focus, which ends the edit.
        const auto click = [&](const QWidget *part) {
            QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {},
                              part->mapTo(&window, part->rect().center()));
        };
        // Searched afresh on each call, because a click may have replaced widgets and left older
        // pointers dangling.
        const auto parts = [&] {
            IPTree &tree = *pages.page->GetCaptureUnits()->GetTree();
            tree.setCurrentItem(tree.topLevelItem(0));
            QWidgetList reached;
            for (QWidget *part : form->findChildren<QWidget *>()) {
                // A part whose centre is covered by a child or scrolled out of view would not get
                // the click itself.
                if (part->isVisible() && window.childAt(part->mapTo(&window, part->rect().center())) == part)
                    reached += part;
            }
            return reached;
        };
        // Names outlive the widgets, so each round can find the current field again.
        QStringList fields;
        for (const QWidget *part : parts()) {
            const auto *field = qobject_cast<const QLineEdit *>(part);
            if (field && field->isEnabled() && !field->isReadOnly())
                fields += field->objectName();
        }

        const DialogUser<QDialog> dialogs([](QDialog &dialog) { dialog.reject(); }, Works::EachTime);
        const DialogUser<QMenu> menus([](QMenu &menu) { menu.close(); }, Works::EachTime);
        for (const QString &name : fields) {
            for (qsizetype i = 0; i < parts().size(); ++i) {
                click(form->findChild<QLineEdit *>(name));
                // Selecting everything first makes the 2 replace the text: 16 becomes 2, not 162.
                QTest::keyClick(window.windowHandle(), Qt::Key_A, Qt::ControlModifier);
                QTest::keyClick(window.windowHandle(), Qt::Key_2);
                click(parts()[i]);
            }
        }
        window.close();
    }
};

QTEST_MAIN(ClicksTest)
#include "clicks_test.moc"
