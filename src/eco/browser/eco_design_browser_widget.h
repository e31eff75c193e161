#pragma once

#include "eco/browser/eco_design_browser_model.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/own_question.h"

#include <QStackedWidget>

class EcoJobs;
class QLabel;
class QSortFilterProxyModel;
class QTreeView;

/// The hierarchy of the implemented design, from which nets are dragged; or a notice that there is none.
///
/// It reads one level ahead of what is expanded, so that it knows which cells hold anything.
class EcoDesignBrowserWidget : public QStackedWidget
{
    Q_OBJECT

public:
    EcoDesignBrowserWidget(EcoJobs &jobs, QWidget *parent);

    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }
    const EcoDesignBrowserModel &Model() const { return *model; }
    bool ShowsDesign() const;

    /// Reads the tree anew. For a job to call.
    void ShowTreeWidget();
    /// May be called at any time: the answer to a read that waits is dropped.
    void ShowVivadoNotConnected();
    /// A pattern with wildcards. It finds only what has been read.
    void SetFilter(const QString &pattern);

signals:
    void Busy(bool busy);
    /// In a job, after the panel was shown: an implemented design has come or gone.
    void BackgroundRefreshDone(bool vivadoConnected);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *) override { designOpen.LetGo(); }

private:
    void Expanded(const QModelIndex &filtered);
    void ReadChildrenOf(const EcoNetlistItem &parent);
    bool Read(const std::function<ZemRes()> &query);

    EcoJobs &jobs;
    VivadoIntf *vivadoIntf = nullptr;
    OwnQuestion designOpen;

    // Children of the panel.
    EcoDesignBrowserModel *model;
    QSortFilterProxyModel *filter;
    QLabel *notice;
    QTreeView *tree;
};
