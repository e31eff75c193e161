#pragma once

#include <QByteArray>

class MainAppCfgDB;

// The fillers of a Versal wrapper's templates. Each returns the text with the project's values in its tags.

enum class Hdl { Vhdl, Verilog };

/// What the engineer instantiates.
QByteArray ConfigWrapperFile(const QByteArray &text, MainAppCfgDB &project, Hdl language);
/// The transceivers' block design, with its clocks.
QByteArray ConfigGtWrapperFile(const QByteArray &text, MainAppCfgDB &project, Hdl language);
/// What holds the core's place until the insertion.
QByteArray ConfigDummyFile(const QByteArray &text, MainAppCfgDB &project, Hdl language);

QByteArray ConfigBlockDesignScript(const QByteArray &text, MainAppCfgDB &project);
QByteArray ConfigProjectScript(const QByteArray &text, MainAppCfgDB &project);
