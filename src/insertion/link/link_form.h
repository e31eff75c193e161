#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QStackedWidget>

#include <array>
#include <optional>

/// A lane or a clock input: its package pin, and whether the link uses it.
struct PinRow {
    void Show(const QString &location, bool on) const;

    QLabel *label = nullptr;
    QLineEdit *pin = nullptr;
    QCheckBox *used = nullptr;
    QComboBox *swing = nullptr; // null for a clock input
};

/// The widgets of the link page, which owns them.
struct LinkForm {
    explicit LinkForm(QWidget *page);

    struct Direction {
        QLineEdit *mgtType;
        QLabel *swingTitle;
        std::array<PinRow, 4> lanes;
    };
    struct I2cWire {
        QComboBox *pin;
        QComboBox *standard;
    };

    QComboBox *family, *package, *speedGrade, *part;
    QLineEdit *search;
    QLabel *unknownPart;

    QGroupBox *upstreamGroup;
    QComboBox *bank;
    Direction up;
    QLabel *vioLabel;
    QComboBox *vio;

    QGroupBox *downstreamGroup;
    QStackedWidget *downstreamKind; // by the link's type
    I2cWire scl, sda;
    QLabel *voltageWarning;
    QLineEdit *downstreamBank;
    Direction down;

    QGroupBox *clockGroup;
    QComboBox *clockBank, *frequency, *lineRate, *pllType;
    std::array<PinRow, 2> clockInputs;
    QLineEdit *linkRate;
    QLabel *pllUsed;

    QGroupBox *downstreamRateGroup;
    QLineEdit *downstreamRate;
    QComboBox *equalization;

private:
    QGroupBox *MakePartGroup(QWidget *parent);
    void MakeUpstreamGroup(QWidget *parent);
    void MakeDownstreamGroup(QWidget *parent);
    QWidget *MakeI2cPage(QWidget *parent);
    void MakeClockGroup(QWidget *parent);
    void MakeDownstreamRateGroup(QWidget *parent);
};

/// Refills the selector only when its items are other ones. An index outside them shows none.
void ShowItems(QComboBox *selector, const QStringList &items, qsizetype current);
/// In whatever letter case. -1 when there is no such item, or the selector can't be used.
int FindItem(const QComboBox *selector, const QString &text);
/// As the user would. False when there is nothing to choose.
bool ChooseItem(QComboBox *selector, const QString &text);

/// The lanes or inputs in a mask such as "0110", whose last digit is number 0. None for any other text.
std::optional<quint32> MaskBits(const QString &mask);
/// The only one in a mask; -1 when there are none or several.
int OnlyBit(const QString &mask);
