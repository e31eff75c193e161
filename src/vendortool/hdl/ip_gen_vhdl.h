#pragma once

#include "vendortool/hdl/template_text.h"
#include "vendortool/steps/ip_insert_base.h"

class CfgDBCaptureUnits;
struct CoreCopy;

/// Unpacks the debug core's HDL templates and fills their tags from the project. A vendor's flow chooses the
/// files and adds what depends on the family.
///
/// Paths of templates are relative to the source folder. What returns a code has logged it, unless it says
/// otherwise.
class IPGenVhdl : public IpInsertBase
{
public:
    void SetCfg(CoreCopy *core) { cfg = core; }
    /// The source folder is its sub-folder "src".
    void SetOutputDir(const QString &path);

    int UnzipIP(const QString &archive);
    /// For a Versal part: names the wrappers of the project's flow after the instance, deletes the others.
    int RenameVhdlWrapperFiles();

    // These three fill the same tags.
    int ConfigVhdlWrapperFile(const QString &path);
    int ConfigVhdlTopLevelFile(const QString &path) { return ConfigVhdlWrapperFile(path); }
    int ConfigVhdlCoreWrapperFile(const QString &path) { return ConfigVhdlWrapperFile(path); }
    int ConfigVhdlCfgPackageFile();

    // The texts of the tags. Every line has its ";" or ",", since fixed lines follow; the last has no line
    // end. Those of cross-triggering are empty while it is off.
    QString MakeTriggerAndDataEntity(int indent) const;
    QString MakeCrossTriggerEntity(int indent) const;
    QString MakeTriggerAndDataInstanceConnections(int indent) const;
    QString MakeCrossTriggerInstanceConnections(int indent) const;
    QString MakeToplevelConnections(int indent) const;
    QString MakeToplevelCrossTriggerConnections(int indent) const;
    QString MakeCrossTriggerTimeClkBufferType(int indent) const;
    virtual QString MakeBufferAttributes(int indent) = 0;

    /// The downstream lane's place among the upstream lanes. Doesn't log its code.
    int CalcRxLinkIndex(int &index) const;

    // A section stands between two lines that contain its marker. Sections don't nest.
    /// Removes the sections with their marker lines.
    static void RemoveSection(const QString &marker, QStringList &lines);
    /// Removes only the marker lines.
    static void KeepSection(const QString &marker, QStringList &lines);

    static QString PadSpaces(const QString &text, int width, int indent);
    static void RemoveLastCarriageReturn(QString &text);

protected:
    /// The tags of the configuration package that are about the link.
    virtual void SetLinkParameters(TagValues &package);

    /// Takes a template, and writes it under its new name.
    int FillTemplate(const QString &path, int unreadable, int unwritable, const TagValues &values,
                     const QStringList &sectionsToRemove = {});

    CoreCopy *cfg = nullptr;
    QString sourceFolder;

private:
    const CfgDBCaptureUnits &Units() const;
    void SetUnitParameters(TagValues &package) const;
};
