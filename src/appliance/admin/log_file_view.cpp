#include "appliance/admin/log_file_view.h"

#include <QRegularExpression>

namespace
{

constexpr qsizetype pieceLength = 16'000;

/// Up to the end of its last line, where it has one.
QStringView NextPiece(QStringView rest, bool html)
{
    if (rest.size() <= pieceLength)
        return rest;
    const QStringView most = rest.first(pieceLength);
    for (const QStringView lineEnd : {QStringView(u"<br>"), QStringView(u"</p>"), QStringView(u"\n")}) {
        const qsizetype place = html || lineEnd == u"\n" ? most.lastIndexOf(lineEnd) : -1;
        if (place >= 0)
            return most.first(place + lineEnd.size());
    }
    return most;
}

/// A log's colours are meant for a white page: a warning is blue.
QString LightColours(const QString &html)
{
    static const QRegularExpression colourName("(?<=color=\")[#\\w]+");
    QString light;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &match : colourName.globalMatch(html)) {
        const QColor colour(match.captured());
        light += QStringView(html).sliced(copied, match.capturedStart() - copied);
        light +=
            QColor::fromHsl(colour.hslHue(), colour.hslSaturation(), qMax(190, colour.lightness())).name();
        copied = match.capturedEnd();
    }
    return light += QStringView(html).sliced(copied);
}

} // namespace

LogFileView::LogFileView(QWidget *parent) : QPlainTextEdit(parent)
{
    setReadOnly(true);
    setUndoRedoEnabled(false);
    connect(&nextPiece, &QTimer::timeout, this, &LogFileView::AppendPiece);
}

void LogFileView::Show(const QString &content)
{
    clear();
    text = content;
    shown = 0;
    // The guess looks for a tag at the very start only, and a log's lines begin with their time.
    const QStringView firstLine = QStringView(text).left(text.indexOf('\n')).trimmed();
    html = Qt::mightBeRichText(text) || firstLine.endsWith(u"<br>");
    nextPiece.start();
    AppendPiece();
}

QVariant LogFileView::loadResource(int type, const QUrl &)
{
    // With less than a whole picture the text would look for the file itself.
    static const QImage nothing(1, 1, QImage::Format_ARGB32_Premultiplied);
    return type == QTextDocument::ImageResource ? QVariant(nothing) : QVariant(QByteArray(""));
}

void LogFileView::AppendPiece()
{
    QStringView piece = NextPiece(QStringView(text).sliced(shown), html);
    shown += piece.size();
    // A piece begins a line by itself.
    if (piece.endsWith(u'\n'))
        piece.chop(1);
    if (html && piece.endsWith(u"<br>"))
        piece.chop(4);
    if (html)
        appendHtml(LightColours(piece.toString()));
    else
        appendPlainText(piece.toString());
    if (shown == text.size()) {
        nextPiece.stop();
        text.clear();
    }
}
