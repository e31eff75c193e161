#pragma once

#include "config/storage/copy_rules.h"

#include <QStringList>

class XmlElement;
class QXmlStreamWriter;

/// Whether and how the vendor tool implements the design once the debug core is in it.
class CfgDBImplementation
{
public:
    void SetEnable(bool value) { enable = value; }
    bool Enable() const { return enable; }
    /// The names of the tool's implementation runs, and the chosen one.
    void SetImplementations(const QStringList &names) { implementations = names; }
    const QStringList &Implementations() const { return implementations; }
    void SetCurrentImplementation(const QString &name) { currentImplementation = name; }
    const QString &CurrentImplementation() const { return currentImplementation; }
    /// Makes a bitstream too; counts only with an implementation.
    void SetRunBitGen(bool value) { runBitGen = value; }
    bool RunBitGen() const { return enable && runBitGen; }

    bool operator==(const CfgDBImplementation &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element);

private:
    bool enable = false;
    QStringList implementations;
    QString currentImplementation;
    bool runBitGen = false;
};

/// The options of the vendor tool's run that inserts the debug core.
class CfgDBRunInsertion
{
public:
    /// Starts from the tool's folder in the settings of the account. The chosen implementation run stays.
    void Reset();

    /// The folder of the vendor tool's executable. Setting it also makes it the account's.
    void SetEdaToolPath(const QString &path);
    const QString &EdaToolPath() const { return edaToolPath; }
    /// Whether a core from the cache will do.
    void SetUseCache(bool value) { useCache = value; }
    bool UseCache() const { return useCache; }

    /// The debug core's name in the design, and the index that the insertion gave it.
    void SetIpInstanceName(const QString &name) { ipInstanceName = name; }
    const QString &IpInstanceName() const { return ipInstanceName; }
    void SetIpInstanceIndex(int index) { *ipInstanceIndex = index; }
    int IpInstanceIndex() const { return *ipInstanceIndex; }
    QString IndexedIpInstanceName() const;
    QString IpWrapperName() const { return ipInstanceName + "_wrapper"; }

    /// As it was entered. A relative folder lies in the project's.
    void SetOutputFolder(const QString &folder) { outputFolder = folder; }
    const QString &OutputFolder() const { return outputFolder; }
    QString OutputFolderAbsolute() const;

    CfgDBImplementation *Implementation() { return &implementation; }
    const CfgDBImplementation *Implementation() const { return &implementation; }

    bool operator==(const CfgDBRunInsertion &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const;
    /// The tool's folder becomes the account's only while that has none: the file may be somebody else's.
    void DocToCfg(const XmlElement &element);

private:
    QString edaToolPath;
    bool useCache = true;
    QString ipInstanceName = "zmi_top";
    NotCopied<int> ipInstanceIndex;
    QString outputFolder;
    CfgDBImplementation implementation;
};
