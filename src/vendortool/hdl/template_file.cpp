#include "vendortool/hdl/template_file.h"

#include <QFile>
#include <QRegularExpression>

std::optional<QByteArray> TakeTemplate(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray text = file.readAll();
    file.remove();
    return text;
}

QString FilledName(const QString &templatePath)
{
    static const QRegularExpression mark(R"(_x(?=\.[^./]*\z))");
    return QString(templatePath).remove(mark);
}
