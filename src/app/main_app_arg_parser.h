#pragma once

#include <QString>
#include <QStringList>
#include <QUuid>

/// What the command line asks for. Reading it changes nothing and prints nothing: the text that -version and
/// -help ask for stands in Output().
class MainAppArgParser
{
public:
    /// The first argument is the program's path.
    explicit MainAppArgParser(const QStringList &arguments);

    QString IpAddr() const { return ipAddr; }
    qint32 PortNr() const { return portNr; }
    QString Mode() const { return mode; }
    QString Project() const { return project; }
    QUuid ConsoleUuid() const { return consoleUuid; }
    quint32 PythonApiPort() const { return pythonApiPort; }
    bool Quit() const { return quit; }
    /// The program would run for ever where nobody sees it and no client finds it.
    bool Refused() const { return refused; }

    QString Output() const { return output; }
    /// The last value that was refused, empty when all were taken.
    QString ErrorText() const { return errorText; }

    /// Whether this start shows a window, and whether it may ask the user anything.
    bool ShowsWindow() const { return !quit && mode != "headless"; }
    bool ShowsDialogs() const { return ShowsWindow() && consoleUuid.isNull() && pythonApiPort == 0; }

private:
    void ParsePythonApi(const QString &word);

    QString ipAddr;
    qint32 portNr = -1; // no live link
    QString mode;
    QString project;
    QUuid consoleUuid;
    quint32 pythonApiPort = 0; // no automation server
    bool quit = false;
    bool refused = false;
    QString output;
    QString errorText;
};
