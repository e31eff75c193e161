#include "eco/browser/eco_design_browser_widget.h"

#include "eco/browser/eco_jobs.h"
#include "foundation/widgets/look.h"
#include "vendortool/links/vivado_intf.h"

#include <QLabel>
#include <QSortFilterProxyModel>
#include <QTreeView>

static QLabel *MakeNotice(QWidget *parent)
{
    auto *notice = new QLabel(parent);
    notice->setAlignment(Qt::AlignCenter);
    notice->setWordWrap(true);
    ShowAsWrong(notice);
    return notice;
}

EcoDesignBrowserWidget::EcoDesignBrowserWidget(EcoJobs &jobs, QWidget *parent)
    : QStackedWidget(parent), jobs(jobs), model(new EcoDesignBrowserModel(this)),
      filter(new QSortFilterProxyModel(this)), notice(MakeNotice(this)), tree(new QTreeView(this))
{
    filter->setRecursiveFilteringEnabled(true);
    filter->setSourceModel(model);
    tree->setModel(filter);
    tree->setHeaderHidden(true);
    tree->setUniformRowHeights(true);
    tree->setSelectionMode(QAbstractItemView::ExtendedSelection);
    tree->setDragDropMode(QAbstractItemView::DragOnly);
    connect(tree, &QTreeView::expanded, this, &EcoDesignBrowserWidget::Expanded);
    addWidget(notice);
    addWidget(tree);
    ShowVivadoNotConnected();
}

bool EcoDesignBrowserWidget::ShowsDesign() const { return currentWidget() == tree; }

void EcoDesignBrowserWidget::SetFilter(const QString &pattern)
{
    // Brackets stand for themselves: half of all nets are bits.
    filter->setFilterWildcard(QString(pattern).replace('[', "[[]"));
    tree->expand(filter->index(0, 0)); // a row that was filtered out comes back closed
}

void EcoDesignBrowserWidget::ShowVivadoNotConnected()
{
    model->SetTop({}, {});
    notice->setText(vivadoIntf && vivadoIntf->IsLinked() ? tr("No implementation run found in Vivado.")
                                                         : tr("Vivado not connected"));
    setCurrentWidget(notice);
}

void EcoDesignBrowserWidget::ShowTreeWidget()
{
    model->SetTop({}, {});
    setCurrentWidget(tree);
    EcoNetlistExplorer explorer(*vivadoIntf);
    QString top;
    if (!Read([&] { return explorer.GetTop(top); }))
        return;
    model->SetTop(top, explorer.Separator());
    ReadChildrenOf(*model->ItemAt({}));
    tree->expand(filter->index(0, 0));
}

void EcoDesignBrowserWidget::showEvent(QShowEvent *event)
{
    QStackedWidget::showEvent(event);
    designOpen.Ask([this, link = vivadoIntf] {
        const bool open = link && link->IsLinked() && link->IsImplementationOpen(false);
        return [this, open] {
            jobs.Add([this, open] {
                if (!open || !ShowsDesign())
                    emit BackgroundRefreshDone(open);
            });
        };
    });
}

void EcoDesignBrowserWidget::Expanded(const QModelIndex &filtered)
{
    jobs.Add([this, item = model->ItemAt(filter->mapToSource(filtered)), treeNumber = model->TreeNumber()] {
        if (treeNumber == model->TreeNumber())
            ReadChildrenOf(*item);
    });
}

/// Reads what the cells in this item hold. After a failure the next expansion tries again.
void EcoDesignBrowserWidget::ReadChildrenOf(const EcoNetlistItem &parent)
{
    QList<EcoNetlistItem *> cells;
    QStringList paths;
    for (const std::unique_ptr<EcoNetlistItem> &child : parent.children) {
        if (!child->populated &&
            (child->type == EcoNetlistItem::Cell || child->type == EcoNetlistItem::Top)) {
            cells += child.get();
            paths += child->getAbsoluteName(model->Separator());
        }
    }
    EcoNetlistExplorer explorer(*vivadoIntf, model->Separator());
    QList<EcoCellContents> contents;
    if (cells.isEmpty() || !Read([&] { return explorer.GetContents(paths, contents); }))
        return;
    for (qsizetype i = 0; i < cells.size(); ++i)
        model->Populate(*cells[i], contents[i]);
}

/// True when it succeeded, and the tree is still the one that asked.
bool EcoDesignBrowserWidget::Read(const std::function<ZemRes()> &query)
{
    const int treeNumber = model->TreeNumber();
    ZemRes result;
    emit Busy(true);
    const bool answered = vivadoIntf->DoJob([&] { result = query(); });
    emit Busy(false);
    if (!answered || treeNumber != model->TreeNumber())
        return false;
    ReportErrors(result, [this](auto... line) { emit Log(line...); });
    return !result.HasError();
}
