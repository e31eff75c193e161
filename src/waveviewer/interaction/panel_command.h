#pragma once

#include <memory>

class QString;
class UserAction;

/// The user action that a command stands for: one of the ids of the shortcut sets, or one that only the
/// context menu has. Null for those that have no action, and for unknown ones.
std::unique_ptr<UserAction> MakeCommand(const QString &id);
