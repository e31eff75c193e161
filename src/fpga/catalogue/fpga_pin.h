#pragma once

#include <QString>

/// One pin of a part's package, as the database describes it.
class FpgaPin
{
public:
    struct Names {
        QString location; // the ball, such as "AB12"
        QString name;
        QString bank;
        QString slr; // the die region that holds the bank; empty on parts with a single die
        QString ioType;
    };

    explicit FpgaPin(Names names) : names(std::move(names)) {}
    virtual ~FpgaPin() = default;

    const QString &Location() const { return names.location; }
    const QString &Name() const { return names.name; }
    const QString &Bank() const { return names.bank; }
    const QString &Slr() const { return names.slr; }
    const QString &IoType() const { return names.ioType; }

private:
    Names names;
};

/// A pin of a transceiver. Its bank names the quad.
class FpgaPinMgt : public FpgaPin
{
public:
    struct Role {
        int type;     // 0 transmit, 1 receive, 2 reference clock input
        int index;    // the lane of the quad, or which of its reference clocks
        int polarity; // 0 positive leg, 1 negative leg
    };

    FpgaPinMgt(Names names, Role role) : FpgaPin(std::move(names)), role(role) {}

    int MgtPinType() const { return role.type; }
    int MgtPinIndex() const { return role.index; }
    int Polarity() const { return role.polarity; }

private:
    Role role;
};
