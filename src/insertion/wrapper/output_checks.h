#pragma once

#include <QString>

class CfgDBRunInsertion;
class MainAppCfgDB;
struct CoreCopy;

// What an insertion run and a wrapper generation begin with.

/// A job builds the plan, whatever is debugged. It works on a copy, so that the project may be edited or
/// closed meanwhile. The copy's output folder is absolute.
CoreCopy CopyForJob(const MainAppCfgDB &project);

/// Only the wording differs.
enum class Product { Core, Wrapper };

// Both speak through message boxes, from any thread, and return 0 or a message code.
int CheckInstanceNameFor(Product product, const CfgDBRunInsertion &options);
/// Offers to create a folder that isn't there.
int CheckOutputFolderFor(Product product, const CfgDBRunInsertion &options);
