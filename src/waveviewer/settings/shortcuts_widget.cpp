#include "waveviewer/settings/shortcuts_widget.h"

#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/settings/shortcut_edit_dialog.h"

#include <algorithm>
#include <QBoxLayout>
#include <QComboBox>
#include <QHeaderView>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

void ShortcutsList::mouseDoubleClickEvent(QMouseEvent *) { emit EditShortcut(); }

void ShortcutsList::keyPressEvent(QKeyEvent *) { emit EditShortcut(); }

ShortcutsWidget::ShortcutsWidget(QWidget *parent)
    : QWidget(parent), showFiltered(new QRadioButton(tr("Filtered"), this)), filter(new QLineEdit(this)),
      list(new ShortcutsList(this)), setChooser(new QComboBox(this)),
      rename(new QPushButton(tr("Rename..."), this)), remove(new QPushButton(tr("Remove"), this))
{
    auto *showAll = new QRadioButton(tr("All"), this);
    showAll->setObjectName("showAll_radioButton");
    showAll->setChecked(true);
    showFiltered->setObjectName("showFiltered_radioButton");
    filter->setObjectName("filter_lineEdit");
    filter->setEnabled(false);
    connect(showFiltered, &QRadioButton::toggled, this, [this](bool on) {
        filter->setEnabled(on);
        if (on)
            filter->setFocus();
        UpdateList();
    });
    connect(filter, &QLineEdit::textChanged, this, &ShortcutsWidget::UpdateList);

    list->setObjectName("treeWidget");
    list->setHeaderLabels({tr("Action"), tr("Shortcut(s)")});
    list->header()->setSectionResizeMode(QHeaderView::Stretch);
    list->setRootIsDecorated(false);
    list->setItemsExpandable(false);
    list->setUniformRowHeights(true);
    connect(list, &ShortcutsList::EditShortcut, this, &ShortcutsWidget::EditShortcut);

    setChooser->setObjectName("sets_comboBox");
    setChooser->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    connect(setChooser, &QComboBox::currentIndexChanged, this, &ShortcutsWidget::SetChosen);
    auto *clone = new QPushButton(tr("Clone..."), this);
    clone->setObjectName("cloneSet_pushButton");
    connect(clone, &QPushButton::clicked, this, &ShortcutsWidget::CloneSet);
    rename->setObjectName("rename_pushButton");
    connect(rename, &QPushButton::clicked, this, &ShortcutsWidget::RenameSet);
    remove->setObjectName("remove_pushButton");
    connect(remove, &QPushButton::clicked, this, [this] {
        const int chosen = setChooser->currentIndex();
        sets.sets.removeAt(chosen);
        UpdateSets(chosen);
    });
    for (QPushButton *button : {clone, rename, remove})
        button->setAutoDefault(false);

    auto *filterRow = new QHBoxLayout;
    filterRow->addWidget(new QLabel(tr("Show"), this));
    filterRow->addWidget(showAll);
    filterRow->addWidget(showFiltered);
    filterRow->addWidget(filter);
    filterRow->addStretch();
    auto *setsRow = new QHBoxLayout;
    setsRow->addWidget(new QLabel(tr("Shortcut set :"), this));
    setsRow->addWidget(setChooser);
    setsRow->addWidget(clone);
    setsRow->addWidget(rename);
    setsRow->addWidget(remove);
    setsRow->addStretch();
    auto *page = new QVBoxLayout(this);
    page->addLayout(filterRow);
    page->addWidget(list);
    page->addLayout(setsRow);
    QWidget *const inTabOrder[] = {setChooser, clone, rename, remove, list, showAll, showFiltered, filter};
    for (size_t i = 1; i < std::size(inTabOrder); ++i)
        setTabOrder(inTabOrder[i - 1], inTabOrder[i]);

    UpdateSets(int(&sets.Selected() - sets.sets.constData()));
}

int ShortcutsWidget::StoreCfg()
{
    KorvanPersistentSettings::GetInstance()->setKeyMap(setChooser->currentText());
    return sets.sets == storedSets ? 0 : sets.Store(); // another program may have stored others since
}

