#include "insertion/link/link_form.h"

#include "config/link/link_directions.h"
#include "foundation/widgets/ignoring_wheel.h"
#include "foundation/widgets/look.h"
#include "insertion/scrolling_content.h"

#include <bit>
#include <QBoxLayout>
#include <QGridLayout>
#include <QValidator>

namespace
{
using Selector = IgnoringWheel<QComboBox>;

constexpr int labelWidth = 110;
constexpr int fieldWidth = 160;

/// As pins are written.
class Capitals : public QValidator
{
public:
    using QValidator::QValidator;
    State validate(QString &text, int &) const override
    {
        text = text.toUpper();
        return Acceptable;
    }
};

/// Rows of a label and a field, in columns that line up from group to group.
class Rows
{
public:
    explicit Rows(QWidget *parent) : parent(parent), grid(new QGridLayout(parent))
    {
        grid->setVerticalSpacing(3);
        grid->setColumnMinimumWidth(0, labelWidth);
        grid->addItem(new QSpacerItem(fieldWidth, 0, QSizePolicy::Preferred), 0, 1); // less on a small screen
        grid->setColumnStretch(1, 1);
        grid->setAlignment(Qt::AlignTop);
    }

    template <class Field>
    Field *Add(const QString &label, const char *name)
    {
        grid->addWidget(lastLabel = new QLabel(label, parent), ++row, 0);
        auto *field = Named<Field>(name, parent);
        grid->addWidget(field, row, 1);
        return field;
    }

    QLineEdit *AddReadOnly(const QString &label, const char *name)
    {
        auto *field = Add<QLineEdit>(label, name);
        field->setReadOnly(true);
        field->setFocusPolicy(Qt::NoFocus);
        return field;
    }

    QLabel *AddWarning(const char *name, const QString &text)
    {
        auto *warning = Named<QLabel>(name, parent, text);
        ShowAsWrong(warning);
        warning->setWordWrap(true);
        warning->hide();
        grid->addWidget(warning, ++row, 0, 1, 2);
        return warning;
    }

    PinRow AddPin(const QString &label, const QByteArray &name)
    {
        PinRow pin{Named<QLabel>(QByteArray(name + "_label"), parent, label),
                   Named<QLineEdit>(QByteArray(name + "_lineEdit"), parent),
                   Named<QCheckBox>(QByteArray(name + "_checkBox"), parent)};
        pin.pin->setReadOnly(true);
        pin.pin->setFocusPolicy(Qt::NoFocus);
        auto *field = new QHBoxLayout;
        field->setSpacing(6);
        field->addWidget(pin.pin);
        field->addWidget(pin.used);
        grid->addWidget(pin.label, ++row, 0);
        grid->addLayout(field, row, 1);
        return pin;
    }

    /// The side is "Tx" or "Rx".
    LinkForm::Direction AddLanes(const QByteArray &side, const char *typeName, const char *titleName)
    {
        LinkForm::Direction direction{AddReadOnly(QObject::tr("MGT type"), typeName),
                                      Named<QLabel>(titleName, parent, QString("TxDiffCtrl")),
                                      {}};
        grid->addWidget(direction.swingTitle, row, 2, Qt::AlignHCenter | Qt::AlignBottom);
        for (int lane = 0; lane < 4; ++lane) {
            const QByteArray pin = side + 'P' + QByteArray::number(lane);
            PinRow &added = direction.lanes[lane] = AddPin("MGT_" + pin, "MGT" + pin);
            added.swing = Named<Selector>(QByteArray("MGT" + pin + "_TxDiffCtrl_comboBox"), parent);
            added.swing->setFixedWidth(140);
            grid->addWidget(added.swing, row, 2);
        }
        return direction;
    }

    QWidget *const parent;
    QGridLayout *const grid;
    QLabel *lastLabel = nullptr;

private:
    int row = -1;
};

QGroupBox *Group(const char *name, QWidget *parent, const QString &title, const QString &toolTip)
{
    auto *group = Named<QGroupBox>(name, parent, title);
    group->setToolTip(toolTip);
    return group;
}
} // namespace

