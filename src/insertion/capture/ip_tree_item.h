#pragma once

#include <QWidget>

class ClickableLabel;
class QLabel;

/// A row of the tree: the name of a capture unit or data group, or the invitation to add one.
class IPTreeItem : public QWidget
{
    Q_OBJECT

public:
    enum Type { CaptureUnitRow, DataGroupRow };

    /// A new item is the invitation.
    IPTreeItem(Type type, bool newItem, QWidget *parent);

    static QString TypeName(Type type);
    bool NewItem() const { return newItem; }
    void SetText(const QString &value);

signals:
    /// The remove icon was clicked. It shows from a click on the row until the pointer leaves.
    void Remove();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    const bool newItem;
    QString text;
    QLabel *label;
    ClickableLabel *removeIcon;
};
