#pragma once

#include <QDialog>
#include <QList>

class MainAppCfgDB;
class QCheckBox;
class QComboBox;
class QLineEdit;
class VtCfg;

/// The options of the user and, of the project, the one for advanced transceiver settings.
class OptionsDialog : public QDialog
{
    Q_OBJECT

public:
    /// There may be no client configuration.
    OptionsDialog(MainAppCfgDB *cfg, VtCfg *vtCfg, QWidget *parent);

signals:
    // After OK.
    void VivadoLinkTimeoutChanged(int timeout); // in milliseconds
    void AdvancedTransceiverSettings(bool enabled);

protected:
    void accept() override;

private:
    void RestoreDefaults();

    MainAppCfgDB *cfg;
    VtCfg *vtCfg;
    QComboBox *linkTimeout;
    QLineEdit *maxThreadCount;
    QList<QCheckBox *> switches; // in the order of their table
    QCheckBox *advancedTransceivers;
    QComboBox *digitGrouping;
};
