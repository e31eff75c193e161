#pragma once

#include "insertion/attributes/attribute_tree.h"

#include <QMap>

class VivadoIntf;

/// Reads a capture configuration from attributes on the nets of the design in the vendor tool:
///
///     ZEM.CU1.DG0.RUVIR   a probe of this unit and group
///     ZEM.CU1.CLK         the unit's sampling clock
///     ZEM.RUVIR           a probe, in a unit with the others of its clock
class AttributeFlow
{
public:
    explicit AttributeFlow(VivadoIntf *link) : vivadoIntf(link) {}

    /// Once. After an error the tree holds what was read before.
    ZemRes ReadAttributes();
    AttributeTree &getAttributeTree() { return attributeTree; }

private:
    int Ask(const QString &command, QStringList &names);
    ZemRes GetZemAttributes();
    ZemRes GetAttributeValues();
    void PopulateTree();
    ZemRes FindClocksForDataGroups(AttibDG &group);

    VivadoIntf *vivadoIntf;
    QMap<QString, QStringList> attributes; // the nets that carry each
    AttributeTree attributeTree{10};
};
