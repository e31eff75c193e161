#include "waveviewer/dialogs/find_signal.h"

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/dialogs/passing_message.h"
#include "waveviewer/model/cfg_find.h"

#include <QCheckBox>
#include <QComboBox>
#include <QCompleter>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

FindSignal::FindSignal(CfgFind *cfgFind, QWidget *parent)
    : QDialog(parent), cfgFind(cfgFind), name(new QComboBox(this)),
      matchWholeWord(new QCheckBox(tr("Match &whole word"), this)),
      matchCase(new QCheckBox(tr("Match &case"), this)), wrapAround(new QCheckBox(tr("Wra&p around"), this)),
      message(new QLabel(this))
{
    setObjectName("FindSignal");
    setWindowTitle(tr("Find Signal"));
    resize(378, 170);

    const CfgFind::FindSignalCfg cfg = cfgFind->FindSignal();
    name->setObjectName("findValue_comboBox");
    name->setEditable(true);
    name->setMinimumWidth(250);
    name->addItems(cfg.names);
    name->completer()->setCaseSensitivity(Qt::CaseSensitive);
    matchWholeWord->setChecked(cfg.matchWholeWord);
    matchCase->setChecked(cfg.matchCase);
    wrapAround->setChecked(cfg.wrapAround);

    auto *next = new QPushButton(tr("Find Next"), this);
    next->setObjectName("findNext_pushButton");
    next->setDefault(true);
    connect(next, &QPushButton::clicked, this, [this] { Search(true); });
    auto *previous = new QPushButton(tr("Find Previous"), this);
    previous->setObjectName("findPrevious_pushButton");
    previous->setAutoDefault(false);
    connect(previous, &QPushButton::clicked, this, [this] { Search(false); });
    auto *closeButton = new QPushButton(tr("Close"), this);
    closeButton->setAutoDefault(false);
    connect(closeButton, &QPushButton::clicked, this, &QWidget::close);

    auto *choices = new QVBoxLayout;
    for (QWidget *widget : std::initializer_list<QWidget *>{name, matchWholeWord, matchCase, wrapAround})
        choices->addWidget(widget);
    choices->addStretch();
    choices->addWidget(message);
    auto *buttons = new QVBoxLayout;
    buttons->addWidget(next);
    buttons->addWidget(previous);
    buttons->addStretch();
    buttons->addWidget(closeButton);
    auto *columns = new QHBoxLayout(this);
    columns->addLayout(choices, 1);
    columns->addLayout(buttons);
}

FindSignal::~FindSignal() { StoreCfg(); }

void FindSignal::StoreCfg()
{
    QStringList names = {name->currentText()};
    for (int i = 0; i < name->count(); ++i)
        names.append(name->itemText(i));
    names.removeDuplicates();
    cfgFind->SetFindSignal(
        {names, matchWholeWord->isChecked(), matchCase->isChecked(), wrapAround->isChecked()});
}

void FindSignal::Search(bool forward)
{
    StoreCfg();
    const QStringList names = cfgFind->FindSignal().names;
    name->clear();
    name->addItems(names);

    emit UserActionEvent(new UserActionFind(UserActionFind::Target::Signal, forward, names.first()));
}

void FindSignal::ShowResult(bool found)
{
    ShowPassingMessage(message, found ? QString() : tr("Signal not found."));
}
