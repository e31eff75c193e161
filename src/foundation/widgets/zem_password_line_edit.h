#pragma once

#include <optional>
#include <QLineEdit>

class QToolButton;

/// A password field with an eye that shows the text while it is pressed.
///
/// A field that holds a stored password keeps it hidden, unless the owner allows it, and lets the user type a
/// new one into an empty field; leaving the field without typing puts the stored one back.
class ZemPasswordLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit ZemPasswordLineEdit(QWidget *parent = nullptr);

    /// Whether the text is a stored password. Set the text first.
    void setSavedPassword(bool saved);
    bool getSavedPassword() const { return savedPassword; }
    void setDisplaySavedPassword(bool display) { displaySavedPassword = display; }

public slots:
    void onPressed();
    void onReleased();
    void TextChanged(const QString &text);

protected:
    void dragEnterEvent(QDragEnterEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    /// Gives a new password an empty field.
    void SetAside();

    QToolButton *eye = nullptr;
    bool savedPassword = false;
    bool displaySavedPassword = false;
    std::optional<QString> stash; // the stored password while the field waits for a new one
};
