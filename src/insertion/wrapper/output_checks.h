#pragma once

#include <QString>

class CfgDBRunInsertion;

// What an insertion run and a wrapper generation begin with.

/// Other words for each. Only a core takes long to build, so more is found out before.
enum class Product { Core, Wrapper };

// All speak through message boxes, from any thread, and return 0 or a message code.
int CheckInstanceNameFor(Product product, const CfgDBRunInsertion &options);
/// Offers to create a folder that isn't there.
int CheckOutputFolderFor(Product product, const CfgDBRunInsertion &options);
/// A core that the project can't keep would be given up after its long build.
int CheckProjectFileForCore();
