#include "debugging/script/ch_db_tu_logic.h"

#include "debugging/outputlogic/tu_logic.h"
#include "foundation/commands/script_setters.h"

namespace
{

struct Inverter {
    const char *name;
    bool (TULogic::*get)() const;
    void (TULogic::*set)(bool);
    const char *confirmation;
};
constexpr Inverter inverters[] = {
    {"and_invert", &TULogic::getAndLogicInverted, &TULogic::setAndLogicInverted,
     "Set AND output inversion to %1."},
    {"or_invert", &TULogic::getOrLogicInverted, &TULogic::setOrLogicInverted,
     "Set OR output inversion to %1."},
    {"combine_invert", &TULogic::getCombineInverted, &TULogic::setCombineInverted,
     "Set combinated output inversion to %1."},
};

} // namespace

chDbTULogic::chDbTULogic(TULogic *logic) : PanelScriptHandler("output")
{
    for (const Inverter &inverter : inverters) {
        Get(inverter.name, [=] { return ScriptAnswer::Flag((logic->*inverter.get)()); });
        Set(inverter.name, FlagSetter(inverter.name, inverter.confirmation, [=](bool on) {
                (logic->*inverter.set)(on);
                return true;
            }));
    }

    Get("combine", [logic] { return logic->getCombineAsAnd() ? "and" : "or"; });
    Set("combine", [logic](const QString &word) -> ScriptAnswer {
        const int gate = KnownWord(word, {"or", "and"});
        if (gate < 0)
            return ScriptAnswer::Refusal("Command combine accepts two paramaters: 'and' or 'or'.");
        logic->setCombineAsAnd(gate == 1);
        return QString("Set combination logic to %1.").arg(gate == 1 ? "and" : "or");
    });

    Get("qualification", [logic] { return ScriptAnswer::Flag(logic->getQualification()); });
    Set("qualification", [logic](const QString &word) -> ScriptAnswer {
        const std::optional<bool> on = ScriptFlag(word);
        if (!on)
            return NotTrueOrFalse("qualification");
        logic->setQualification(*on);
        return *on ? "Enabled output qualification." : "Disabled output qualification.";
    });
}
