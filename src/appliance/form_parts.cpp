#include "appliance/form_parts.h"

#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/zem_log_widget.h"

#include <QLabel>
#include <QPushButton>
#include <QScreen>

QPushButton *AddButton(QBoxLayout *row, QWidget *owner, const char *name, const QString &text,
                       const std::function<void()> &clicked)
{
    auto *button = Named(new QPushButton(text, owner), name);
    button->setAutoDefault(false);
    QObject::connect(button, &QPushButton::clicked, owner, clicked);
    row->addWidget(button);
    return button;
}

QLabel *PlainLabel(QWidget *parent, const char *name, const QString &text)
{
    auto *label = Named(new QLabel(parent), name);
    label->setTextFormat(Qt::PlainText);
    label->setText(text);
    return label;
}

CircularProgressIndicator *BusySpinner(QWidget *parent, const char *name)
{
    auto *spinner = Named(new ZemCircularProgress(parent), name);
    spinner->setColor(QColor(255, 192, 0));
    spinner->setFixedSize(spinner->sizeHint());
    spinner->hide();
    return spinner;
}

void ShowBusy(CircularProgressIndicator &spinner, bool busy)
{
    spinner.setVisible(busy);
    if (busy)
        spinner.startAnimation();
    else
        spinner.stopAnimation();
}

ZemLogWidget *ReportView(QWidget *parent, const char *name)
{
    auto *view = Named(new ZemLogWidget(parent), name);
    view->SetColor(ZemLog::Info, QColor(12, 219, 12));
    view->SetColor(ZemLog::Warning, QColor(135, 205, 222));
    view->SetColor(ZemLog::Error, QColor(255, 85, 85));
    view->SetColor(ZemLog::CriticalError, QColor(255, 85, 85));
    return view;
}

ParkedFocus::ParkedFocus(const QWidget *widget) : focus(widget->window()->focusWidget())
{
    widget->window()->setFocus();
}

ParkedFocus::~ParkedFocus()
{
    if (focus)
        focus->setFocus();
}

void ResizeWithinScreen(QWidget &window, QSize wanted)
{
    constexpr QSize frame(20, 80); // its real size is known only once the window shows
    window.resize(wanted.boundedTo(window.screen()->availableSize() - frame));
}
