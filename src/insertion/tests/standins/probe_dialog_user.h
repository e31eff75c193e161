#pragma once

#include "insertion/probes/design_hierarchy_tree.h"
#include "insertion/probes/net_connections_dialog.h"

#include <QApplication>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>

/// Works in the Connect Probes dialog as the user would.
class ProbeDialogUser
{
public:
    /// Clicks the button and, as soon as the dialog is ready, does the work. A dialog that is still open
    /// after it is cancelled. False when none came.
    static bool Open(QPushButton *button, const std::function<void(ProbeDialogUser &)> &work)
    {
        bool came = false;
        QTimer timer;
        QObject::connect(&timer, &QTimer::timeout, [&] {
            auto *dialog = qobject_cast<NetConnectionsDialog *>(QApplication::activeModalWidget());
            if (!dialog || !dialog->findChild<QPushButton *>("Cancel_pushButton")->isEnabled())
                return;
            timer.stop();
            came = true;
            ProbeDialogUser user(*dialog);
            work(user);
            if (dialog->isVisible())
                user.Click("Cancel");
        });
        timer.start(5);
        button->click();
        return came;
    }

    QPushButton *Button(const QString &name) const
    {
        return dialog.findChild<QPushButton *>(name + "_pushButton");
    }
    void Click(const QString &name) const { Button(name)->click(); }
    void Choose(const QString &entry) const
    {
        for (QAction *action : dialog.findChild<NetFilterMenu *>()->actions()) {
            if (action->text() == entry)
                action->trigger();
        }
    }
    bool Enter(const QString &cell) const
    {
        return hierarchy.SelectPath(cell.split('/', Qt::SkipEmptyParts));
    }
    QString Found() const
    {
        QStringList rows;
        for (int row = 0; row < foundList.model()->rowCount(); ++row)
            rows += foundList.model()->index(row, 0).data().toString();
        return rows.join(' ');
    }
    /// A net or bus, or one of the bits under it.
    void Add(const QString &name, int bitRow = -1) const
    {
        const QAbstractItemModel &rows = *foundList.model();
        const QModelIndex net =
            rows.match(rows.index(0, 0), Qt::DisplayRole, name, 1, Qt::MatchExactly).value(0);
        foundList.setCurrentIndex(bitRow < 0 ? net : rows.index(bitRow, 0, net));
        Click("AddSelection");
    }

    NetConnectionsDialog &dialog;
    DesignHierarchyTree &hierarchy =
        *static_cast<DesignHierarchyTree *>(dialog.findChild<QTreeWidget *>("DesignHierarchy_treeWidget"));
    QTreeView &foundList = *dialog.findChild<QTreeView *>("FoundSignals_treeWidget");
    QLineEdit &filter = *dialog.findChild<QLineEdit *>("filterSignals_lineEdit");

private:
    explicit ProbeDialogUser(NetConnectionsDialog &dialog) : dialog(dialog) {}
};
