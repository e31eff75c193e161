#pragma once

#include <map>
#include <memory>
#include <QHash>
#include <QSet>
#include <QString>

class NetlistSignal;
class XmlElement;
class QXmlStreamWriter;

/// A net that the debug core observes: a probe of the core, and not the Ruvir that is on the board. Stored
/// files and clients have the name.
class CfgDBRuvir
{
public:
    void SetName(const QString &value) { name = value; }
    const QString &Name() const { return name; }
    void SetId(int value) { id = value; }
    int Id() const { return id; }
    /// In bits.
    void SetWidth(int value) { width = value; }
    int Width() const { return width; }

    bool operator==(const CfgDBRuvir &other) const = default;

    static void VisitAttributes(auto attribute, auto &probe);

private:
    QString name;
    int id = 0;
    int width = 0;
};

/// Only its dictionary changes a probe.
using RuvirPtr = std::shared_ptr<const CfgDBRuvir>;

/// The probes of a project, each once. The data groups and the trigger conditions refer to them.
///
/// A probe keeps its address as long as its id stays in the dictionary, whatever is assigned to it. One that
/// leaves lives on while somebody refers to it; the next Relink() lets go of it.
class CfgDBProbesDictionary
{
public:
    CfgDBProbesDictionary() = default;
    CfgDBProbesDictionary(const CfgDBProbesDictionary &other) { *this = other; }
    /// The copy has probes of its own. New ones get no id that it knew before.
    CfgDBProbesDictionary &operator=(const CfgDBProbesDictionary &other);
    /// Compares the probes, not what the next one would be numbered.
    bool operator==(const CfgDBProbesDictionary &other) const;

    void Reset();

    /// Gives the probe the next id. The last probe of a name is the one to be found by it.
    RuvirPtr AddRuvir(CfgDBRuvir probe);
    /// The probe with the net's name and width, made when there is none.
    RuvirPtr AddNetlistSignal(const NetlistSignal &net);

    /// Null when there is none.
    RuvirPtr Ruvir(int id) const;
    /// Width 0 fits any.
    RuvirPtr Ruvir(const QString &name, int width) const;

    /// Takes the probe out of the dictionary.
    RuvirPtr TakeRuvir(int id);
    void Rename(int id, const QString &name);

    /// Drops all probes but these.
    void CleanUp(const QSet<int> &idsInUse);
    /// Takes over the probes of another dictionary, matched by their ids, and drops those that it lacks.
    void UpdateToDictionary(const CfgDBProbesDictionary &other);

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element);

private:
    void Put(const CfgDBRuvir &probe);
    void Enter(const CfgDBRuvir &probe);
    void ForgetName(const CfgDBRuvir &probe);

    std::map<int, std::shared_ptr<CfgDBRuvir>> probes;
    QHash<QString, int> idsByName; // the last one entered under each name
    qint64 nextId = 0;             // above every id, the highest int too
};

/// Refers to a probe of a dictionary.
///
/// Two are equal when their probes have the same values: copies of a project have probes of their own.
class ProbeLink
{
public:
    const RuvirPtr &Ruvir() const { return probe; }
    void SetRuvir(const RuvirPtr &value) { probe = value; }

    /// Refers to the probe of the same id in this dictionary. False, and no change, when it has none.
    bool Relink(const CfgDBProbesDictionary &dictionary);

    bool operator==(const ProbeLink &other) const
    {
        return probe == other.probe || (probe && other.probe && *probe == *other.probe);
    }

private:
    RuvirPtr probe;
};
