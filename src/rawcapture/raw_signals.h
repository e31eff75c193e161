#pragma once

#include "capturetypes/capture_config_vantel.h"
#include "signaldb/format/signal_definition.h"

#include <optional>

/// The signals in the order in which they lie in a raw sample: those of the trigger first.
QList<CaptureConfigVantel::Signal> SignalsInSampleOrder(const CaptureConfigVantel &config);

/// The bytes of a raw sample: signals and padding in whole words of 16 bits. Nothing when a signal has no
/// bits or a sample would be larger than 64 KiB.
std::optional<quint32> RawSampleWidth(const CaptureConfigVantel &config);

/// The signals of the database that a capture becomes, with the buses and bits that the user made of them in
/// the waves configuration beside the samples file. An edit that a place in the sample can't express is left
/// out: the viewer makes it when it loads the database.
SignalDefinitions DefineRawSignals(const CaptureConfigVantel &config);
