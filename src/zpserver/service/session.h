#pragma once

#include "zpserver/capture/capture_unit.h"
#include "zpserver/service/connection.h"

#include <QElapsedTimer>
#include <QUuid>

/// The bit error test and the eye scan of one lane.
struct LaneTests {
    bool started = false;
    bool polaritiesAgree = true;
    double bits = 0;
    double errors = 0;
    QElapsedTimer sinceCounted;

    quint32 eyeSteps = 0; // of a scan that no value stream has taken yet
    int eyeStops = 0;
};

/// What a logical unit holds while its session is in use.
struct LogicalUnit {
    struct Project {
        QString fileName;
        QUuid core;
        quint32 ecoId = 0;
    };

    std::optional<Project> project;
    QByteArray streamedProject;                  // waits for the request that brings its settings
    std::map<quint32, CaptureUnit> captureUnits; // by index
    std::map<quint32, LaneTests> lanes;          // by number
};

struct Session {
    /// While a user has it.
    struct Use {
        QString userName;
        Connection *holder = nullptr; // null when that client is lost
        std::shared_ptr<Socket> capturePort;
        std::map<quint32, LogicalUnit> units; // by id
    };

    quint32 Id() const { return info.uuid(); }
    static QString FolderOf(const QString &user, quint32 id)
    {
        return QString("HOME/%1/%2").arg(user, QString::number(id));
    }
    /// Where project and captures of a logical unit go while the session is in use.
    QString UnitFolder(quint32 unitId) const
    {
        return FolderOf(use->userName, Id()) + '/' + QString::number(unitId);
    }
    /// Null for an id that the session doesn't have.
    dovGrpc::SessionInfo::LogicalUnit *UnitInfo(quint32 id)
    {
        for (auto &unit : *info.mutable_logicalunit())
            if (unit.uuid() == id)
                return &unit;
        return nullptr;
    }

    dovGrpc::SessionInfo info;
    std::unique_ptr<Use> use;
};
