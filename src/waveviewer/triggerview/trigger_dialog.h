#pragma once

#include "waveviewer/display/view_port.h"
#include "waveviewer/triggerview/trigger_record.h"

#include <QDialog>

class EventsWidget;
class Scrollbar64;
class TriggerList;
class WaveTimeScaleRuler;

/// Shows when the triggers of a recording came, and how many were missed: as bars over the samples, and as a
/// list.
class TriggerDialog : public QDialog
{
    Q_OBJECT

public:
    TriggerDialog(const TriggerRecord &record, QWidget *parent);

    void ZoomFull();
    void ZoomIn();
    void ZoomOut();
    /// As many samples from the first one on as the record has, or as near to them as it allows.
    void ZoomRange(qint64 firstSample, quint64 nrOfSamples);

private:
    QWidget *MakeToolbar();
    QLayout *MakeCharts();
    void ShowTrigger(const TriggerRange &trigger);

    const TriggerRecord record;
    ViewPort viewPort;
    QList<EventsWidget *> eventsWidgets;
    QList<WaveTimeScaleRuler *> rulers;
    Scrollbar64 *scrollBar;
    TriggerList *list;
};
