#pragma once

#include <QAbstractButton>
#include <QBrush>
#include <QPropertyAnimation>

/// An on/off switch whose knob slides from side to side.
class ZemToggleSwitch : public QAbstractButton
{
    Q_OBJECT
    Q_PROPERTY(int offset READ getOffset WRITE setOffset)
    Q_PROPERTY(QBrush brush READ getBrush WRITE setBrush)

public:
    explicit ZemToggleSwitch(QWidget *parent = nullptr);

    bool isChecked() const { return on; }

    int getOffset() const { return offset; }
    void setOffset(int newOffset);
    QBrush getBrush() const { return onBrush; }
    void setBrush(const QBrush &brush);

    QSize sizeHint() const override;

public slots:
    void toggle();
    void setChecked(bool value);

signals:
    void stateChanged(bool checked);

protected:
    void nextCheckState() override { toggle(); }
    void enterEvent(QEnterEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    int RestingOffset() const;
    void SlideKnob();

    bool on = false;
    int offset; // of the knob's centre
    QBrush onBrush;
    QPropertyAnimation slide;
};
