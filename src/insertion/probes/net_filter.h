#pragma once

#include <QMenu>

/// Which nets the Connect Probes dialog lists. The user's last choice is kept for the next time.
struct NetFilter {
    enum SignalType { AllSignals = 0, MarkDebugSignals = 1 };
    enum FilterType { PlainText = 0, Wildcards = 1, RegularExpression = 2 };

    static NetFilter Load();
    void Save() const;

    /// Keeps the names that fit the text. An empty text fits all, a faulty expression none.
    void Narrow(QStringList &names, const QString &text) const;

    int signalType = AllSignals;
    int filterType = PlainText;
    bool caseSensitive = false;
    bool subModules = false;
    bool flipFlopsOnly = false;
};

/// The menu in which the user sets that filter.
class NetFilterMenu : public QMenu
{
    Q_OBJECT

public:
    explicit NetFilterMenu(QWidget *parent);

    /// Sets the ticks.
    void Show(const NetFilter &filter);

signals:
    /// The filter that was shown, with the user's choice.
    void Chosen(const NetFilter &filter);

private:
    void AddChoice(const QString &text, int NetFilter::*setting, int value);
    void AddSwitch(const QString &text, bool NetFilter::*setting);

    NetFilter shown;
    QList<std::function<void()>> tickSetters;
};
