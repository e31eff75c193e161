#include "vendortool/hdl/template_text.h"

#include "vendortool/links/tcl_text.h"

#include <QFile>

QByteArray ReplaceTemplate(const QByteArray &text, const TagValues &values)
{
    QByteArray filled;
    qsizetype done = 0;
    for (qsizetype close; (close = text.indexOf('>', done)) >= 0; done = close + 1) {
        const QByteArrayView piece = QByteArrayView(text).sliced(done, close + 1 - done);
        const qsizetype open = piece.lastIndexOf('<');
        const auto value =
            open < 0 ? values.end() : values.find(piece.sliced(open + 1).chopped(1).toByteArray());
        if (value == values.end())
            filled.append(piece);
        else
            filled.append(piece.first(open)).append(value->toUtf8());
    }
    return filled.append(QByteArrayView(text).sliced(done));
}

QString FilledScript(const QString &path, const TagValues &values)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return "error " + TclWord("The program lacks the script " + path);
    return ReplaceTemplate(file.readAll(), values);
}
