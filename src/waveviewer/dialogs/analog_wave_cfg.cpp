#include "waveviewer/dialogs/analog_wave_cfg.h"

#include "foundation/widgets/zem_msg_box.h"
#include "signaldb/decoder/value_type.h"

#include <algorithm>
#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpression>

static quint64 HighestOf(const AnalogWave &wave) { return ~0ULL >> (64 - wave.widthInBits); }

AnalogWaveCfg::AnalogWaveCfg(const QList<AnalogWave> &waves, QWidget *parent)
    : QDialog(parent), waves(waves), highest(HighestOf(waves.first())), radix(waves.first().radix),
      rangeMinimum(waves.first().range.rangeMinimum), rangeMaximum(waves.first().range.rangeMaximum)
{
    if (std::ranges::any_of(waves, [this](const AnalogWave &wave) { return wave.radix != radix; }))
        radix = 0;

    setObjectName("AnalogWaveCfg");
    setWindowTitle(tr("Analog Wave Configuration"));
    auto *groups = new QGridLayout(this);
    groups->addWidget(MakeInformation(), 0, 0);
    groups->addWidget(MakeRadix(), 0, 1);
    groups->addWidget(MakeRange(), 1, 0);
    groups->addWidget(MakeHeight(), 1, 1);
    auto *close = new QPushButton(tr("Close"), this);
    close->setObjectName("Close_pushButton");
    close->setDefault(true);
    connect(close, &QPushButton::clicked, this, &QDialog::accept);
    groups->addWidget(close, 2, 1, Qt::AlignRight);
    groups->setSizeConstraint(QLayout::SetFixedSize);
    ShowLimits();
    ShowRange();
}

QWidget *AnalogWaveCfg::MakeInformation()
{
    information = new QGroupBox(tr("Wave Information"), this);
    information->setMinimumWidth(250);
    auto *rows = new QFormLayout(information);
    rows->addRow(tr("Number of bits"), widthLabel = new QLabel(information));
    rows->addRow(tr("Minimum value"), lowestLabel = new QLabel(information));
    rows->addRow(tr("Maximum value"), highestLabel = new QLabel(information));
    return information;
}

QWidget *AnalogWaveCfg::MakeRadix()
{
    auto *group = new QGroupBox(tr("Radix"), this);
    auto *rows = new QVBoxLayout(group);
    rows->setSpacing(0);
    const std::pair<quint32, QString> radices[] = {
        {RadixBin, tr("Binary")},
        {RadixHex, tr("Hexadecimal")},
        {RadixUnsigned, tr("Unsigned")},
        {RadixTwosComplement, tr("Signed (Two's complement)")},
        {RadixSigBit, tr("Signed (Sign bit)")},
    };
    for (const auto &[value, text] : radices) {
        auto *button = new QRadioButton(text, group);
        if (value == radix) {
            button->setChecked(true);
            button->setFocus();
        }
        connect(button, &QRadioButton::clicked, this, [this, value = value] { ChooseRadix(value); });
        rows->addWidget(button);
    }
    return group;
}

QWidget *AnalogWaveCfg::MakeRange()
{
    auto *group = new QGroupBox(tr("Range Selection"), this);
    auto *rows = new QFormLayout(group);
    automatic = new QCheckBox(tr("Automatic"), group);
    automatic->setObjectName("RangeAutomatic_checkBox");
    automatic->setChecked(waves.first().range.rangeAutomatic);
    connect(automatic, &QCheckBox::toggled, this, &AnalogWaveCfg::ShowRange);
    rows->addRow(automatic);

    const auto makeField = [&](const char *name, const QString &label) {
        auto *field = new QLineEdit(group);
        field->setObjectName(name);
        connect(field, &QLineEdit::textEdited, this, [field](QString text) {
            static const QRegularExpression noNumber("[^-0-9]");
            if (text.contains(noNumber))
                field->setText(text.remove(noNumber));
        });
        rows->addRow(label, field);
        return field;
    };
    minimum = makeField("RangeMinimumValue_lineEdit", tr("Minimum"));
    maximum = makeField("RangeMaximumValue_lineEdit", tr("Maximum"));
    return group;
}

QWidget *AnalogWaveCfg::MakeHeight()
{
    auto *group = new QGroupBox(tr("Wave Height"), this);
    height = new QLineEdit(group);
    height->setObjectName("HeightInPixels_lineEdit");
    height->setValidator(new QIntValidator(0, 2048, height));
    const quint32 first = waves.first().height;
    if (std::ranges::all_of(waves, [first](const AnalogWave &wave) { return wave.height == first; }))
        height->setText(QString::number(first));
    (new QFormLayout(group))->addRow(tr("Height in pixels"), height);
    return group;
}

bool AnalogWaveCfg::IsSigned() const { return radix == RadixTwosComplement || radix == RadixSigBit; }

QString AnalogWaveCfg::ShownText(quint64 number) const
{
    // A signed range counts from the lowest negative number on.
    return IsSigned() ? QString::number(qint64(number - (highest / 2 + 1))) : QString::number(number);
}

std::optional<quint64> AnalogWaveCfg::FromText(const QString &text) const
{
    bool isNumber = text.isEmpty(); // which counts as 0
    quint64 number = 0;
    if (!isNumber)
        number = IsSigned() ? quint64(text.toLongLong(&isNumber)) : text.toULongLong(&isNumber);
    if (IsSigned())
        number += highest / 2 + 1;
    return isNumber && number <= highest ? std::optional(number) : std::nullopt;
}

void AnalogWaveCfg::ShowLimits()
{
    const bool isKnown = radix != 0;
    information->setEnabled(isKnown);
    widthLabel->setText(isKnown ? QString::number(waves.first().widthInBits) : "-");
    lowestLabel->setText(isKnown ? ShownText(0) : "-");
    highestLabel->setText(isKnown ? ShownText(highest) : "-");
}

void AnalogWaveCfg::ShowRange()
{
    const bool isFree = !automatic->isChecked();
    if (!isFree) {
        rangeMinimum = 0;
        rangeMaximum = highest;
    }
    minimum->setText(isFree ? ShownText(rangeMinimum) : lowestLabel->text());
    maximum->setText(isFree ? ShownText(rangeMaximum) : highestLabel->text());
    minimum->setEnabled(isFree);
    maximum->setEnabled(isFree);
}

void AnalogWaveCfg::ChooseRadix(quint32 value)
{
    if (radix != 0) {
        TakeRange();
    } else { // what the range meant depended on the wave
        rangeMinimum = 0;
        rangeMaximum = highest;
    }
    radix = value;
    ShowLimits();
    ShowRange();
}

bool AnalogWaveCfg::TakeRange()
{
    if (automatic->isChecked())
        return true;
    const std::optional<quint64> lower = FromText(minimum->text());
    const std::optional<quint64> upper = FromText(maximum->text());
    if (!lower || !upper || *lower > *upper)
        return false;
    rangeMinimum = *lower;
    rangeMaximum = *upper;
    return true;
}

void AnalogWaveCfg::done(int)
{
    if (!TakeRange()) {
        ZemMsgBox::warning(this, tr("Range Error"),
                           tr("The selected range is not within the minimum and maximum values."));
        return;
    }
    for (AnalogWave &wave : waves) {
        wave.radix = radix != 0 ? radix : quint32(RadixHex);
        if (!height->text().isEmpty())
            wave.height = height->text().toUInt();
        wave.range = {automatic->isChecked(), rangeMinimum, rangeMaximum, wave.radix};
        if (automatic->isChecked())
            wave.range.rangeMaximum = HighestOf(wave);
    }
    QDialog::done(Accepted);
}
