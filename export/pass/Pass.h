// The data and helpers that the steps of one explode pass share. Both exporters run these steps, in this order:
//
//   Xrefs            binds external references
//   Proxies          replaces proxy entities by their pictures
//   ViewportBlocks   gives each viewport a block and a layer
//   ObjectExplode    turns product entities into the host's; BlockReferences does so for every space and reference
//   SymbolNames      shortens names for the oldest file version
//   CleanUp          erases the product's objects and data
//
// Exploding only adds entities, and the clean-up erases the originals. Any failure to explode must therefore end the
// pass, or objects would be lost.
#pragma once

#include <map>
#include <unordered_set>

#include "export/ExportOptions.h"
#include "host/db/objects/SortentsTable.h"

namespace ZelExport {

// Without a block, what the viewport shows is exploded into the space itself. A null viewport is the current view.
struct ViewportBlock {
    XoDbObjectId viewport{}, layer{}, block{};
};

using BlockNumbers = std::map<std::wstring, int32_t>;  // the next number to try for "<name>_<number>"

struct Pass {
    XoDbDatabase& database;
    Options& options;
    BlockNumbers& blockNumbers;
    bool isOlderForm = false;  // ignores the draw order, and differs in some statuses
    std::vector<ViewportBlock> overall{}, floating{};
    std::unordered_set<XoDbObjectId> inserted{};  // references that the pass made, and must not explode again
    // The entity from which each new one was made, whose place in the draw order it takes.
    XoDbOrigins origins{};
};

std::wstring describe(XoDbObjectId id);  // class and handle, for progress messages
// Returns the objects of the class that are neither erased nor inside something erased.
XoDbObjectIdArray liveObjects(XoDbDatabase& database, const XoRxClass* objectClass);
XoDbObjectIdArray recordsOf(const XoDbDatabase& database, XoDbTable table);
bool isOfClass(XoDbObjectId id, const XoRxClass* objectClass);

// Unlocks the drawing's layers for its lifetime.
class UnlockedLayers {
public:
    explicit UnlockedLayers(XoDbDatabase& database);
    ~UnlockedLayers();
    UnlockedLayers(const UnlockedLayers&) = delete;
    UnlockedLayers& operator=(const UnlockedLayers&) = delete;

private:
    XoDbObjectIdArray m_layers;
};

// Runs the steps as a bulk operation, in which no object follows the changes of another. Without product data it
// prints a message and returns `withoutProductData`.
Volo::ErrorStatus runInBulk(XoDbDatabase& database, const std::function<Volo::ErrorStatus()>& steps,
                            Volo::ErrorStatus withoutProductData = Volo::ErrorStatus::MissingArgument);
// Prints the message unless the status is Ok, and returns whether it is.
bool succeeded(Volo::ErrorStatus status, int32_t message);

}  // namespace ZelExport
