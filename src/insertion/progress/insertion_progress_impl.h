#pragma once

#include "foundation/logging/log_message_type.h"
#include "insertion/progress/insertion_progress_item.h"

class CfgDBImplementation;
class QCheckBox;
class QComboBox;
class VivadoIntf;

/// The row of the implementation, with its options: whether it runs, which run, and whether to a bitstream.
class InsertionProgressImpl : public InsertionProgressItem
{
    Q_OBJECT

public:
    explicit InsertionProgressImpl(const QString &title, QWidget *parent = nullptr);

    void SetCfg(CfgDBImplementation *section) { cfg = section; }
    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }
    /// Shows the project, and writes nothing to it.
    void UpdateCfg();
    /// A run goes on as it began, so its options can't be clicked meanwhile.
    void SetRunActive(bool active);

    bool GetImplementDesign() const;
    void SetImplementDesign(bool on);
    QString GetImplementationName() const;
    /// Asks the vendor tool for its runs first. Returns 0, or -1 when it has no such run. The reason tells a
    /// script why the tool couldn't be asked.
    int SetImplementationName(const QString &name, QString *reason = nullptr);
    bool GetGenerateBitstream() const;
    void SetGenerateBitstream(bool on);

    /// Returns 0 or the link's code. Without a link the list stays.
    int GetVivadoImplementations(QString *reason = nullptr);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    CfgDBImplementation *cfg = nullptr;
    VivadoIntf *vivadoIntf = nullptr;
    bool runActive = false;
    QCheckBox *implement;
    QComboBox *runs;
    QCheckBox *bitstream;
};
