#include "app/main_app_arg_parser.h"

#include "foundation/app_version.h"

static QString VersionLine()
{
    return QString("%1 for %2 v%3").arg("Zembrel Ruvir Client", "AMD", AppVersion());
}

static QString HelpText()
{
    return "\nVersion:\n  " + VersionLine() + R"(

Usage:
  ZembrelDashboard [-h] [-help] [-ui_mode <arg>]
                   [-source <arg>] [-version]
                   [-project <project>]

Options:
  -h, -help   Show this help menu
  -ui_mode    User interface mode, allowed values are 'gui' and 'shell'
  -source     Source the specified tcl file
  -version    Show the application's version
  -project    Load this project file


)";
}

/// An option may come together with its value in one argument; everything else keeps its spaces, as file
/// names need.
static QStringList SplitArguments(const QStringList &arguments)
{
    QStringList words;
    for (const QString &argument : arguments) {
        if (!words.isEmpty() && argument.startsWith('-'))
            words += argument.split(' ');
        else
            words += argument;
    }
    return words;
}

MainAppArgParser::MainAppArgParser(const QStringList &arguments)
{
    const QStringList words = SplitArguments(arguments);
    QString noUuid; // a value for -console_uuid that isn't one
    qsizetype next = 1;
    while (next < words.size()) {
        const QString option = words[next++].trimmed();
        if (option == "-h" || option == "-help") {
            output += HelpText();
            quit = true;
        } else if (option == "-version") {
            output += VersionLine() + '\n';
            quit = true;
        } else if (option.startsWith("-python_api")) {
            ParsePythonApi(option);
        } else if (QStringList{"-ui_mode", "-source", "-project", "-console_uuid", "-ip_addr", "-port_nr"}
                       .contains(option)) {
            const QString value = next < words.size() ? words[next++].trimmed() : QString();
            if (value.isEmpty()) {
                errorText = QString("Missing value for arguments \"%1\".").arg(option);
                refused = mode == "headless" && option == "-console_uuid";
                break;
            }
            if (option == "-ui_mode") {
                if (value != "gui" && value != "shell" && value != "headless") {
                    errorText = QString("Value \"%1\" is not valid for argument \"%2\".").arg(value, option);
                    break;
                }
                mode = value;
            } else if (option == "-project") {
                project = value;
            } else if (option == "-console_uuid") {
                consoleUuid = QUuid(value);
                noUuid = consoleUuid.isNull() ? value : QString();
            } else if (option == "-ip_addr") {
                ipAddr = value.toLower();
            } else if (option == "-port_nr") {
                portNr = value.toInt();
            }
        }
    }
    if (mode == "headless" && !noUuid.isEmpty()) {
        errorText = QString("Value \"%1\" is not valid for argument \"-console_uuid\".").arg(noUuid);
        refused = true;
    }
}

/// "-python_api" or "-python_api:PORT".
void MainAppArgParser::ParsePythonApi(const QString &word)
{
    pythonApiPort = 7002;
    const QStringList parts = word.split(':', Qt::SkipEmptyParts);
    if (parts.size() != 2)
        return;
    bool isNumber = false;
    const quint32 port = parts[1].toUInt(&isNumber);
    if (isNumber)
        pythonApiPort = port;
    else
        errorText = QString("Value \"%1\" is not valid port number.").arg(parts[1]);
}
