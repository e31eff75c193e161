#include "capturetypes/capture_config_vantel.h"

#include <QFileInfo>

QString CaptureConfigVantel::getRawSamplesFile() const
{
    const QFileInfo file(samplesFile);
    return file.path() + '/' + file.completeBaseName() + ".rawd";
}
