#pragma once

#include "signaldb/encoder/signal_data_base_encoder.h"

/// Writes a signal database from values that come signal by signal, each with its time.
class SignalDataBaseEncoderForSignals : public SignalDataBaseEncoder
{
public:
    /// Adds values that other threads find in the input. False once nothing more can be written.
    bool AddSignals(std::unique_ptr<EncoderInput> input)
    {
        return pipeline && pipeline->Add(std::move(input));
    }
};
