#include "appliance/linktest/link_diagnostics_dialog.h"

#include "appliance/form_parts.h"
#include "appliance/linktest/eye_scan_eye.h"
#include "appliance/linktest/eye_scan_widget.h"
#include "appliance/linktest/ibert_widget.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QSplitter>
#include <QTabWidget>

LinkDiagnosticsDialog::LinkDiagnosticsDialog(const VtCmdEmit &send, VtCfgLink *link,
                                             const VtCfgSession *session, const QList<quint8> &channels,
                                             const QList<quint32> &txDiffCtrlValues,
                                             quint32 txDiffCtrlDefault, QWidget *parent)
    : QDialog(parent, Qt::Window | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint),
      channels(channels), splitter(Named(new QSplitter(Qt::Vertical, this), "splitter")),
      ibert_widget(Named(new IbertWidget(send, this), "ibert_widget"))
{
    setObjectName("LinkDiagnosticsDialog");
    setWindowTitle(tr("Ibert and Eye Scan"));
    auto *tabs = Named(new QTabWidget(this), "eyeScans_tabWidget");
    AddViews(*tabs);
    splitter->addWidget(tabs);
    splitter->addWidget(ibert_widget);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    QPushButton *closeButton = AddButton(buttons, this, "close_pushButton", tr("Close"), [this] { close(); });
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(splitter, 1);
    rows->addLayout(buttons);
    ResizeWithinScreen(*this, {1500, 1000}); // wide enough for all columns of the table

    connect(splitter, &QSplitter::splitterMoved, this, [this] { splitterFollowsSize = false; });
    connect(ibert_widget, &IbertWidget::Log, this, &LinkDiagnosticsDialog::Log);
    connect(ibert_widget, &IbertWidget::EyeScanRunning, closeButton, &QWidget::setDisabled);
    RouteEyeScans();
    ibert_widget->setCfgLink(link);
    ibert_widget->setCfgSession(session);
    ibert_widget->setTxDiffCtrlValues(txDiffCtrlValues);
    ibert_widget->setTxDiffCtrlDefault(txDiffCtrlDefault);
    ibert_widget->setUsedLanes(channels);
}

// Its last log lines need this object's signal.
LinkDiagnosticsDialog::~LinkDiagnosticsDialog() { ibert_widget->Stop(); }

void LinkDiagnosticsDialog::AddViews(QTabWidget &tabs)
{
    auto *overview = new EyeScanOverviewWidget(channels, this);
    tabs.addTab(overview, tr("Overview"));
    for (int channel = 0; channel < channels.size(); ++channel) {
        views.emplace_back() << new EyeScanWidget(this) << overview->getEyeScanWidget(channel);
        tabs.addTab(views.last().first(), tr("Channel %1").arg(channels[channel] + 1));
    }
}

void LinkDiagnosticsDialog::RouteEyeScans()
{
    connect(ibert_widget, &IbertWidget::setRunning, this, [this](int channel, bool running) {
        for (EyeScanWidget *view : views.value(channel))
            view->setRunning(running);
    });
    connect(ibert_widget, &IbertWidget::SetEyeScanSize, this, [this](const VsEyeScanReply::Config &size) {
        for (const EyeScanWidget *view : ViewsOfLane(size.chId))
            view->getEyeScanEye()->SetSize(int(size.horizontalSteps), int(size.verticalSteps));
    });
    connect(ibert_widget, &IbertWidget::SetEyeScanValue, this, [this](const VsEyeScanValue::Value &value) {
        for (const EyeScanWidget *view : ViewsOfLane(value.chId))
            view->getEyeScanEye()->SetValue({int(value.horizontalPos), int(value.verticalPos)}, value.value);
    });
}

void LinkDiagnosticsDialog::resizeEvent(QResizeEvent *)
{
    const int tableHeight = ibert_widget->sizeHint().height();
    if (splitterFollowsSize)
        splitter->setSizes({splitter->height() - splitter->handleWidth() - tableHeight, tableHeight});
}

void LinkDiagnosticsDialog::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape)
        QDialog::keyPressEvent(event);
}
