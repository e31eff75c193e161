#include "foundation/widgets/default_styles.h"

#include <QApplication>
#include <QFile>
#include <QPalette>
#include <QWidget>

static const QString progressBarStyle =
    QStringLiteral("QProgressBar::chunk {background-color: rgb(0, 179, 0);}");
static const QString splitterHandleStyle =
    QStringLiteral("QSplitter::handle:horizontal { image: url(:/images/Handles/dots_ver_16.png) } "
                   "QSplitter::handle:vertical { image: url(:/images/Handles/dots_hor_16.png) }");

// What draws itself by the palette fits to the style sheet.
static QPalette DarkPalette()
{
    QPalette palette(QColor("#3a3a3a"), QColor("#262626"));
    palette.setColor(QPalette::Base, "#131313");
    palette.setColor(QPalette::AlternateBase, "#232323");
    palette.setColor(QPalette::Highlight, "#ff531f");
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, "#87cdde");
    palette.setColor(QPalette::LinkVisited, "#87cdde");
    palette.setColor(QPalette::PlaceholderText, "#7f7f7f");
    for (const QPalette::ColorRole text : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(text, Qt::white);
        palette.setColor(QPalette::Disabled, text, "#7f7f7f");
    }
    return palette;
}

void SetApplicationLook()
{
    QApplication::setStyle("Fusion");
    QApplication::setPalette(DarkPalette());
    QFile styleSheet(":/styles/default_style_linux.qss");
    if (styleSheet.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromLatin1(styleSheet.readAll()));
}

void SetProgressBarStyle(QWidget *widget) { widget->setStyleSheet(progressBarStyle); }

void SetSplitterHandleStyle(QWidget *widget) { widget->setStyleSheet(splitterHandleStyle); }

void SetDefaultStyles(QWidget *widget)
{
    widget->setStyleSheet(progressBarStyle + ' ' + splitterHandleStyle);
}
