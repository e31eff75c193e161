#pragma once

#include "foundation/commands/panel_script_handler.h"

class CaptureSettingsWidget;
class CounterRows;

/// "capture_control": the settings of a unit's captures, their start and stop, and how far they are.
class chDdCaptureSettings : public PanelScriptHandler
{
public:
    explicit chDdCaptureSettings(CaptureSettingsWidget *panel);

private:
    using Panel = CaptureSettingsWidget;

    void AddActions();
    void AddData();
    void AddTrigger();
    void AddStatus();
    void AddAutoExport();

    void AddCount(const QString &name, qint64 least, quint64 (Panel::*get)() const,
                  int (Panel::*set)(quint64));
    void AddCounter(const QString &title, CounterRows *counter);
    void AddFlag(const QString &name, bool (Panel::*get)() const, int (Panel::*set)(bool),
                 const QString &confirmation);
    /// The words stand for the indices from 0; an empty one is none.
    void AddChoice(const QString &name, const QStringList &words, int (Panel::*get)() const,
                   int (Panel::*set)(int), const QString &confirmation, const QString &usage);

    Panel *panel;
};
