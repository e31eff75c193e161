#pragma once

#include "applianceclient/records/vt_cfg_vantel.h"

#include <QSet>

/// The root of what the client knows about appliances. Lookups give the first match or null.
///
/// Any thread may use the tree, and a pointer to one of its records stays valid as long as the root lives,
/// also when the record has been deleted from its list.
class VtCfg
{
public:
    VtCfg() = default;
    Q_DISABLE_COPY_MOVE(VtCfg)

    /// Replaces a record of the same serial number.
    VtCfgVantel *AddVantel(std::unique_ptr<VtCfgVantel> vantel);
    void RemoveVantel(const QString &serialNr);
    void DeleteVantel(VtCfgVantel *vantel) { vantels.Drop(vantel); }
    int VantelCount() const { return vantels.Count(); }
    QList<VtCfgVantel *> getVantels() const { return vantels.All(); }
    VtCfgVantel *GetVantel(int index) const { return vantels.At(index); }
    VtCfgVantel *GetVantel(const QString &serialNr) const;
    VtCfgVantel *GetVantel(const QHostAddress &address) const;

    void GetNics(QList<VtCfgNic *> &list) const;
    void GetLinks(QList<VtCfgLink *> &list) const;
    /// An appliance goes with its last link. Whether the link was found.
    bool DeleteLink(VtCfgLink *link);

    /// Merges the records that share a serial number.
    void MergeVantels();
    /// The first stays when it is online, else the second. It gets the other's interfaces.
    void MergeVantels(VtCfgVantel *first, VtCfgVantel *second);

    /// Whether leaving a session removes its project files from the appliance.
    bool getDeleteVpfFileOnClose() const { return deleteVpfFileOnClose; }
    void setDeleteVpfFileOnClose(bool value) { deleteVpfFileOnClose = value; }

    // The file. Reading and writing give 0 or an error code. Writing keeps what other programs of this user
    // have added.
    static QString CfgFile();
    int ReadCfg();
    int WriteCfg() const;

private:
    QSet<QHostAddress> Addresses() const;
    bool AddedByOthers(const VtCfgVantel &vantel) const;

    Guarded<bool> deleteVpfFileOnClose;
    RecordList<VtCfgVantel> vantels;
    mutable QSet<QHostAddress> filedAddresses; // what the file had from here when it was last read or written
};
