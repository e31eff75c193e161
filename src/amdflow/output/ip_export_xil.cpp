#include "amdflow/output/ip_export_xil.h"

#include "amdflow/output/instantiation_files_xil.h"
#include "foundation/results/message_code.h"

#include <cerrno>
#include <cstring>
#include <QDir>
#include <QSaveFile>

namespace
{

/// Gives the cells zmi_top and zmi_top_wrapper of a netlist the name of another instance.
class CoreRenamer
{
public:
    explicit CoreRenamer(const QString &instance) : instance(instance.toUtf8())
    {
        for (const QString &word : IPExport::MakeRenameList())
            words += word.toUtf8() + ' ';
    }

    /// Takes whole lines. Only those few that name the core are looked at one by one.
    QByteArray InLines(const QByteArray &lines) const
    {
        if (instance == builtName)
            return lines;
        QByteArray renamed;
        const char *done = lines.begin();
        while (const void *hit = memmem(done, lines.end() - done, builtName.data(), builtName.size())) {
            const qsizetype at = static_cast<const char *>(hit) - lines.begin();
            const char *start = lines.begin() + lines.lastIndexOf('\n', at) + 1;
            const char *end = lines.begin() + lines.indexOf('\n', at);
            renamed.reserve(lines.size());
            renamed.append(done, start - done).append(InLine(QByteArray(start, end - start)));
            done = end;
        }
        return done == lines.begin() ? lines : renamed.append(done, lines.end() - done);
    }

private:
    static constexpr QByteArrayView builtName = "zmi_top";

    /// Behind the first of the words that the line has with such a name.
    QByteArray InLine(QByteArray line) const
    {
        if (line.contains("zmi_top_core"))
            return line;
        for (const QByteArray &word : words) {
            bool found = false;
            for (qsizetype at = 0; (at = line.indexOf(word, at)) >= 0;) {
                at += word.size();
                if (BeginsWithWholeName(QByteArrayView(line).sliced(at))) {
                    line.replace(at, builtName.size(), instance);
                    found = true;
                }
            }
            if (found)
                break;
        }
        return line;
    }

    static bool BeginsWithWholeName(QByteArrayView text)
    {
        const auto end = std::ranges::find_if(text, [](uchar c) { return !std::isalnum(c) && c != '_'; });
        const QByteArrayView name = text.first(end - text.begin());
        return name == builtName || name == QByteArrayView("zmi_top_wrapper");
    }

    QByteArray instance;
    QByteArrayList words;
};

} // namespace

IPExportXil::IPExportXil()
{
    writers.push_back(std::make_unique<IPMakeVhdlComponentXil>());
    writers.push_back(std::make_unique<IPMakeVerilogModuleXil>());
    writers.push_back(std::make_unique<IPMakeVhdlTemplateXil>());
    writers.push_back(std::make_unique<IPMakeVerilogTemplateXil>());
}

int IPExportXil::CopyNetlist(const QString &source)
{
    constexpr qint64 blockSize = 256 * 1024;
    const CfgDBRunInsertion &run = *cfg->coreInsertion.RunInsertion();
    const QString name = '/' + TopName(*cfg) + ".edf";

    QFile netlist(source.isEmpty() ? folder + name : source);
    if (!netlist.open(QIODevice::ReadOnly))
        return MessageCode::SourceNetlistNotOpened;
    QSaveFile exported(run.OutputFolderAbsolute() + name);
    const auto unwritable = [&] {
        // To Qt a write that comes up short is no error.
        const QString reason = exported.error() ? exported.errorString() : qt_error_string(errno);
        EmitLog(exported.fileName() + ": " + reason, LogMessage::Error);
        return MessageCode::ExportedNetlistNotCreated;
    };
    if (run.OutputFolderAbsolute().isEmpty())
        return MessageCode::NoOutputFolder;
    if (!exported.open(QIODevice::WriteOnly))
        return unwritable();

    const CoreRenamer renamer(run.IpInstanceName());
    while (!netlist.atEnd()) {
        QByteArray lines = netlist.read(blockSize);
        lines += netlist.readLine();
        if (lines.isEmpty())
            return MessageCode::SourceNetlistNotOpened;
        if (!lines.endsWith('\n'))
            lines += '\n';
        lines = renamer.InLines(lines);
        if (exported.write(lines) != lines.size())
            return unwritable();
    }
    if (!exported.flush())
        return unwritable();
    netlistCopied = exported.commit();
    return netlistCopied ? CopyIlaFiles() : MessageCode::NetlistNotExported;
}

int IPExportXil::CopyIlaFiles()
{
    if (cfg->netlistFlow)
        return 0;
    const bool copied = std::ranges::all_of(QDir(folder).entryList({"*.edn"}, QDir::Files),
                                            [this](const QString &name) { return CopyToOutputFolder(name); });
    return copied ? 0 : MessageCode::IlaFilesNotCopied;
}
