#include "waveviewer/display/wave_time_scale.h"

#include "foundation/widgets/look.h"
#include "waveviewer/actions/user_action.h"
#include "waveviewer/display/panel_look.h"
#include "waveviewer/model/text_width.h"

#include <cmath>
#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>

WaveTimeScaleLabel::WaveTimeScaleLabel(QWidget *parent) : QWidget(parent)
{
    setFixedHeight(height);
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void WaveTimeScaleLabel::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), RowBackground(false)); }

WaveTimeScaleButtons::WaveTimeScaleButtons(QWidget *parent)
    : WaveTimeScaleLabel(parent), toggle(new QLabel(this))
{
    toggle->setPixmap(Picture(":/images/icons/Squeeze.png"));
    toggle->setToolTip(tr("Toggle between long and short signal names"));
    toggle->hide();
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(toggle);
    layout->addStretch();
}

void WaveTimeScaleButtons::EnableButtons(bool enable) { toggle->setVisible(enable); }

void WaveTimeScaleButtons::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || childAt(event->position().toPoint()) != toggle)
        return event->ignore();
    emit UserActionEvent(
        new UserAction(UserAction::FromNamePane, UserAction::ToggleShortNames, UserAction::GuiThread));
}

void WaveTimeScaleRuler::Show(const PanelPicture &picture)
{
    samples = picture.samples;
    timeLabel = picture.timeLabel;
    update();
}

quint64 WaveTimeScaleRuler::LabelStep(quint64 span, int width, int labelWidth)
{
    const int labels = labelWidth > 0 ? width / labelWidth / 2 : 0;
    if (labels == 0 || span == 0)
        return 0;
    const quint64 distance = (span + quint64(labels) - 1) / quint64(labels);
    quint64 decade = 1;
    while (distance / decade >= 10)
        decade *= 10;
    return decade * quint64(std::lround(double(distance) / double(decade)));
}

void WaveTimeScaleRuler::paintEvent(QPaintEvent *)
{
    const QFont font = SmallFont();
    QPainter painter(this);
    painter.fillRect(rect(), RowBackground(false));
    painter.setFont(font);
    painter.setPen(RulerColor());

    const quint64 labelStep =
        LabelStep(samples.Span(), width(), StringWidth(font, timeLabel.TickText(qint64(samples.last))));
    if (labelStep == 0)
        return;
    painter.drawLine(0, 0, width() - 1, 0);
    const int labelDistance = int(double(labelStep) * width() / double(samples.Count()));
    const quint64 tickStep = std::max<quint64>(1, labelStep / 10);
    for (quint64 tick = (samples.first + tickStep - 1) / tickStep * tickStep;; tick += tickStep) {
        const int x = samples.Column(tick, width());
        if (x >= width())
            return;
        if (tick % labelStep != 0) {
            painter.drawLine(x, 1, x, 3);
            continue;
        }
        constexpr int textTop = 7;
        painter.fillRect(x - 1, 2, 2, 4, painter.pen().color());
        const QString text = timeLabel.TickText(qint64(tick));
        const int textWidth = StringWidth(font, text);
        // At the ends a label moves inside, unless it would meet its neighbour there.
        const int textX = std::clamp(x - textWidth / 2, 0, std::max(0, width() - textWidth));
        if (textX != x - textWidth / 2 && labelDistance < textWidth * 3 / 2 + 4)
            continue;
        painter.drawText(textX, textTop, textWidth, height - textTop, Qt::AlignLeft | Qt::AlignTop, text);
    }
}
