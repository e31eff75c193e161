#include "waveviewer/dialogs/find_value.h"

#include "foundation/post_work.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/dialogs/passing_message.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_search.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>

FindValue::FindValue(WavePanel *panel)
    : QDialog(panel), panel(panel), selectedSignal(new QLabel("-", this)), value(new QLineEdit(this)),
      matchWholeWord(new QCheckBox(tr("Match &whole word"), this)), message(new QLabel(this)),
      progressGroup(MakeProgress())
{
    ended.MarkDone();
    setObjectName("FindValue");
    setWindowTitle(tr("Find Value"));
    setFixedWidth(400);

    auto *signalGroup = new QGroupBox(tr("Selected Signal"), this);
    (new QVBoxLayout(signalGroup))->addWidget(selectedSignal);
    const CfgFind::FindValueCfg cfg = panel->GetWavesCfg()->getCfgFind()->FindValue();
    value->setObjectName("value_lineEdit");
    value->setText(cfg.value);
    value->selectAll();
    matchWholeWord->setChecked(cfg.matchWholeWord);
    auto *searchGroup = new QGroupBox(tr("Search Definition"), this);
    auto *searchLayout = new QGridLayout(searchGroup);
    searchLayout->addWidget(new QLabel(tr("Value"), this), 0, 0);
    searchLayout->addWidget(value, 0, 1);
    searchLayout->addWidget(matchWholeWord, 1, 0, 1, 2);

    auto *findPrevious = new QPushButton(tr("Find Previous"), this);
    findPrevious->setObjectName("findPrevious_pushButton");
    findPrevious->setAutoDefault(false);
    connect(findPrevious, &QPushButton::clicked, this, [this] { Search(false); });
    auto *findNext = new QPushButton(tr("Find Next"), this);
    findNext->setObjectName("findNext_pushButton");
    findNext->setDefault(true);
    connect(findNext, &QPushButton::clicked, this, [this] { Search(true); });
    auto *closeButton = new QPushButton(tr("Close"), this);
    closeButton->setAutoDefault(false);
    connect(closeButton, &QPushButton::clicked, this, &QWidget::close);
    auto *buttons = new QHBoxLayout;
    buttons->addWidget(findPrevious);
    buttons->addWidget(findNext);
    buttons->addStretch();
    buttons->addWidget(closeButton);

    auto *page = new QVBoxLayout(this);
    for (QWidget *widget : std::initializer_list<QWidget *>{signalGroup, searchGroup, progressGroup, message})
        page->addWidget(widget);
    page->addLayout(buttons);

    selectedSignal->setObjectName("selectedSignals_label");
    selectionTimer.setSingleShot(true);
    selectionTimer.setInterval(20);
    connect(&selectionTimer, &QTimer::timeout, this, &FindValue::ShowSelectedSignal);
    connect(panel, &WavePanel::PictureShown, this, &FindValue::ShowSelectedSignal);
    connect(panel, &WavePanel::DataBaseCloses, this, [this] { cancelled = true; });
    ShowSelectedSignal();
}

FindValue::~FindValue()
{
    StoreCfg();
    cancelled = true;
    ended.Wait();
}

QGroupBox *FindValue::MakeProgress()
{
    auto *group = new QGroupBox(tr("Progress"), this);
    progressBar = new QProgressBar(group);
    auto *cancel = new QPushButton(tr("Cancel"), group);
    cancel->setObjectName("cancel_pushButton");
    cancel->setAutoDefault(false);
    connect(cancel, &QPushButton::clicked, this, [this] { cancelled = true; });
    auto *layout = new QHBoxLayout(group);
    layout->addWidget(progressBar);
    layout->addWidget(cancel);
    group->hide();

    // The group only shows up when a search takes long.
    progressTimer.setInterval(300);
    connect(&progressTimer, &QTimer::timeout, this, [this] {
        progressGroup->show();
        progressBar->setValue(int(100 * double(progress) / double(distance)));
    });
    return group;
}

void FindValue::ShowSelectedSignal()
{
    const std::unique_lock lock(panel->getRefreshMutex(), std::try_to_lock);
    if (!lock)
        return selectionTimer.start(); // the refresh that made the picture may not be over yet
    const WaveCfg *wave = panel->GetWavesCfg()->SelectedWaves().value(0);
    selectedSignal->setText(wave ? wave->getName() : "-");
}

void FindValue::StoreCfg()
{
    panel->GetWavesCfg()->getCfgFind()->SetFindValue({value->text(), matchWholeWord->isChecked()});
}

void FindValue::Search(bool forward)
{
    StoreCfg();
    message->clear();
    const std::optional<quint64> sample = panel->GetMarkers()->GetCurrentSample();
    ValueSearch search;
    {
        const std::lock_guard lock(panel->getRefreshMutex());
        const WaveCfg *wave = panel->GetWavesCfg()->SelectedWaves().value(0);
        if (!wave)
            return ShowPassingMessage(message, tr("No signal is selected."));
        if (!sample || progressTimer.isActive())
            return;
        search = {wave->getSignalId(), wave->getWidthInBits(),      wave->getRadix(),
                  value->text(),       matchWholeWord->isChecked(), forward};
    }
    progressTimer.start();
    cancelled = false;
    progress = 0;
    distance = 1 + (forward ? panel->GetSdfIntf()->GetNrOfSamples() - *sample : *sample);
    ended = HandOver();
    PostWorkToPool([this, search, from = *sample, ended = ended] {
        QString readError;
        const std::optional<quint64> found =
            search.Run(panel->GetSdfIntf(), from, cancelled, progress, &readError);
        PostWork(this, [this, found, readError] { Ended(found, readError); });
        ended.MarkDone();
    });
}

void FindValue::Ended(std::optional<quint64> found, const QString &readError)
{
    progressTimer.stop();
    if (progressGroup->isVisible()) {
        progressGroup->hide();
        adjustSize();
    }
    if (cancelled)
        return;
    if (found)
        emit Found(*found);
    else if (!readError.isEmpty())
        ZemMsgBox::critical(this, windowTitle(), readError);
    else
        ShowPassingMessage(message, tr("Value not found."));
}