KeyboardActions &ShortcutsWidget::ShownSet()
{
    return *std::ranges::find(sets.sets, setChooser->currentText(), &KeyboardActions::name);
}

void ShortcutsWidget::UpdateSets(int chosen)
{
    {
        const QSignalBlocker blocker(setChooser);
        setChooser->clear();
        for (const KeyboardActions &set : std::as_const(sets.sets))
            setChooser->addItem(set.name);
        setChooser->setCurrentIndex(std::min(chosen, setChooser->count() - 1));
    }
    SetChosen();
}

void ShortcutsWidget::SetChosen()
{
    const bool writable = !sets.sets[setChooser->currentIndex()].readOnly;
    rename->setEnabled(writable);
    remove->setEnabled(writable);
    UpdateList();
}

void ShortcutsWidget::UpdateList()
{
    const QVariant current = list->currentItem() ? list->currentItem()->data(0, Qt::UserRole) : QVariant();
    list->clear();
    const KeyboardActions &set = ShownSet();
    const QString wanted = showFiltered->isChecked() ? filter->text() : QString();
    for (const KeyboardAction &action : set.actions) {
        if (!action.description.contains(wanted, Qt::CaseInsensitive))
            continue;
        auto *item = new QTreeWidgetItem(list, {action.description, action.getShortCutsString()});
        item->setData(0, Qt::UserRole, QVariant::fromValue(&action - set.actions.constData()));
        const QString duplicates = set.FindDuplicates(action);
        if (!duplicates.isEmpty())
            item->setIcon(1, QIcon(":/images/icons/Error.png"));
        item->setToolTip(1, duplicates);
        if (item->data(0, Qt::UserRole) == current)
            list->setCurrentItem(item);
    }
}

void ShortcutsWidget::AskForName(const QString &title, const QString &label, const QString &proposal,
                                 const std::function<void(const QString &)> &use)
{
    auto *dialog = new QInputDialog(this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setWindowTitle(title);
    dialog->setLabelText(label);
    dialog->setTextValue(proposal);
    dialog->resize(350, dialog->sizeHint().height()); // for the title
    connect(dialog, &QInputDialog::textValueSelected, this, [use](const QString &name) {
        if (!name.isEmpty())
            use(name);
    });
    dialog->open();
}

void ShortcutsWidget::CloneSet()
{
    KeyboardActions clone = sets.sets[setChooser->currentIndex()];
    clone.readOnly = false;
    AskForName(tr("Clone Shortcut Set"), tr("Shortcut set name:"), tr("%1 (Clone)").arg(clone.name),
               [this, clone](const QString &name) {
                   sets.sets.append(clone);
                   sets.sets.last().name = name;
                   UpdateSets(int(sets.sets.size()) - 1);
               });
}

void ShortcutsWidget::RenameSet()
{
    const int chosen = setChooser->currentIndex();
    AskForName(tr("Rename Shortcut Set"), tr("New shortcut set name:"), sets.sets[chosen].name,
               [this, chosen](const QString &name) {
                   sets.sets[chosen].name = name;
                   UpdateSets(chosen);
               });
}

void ShortcutsWidget::EditShortcut()
{
    if (ShownSet().readOnly) {
        ZemMsgBox::information(this, tr("Default Shortcut Set"),
                               tr("The current shortcut set is the default one and can not be changed.\n"
                                  "To create a new set, click on the 'Clone' button."));
        return;
    }
    const QTreeWidgetItem *item = list->currentItem();
    if (!item)
        return;
    const auto index = item->data(0, Qt::UserRole).toLongLong();
    auto *dialog = new ShortcutEditDialog(ShownSet().actions[index].shortcuts, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    connect(dialog, &QDialog::accepted, this, [this, dialog, index] {
        ShownSet().actions[index].shortcuts = dialog->GetShortcuts();
        UpdateList();
    });
    dialog->open();
}
