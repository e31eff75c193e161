#pragma once

#include <QString>

class CfgDBRunInsertion;

// What an insertion run and a wrapper generation begin with.

/// Only the wording differs.
enum class Product { Core, Wrapper };

// Both speak through message boxes, from any thread, and return 0 or a message code.
int CheckInstanceNameFor(Product product, const CfgDBRunInsertion &options);
/// Offers to create a folder that isn't there.
int CheckOutputFolderFor(Product product, const CfgDBRunInsertion &options);
