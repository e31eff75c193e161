#include "zpserver/options.h"

#include <span>

namespace
{

/// False for a value that makes no sense.
using Effect = bool (*)(Options &options, const QString &value);

struct Option {
    const char *name;
    const char *value; // empty for a switch
    const char *meaning;
    Effect effect;
};

template <auto member>
bool Take(Options &options, const QString &value)
{
    options.*member = value;
    return true;
}

template <auto member>
bool SwitchOn(Options &options, const QString &)
{
    return options.*member = true;
}

template <auto member>
bool SwitchOnQuirk(Options &options, const QString &)
{
    return options.captures.*member = true;
}

template <auto member>
bool AddCall(Options &options, const QString &call)
{
    if (!options.served.contains(call))
        return false;
    (options.*member).insert(call);
    return true;
}

template <typename Number>
bool ReadNumber(const QString &text, Number &number)
{
    bool isNumber = false;
    const int value = text.toInt(&isNumber);
    if (isNumber && value >= 0)
        number = value;
    return isNumber && value >= 0;
}

bool Refuse(Options &options, const QString &value)
{
    const QString call = value.section(':', 0, 0);
    int times = Options::always;
    if (!options.served.contains(call) || (value.contains(':') && !ReadNumber(value.section(':', 1), times)))
        return false;
    options.refusals[call] = times;
    return true;
}

bool Heal(Options &options, const QString &)
{
    options.refusals.clear();
    options.hanging.clear();
    options.breaking.clear();
    options.captures.overflow = options.captures.fallBack = options.captures.loseFiles = false;
    return true;
}

bool PlugProbe(Options &options, const QString &value)
{
    if (value != "on" && value != "off")
        return false;
    options.probeAttached = value == "on";
    return options.news.probe = true;
}

bool SetLink(Options &options, const QString &value)
{
    if (value != "up" && value != "down")
        return false;
    options.news.linkUp = value == "up";
    return true;
}

template <bool stays>
bool SetCore(Options &options, const QString &value)
{
    Options::Core core{QUuid::fromString(value.section(':', 0, 0))};
    if (core.uuid.isNull() || (value.contains(':') && !ReadNumber(value.section(':', 1), core.ecoId)))
        return false;
    options.core = core;
    options.coreStays = stays;
    return options.news.core = true;
}

constexpr Option startOptions[] = {
    {"--help", "", "Print this text", SwitchOn<&Options::help>},
    {"--address", "A", "Listen on this address of 127.0.0.0/8", Take<&Options::address>},
    {"--folder", "D", "Keep accounts, captures and the log here", Take<&Options::folder>},
    {"--name", "N", "The name that it gives", Take<&Options::name>},
    {"--serial", "S", "The serial number that it gives", Take<&Options::serial>},
    {"--version", "V", "The version that it gives", Take<&Options::version>},
    {"--appliance", "", "Be an appliance: no USB probe, two sessions, a changeable address",
     SwitchOn<&Options::appliance>},
    {"--spare-nic", "A", "Name a second NIC, on which nothing listens",
     [](Options &options, const QString &value) { return options.spareNic.setAddress(value); }},
    {"--legacy", "", "Have no message stream, and call the client back", SwitchOn<&Options::legacy>},
    {"--trace", "", "Print each call with its request", SwitchOn<&Options::trace>},
};

constexpr Option runningOptions[] = {
    {"--refuse", "CALL[:N]", "Refuse that call, or only the next N", Refuse},
    {"--hang", "CALL", "Don't answer that call", AddCall<&Options::hanging>},
    {"--break", "CALL", "End that call with UNAVAILABLE, a stream after its first message",
     AddCall<&Options::breaking>},
    {"--delay", "MS", "Wait before each reply and stream message",
     [](Options &options, const QString &value) { return ReadNumber(value, options.delay); }},
    {"--pace", "MS", "Let each state of a capture last that long",
     [](Options &options, const QString &value) { return ReadNumber(value, options.captures.pace); }},
    {"--probe", "on|off", "Attach or detach the USB probe", PlugProbe},
    {"--link", "up|down", "Tell the clients so of the link to the FPGA", SetLink},
    {"--core", "UUID[:ECO]", "The FPGA holds this core, whatever the project says", SetCore<true>},
    {"--load", "UUID[:ECO]", "The FPGA gets this core, until a client sends its project", SetCore<false>},
    {"--overflow", "", "Captures end with an overflow", SwitchOnQuirk<&CaptureQuirks::overflow>},
    {"--fall-back", "", "Running captures fall back to idle", SwitchOnQuirk<&CaptureQuirks::fallBack>},
    {"--lose-files", "", "Captures end well, but without their files",
     SwitchOnQuirk<&CaptureQuirks::loseFiles>},
    {"--heal", "", "End --refuse, --hang, --break, --overflow, --fall-back and --lose-files", Heal},
};

QString Lines(std::span<const Option> options)
{
    QString text;
    for (const Option &option : options)
        text += QString("  %1%2\n").arg(QString(option.name) + ' ' + option.value, -20).arg(option.meaning);
    return text;
}

const Option *Find(std::span<const Option> options, const QString &name)
{
    const auto found = std::ranges::find(options, name, &Option::name);
    return found == options.end() ? nullptr : &*found;
}

} // namespace

QString Options::Help()
{
    return "ZpServer: a simulated probe server or appliance. Its captures show a test pattern.\n\n" +
           Lines(startOptions) + "\nAlso as a line on standard input, which is answered with \"ok\":\n" +
           Lines(runningOptions);
}

QString Options::Apply(const QStringList &words, bool running)
{
    for (qsizetype i = 0; i < words.size(); ++i) {
        const Option *option = Find(runningOptions, words[i]);
        if (!option && !running)
            option = Find(startOptions, words[i]);
        if (!option)
            return QString("Unknown option '%1'.").arg(words[i]);
        const bool hasValue = *option->value;
        if (hasValue && ++i == words.size())
            return QString("%1 needs %2.").arg(option->name, option->value);
        if (!option->effect(*this, words[i]))
            return QString("%1 needs %2, not '%3'.").arg(option->name, option->value, words[i]);
    }
    return {};
}
