#pragma once

#include <QStringList>

// The commands, each in a file of its own. They take the words after their name and give the exit code.

int Bus(const QStringList &arguments);
int Dump(const QStringList &arguments);
int Import(const QStringList &arguments);
int Info(const QStringList &arguments);
