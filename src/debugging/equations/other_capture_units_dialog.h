#pragma once

#include <QDialog>

class CfgDBCaptureUnits;
class QTableWidget;

/// Lets the engineer choose whose triggers an equation takes as further conditions.
class OtherCaptureUnitsDialog : public QDialog
{
    Q_OBJECT

public:
    /// Each has bit i for the capture unit of index i.
    struct Masks {
        int use = 0;
        int invert = 0;
        int commonClock = 0;
    };
    static int Bit(int unitIndex) { return unitIndex < 32 ? int(1u << unitIndex) : 0; }

    OtherCaptureUnitsDialog(const CfgDBCaptureUnits &units, int ownIndex, const Masks &masks,
                            QWidget *parent = nullptr);

    /// As the boxes are ticked now.
    Masks Chosen() const;

private:
    void AppendRow(int unitIndex, const QString &name, const Masks &masks);

    QTableWidget *table;
    QList<int> unitOfRow;
};
