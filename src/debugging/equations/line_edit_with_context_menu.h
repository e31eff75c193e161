#pragma once

#include "debugging/equations/line_edit_with_radix.h"
#include "debugging/equations/value_format.h"

/// The field for a probe's value. It takes only what the radix and the probe's width allow, and asks its
/// owner for what the menu and the shortcuts offer.
class LineEditWithContextMenu : public LineEditWithRadix
{
    Q_OBJECT

public:
    explicit LineEditWithContextMenu(QWidget *parent = nullptr);

    /// In bits. A single bit has another menu than a bus.
    void SetProbeWidth(int width) { probeWidth = width; }
    ValueFormat Format() const { return {probeWidth, Radix()}; }
    /// Shows a value. It comes back when what is typed afterwards is none.
    void SetValue(const QString &newValue);
    QString Value() const { return Format().Checked(text()).value_or(value); }
    /// Shows the whole value, unless it is very long.
    QSize minimumSizeHint() const override;

signals:
    /// All bits are to become this letter or digit.
    void SetAll(const QString &value);
    void RadixChanged(TriggerRadix newRadix);

protected:
    void contextMenuEvent(QContextMenuEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void ControlKey(QKeyEvent *event);
    void Type(const QString &character);
    void Paste();

    int probeWidth = 0;
    QString value;        // before the typing
    bool clicked = false; // since the last edit ended
};
