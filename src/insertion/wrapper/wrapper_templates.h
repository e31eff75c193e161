#pragma once

#include <QByteArray>

struct CoreCopy;

// The fillers of a Versal wrapper's templates. Each returns the text with the project's values in its tags.

enum class Hdl { Vhdl, Verilog };

/// What the engineer instantiates.
QByteArray ConfigWrapperFile(const QByteArray &text, CoreCopy &core, Hdl language);
/// The transceivers' block design, with its clocks.
QByteArray ConfigGtWrapperFile(const QByteArray &text, CoreCopy &core, Hdl language);
/// What holds the core's place until the insertion.
QByteArray ConfigDummyFile(const QByteArray &text, CoreCopy &core, Hdl language);

QByteArray ConfigBlockDesignScript(const QByteArray &text, CoreCopy &core);
QByteArray ConfigProjectScript(const QByteArray &text, CoreCopy &core);
