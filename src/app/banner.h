#pragma once

#include <QWidget>

/// The head of the welcome page. A click on its pictures opens the maker's web site.
class Banner : public QWidget
{
    Q_OBJECT

public:
    explicit Banner(QWidget *parent = nullptr);
};
