#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>

/// Takes lines from any thread into the GUI thread, where they go to a file and, on request, into a message
/// box.
class ZemMsgHub : public QObject
{
    Q_OBJECT

public:
    /// The first caller's widget becomes the parent of all message boxes.
    static ZemMsgHub *GetInstance(QWidget *parent);

    /// Without a file, which is how the hub starts, lines are written nowhere.
    void setLogFile(const QString &name) { fileName = name; }
    void AppendPlainHtml(const QString &html);

signals:
    /// The type is a ZemLog::MessageType. Those beyond Error count as Info.
    void LogToMainThread(QString text, quint32 type, bool msgBox);

public slots:
    void LogMainThread(QString text, quint32 type, bool msgBox);

private:
    explicit ZemMsgHub(QWidget *parent);

    QPointer<QWidget> boxParent;
    QString fileName;
};
