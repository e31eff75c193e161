#include "app/project_file_name.h"

QString CompleteProjectFileName(const QString &fileName)
{
    return fileName.endsWith(".vpf") ? fileName : fileName + ".vpf";
}
