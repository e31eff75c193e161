#pragma once

#include "waveviewer/settings/keyboard_actions_sets.h"

#include <functional>
#include <QTreeWidget>

class QComboBox;
class QLineEdit;
class QPushButton;
class QRadioButton;

/// The actions of a shortcut set. A double click or a key asks to edit the current one.
class ShortcutsList : public QTreeWidget
{
    Q_OBJECT

public:
    using QTreeWidget::QTreeWidget;

signals:
    void EditShortcut();

protected:
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
};

/// Chooses and edits the keyboard shortcut sets. Nothing is stored before StoreCfg().
class ShortcutsWidget : public QWidget
{
    Q_OBJECT

public:
    explicit ShortcutsWidget(QWidget *parent);

    /// -1 when the sets can't be written.
    int StoreCfg();

private:
    /// The first one of the chosen name.
    KeyboardActions &ShownSet();

    void UpdateSets(int chosen);
    void SetChosen();
    void UpdateList();

    void AskForName(const QString &title, const QString &label, const QString &proposal,
                    const std::function<void(const QString &)> &use);
    void CloneSet();
    void RenameSet();
    void EditShortcut();

    KeyboardActionsSets sets;
    const QList<KeyboardActions> storedSets = sets.sets;

    QRadioButton *showFiltered;
    QLineEdit *filter;
    ShortcutsList *list;
    QComboBox *setChooser; // one entry for each set
    QPushButton *rename;
    QPushButton *remove;
};
