#include "commands.h"
#include "open_database.h"

#include <QTextStream>

int Info(const QStringList &arguments)
{
    SignalDataBaseDecoder decoder;
    if (!OpenDatabase(decoder, arguments[0]))
        return 1;
    const FileInfo *info = decoder.GetFileInfo();
    QTextStream(stdout) << "samples " << info->getNrOfSamples() << "\ncaptures " << info->getNrOfCaptures()
                        << "\ntrigger position " << info->getTriggerPosition() << "\nsampling frequency "
                        << info->getSamplingFrequency() << "\ntime unit " << info->getTimeUnit()
                        << "\nsignals " << decoder.GetSignalInfoList().size() << '\n';
    return 0;
}
