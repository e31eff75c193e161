#include "waveviewer/dialogs/create_bus_dialog.h"

#include <algorithm>
#include <numeric>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>

namespace
{

/// Nothing unless all names are one and the same with an index behind it.
std::optional<BusProposal> DetectBus(const QStringList &signalNames)
{
    static const QRegularExpression withIndex(R"(^(.*)\[(\d+)\]$)");
    QString busName;
    std::vector<std::pair<int, int>> places; // index and place
    for (const QString &name : signalNames) {
        const QRegularExpressionMatch match = withIndex.match(name);
        if (!match.hasMatch() || (!places.empty() && match.captured(1) != busName))
            return {};
        busName = match.captured(1);
        places.emplace_back(match.captured(2).toInt(), int(places.size()));
    }
    std::ranges::stable_sort(places, std::ranges::greater(), &std::pair<int, int>::first);

    BusProposal bus;
    for (const auto &[index, place] : places)
        bus.signalOrder.append(place);
    bus.busName = busName + QString("[%1..%2]").arg(places.front().first).arg(places.back().first);
    return bus;
}

} // namespace

BusProposal ProposeBus(const QStringList &signalNames, KorvanPersistentSettings::BusSignalOrder order)
{
    if (order == KorvanPersistentSettings::BusDetection)
        if (const std::optional<BusProposal> detected = DetectBus(signalNames))
            return *detected;
    BusProposal bus;
    bus.signalOrder.resize(signalNames.size());
    std::iota(bus.signalOrder.begin(), bus.signalOrder.end(), 0);
    if (order == KorvanPersistentSettings::SwappedList)
        std::ranges::reverse(bus.signalOrder);
    bus.busName = signalNames[bus.signalOrder.first()] + QString("[%1..0]").arg(signalNames.size() - 1);
    return bus;
}

CreateBusDialog::CreateBusDialog(const QStringList &signalNames, QWidget *parent)
    : QDialog(parent), signalNames(signalNames), busName(new QLineEdit(this)),
      signalList(new QListWidget(this))
{
    setObjectName("CreateBusDialog");
    setWindowTitle(tr("Create Bus"));
    resize(QSize(600, 700).boundedTo(screen()->availableSize() * 0.9));
    auto *settings = KorvanPersistentSettings::GetInstance();

    auto *order = new QComboBox(this);
    order->setObjectName("signalOrder_comboBox");
    order->addItems({tr("Original list"), tr("Swapped list"), tr("Bus detection")});
    order->setCurrentIndex(settings->getBusSignalOrder());
    connect(order, &QComboBox::currentIndexChanged, this,
            [this](int index) { Propose(KorvanPersistentSettings::BusSignalOrder(index)); });

    busName->setObjectName("busName_lineEdit");
    signalList->setObjectName("signals_listWidget");
    signalList->setDragDropMode(QAbstractItemView::InternalMove);
    signalList->setSelectionMode(QAbstractItemView::ExtendedSelection);
    auto *ends = new QVBoxLayout;
    ends->addWidget(new QLabel(tr("msb"), this));
    ends->addStretch();
    ends->addWidget(new QLabel(tr("lsb"), this));
    auto *signalsWithEnds = new QHBoxLayout;
    signalsWithEnds->addWidget(signalList);
    signalsWithEnds->addLayout(ends);

    auto *dontShowAgain = new QCheckBox(tr("Don't show again"), this);
    auto *cancel = new QPushButton(tr("Cancel"), this);
    cancel->setAutoDefault(false);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    auto *apply = new QPushButton(tr("Apply"), this);
    apply->setDefault(true);
    connect(apply, &QPushButton::clicked, this, &QDialog::accept);
    connect(this, &QDialog::accepted, this, [=] {
        settings->setBusSignalOrder(KorvanPersistentSettings::BusSignalOrder(order->currentIndex()));
        settings->setShowBusSignalOrderDialog(!dontShowAgain->isChecked());
    });
    auto *buttons = new QHBoxLayout;
    buttons->addWidget(dontShowAgain);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(apply);

    auto *rows = new QFormLayout;
    rows->addRow(tr("Signal order"), order);
    rows->addRow(tr("Bus name"), busName);
    rows->addRow(tr("Signals"), signalsWithEnds);
    auto *page = new QVBoxLayout(this);
    page->addLayout(rows);
    page->addLayout(buttons);
    setTabOrder(order, busName);
    setTabOrder(busName, signalList);
    busName->setFocus();
    Propose(settings->getBusSignalOrder());
}

void CreateBusDialog::Propose(KorvanPersistentSettings::BusSignalOrder order)
{
    const BusProposal bus = ProposeBus(signalNames, order);
    busName->setText(bus.busName);
    signalList->clear();
    for (const int place : bus.signalOrder) {
        auto *item = new QListWidgetItem(signalNames[place], signalList);
        item->setData(Qt::UserRole, place);
        item->setFlags(item->flags() & ~Qt::ItemIsDropEnabled); // rows land between others, not on them
    }
}

BusProposal CreateBusDialog::getBus() const
{
    BusProposal bus;
    for (int row = 0; row < signalList->count(); ++row)
        bus.signalOrder.append(signalList->item(row)->data(Qt::UserRole).toInt());
    bus.busName = busName->text();
    return bus;
}
