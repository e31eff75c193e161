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

    /// The record's own link, else another one through its interface.
    Link Of(const VtCfgLink *record) const;
    /// The link that holds this session of the appliance, else the link to it that was noted last.
    Link Of(const VtCfgVantel *vantel, const VtCfgSession *session = nullptr) const;
    /// The link whose session has the target's logical unit, else any link to the target's appliance.
    Link Of(const CaptureTarget &target) const;

    /// For the name of a RemotePath: the link to its appliance, and the path there.
    std::pair<Link, QString> OfFile(const QString &name) const;

    /// For a call that names nothing: the link that was noted last. One that is only logged in comes after
    /// those that hold a session, and the probe server's is a last resort.
    Link Current() const;
    void NoteUsed(const Link &link);
    Link OfOrCurrent(const VtCfgLink *record) const { return record ? Of(record) : Current(); }

    // Each appliance numbers its open files by itself, so the client hands out numbers of its own.
    struct OpenFile {
        Link link;
        quint32 handle = 0; // the appliance's
    };
    quint32 AddFile(const OpenFile &file);
    OpenFile File(quint32 number) const;
    OpenFile TakeFile(quint32 number);

    // An abort must reach the link on which its transfer runs.
    enum class Transfer { Download, Stream, Export, ExportCopy };
    ZemRes During(Transfer kind, const Link &link, const std::function<ZemRes()> &transfer);
    /// Of the latest one that runs, or null.
    Link Running(Transfer kind) const;
    /// The same, else the current link.
    Link Of(Transfer kind) const;

private:
    static Link OrNone(const Link &link);

    const VtVantelLinkPool &pool;

    mutable std::mutex mutex;      // guards what follows
    QList<const VtCfgLink *> used; // the latest first
    QHash<quint32, OpenFile> files;
    quint32 lastFileNumber = 0;
    QList<std::pair<Transfer, Link>> transfers;
};
