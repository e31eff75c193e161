#pragma once

#include "foundation/logging/log_message_type.h"
#include "insertion/progress/wrapper_progress.h"

class InsertionProgressImpl;
class MainAppCfgDB;
class VivadoIntf;

/// The steps of an insertion run, numbered by FlowStep. For a Versal part the RTL flow begins with those of
/// the wrapper.
class InsertionProgress : public WrapperProgress
{
    Q_OBJECT

public:
    explicit InsertionProgress(QWidget *parent = nullptr);

    void SetVivadoIntf(VivadoIntf *link);
    void SetCfg(MainAppCfgDB *project);
    /// Shows the rows of the project's flow and family. When they are other ones, they start afresh.
    void UpdateRows();
    /// Shows the project's options for the implementation.
    void UpdateCfg();
    void SetRunActive(bool active);
    /// Null while its row isn't shown.
    InsertionProgressImpl *GetInsertionProgressImpl() const;

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    MainAppCfgDB *cfg = nullptr;
    InsertionProgressImpl *options;
};
