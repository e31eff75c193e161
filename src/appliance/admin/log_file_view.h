#pragma once

#include <QPlainTextEdit>
#include <QTimer>

/// Shows a log file of any size: it fills in piece by piece, and the window stays alive meanwhile.
class LogFileView : public QPlainTextEdit
{
    Q_OBJECT

public:
    explicit LogFileView(QWidget *parent = nullptr);

    /// As HTML when it looks like that.
    void Show(const QString &content);
    bool Filling() const { return nextPiece.isActive(); }

protected:
    /// A log names no files: it comes from the appliance, and could name any of this machine.
    QVariant loadResource(int type, const QUrl &name) override;

private:
    void AppendPiece();

    QString text;
    qsizetype shown = 0; // characters
    bool html = false;
    QTimer nextPiece;
};
