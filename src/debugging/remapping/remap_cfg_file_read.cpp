#include "debugging/remapping/remap_cfg_file.h"

#include "debugging/remapping/remap_errors.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

using namespace RemapError;

/// Capture units and data groups are written alike: a name, and the list of what they hold.
struct RemapCfgFile::Level {
    Action::Kind selection;
    QString what;
    QString ownList;
    QString innerList;
};

namespace
{

QString TypeToString(QJsonValue::Type type)
{
    static const QStringList names = {"null", "boolean", "number", "string", "array", "object"};
    return names.value(type, "unknown");
}

struct Field {
    QString key;
    QString nameInMessages;
    QString &value;
};

/// The object of an action whose members are all texts, and all needed.
ZemRes ReadFields(const QString &action, const QJsonValue &value, std::initializer_list<Field> fields)
{
    if (!value.isObject())
        return Failure(NotAnObject, QString("Expected JSON object for action '%1'.").arg(action));
    const QJsonObject object = value.toObject();
    for (const QString &key : object.keys()) {
        if (!object[key].isString())
            return Failure(NotAString, QString("Expected string type for key %1, but got type %2.")
                                           .arg(key, TypeToString(object[key].type())));
        const Field *field = std::ranges::find(fields, key, &Field::key);
        if (field == fields.end())
            return Failure(UnknownKey, QString("Invalid key '%1' for action %2.").arg(key, action));
        field->value = object[key].toString();
    }
    for (const Field &field : fields) {
        if (field.value.isEmpty())
            return Failure(
                MissingValue,
                QString("Missing value for field '%1' in action '%2'.").arg(field.nameInMessages, action));
    }
    return {};
}

} // namespace

ZemRes RemapCfgFile::ReadCfgFile(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Failure(FileNotFound, QString("File %1 not found.").arg(path));
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(file.readAll(), &error);
    if (error.error != QJsonParseError::NoError)
        return Failure(InvalidJson, QString("Invalid JSON file.\n\nError : %1\nOffset : %2")
                                        .arg(error.errorString())
                                        .arg(error.offset));
    return ParseDocument(document.isObject() ? QJsonValue(document.object()) : QJsonValue());
}

ZemRes RemapCfgFile::ParseDocument(const QJsonValue &document)
{
    const QStringList keys = document.toObject().keys();
    if (document.isObject() && keys.size() != 1)
        return Failure(KeyCount, "The probe remapping file must contain exactly one key.");
    const QString key = keys.value(0);
    if (key != "capture_units" && key != "ruvir_actions")
        return Failure(FileFormat, "Invalid file format.\n"
                                   "The first key must either be \"capture_units\" or \"ruvir_actions\".");
    if (!document[key].isArray())
        return Failure(FileFormat, QString("The type for the \"%1\" key must be an array.").arg(key));
    if (key == "ruvir_actions")
        return ParseRuvirActions(document[key].toArray());

    const Level unitLevel{Action::SelectCaptureUnit, "capture unit", "capture_units", "data_groups"};
    const Level groupLevel{Action::SelectDataGroup, "data group", "data_groups", "ruvir_actions"};
    for (const QJsonValue unit : document[key].toArray()) {
        if (const ZemRes named = ParseLevel(unitLevel, unit); named.HasError())
            return named;
        for (const QJsonValue group : unit[unitLevel.innerList].toArray()) {
            ZemRes result = ParseLevel(groupLevel, group);
            if (!result.HasError())
                result = ParseRuvirActions(group[groupLevel.innerList].toArray());
            if (result.HasError())
                return result;
        }
    }
    return {};
}

/// Checks one capture unit or data group, and appends the action that selects it.
ZemRes RemapCfgFile::ParseLevel(const Level &level, const QJsonValue &element)
{
    const auto fault = [](const char *text, const auto &...parts) {
        return Failure(FileFormat, QString(text).arg(parts...));
    };
    if (!element.isObject())
        return fault("The %1 value must be an object.", level.what);
    const QStringList keys = element.toObject().keys();
    if (keys.size() != 2)
        return fault("The %1 value must contain two keys, \"name\" and \"%2\".", level.what, level.innerList);
    for (const QString &key : keys) {
        if (key != "name" && key != level.innerList)
            return fault("Unkown key \"%1\" for element of the \"%2\" array.", key, level.ownList);
        if (key == "name" ? !element[key].isString() : !element[key].isArray())
            return fault("The type of the \"%1\" key for a %2 must be %3.", key, level.what,
                         QString(key == "name" ? "a string" : "an array"));
    }
    const QString name = element["name"].toString();
    if (name.isEmpty() || element[level.innerList].toArray().isEmpty())
        return fault("No \"%1\" key found for one of the %2s.",
                     name.isEmpty() ? QString("name") : level.innerList, level.what);
    actions.append({level.selection, name});
    return {};
}

ZemRes RemapCfgFile::ParseRuvirActions(const QJsonArray &elements)
{
    for (const QJsonValue element : elements) {
        const QStringList keys = element.toObject().keys();
        if (keys.size() > 1)
            return Failure(KeyCount, QString("Array elements should only containt 1 action.\n"
                                             "Found one element with %1 actions (%2).")
                                         .arg(keys.size())
                                         .arg(keys.join(", ")));
        if (keys.isEmpty())
            continue;
        if (const ZemRes result = ParseRuvirAction(keys.first(), element[keys.first()]); result.HasError())
            return result;
    }
    return {};
}

ZemRes RemapCfgFile::ParseRuvirAction(const QString &key, const QJsonValue &value)
{
    if (key == "reset") {
        if (!value.isBool())
            return Failure(
                ResetValue,
                QString("Reset action requires a boolean value, but got '%1'.").arg(value.toString()));
        if (value.toBool())
            actions.append(Action{Action::Reset});
        return {};
    }
    if (key == "rename") {
        Action &action = actions.emplace_back(Action{Action::Rename});
        return ReadFields(key, value, {{"ruvir", "probe", action.probe}, {"name", "name", action.name}});
    }
    if (key == "make_bus") {
        Action &action = actions.emplace_back(Action{Action::MakeBus});
        return ReadFields(key, value,
                          {{"first_ruvir", "first_ruvir", action.probe},
                           {"last_ruvir", "last_ruvir", action.lastProbe},
                           {"name", "name", action.name}});
    }
    return Failure(UnknownAction, QString("Invalid probe ramapping command %1.").arg(key));
}
