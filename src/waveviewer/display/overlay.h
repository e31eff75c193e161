#pragma once

#include <QWidget>

/// Lies over another widget, which is still seen and gets the mouse.
class Overlay : public QWidget
{
public:
    explicit Overlay(QWidget *below) : QWidget(below)
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setAttribute(Qt::WA_NoSystemBackground); // whatever the style sheet says
    }
};
