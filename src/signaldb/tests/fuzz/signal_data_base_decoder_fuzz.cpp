#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "signaldb/decoder/preload_data_criteria.h"
#include "signaldb/sdf_file.h"
#include "signaldb/signal_data_base_decoder.h"

namespace
{
/// Looks at every byte of the value.
void Touch(const SignalValue *value)
{
    for (quint32 type = ValueCurrent; type <= ValueMax; ++type)
        value->toStr(ValueType(type), type == ValueLast ? RadixTwosComplement : RadixBin);
}
} // namespace

/// Whatever a database holds, it is refused or all of its values can be read.
///
/// It lies on the appliance, so that it is read into memory of just its size.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    VantelStandIn appliance;
    appliance.files[QStringLiteral("file")] =
        QByteArray(reinterpret_cast<const char *>(data), qsizetype(size));
    SdfFileRemote file;
    file.setFileName(QStringLiteral("file"));
    file.setVantelIntf(&appliance);
    SignalDataBaseDecoder decoder;
    if (decoder.Open(&file) != 0)
        return 0;

    // The index may name the same bytes any number of times.
    int valuesLeft = 100000;
    for (const SignalInfo *signal : decoder.GetSignalInfoList()) {
        for (int level = 0; level <= decoder.MaxFoldingLevel(signal->getId()); ++level) {
            decoder.PreloadData({{signal->getId(), quint8(level), ~0ULL, ~0ULL}}); // the last block

            const SignalValue *value = decoder.FindSignalValue({signal->getId(), 0, quint8(level)});
            for (; value && valuesLeft-- > 0; value = decoder.NextSignalValue())
                Touch(value);
            while ((value = decoder.PreviousSignalValue()) && valuesLeft-- > 0)
                Touch(value);
        }
    }
    return 0;
}