LinkForm::LinkForm(QWidget *page)
{
    QWidget *const content = ScrollingContent(page);
    QGroupBox *const partGroup = MakePartGroup(content);
    MakeUpstreamGroup(content);
    MakeDownstreamGroup(content);
    MakeClockGroup(content);
    MakeDownstreamRateGroup(content);

    // Side by side, so that a small screen shows all of it.
    auto *grid = new QGridLayout(content);
    grid->setContentsMargins(0, 4, 0, 0);
    grid->setHorizontalSpacing(14);
    grid->setVerticalSpacing(6);
    grid->addWidget(partGroup, 0, 1);
    grid->addWidget(upstreamGroup, 0, 2);
    grid->addWidget(downstreamGroup, 0, 3);
    grid->addWidget(clockGroup, 1, 2);
    grid->addWidget(downstreamRateGroup, 1, 3);
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(4, 1);
    grid->setRowStretch(2, 1);
}

QGroupBox *LinkForm::MakePartGroup(QWidget *parent)
{
    QGroupBox *const group = Group("fpgaType_groupBox", parent, QObject::tr("FPGA Type"),
                                   QObject::tr("Select the target FPGA type."));
    Rows rows(group);
    rows.grid->setColumnMinimumWidth(0, 0);
    rows.grid->setColumnMinimumWidth(1, 200);
    family = rows.Add<Selector>(QObject::tr("Family"), "fpgaFamily_comboBox");
    package = rows.Add<Selector>(QObject::tr("Package"), "fpgaPackage_comboBox");
    speedGrade = rows.Add<Selector>(QObject::tr("Speed grade"), "fpgaSpeedGrade_comboBox");
    part = rows.Add<Selector>(QObject::tr("Part"), "fpgaPart_comboBox");
    search = rows.Add<QLineEdit>(QObject::tr("Search"), "fpgaSearch_lineEdit");
    search->setPlaceholderText(QObject::tr("Beginning of a part's name"));
    unknownPart = rows.AddWarning("unknownPart_label", {});
    return group;
}

void LinkForm::MakeUpstreamGroup(QWidget *parent)
{
    upstreamGroup = Group("upstreamLink_groupBox", parent, QObject::tr("Upstream Link"),
                          QObject::tr("The upstream link goes from the debug core to the probe.\n"
                                      "It is made of 1 to 4 gigabit transceivers, which are\n"
                                      "located on the FPGA by their bank and type."));
    Rows rows(upstreamGroup);
    bank = rows.Add<Selector>(QObject::tr("Transceiver bank"), "upstreamTransceiverBank_comboBox");
    up = rows.AddLanes("Tx", "MGTType_lineEdit", "txDiffCtrlUp_label");
    vio = rows.Add<Selector>("TxDiffCtrl", "txDiffCtrlVio_comboBox");
    vio->addItems({QObject::tr("Connect to Virtual IO"), QObject::tr("Connect inputs to ground")});
    vioLabel = rows.lastLabel;
}

void LinkForm::MakeDownstreamGroup(QWidget *parent)
{
    downstreamGroup = Group("downstreamLink_groupBox", parent, QObject::tr("Downstream Link"),
                            QObject::tr("The downstream link changes the debug core's settings, such as\n"
                                        "triggers and input multiplexers. With the HDMI connector it is\n"
                                        "an I2C link, which needs 2 FPGA pins and their I/O standard.\n"
                                        "With the SFP connector it needs no extra pins."));
    downstreamKind = Named<QStackedWidget>("stackedWidget", downstreamGroup);
    auto *frame = new QVBoxLayout(downstreamGroup);
    frame->addWidget(downstreamKind);
    downstreamKind->addWidget(MakeI2cPage(downstreamKind));

    Rows rows(Named<QWidget>("upstreamTransceiver_page", downstreamKind));
    rows.grid->setContentsMargins({});
    downstreamBank = rows.AddReadOnly(QObject::tr("Transceiver bank"), "downstreamTransceiverBank_lineEdit");
    down = rows.AddLanes("Rx", "MGTTypeDown_lineEdit", "txDiffCtrlDown_label");
    downstreamKind->addWidget(rows.parent);
}

