#pragma once

#include <QWidget>

class QLabel;
class QProgressBar;

/// A bar between a name and a figure.
class ProgressLine : public QWidget
{
    Q_OBJECT

public:
    explicit ProgressLine(QWidget *parent = nullptr);

    /// A long name is shortened; its tool tip has it whole.
    void SetLeftText(const QString &text);
    void SetRightText(const QString &text);
    void SetRange(int minimum, int maximum);
    void SetValue(int value);

    /// Of the left text. The bars of several lines stand under each other when all get the largest.
    int TextWidth() const;
    void SetTextWidth(int width);

private:
    QLabel *leftLabel;
    QProgressBar *progressBar;
    QLabel *rightLabel;
};
