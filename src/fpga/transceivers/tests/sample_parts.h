#pragma once

#include "config/link/cfg_db_link_settings.h"
#include "fpga/catalogue/fpga_db.h"

#include <QTemporaryDir>

/// Puts parts of every package and speed grade that the tests need into the program's catalogue.
inline void AddSampleParts()
{
    QTemporaryDir folder;
    QDir(folder.path()).mkdir("FpgaDb");
    QFile index(folder.filePath("FpgaDb/FpgaDb.xml"));
    if (!index.open(QIODevice::WriteOnly))
        qFatal("The sample parts can't be written.");
    index.write("<Db><Family Name=\"Samples\">");
    for (const char *package : {"ffg900", "fbg676", "sbg484", "vsva2197"}) {
        for (const char *grade : {"-1", "-2", "-3"}) {
            index.write(QString("<Part Package=\"%1\" SpeedGrade=\"%2\" Part=\"%1%2\"/>")
                            .arg(package, grade)
                            .toUtf8());
        }
    }
    index.write("</Family></Db>");
    index.close();
    FpgaDb::GetInstance()->ReadFpgaDb(index.fileName());
}

/// The part is a package and a speed grade, such as "ffg900-2".
inline void SetDevice(CfgDBLinkSettings &settings, const QString &family, const QString &part,
                      const QString &mgtType)
{
    settings.FpgaType()->SetFamily(family);
    settings.FpgaType()->SetPart(part);
    settings.UpstreamSettings()->SetMgtType(mgtType);
}
