#pragma once

#include <memory>
#include <mutex>
#include <QDeadlineTimer>
#include <QList>

class VantelClient;
class VtCfgLink;
class VtVantelLink;

/// The links that are logged in, in the order in which they were added. Any thread may use it. A link that
/// leaves the pool lives on for as long as a caller holds it.
class VtVantelLinkPool
{
public:
    using Link = std::shared_ptr<VtVantelLink>;

    /// A link that isn't listed yet, but that BeginShutDown reaches while it logs in.
    Link NewLink(VantelClient *client, VtCfgLink *cfg);
    /// For the end of the program: cancels the calls that run on any link, and all later ones end by the
    /// deadline.
    void BeginShutDown(QDeadlineTimer deadline);

    /// A link that is listed already moves to the end.
    void AddVantel(const Link &link);
    /// False when it wasn't listed.
    bool RemoveVantel(const Link &link);

    int Count() const { return int(GetVantelLinks().size()); }
    QList<Link> GetVantelLinks() const;

    /// Null without one.
    Link GetVantelLink(const VtCfgLink *cfg) const;

private:
    mutable std::mutex mutex;
    QList<Link> links;
    QList<std::weak_ptr<VtVantelLink>> made; // listed or not
    QDeadlineTimer shutDownDeadline = QDeadlineTimer::Forever;
};
