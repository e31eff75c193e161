#pragma once

#include <QList>
#include <QString>

/// Checks the waves configuration that the viewer keeps beside a signal database.
///
/// The database may have been made anew from another capture, and then the configuration would lay the rows,
/// buses and names of one design over the signals of another. A configuration fits when
/// - it is a document of the type SdbCfg with a Root element, and its ids, widths and action types can be
///   read. A document that breaks off is judged by what is there;
/// - rows of the same signal agree in its width and in the name that it has in the database (SdfName, else
///   Name). What the user calls a row makes no difference;
/// - the rows of the database's signals have their widths, and those of captured signals also their names;
/// - every row shows a signal of the database or the result of a bus action;
/// - the bus actions hang together. An id is known when a row anywhere in the file shows it, when the
///   database has it, or when another action makes or uses it. Each source must be known, and at least one
///   of the results: the user may have deleted the rows of the others. Of a created or expanded bus that is
///   hidden nothing more is asked, since its bits aren't written.
///
/// So the writer can leave out an action as soon as no row, shown or hidden, has one of its results and no
/// other action uses them.
namespace KorvanCfgCheck
{

/// A signal of the database.
struct CfgWave {
    quint32 id = 0;
    quint32 width = 1;
    QString name;
    bool captured = true; // not made by a bus action, which may give it any name
};

using WaveList = QList<CfgWave>;

/// A bus edit, to be done again on a signal database that is made anew.
struct CfgAction {
    enum Type { None = 0, CreateBus = 1, ExpandBus = 2, SplitBus = 3, SwapBus = 4 };

    Type type = None;
    QList<quint32> srcIds;
    QList<quint32> dstIds;
    QString newBusName; // of a created bus
};

class CfgCheck
{
public:
    /// Whether the content of a configuration fits the signals. Touches no file; the name is for the
    /// messages.
    bool ValidCfg(const WaveList &signalList, const QByteArray &content, const QString &fileName,
                  QString *errorText = nullptr);

    /// The bus actions of the configuration that fitted last, in the order of the file.
    const QList<CfgAction> &getActionList() const { return actionList; }

private:
    QList<CfgAction> actionList;
};

} // namespace KorvanCfgCheck
