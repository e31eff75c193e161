#pragma once

#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/floating_widget.h"

#include <QLabel>

class CfgDBCaptureUnit;
class CfgDBCaptureUnitSettings;
class CfgDBWaveViewer;
class Korvan;
class LoadFileResult;

/// The wave viewer of a capture unit's tab. It shows the capture of the selected data group, until the user
/// opens another file. A data group without a capture keeps that file.
///
/// Closing a database delivers events, so anything may have happened when one of these calls returns.
class WaveViewerWidget : public FloatingWidget
{
    Q_OBJECT

public:
    explicit WaveViewerWidget(QWidget *parent = nullptr);
    ~WaveViewerWidget() override;

    /// Only takes the pointers. Nulls let go of the project.
    void SetCfg(const CfgDBCaptureUnit *newUnit, CfgDBCaptureUnitSettings *newSettings);
    /// Closes what belongs to another data group or project, and starts to load what is to be open.
    void UpdateCfg();
    /// Returns when what is being loaded is open, or has failed.
    void WaitForLoad() const;
    /// With forget the database isn't opened again.
    void Close(bool forget);
    /// The same for one that lies on the appliance, which is about to go.
    void CloseRemote();
    /// Closes one that lies on this disk, unless it is being exported, and pauses.
    void CloseLocal();
    void SetTitle(const QString &text) { title->setText(text); }
    /// While its files are being replaced nothing is loaded.
    void SetPaused(bool value) { paused = value; }

    /// The name of the file that the user has opened in place of the data group's capture; else empty.
    QString OtherFile() const;
    Korvan *Viewer() const { return viewer; }
    QString Title() override;
    QSize sizeHint() const override { return {width(), 500}; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    QString DefaultSdfFile() const;
    CfgDBWaveViewer *ShownSettings() const;
    int SelectedGroupId() const;
    void TakeLoadResult();

    const CfgDBCaptureUnit *unit = nullptr;
    CfgDBCaptureUnitSettings *settings = nullptr;

    Korvan *viewer;
    QLabel *title;
    std::optional<int> shownGroupId; // whose database the viewer has; none for that of another unit
    QString shownFile;
    std::unique_ptr<LoadFileResult> load;
    bool paused = false;
    int closing = 0;
};
