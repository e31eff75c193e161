#include "debugging/outputlogic/tu_logic_widget.h"

#include "debugging/outputlogic/tu_logic.h"
#include "debugging/panel_parts.h"
#include "foundation/widgets/draggable_label.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QScrollArea>

constexpr int buttonWidth = 16;

static QPushButton *MakeArrow(const char *name, const char *direction, const QString &toolTip,
                              QWidget *parent)
{
    auto *button = Named<QPushButton>(name, parent);
    button->setIcon(QIcon(QString(":/images/GlyphPack/double-arrow-%1.png").arg(direction)));
    button->setIconSize({10, 10});
    button->setFixedWidth(buttonWidth);
    button->setToolTip(toolTip);
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

TULogicWidget::TULogicWidget(QWidget *parent)
    : FloatingWidget(parent),
      showButton(MakeArrow("show_pushButton", "left", tr("Show Output Equation"), this)),
      panel(new QWidget(this)), logic(Named<TULogic>("tuTriggerLogic_widget", this))
{
    setObjectName("TULogicWidget");
    showButton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    QPushButton *hideButton = MakeArrow("hide_pushButton", "right", tr("Hide Output Equation"), this);
    hideButton->setFixedHeight(buttonWidth);

    const PanelFrame frame(panel, tr("Output Equation"), {hideButton});
    title = frame.title;
    title->setToolTip(tr("Highligh the desired path to combine the AND and OR equations"));
    SetDraggableWidget(title);
    auto *scrollArea = Named<QScrollArea>("scrollArea", panel);
    scrollArea->setWidgetResizable(true);
    scrollArea->setWidget(logic);
    frame.contents->addWidget(scrollArea);
    panel->hide();

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(showButton);
    row->addWidget(panel);
    connect(showButton, &QPushButton::clicked, this, [this] { Expand(true); });
    connect(hideButton, &QPushButton::clicked, this, [this] { Expand(false); });
}

void TULogicWidget::Expand(bool expand)
{
    const bool docked = parentWidget() != window();
    if (!expand && panel->isVisible() && docked)
        expandedWidth = width();
    panel->setVisible(expand);
    showButton->setVisible(!expand);
    layout()->activate();
    emit WidthChanged();
}

QString TULogicWidget::Title() { return TitleWithUnit(logic->CaptureUnitName(), title->text()); }

QSize TULogicWidget::sizeHint() const { return {panel->isHidden() ? buttonWidth : expandedWidth, 300}; }
