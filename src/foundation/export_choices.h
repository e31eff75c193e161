#pragma once

// What the user chooses when exporting a capture. The numbers are those of the lists in the export dialog.

enum class ExportFileFormat { Csv = 0, CsvTransitions = 1, Vcd = 2 };

enum class ExportRadix { Binary = 0, Hexadecimal = 1, Unsigned = 2, TwosComplement = 3, SignBit = 4 };

enum class ExportRangeType { AllSamples = 0, VisibleSamples = 1, Captures = 2, Samples = 3 };

enum class ExportSignals { All = 0, Visible = 1, Selected = 2 };
