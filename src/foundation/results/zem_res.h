#pragma once

#include "foundation/logging/log_message_type.h"

#include <functional>
#include <memory>
#include <QList>
#include <QString>

/// One entry of a result: what happened, how bad it is, and whether the user has been told.
class ZemResErr
{
public:
    enum Severity : qint32 { Debug = 1, Info = 2, Warning = 3, Error = 4, Critical = 5 };

    ZemResErr(int code, const QString &message, Severity severity, bool handled, bool showDialog)
        : code(code), message(message), severity(severity), handled(handled), showDialog(showDialog)
    {
    }

    int getErr() const { return code; }
    QString getErrMsg() const { return message; }
    Severity getSeverity() const { return severity; }
    bool getHandled() const { return handled; }
    void setHandled(bool value) { handled = value; }
    bool getShowDialog() const { return showDialog; }
    bool IsError() const { return severity > Warning; }

private:
    qint32 code;
    QString message;
    Severity severity;
    bool handled;
    bool showDialog;
};

/// The result of an operation that can fail. Empty means success; warnings may travel along with one.
class ZemRes
{
public:
    ZemRes() = default;
    ZemRes(const ZemRes &other) { *this += other; }
    ZemRes(ZemRes &&other) noexcept = default;
    ZemRes &operator=(const ZemRes &other);
    ZemRes &operator=(ZemRes &&other) noexcept = default;
    virtual ~ZemRes() = default;

    void Clear() { entries.reset(); }

    /// An entry with code 0 is left out here: 0 is the success code of the operations that give numbers.
    void AddErr(int code, const QString &message, ZemResErr::Severity severity, bool handled,
                bool showDialog);
    void AddErr(const ZemResErr &entry);
    void AddErr(const QString &message, ZemResErr::Severity severity, bool showDialog);
    /// Takes the text from the appliance client's codes.
    void AddErr(int code);

    /// Also takes over the other result's show-in-dialog flag, which AddErrs and AddIfError don't.
    ZemRes &operator+=(const ZemRes &other);
    ZemRes &AddErrs(const ZemRes &other);
    void AddIfError(const ZemRes &other);

    bool HasError() const;

    /// The texts of the entries that nobody has reported yet, the type of the worst of them, and whether they
    /// ask for a box. A code is reported once a call.
    QString getErrMsgs(bool setHandled, LogMessage::Type *type = nullptr, bool *showDialog = nullptr);

    qsizetype ErrCount() const { return entries ? entries->size() : 0; }
    const ZemResErr &ErrAt(qsizetype index) const { return entries->at(index); }

    bool getShowDialog() const { return showDialog; }
    void setShowDialog(bool value) { showDialog = value; }

private:
    std::unique_ptr<QList<ZemResErr>> entries; // made for the first entry: success costs nothing
    bool showDialog = true;
};

/// A result that also carries a value.
template <typename T>
class ZemResV : public ZemRes
{
public:
    ZemResV() = default;
    ZemResV(const ZemResV &other) = default;
    /// Keeps the entries that are already here, and the show-in-dialog flag.
    ZemResV &operator=(const ZemResV &other)
    {
        value = other.value;
        if (this != &other)
            AddErrs(other);
        return *this;
    }

    T getValue() const { return value; }
    void setValue(const T &newValue) { value = newValue; }

private:
    T value{};
};

/// All that a failed result says, told to the user or not; empty for any other.
QString ReasonOf(const ZemRes &result);

/// The type of the log line that reports an entry of this severity.
LogMessage::Type LogTypeOf(ZemResErr::Severity severity);

/// Reports a failed result once: gives the texts of its entries to the log and marks them handled. A result
/// without an error, warnings or not, stays silent.
///
///     ReportErrors(result, [this](auto... line) { emit Log(line...); });
void ReportErrors(ZemRes &result,
                  const std::function<void(const QString &text, LogMessage::Type type, bool msgBox)> &log);
