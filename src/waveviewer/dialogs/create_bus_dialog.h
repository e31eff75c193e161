#pragma once

#include "waveviewer/model/korvan_persistent_settings.h"

#include <QDialog>

class QLineEdit;
class QListWidget;

/// How signals become a bus.
struct BusProposal {
    QList<int> signalOrder; // places in the list of signals, from the highest bit to the lowest
    QString busName;
};

/// Bus detection takes signals whose names differ by nothing but an index at the end; others stay in their
/// order.
BusProposal ProposeBus(const QStringList &signalNames, KorvanPersistentSettings::BusSignalOrder order);

/// Asks for the order of the signals in a new bus, and for its name.
class CreateBusDialog : public QDialog
{
    Q_OBJECT

public:
    explicit CreateBusDialog(const QStringList &signalNames, QWidget *parent = nullptr);

    BusProposal getBus() const;

private:
    void Propose(KorvanPersistentSettings::BusSignalOrder order);

    QStringList signalNames;
    QLineEdit *busName;
    QListWidget *signalList;
};
