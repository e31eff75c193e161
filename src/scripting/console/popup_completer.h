#pragma once

#include <memory>
#include <QDialog>
#include <QKeyEvent>

class QListWidget;
class QPlainTextEdit;

/// The list from which the user picks one of several completions. It serves one query.
class PopupCompleter : public QDialog
{
    Q_OBJECT

public:
    PopupCompleter(const QStringList &candidates, QWidget *parent);

    /// Opens at the text cursor. True when a candidate was chosen.
    bool Choose(const QPlainTextEdit &edit);
    QString getChosenText() const { return chosenText; }
    /// The key with text that closed the list, for the caller to type. Null when none did.
    QKeyEvent *getClosingKey() const { return closingKey.get(); }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QSize ListSize() const;
    void ChooseCurrent();

    QListWidget *list;
    QString chosenText;
    std::unique_ptr<QKeyEvent> closingKey;
};
