#pragma once

#include "insertion/netlist/netlist_explorer.h"

/// The options of "get_nets".
class NetQuery
{
public:
    explicit NetQuery(QStringList words);

    bool clocks = false;
    QString cell;
    NetlistExplorer::FilterCfg filter;
    NetlistExplorer::SearchCfg search;
    QString errors; // a line for each

private:
    QString TakeValue(QStringList &words, const QString &option);
    void IgnoreCase();
};
