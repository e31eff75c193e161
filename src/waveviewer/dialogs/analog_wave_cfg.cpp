#include "analog_wave_cfg.h"

#include "value_type.h"
#include "zem_msg_box.h"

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

AnalogWaveCfg::AnalogWaveCfg(const QList<AnalogWave> &waves, QWidget *parent)
    : QDialog(parent), waves(waves), widthInBits(waves.first().widthInBits),
      highest(~0ULL >> (64 - widthInBits)), radix(waves.first().radix),
      rangeMinimum(waves.first().range.rangeMinimum), rangeMaximum(waves.first().range.rangeMaximum)
{
    setObjectName("AnalogWaveCfg");
    setWindowTitle(tr("Analog Wave Configuration"));
    auto *close = new QPushButton(tr("Close"), this);
    close->setObjectName("Close_pushButton");
    close->setDefault(true);
    connect(close, &QPushButton::clicked, this, &QDialog::accept);

    auto *groups = new QGridLayout(this);
    groups->addWidget(MakeInformation(), 0, 0);
    groups->addWidget(MakeRadix(), 0, 1);
    groups->addWidget(MakeRange(), 1, 0);
    groups->addWidget(MakeHeight(), 1, 1);
    groups->addWidget(close, 2, 1, Qt::AlignRight);
    groups->setSizeConstraint(QLayout::SetFixedSize);
    ShowLimits();
    ShowRange();
}

QWidget *AnalogWaveCfg::MakeInformation()
{
    auto *group = new QGroupBox(tr("Wave Information"), this);
    group->setMinimumWidth(250);
    auto *rows = new QFormLayout(group);
    rows->addRow(tr("Number of bits"), new QLabel(QString::number(widthInBits), group));
    rows->addRow(tr("Minimum value"), lowestLabel = new QLabel(group));
    rows->addRow(tr("Maximum value"), highestLabel = new QLabel(group));
    return group;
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
        button->setChecked(value == radix);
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
    bool isNumber = false;
    const quint64 number =
        IsSigned() ? quint64(text.toLongLong(&isNumber)) + highest / 2 + 1 : text.toULongLong(&isNumber);
    return isNumber && number <= highest ? std::optional(number) : std::nullopt;
}

void AnalogWaveCfg::ShowLimits()
{
    lowestLabel->setText(ShownText(0));
    highestLabel->setText(ShownText(highest));
}

void AnalogWaveCfg::ShowRange()
{
    const bool isFree = !automatic->isChecked();
    if (!isFree || rangeMinimum >= rangeMaximum) {
        rangeMinimum = 0;
        rangeMaximum = highest;
    }
    minimum->setText(ShownText(rangeMinimum));
    maximum->setText(ShownText(rangeMaximum));
    minimum->setEnabled(isFree);
    maximum->setEnabled(isFree);
}

void AnalogWaveCfg::ChooseRadix(quint32 value)
{
    TakeRange();
    radix = value;
    ShowLimits();
    ShowRange();
}

bool AnalogWaveCfg::TakeRange()
{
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
        const auto warn = [this] {
            ZemMsgBox::warning(this, tr("Range Error"),
                               tr("The selected range is not within the minimum and maximum values."));
        };
        QMetaObject::invokeMethod(this, warn, Qt::QueuedConnection); // whoever closes the dialog doesn't wait
        return;
    }
    for (AnalogWave &wave : waves) {
        wave.radix = radix;
        if (!height->text().isEmpty())
            wave.height = height->text().toUInt();
        wave.range = {automatic->isChecked(), rangeMinimum, rangeMaximum, radix};
        if (automatic->isChecked())
            wave.range.rangeMaximum = ~0ULL >> (64 - wave.widthInBits);
    }
    QDialog::done(Accepted);
}
