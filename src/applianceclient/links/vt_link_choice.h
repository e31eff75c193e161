#pragma once

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/links/vt_vantel_link_pool.h"

#include <QHash>

/// Which of the links that are logged in carries a call. Any thread may ask.
///
/// The answer is never null: where there is no link, it is one without a record, on which every call fails as
/// not connected.
class VtLinkChoice
{
public:
    using Link = VtVantelLinkPool::Link;

    explicit VtLinkChoice(const VtVantelLinkPool &pool) : pool(pool) {}

    // What names its link gets that one or none.
    Link Of(const VtCfgLink *record) const;
    /// The link that took this session of the appliance last.
    Link Of(const VtCfgVantel *vantel, const VtCfgSession &session) const;
    /// The link that holds the target's session.
    Link Of(const CaptureTarget &target) const;

    /// For accounts and sessions. Of two logins there, the administrator's may do all that the other may.
    Link Of(const VtCfgVantel *vantel) const;
    /// For a file of the appliance with this serial number, where all logins see the same ones. Without one
    /// it is the current link.
    Link OfAppliance(const QString &serialNr) const { return LastUsed(serialNr); }

    /// For a call that names nothing: the link that was used last, first of those that hold a session. Where
    /// none was used it is the latest login, and the probe server's is a last resort.
    Link Current() const { return LastUsed({}); }
    /// It has taken a session or a project. To log in is no use.
    void NoteUsed(const Link &link);

    // Each appliance numbers its open files by itself, so the client hands out numbers of its own.
    struct OpenFile {
        Link link;
        quint32 handle = 0; // the appliance's
    };
    quint32 AddFile(const OpenFile &file);
    OpenFile File(quint32 number) const;
    OpenFile TakeFile(quint32 number);

    // An abort must reach the link on which its transfer runs.
    enum class Transfer { Stream, Export, ExportCopy };
    ZemRes During(Transfer kind, const Link &link, const std::function<ZemRes()> &transfer);
    /// Of the latest one that runs, or null.
    Link Running(Transfer kind) const;

private:
    static Link OrNone(const Link &link);
    /// Null without one.
    Link First(const std::function<bool(const VtVantelLink &)> &matches) const;
    /// Of those to the appliance with this serial number, or of all.
    Link LastUsed(const QString &serialNr) const;

    const VtVantelLinkPool &pool;

    std::atomic<int> uses = 0;
    mutable std::mutex mutex; // guards what follows
    QHash<quint32, OpenFile> files;
    quint32 lastFileNumber = 0;
    QList<std::pair<Transfer, Link>> transfers;
};
