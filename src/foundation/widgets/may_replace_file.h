#pragma once

class QString;
class QWidget;

/// True when there is no such file, or when the user agrees to lose it.
bool MayReplaceFile(const QString &fileName, QWidget *parent);
