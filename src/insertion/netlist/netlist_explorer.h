#pragma once

#include "foundation/logging/log_message_type.h"
#include "insertion/netlist/net.h"

#include <QObject>

class VivadoIntf;

/// Looks into the design that is open in the vendor tool, for whoever picks nets from it.
///
/// Every query waits for the tool without a time limit and returns 0, the link's code or one of the two
/// below. A failed one gives no names. Nets and clocks may be asked for in any thread, the rest in the GUI
/// thread.
class NetlistExplorer : public QObject
{
    Q_OBJECT

public:
    enum { CellNotFound = -1, CellNotSelectable = -2 };

    struct FilterCfg {
        bool markDebugOnly = false;
        bool flipFlopsOnly = false; // nets that the Q pin of a flip-flop, latch or register drives
    };
    struct SearchCfg {
        enum Mode { Wildcards = 0, RegularExpression = 1, RegularExpressionNoCase = 2 };

        bool filterEnabled = false;
        bool hierarchical = false; // also in all cells below
        int mode = Wildcards;      // of the filter
        QString pattern;           // the query's own argument
        QString filter;            // for the nets' NAME property
    };

    /// The link outlives the explorer.
    explicit NetlistExplorer(VivadoIntf *link, QObject *parent = nullptr) : QObject(parent), vivadoIntf(link)
    {
    }

    /// The name of the top module; empty when no design is open.
    int GetTop(QString &top);
    QString Separator();

    // The full names of the cells directly inside, without primitives. Null or an empty path is the top.
    int GetCells(const NetlistItem *item, QStringList &cells);
    int GetCells(const QString &path, QStringList &cells);
    /// For several cells below the top in one exchange.
    int GetCells(const QList<const NetlistItem *> &items, QStringList &cells);

    // Nets and buses under their full names, in natural order. Why a query failed goes into the error text
    // or, without one, to the log.
    int GetNets(const QString &path, const FilterCfg &filter, const SearchCfg &search, NetList &nets,
                QString *error = nullptr);
    int GetClocks(const QString &path, const FilterCfg &filter, const SearchCfg &search, NetList &nets,
                  QString *error = nullptr);

    /// Why the vendor tool refused the last command; empty after success.
    QString LastFailure() const;

    /// As the constraints tell, in hertz; 0 when they don't.
    quint64 GetFrequency(const QString &clock);

signals:
    void Status(const QString &status);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    int Send(const QString &command, QString &reply);
    int Source(const QString &script, QString &reply);
    int CellsLike(const QString &pattern, QStringList &cells);
    int QueryNets(const QString &path, const QString &command, NetList &nets, QString *error);

    VivadoIntf *vivadoIntf;
    QString separator;
};
