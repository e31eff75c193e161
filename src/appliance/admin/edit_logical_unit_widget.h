#pragma once

#include <QGroupBox>

class QLabel;
class QLineEdit;
class QPlainTextEdit;
class VtCfgLogicalUnit;
class ZemToggleSwitch;

/// The name, the lanes and the notes of a logical unit, beside what can't be changed of it.
class EditLogicalUnitWidget : public QGroupBox
{
    Q_OBJECT

public:
    explicit EditLogicalUnitWidget(QWidget *parent = nullptr);

    void PopulateWidget(const VtCfgLogicalUnit &unit);
    void UpdateConfiguration(VtCfgLogicalUnit &unit) const;

private:
    QLabel *uuid_label;
    QLineEdit *name_lineEdit;
    QLabel *memory_label;
    QLabel *slot_label;
    QLabel *connector_label;
    QList<ZemToggleSwitch *> laneSwitches;
    QPlainTextEdit *notes_textEdit = nullptr;
};
