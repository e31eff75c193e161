#pragma once

#include "zpserver/capture/capture_document.h"
#include "zpserver/capture/cycle_set.h"

#include <map>

/// By the index of their capture units.
using CaptureDocuments = std::map<quint32, CaptureDocument>;

/// When the two equations of a capture unit hold.
struct EquationResults {
    Truth trigger;
    Truth qualification;
};

/// The documents are those of all units that have one, this unit among them.
EquationResults Evaluate(const CaptureDocuments &documents, quint32 unit);
