#pragma once

#include <QDialog>

/// Says which program and release this is. Every window's About entry shows it.
class About : public QDialog
{
    Q_OBJECT

public:
    explicit About(QWidget *parent = nullptr);
};
