#include "waveviewer/dialogs/all_signals_dialog.h"

#include "waveviewer/dialogs/all_signals_tree_model.h"
#include "waveviewer/model/korvan_persistent_settings.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeView>

enum ViewType { TreeView, ListView };

AllSignalsDialog::AllSignalsDialog(const QStringList &signalNames, QWidget *parent)
    : QDialog(parent), model(new AllSignalsTreeModel(this))
{
    setObjectName("AllSignalsDialog");
    setWindowTitle(tr("All Signals"));
    resize(450, 600);
    auto *settings = KorvanPersistentSettings::GetInstance();

    auto *filterText = new QLineEdit(settings->getAllSignalsNameFilter(), this);
    filterText->setObjectName("filter_lineEdit");
    connect(filterText, &QLineEdit::textChanged, this, &AllSignalsDialog::SetFilter);

    auto *viewType = new QComboBox(this);
    viewType->setObjectName("viewType_comboBox");
    viewType->addItems({tr("Tree View"), tr("List View")});

    auto *shortNames = new QCheckBox(this);
    shortNames->setObjectName("shortNames_checkBox");
    shortNames->setChecked(settings->getAllSignalsShortNames());
    connect(shortNames, &QCheckBox::toggled, this, [this, settings](bool checked) {
        settings->setAllSignalsShortNames(checked);
        model->setShortNames(checked);
    });

    auto *rows = new QFormLayout;
    rows->addRow(tr("Filter"), filterText);
    rows->addRow(tr("View type"), viewType);
    rows->addRow(tr("Short names"), shortNames);
    const auto showAs = [=, this](int type) {
        settings->setAllSignalsViewType(type);
        model->setSignals(signalNames, type == ListView);
        shortNames->setEnabled(type == ListView);
        rows->labelForField(shortNames)->setEnabled(type == ListView);
    };
    viewType->setCurrentIndex(settings->getAllSignalsViewType() == ListView ? ListView : TreeView);
    connect(viewType, &QComboBox::currentIndexChanged, this, showAs);

    treeView = new QTreeView(this);
    treeView->setObjectName("treeView");
    treeView->setModel(model);
    treeView->header()->hide();
    treeView->setUniformRowHeights(true);
    treeView->setSelectionMode(QAbstractItemView::ExtendedSelection);
    treeView->setDragDropMode(QAbstractItemView::DragOnly);
    connect(treeView, &QTreeView::expanded, this,
            [this](const QModelIndex &row) { model->setExpanded(row, true); });
    connect(treeView, &QTreeView::collapsed, this,
            [this](const QModelIndex &row) { model->setExpanded(row, false); });

    auto *closeButton = new QPushButton(tr("Close"), this);
    closeButton->setDefault(true);
    connect(closeButton, &QPushButton::clicked, this, &QWidget::close);
    auto *page = new QVBoxLayout(this);
    page->addLayout(rows);
    page->addWidget(treeView, 1);
    page->addWidget(new QLabel(tr("Select signals and drag them to the main window."), this));
    page->addWidget(closeButton, 0, Qt::AlignRight);

    model->setShortNames(shortNames->isChecked());
    showAs(viewType->currentIndex());
    SetFilter(filterText->text());
}

void AllSignalsDialog::SetFilter(const QString &text)
{
    KorvanPersistentSettings::GetInstance()->setAllSignalsNameFilter(text);
    model->setNameFilter(text);
    for (const QModelIndex &group : model->ExpandedGroups())
        treeView->expand(group);
}
