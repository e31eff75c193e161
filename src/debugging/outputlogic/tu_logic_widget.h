#pragma once

#include "foundation/widgets/floating_widget.h"

class QLabel;
class QPushButton;
class TULogic;

/// The panel of the output logic diagram. It starts folded to a narrow button.
class TULogicWidget : public FloatingWidget
{
    Q_OBJECT

public:
    explicit TULogicWidget(QWidget *parent = nullptr);

    TULogic *GetTULogic() const { return logic; }
    void Expand(bool expand);

    QString Title() override;
    QSize sizeHint() const override;

signals:
    void WidthChanged();

private:
    QPushButton *showButton;
    QWidget *panel;
    QLabel *title;
    TULogic *logic;
    int expandedWidth = 450;
};
