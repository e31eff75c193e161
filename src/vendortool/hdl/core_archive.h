#pragma once

#include <map>
#include <QByteArray>
#include <QString>

/// The zip archive of the debug core's templates, read whole.
class CoreArchive
{
public:
    static constexpr char builtIn[] = ":/vhdl/vhdl/vhdl_xilinx.zip";
    /// The archive that DbgCfg.ini names in place of the one asked for; mostly nothing.
    static QString LocalArchive();

    /// Reads the local archive if there is one, else this.
    explicit CoreArchive(const QString &path);

    /// Why it can't be used: it is missing or damaged, or an entry would lead outside its folder.
    const QString &Problem() const { return problem; }
    /// Of names and contents; empty when there is a problem.
    QByteArray Hash() const;
    /// Replaces files of the same names. Writes nothing when there is a problem.
    bool ExtractTo(const QString &folder) const;

private:
    std::map<QString, QByteArray> files;
    QString problem;
};
