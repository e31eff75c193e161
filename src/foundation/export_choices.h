#pragma once

#include "foundation/complete_table.h"

// What the user chooses when exporting a capture. The numbers, from 0, are those of the lists in the
// export dialog. Projects and appliances keep them, so a new value goes to the end, before the count.

enum class ExportFileFormat { Csv, CsvTransitions, Vcd, RawFiles, SdfCopy, FormatCount };

enum class ExportRadix { Binary, Hexadecimal, Unsigned, TwosComplement, SignBit, RadixCount };

enum class ExportRangeType { AllSamples = 0, VisibleSamples = 1, Captures = 2, Samples = 3 };

enum class ExportSignals { All = 0, Visible = 1, Selected = 2 };

/// What scripts call the samples, in the order of ExportRangeType.
inline const QStringList exportRangeWords = {"all_samples", "visible_samples", "range_of_captures",
                                             "range_of_samples"};

// How each place names a format or a radix. One without a name there isn't known there.

struct ExportFormatRow {
    ExportFileFormat value;
    const char *label; // in the dialog
    const char *suffix;
    // What there is to choose.
    bool waves; // samples and signals
    bool fileName;
    bool radix;
    bool everySample;           // a line for each, also where nothing changes
    const char *waveWord;       // of set_exportwave_format, and for Python clients
    const char *autoExportWord; // of set_auto_export_file_format
};
inline constexpr ExportFormatRow exportFormats[] = {
    {ExportFileFormat::Csv, "Comma Separated Value", ".csv", true, true, true, true, "comma_separated_value",
     "comma_separated"},
    {ExportFileFormat::CsvTransitions, "Comma Separated Value (Transitions only)", ".csv", true, true, true,
     false, "comma_separated_value_transitions_only", "comma_separated_value_transitions_only"},
    {ExportFileFormat::Vcd, "VCD Format", ".vcd", true, true, false, false, "vcd_format", "vcd_format"},
    {ExportFileFormat::RawFiles, "Raw Files", "", false, false, false, false, "raw", ""},
    {ExportFileFormat::SdfCopy, "Sdf file", "", false, true, false, false, "", ""},
};

struct ExportRadixRow {
    ExportRadix value;
    const char *label;          // in the dialog
    const char *csvHead;        // above the columns of a table
    const char *waveWord;       // of set_exportwave_radix, and for Python clients
    const char *autoExportWord; // of set_auto_export_radix
};
inline constexpr ExportRadixRow exportRadixes[] = {
    {ExportRadix::Binary, "Binary", "bin", "binary", "binary"},
    {ExportRadix::Hexadecimal, "Hexadecimal", "hex", "hexadecimal", "hexadecimal"},
    {ExportRadix::Unsigned, "Unsigned", "uint", "unsigned_integer", "unsigned"},
    {ExportRadix::TwosComplement, "Signed (two's complement)", "", "", "signed_twos_complement"},
    {ExportRadix::SignBit, "Signed (sign bit)", "", "", "signed_sign_bit"},
};

static_assert(IsComplete(exportFormats, ExportFileFormat::FormatCount), "An export format lacks its row.");
static_assert(IsComplete(exportRadixes, ExportRadix::RadixCount), "An export radix lacks its row.");
