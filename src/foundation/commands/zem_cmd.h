#pragma once

#include "foundation/hand_over.h"
#include "foundation/results/zem_res.h"
#include "foundation/work_for.h"

#include <optional>

/// A request that travels to another thread. Subclasses add its fields and pointers to the issuer's reply
/// variables.
///
/// The issuer creates it on the heap and gives it to a queue, which deletes it when it is done; only then may
/// the issuer, who waits for the HandOver that it gave along, read the replies.
class ZemCmd
{
public:
    enum ThreadType : qint32 {
        QueueThread = 0, // the thread that runs the handlers
        GuiThread = 1,
    };

    ZemCmd(int type, ThreadType threadType) : type(type), threadType(threadType) {}
    virtual ~ZemCmd();
    ZemCmd(const ZemCmd &) = delete;
    ZemCmd &operator=(const ZemCmd &) = delete;

    int getType() const { return type; }
    ThreadType getThreadType() const { return threadType; }
    /// Whether a click or a script has led to it.
    WorkFor::Cause getCause() const { return cause; }

    /// Set by the handler that took the command; no other handler sees it then.
    bool getHandled() const { return handled; }
    void setHandled(bool value) { handled = value; }

    /// Dropped without being handled when the command before it in the queue failed.
    bool getIgnoreOnError() const { return ignoreOnError; }
    void setIgnoreOnError(bool value) { ignoreOnError = value; }

    /// Adds the entries when one of them is an error; warnings alone aren't kept.
    void setRes(const ZemRes &added);
    /// Adds the text of a code of the appliance client.
    void setRes(int code);
    /// Null until something was added, unless the issuer gave a result of its own.
    ZemRes *getRes() const { return res; }
    /// Lets the issuer read the result when the command is gone.
    void setIssuerRes(ZemRes *issuerRes) { res = issuerRes; }

    /// Marked done when the command is deleted, handled or not.
    void setDone(const HandOver &handOver) { done = handOver; }

    /// Appends a description for diagnostics.
    virtual void Dump(QString &text) const;

private:
    ZemRes &Res();

    qint32 type;
    ThreadType threadType;
    WorkFor::Cause cause = WorkFor::Now();
    bool handled = false;
    bool ignoreOnError = false;
    ZemRes *res = nullptr; // ownRes or the issuer's
    std::unique_ptr<ZemRes> ownRes;
    std::optional<HandOver> done;
};
