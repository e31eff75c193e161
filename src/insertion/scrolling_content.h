#pragma once

#include "insertion/form_parts.h"

#include <QBoxLayout>
#include <QScrollArea>

/// Fills a page with an area that scrolls on a small screen. Returns the widget that takes the form.
inline QWidget *ScrollingContent(QWidget *page)
{
    auto *area = Named<QScrollArea>("scrollArea", page);
    auto *content = Named<QWidget>("scrollAreaWidgetContents", area);
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setWidget(content);
    auto *layout = new QVBoxLayout(page);
    layout->setContentsMargins({});
    layout->addWidget(area);
    return content;
}
