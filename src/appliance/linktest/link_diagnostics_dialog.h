#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QDialog>

class EyeScanWidget;
class IbertWidget;
class QSplitter;
class QTabWidget;
class VtCfgSession;

/// The window in which the transceivers of a session's link are tested: the eyes above, the table below.
class LinkDiagnosticsDialog : public QDialog
{
    Q_OBJECT

public:
    /// The channels are lane numbers, the swings millivolts.
    LinkDiagnosticsDialog(const VtCmdEmit &send, VtCfgLink *link, const VtCfgSession *session,
                          const QList<quint8> &channels, const QList<quint32> &txDiffCtrlValues,
                          quint32 txDiffCtrlDefault, QWidget *parent = nullptr);
    /// Ends the test and frees the session.
    ~LinkDiagnosticsDialog() override;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void AddViews(QTabWidget &tabs);
    void RouteEyeScans();
    /// None for a lane that isn't in the list.
    QList<EyeScanWidget *> ViewsOfLane(quint32 lane) const { return views.value(channels.indexOf(lane)); }

    const QList<quint8> channels;
    QList<QList<EyeScanWidget *>> views; // of each channel that of its tab and that of the overview
    QSplitter *splitter;
    IbertWidget *ibert_widget;
    bool splitterFollowsSize = true;
};
