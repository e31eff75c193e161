#pragma once

#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/key_safe_dialog.h"
#include "insertion/probes/net_filter.h"

class CircularProgressIndicator;
class DesignHierarchyTree;
class FoundSignalsModel;
class NetlistExplorer;
class QLabel;
class QLineEdit;
class QListWidget;
class QTreeView;
class VivadoIntf;

/// "Connect Probes": picks the nets of a data group, or a sampling clock, from the design in the vendor tool.
///
/// It holds nothing of the project, so the project may go while it is open. While it waits for the tool it
/// delivers all events but the user's, which follow afterwards.
///
/// net_connections_form.cpp has what it shows, net_connections_search.cpp how nets are found, and
/// net_connections_dialog.cpp the hierarchy and what is picked.
class NetConnectionsDialog : public KeySafeDialog
{
    Q_OBJECT

public:
    enum Mode { ClockMode = 0, DataMode = 1 };
    enum ReturnCode { Open = -1, Done = 0, Cancelled = 1 };

    NetConnectionsDialog(int maxNrOfProbes, QWidget *parent);

    void SetMode(Mode mode);
    // Both are needed before exec().
    void SetVivadoIntf(VivadoIntf *value) { link = value; }
    void SetNetlistExplorer(NetlistExplorer *explorer);

    void SetClock(const QString &clock);
    QString GetClock() const;
    /// In front of those that are there.
    void SetConnections(const QStringList &names);
    QStringList GetConnections() const;

    int exec() override;
    void done(int result) override;
    ReturnCode GetReturnCode() const { return returnCode; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *BuildHierarchy();
    QWidget *BuildSignals();
    QLayout *BuildFilter();
    QLayout *BuildMoveButtons();
    QLayout *BuildBottomRow();
    void ConnectWidgets();
    void UpdateGui();
    void SetStatus(const QString &text);

    void AskDesign(const std::function<void()> &work);
    void ReportHierarchyError(int result);
    void InitDesignHierarchy();
    void DataOrClockChanged(const QString &name);
    void AddSelection();
    void AddSignals(const QStringList &names);
    void RemoveSignals(bool all);
    void UpdateNrOfProbes();

    void FilterMenuEvent(const NetFilter &chosen);
    void FilterTextChanged();
    void Update(bool searchNow);
    void UpdateOnce(bool searchNow);

    const int maxNrOfProbes;
    VivadoIntf *link = nullptr;
    NetlistExplorer *explorer = nullptr;
    Mode mode = ClockMode;
    ReturnCode returnCode = Open;
    NetFilter filter = NetFilter::Load();
    qint64 nrOfProbes = 0;
    bool busy = false;
    bool updating = false;
    bool updateAgain = false;

    // Children of the dialog.
    DesignHierarchyTree *hierarchy;
    NetFilterMenu *filterMenu;
    QLineEdit *filterText;
    QPushButton *filterSettings;
    QPushButton *search;
    FoundSignalsModel *found;
    QTreeView *foundList;
    QPushButton *addSelection;
    QPushButton *addAll;
    QPushButton *removeAll;
    QPushButton *removeSelection;
    QLabel *clockLabel;
    QLineEdit *clock;
    QLabel *dataLabel;
    QListWidget *dataList;
    QLabel *nrOfProbesLabel;
    CircularProgressIndicator *progress;
    QLabel *status;
    QPushButton *cancelButton;
    QPushButton *doneButton;
};
