#pragma once

#include "eco/browser/eco_design_browser_widget.h"
#include "eco/page/eco_table_widget.h"
#include "eco/page/eco_tasks_dialog.h"
#include "eco/page/eco_ui.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/waiting.h"

#include <QApplication>
#include <QComboBox>
#include <QDropEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QPushButton>
#include <QTest>
#include <QTextEdit>
#include <QTreeView>

/// Works the ECO page as the engineer does.
struct EcoUser {
    explicit EcoUser(EcoUi &page) : page(page) {}

    template <class Widget>
    Widget &Find(const QString &name = {}) const
    {
        return *page.findChild<Widget *>(name);
    }
    void WaitForJobs() const
    {
        if (!WaitUntil([this] { return page.IsIdle(); }))
            qFatal("The page's jobs don't end.");
    }
    void Press(const QString &button) const
    {
        Find<QPushButton>(button + "_pushButton").click();
        WaitForJobs();
    }
    void Choose(int cu, int dg) const
    {
        Find<QComboBox>("captureUnit_comboBox").setCurrentIndex(cu);
        Find<QComboBox>("dataGroup_comboBox").setCurrentIndex(dg);
    }
    QPoint Cell(int row, int column = 1) const
    {
        return result.visualItemRect(result.item(row, column)).center();
    }
    void Click(int row, Qt::KeyboardModifiers keys = {}, int column = 1) const
    {
        QTest::mouseClick(result.viewport(), Qt::LeftButton, keys, Cell(row, column));
    }
    void Apply(const QString &button, const QList<int> &rows) const
    {
        for (const int row : rows)
            Click(row, Qt::ControlModifier);
        Press(button);
    }

    /// Expands the browser down to an item. The path has "|" between the names that it shows.
    QModelIndex Reach(const QString &path) const
    {
        QModelIndex index = tree.model()->index(0, 0);
        for (const QString &name : path.split('|')) {
            tree.expand(index);
            WaitForJobs();
            index = tree.model()
                        ->match(tree.model()->index(0, 0, index), Qt::DisplayRole, name, 1, Qt::MatchExactly)
                        .value(0);
            if (!index.isValid())
                qFatal("The browser lacks %s.", qPrintable(path));
        }
        return index;
    }
    std::unique_ptr<QMimeData> Drag(const QStringList &paths) const
    {
        QModelIndexList indexes;
        for (const QString &path : paths)
            indexes += Reach(path);
        return std::unique_ptr<QMimeData>(tree.model()->mimeData(indexes));
    }
    /// Whether the table took it.
    bool Drop(const QMimeData &data, int row, int column = 1) const
    {
        QDragEnterEvent enter(Cell(row, column), Qt::CopyAction, &data, Qt::LeftButton, {});
        QDropEvent drop(Cell(row, column), Qt::CopyAction, &data, Qt::LeftButton, {});
        QApplication::sendEvent(result.viewport(), &enter);
        return enter.isAccepted() && QApplication::sendEvent(result.viewport(), &drop) && drop.isAccepted();
    }

    /// Presses "Run ECO", and a button of the tasks dialog. Returns that dialog's text, if it came.
    QString Run(const QString &answer = "apply") const
    {
        QString tasks;
        const DialogUser<EcoTasksDialog> user(
            [&](EcoTasksDialog &dialog) {
                tasks = dialog.findChild<QTextEdit *>()->toPlainText();
                dialog.findChild<QPushButton *>(answer + "_pushButton")->click();
            },
            Works::EachTime);
        Press("runEco");
        return tasks;
    }

    static QString Column(const QTableWidget &table, int column)
    {
        QStringList texts;
        for (int row = 0; row < table.rowCount(); ++row)
            texts += table.item(row, column)->text();
        return texts.join(' ');
    }
    QString Current() const { return Column(Find<QTableWidget>("source_tableWidget"), 0); }
    QString Result() const { return Column(result, 1); }

    EcoUi &page;
    EcoTableWidget &result = Find<EcoTableWidget>();
    QTreeView &tree = Find<QTreeView>();
};