QWidget *LinkForm::MakeI2cPage(QWidget *parent)
{
    Rows rows(Named<QWidget>("upstreamI2C_page", parent));
    rows.grid->setContentsMargins({});
    scl.pin = rows.Add<Selector>(QObject::tr("SCL package pin"), "sclPackagePin_comboBox");
    sda.pin = rows.Add<Selector>(QObject::tr("SDA package pin"), "sdaPackagePin_comboBox");
    scl.standard = rows.Add<Selector>(QObject::tr("SCL I/O standard"), "sclIoStandard_comboBox");
    sda.standard = rows.Add<Selector>(QObject::tr("SDA I/O standard"), "sdaIoStandard_comboBox");
    for (const I2cWire &wire : {scl, sda}) {
        wire.pin->setEditable(true);
        wire.pin->setCompleter(nullptr);
        wire.pin->setValidator(new Capitals(wire.pin));
        wire.pin->setInsertPolicy(QComboBox::NoInsert);
        wire.pin->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        for (quint32 standard = 0; standard < 5; ++standard)
            wire.standard->addItem(CfgDBLinkSettingsDownstream::IOStandardTypeToName(standard));
    }
    voltageWarning = rows.AddWarning(
        "ioVoltageWarning_label", QObject::tr("I/O voltages below 2.5V requires an external level shifter."));
    return rows.parent;
}

void LinkForm::MakeClockGroup(QWidget *parent)
{
    clockGroup = Group("referenceClock_groupBox", parent, QObject::tr("Reference Clock"),
                       QObject::tr("A gigabit transceiver needs a reference clock. Choose its source\n"
                                   "by its P pin (P0 or P1), and its frequency. The line rates in Gb/s\n"
                                   "follow from the frequency."));
    Rows rows(clockGroup);
    clockBank = rows.Add<Selector>(QObject::tr("Transceiver bank"), "refClockTransceiverBank_comboBox");
    clockInputs[0] = rows.AddPin("MGT_REFCLK_P0", "MGTRefClkP0");
    clockInputs[1] = rows.AddPin("MGT_REFCLK_P1", "MGTRefClkP1");
    frequency = rows.Add<Selector>(QObject::tr("Frequency (MHz)"), "refClkFrequency_comboBox");
    lineRate = rows.Add<Selector>(QObject::tr("Line rate (Gb/s)"), "refClockLineRate_comboBox");
    linkRate = rows.AddReadOnly(QObject::tr("Link rate (Gb/s)"), "refclockLinkRate_lineEdit");
    pllType = rows.Add<Selector>(QObject::tr("PLL type"), "xilPllType_comboBox");
    pllUsed = rows.Add<QLabel>(QObject::tr("PLL type used"), "pllTypeUsedValue_label");
    pllUsed->setText("-");
    pllUsed->setContentsMargins(6, 3, 0, 0);
}

void LinkForm::MakeDownstreamRateGroup(QWidget *parent)
{
    downstreamRateGroup = Group("downstreamLinkRate_groupBox", parent, QObject::tr("Downstream Link Rate"),
                                QObject::tr("The downstream link's speed may be divided down,\n"
                                            "should that link be limited to a lower bandwidth."));
    Rows rows(downstreamRateGroup);
    downstreamRate = rows.AddReadOnly(QObject::tr("Line rate (Gb/s)"), "downLineRate_lineEdit");
    equalization = rows.Add<Selector>(QObject::tr("Equalization"), "rxEqualisation_comboBox");
    equalization->addItems({QObject::tr("Auto"), "LPM", "DFE"});
}

void PinRow::Show(const QString &location, bool on) const
{
    label->setEnabled(on);
    pin->setEnabled(on);
    pin->setText(location);
    used->setEnabled(!location.isEmpty());
    used->setChecked(on);
    if (swing)
        swing->setEnabled(on);
}

void ShowItems(QComboBox *selector, const QStringList &items, qsizetype current)
{
    bool same = selector->count() == items.size();
    for (int index = 0; same && index < items.size(); ++index)
        same = selector->itemText(index) == items[index];
    if (!same) {
        selector->clear();
        selector->addItems(items);
    }
    selector->setCurrentIndex(int(current));
}

int FindItem(const QComboBox *selector, const QString &text)
{
    return selector->isEnabled() ? selector->findText(text, Qt::MatchFixedString) : -1;
}

bool ChooseItem(QComboBox *selector, const QString &text)
{
    const int index = FindItem(selector, text);
    if (index >= 0)
        selector->setCurrentIndex(index);
    return index >= 0;
}

std::optional<quint32> MaskBits(const QString &mask)
{
    bool fits = mask.count('0') + mask.count('1') == mask.size();
    const quint32 bits = fits ? mask.toUInt(&fits, 2) : 0;
    return fits ? std::optional(bits) : std::nullopt;
}

int OnlyBit(const QString &mask)
{
    const quint32 bits = MaskBits(mask).value_or(0);
    return std::has_single_bit(bits) ? std::countr_zero(bits) : -1;
}
