#pragma once

#include "signaldb/signal_data_base_encoder_for_samples.h"

#include <atomic>
#include <functional>

class SignalDataBaseDecoder;
class SignalInfo;

/// Adds buses, and the bits of buses, to a local signal database that is open in a decoder.
///
/// Each edit needs a decoder that opened the file after the edit before, whoever made that, and is refused
/// else. A failed edit leaves the file as it was.
class SignalDataBaseEncoderIncr
{
public:
    using Progress = std::atomic<qint8>; // in percent

    explicit SignalDataBaseEncoderIncr(SignalDataBaseDecoder *decoder) : decoder(decoder) {}

    // All return 0 or -1, and take a progress that may be null. An id that is 0 is chosen and handed back;
    // another one must not be in use.

    /// Makes a bus of one-bit signals, the first as bit 0. One that is listed twice drives only its first
    /// bit.
    int RunCreateBus(const QList<int> &memberIds, int &busId, const QString &name, Progress *progress);

    /// Makes a signal of each bit of a bus. Unless the list has an id for each bit, all are chosen.
    int RunExpandBus(int busId, QList<int> &bitIds, Progress *progress);

    /// Makes a bus with the bits in reverse order.
    int RunSwapBus(int busId, int &newBusId, Progress *progress);

private:
    /// Takes one value of all new signals; false once nothing more can be written.
    using AddRow = std::function<bool(quint64 time, const uchar *row)>;

    int NewId() const;
    /// Writes the rows that the function adds. When it returns false, the edit has failed.
    int Append(const SignalDefinitions &newSignals, int rowWidthInBits, Progress *progress,
               const std::function<bool(const AddRow &)> &addRows);

    SignalDataBaseDecoder *decoder;
};
