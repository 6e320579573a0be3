/*
 * Decides which viewports a pass works on, and gives them the layers and blocks that receive the
 * exploded objects. prepareViewportBlocks comes first: it settles the options that depend on each
 * other and fills the pass's lists of overall and floating viewports. For an export of layouts,
 * ViewportBlockMaker adds a layer and a block of the same name to each entry; otherwise the
 * entries name a viewport only. Afterwards viewportsOfSpace reads these lists to tell how a space
 * is seen, and insertViewportBlock places the reference that shows a filled block.
 */
#include "export/pass/ViewportBlocks.h"

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/app/Settings.h"
#include "base/data/Access.h"
#include "base/data/BlockAppend.h"
#include "base/entity/DbEntity.h"
#include "export/ExportSettings.h"
#include "export/ExportTexts.h"
#include "export/pass/SymbolNames.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using namespace ZelExport;

namespace {

constexpr const wchar_t* kUnknownName = L"X";
// Room kept for the rest of a short name. With a limit of 31, a layout name may have 19
// characters; "X_" and "_V_" bring that to 24, which leaves 7 for the viewport's number and the
// one that makes the name unique, as in "12_3456".
constexpr int kCharactersAroundLayoutName = 12;

// The patterns for the names of the block and the layer of one kind of viewport. They are filled in with the name of
// the layout, except for model space, and with the number of a floating viewport. The last insert of a numbered pattern
// is the number that makes the name unique.
struct NamePattern {
    const wchar_t *kind, *longName, *longNumbered, *shortName, *shortNumbered;
};
constexpr NamePattern kModelPattern{L"Mspace", L"ZelObjExplode_Model", L"ZelObjExplode_Model_%1!s!", L"X_Model",
                                    L"X_Model_%1!s!"};
constexpr NamePattern kOverallPattern{L"Pspace", L"ZelObjExplode_%1!s!_Pspace", L"ZelObjExplode_%1!s!_Pspace_%2!s!",
                                      L"X_%1!s!_P", L"X_%1!s!_P_%2!s!"};
constexpr NamePattern kFloatingPattern{L"Mview", L"ZelObjExplode_%1!s!_Vport_%2!s!",
                                       L"ZelObjExplode_%1!s!_Vport_%2!s!_%3!s!", L"X_%1!s!_V_%2!s!",
                                       L"X_%1!s!_V_%2!s!_%3!s!"};

// The user's profile can replace each pattern.
std::wstring getNamePattern(const NamePattern& pattern, bool isShort, bool isNumbered) {
    const wchar_t* const byDefault = isShort ? (isNumbered ? pattern.shortNumbered : pattern.shortName)
                                             : (isNumbered ? pattern.longNumbered : pattern.longName);
    const ZelRegistryInfo* const store = zelCoreApp() ? zelCoreApp()->registryInfo() : nullptr;
    // The kind, the form and the numbering make up the key, as in "Mspace Format" or "Mview Short
    // Format 2". Patterns stored in a profile are found by these texts, so changing one would cut
    // off the user's own pattern.
    const std::wstring key =
        xoFormat(L"%s%s Format%s", pattern.kind, isShort ? L" Short" : L"", isNumbered ? L" 2" : L"");
    return store ? store->getText(L"Preferences", key.c_str(), byDefault) : byDefault;
}

ErrorStatus collectBlockViewports(XoDbObjectId id, XoDbObjectIdArray& overall, XoDbObjectIdArray& floating) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    if (!block)
        return report(ZelExportText::kLayoutNotOpened, block.status());
    // The first viewport in the order of the block's entities is taken as the overall one, and
    // those after it as floating. Of A, B and C, A goes to the first list, B and C to the second.
    bool isFirst = true;
    for (const XoDbObjectId entity : block->entityIds())
        if (isOfClass(entity, XoDbViewport::desc()))
            (std::exchange(isFirst, false) ? overall : floating).append(entity);
    return ErrorStatus::Ok;
}

// An object that cannot be opened gives a null id, which matches no real space in the comparisons
// below.
XoDbObjectId ownerOf(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id);
    return object ? object->ownerId() : XoDbObjectId();
}

std::wstring layoutNameOfBlock(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    const XoDbOpened<XoDbLayout> layout(block ? block->layoutId() : XoDbObjectId());
    return layout ? layout->layoutName() : kUnknownName;
}

std::wstring numberOf(XoDbObjectId id) {
    const XoDbOpened<XoDbViewport> viewport(id);
    return viewport ? std::to_wstring(viewport->number()) : kUnknownName;
}

// Returns the layout name to use for each viewport.
std::vector<std::wstring> layoutNamesOf(const XoDbObjectIdArray& viewports, const Options& options) {
    std::vector<std::wstring> names;
    for (const XoDbObjectId viewport : viewports)
        names.push_back(layoutNameOfBlock(ownerOf(viewport)));
    return options.shortNames ? fitSharedNames(names, options.nameLength - kCharactersAroundLayoutName) : names;
}

// What is on layer "0" inside the viewport's block takes the properties of this layer, so it gets those of layer "0".
// It is only turned off if layer "0" is frozen, since freezing it would hide the whole block.
XoDbObjectId getOrCreateLayer(const std::wstring& name, XoDbDatabase& database, XoDbObjectId viewportId) {
    // A layer that already has the name is used with its properties unchanged.
    XoDbObjectId id = xodbLayerId(database, name.c_str());
    if (!id.isNull())
        return id;
    const XoDbObjectId zeroId = xodbLayerId(database, L"0");
    const XoDbOpened<XoDbLayerTableRecord> zero(zeroId);
    const XoDbOpened<XoDbViewport> viewport(viewportId);
    auto layer = std::make_unique<XoDbLayerTableRecord>();
    layer->setColor(zero->color());
    layer->setLinetypeId(zero->linetypeId());
    layer->setLineweight(zero->lineweight());
    layer->setPlottable(zero->isPlottable());
    // For model space the viewport id is null, so only the state of layer "0" in the drawing
    // counts there.
    layer->setOff(zero->isOff() || zero->isFrozen() || (viewport && viewport->isLayerFrozen(zeroId)));
    const XoDbOpened<XoDbSymbolTable> table(database.tableId(XoDbTable::Layers), OpenMode::ForWrite);
    // If the layer cannot be made, the objects go to layer "0" instead, and the unique pointer
    // still owns the new record and deletes it. Code that uses the result must therefore expect
    // the id of layer "0".
    if (!table || layer->setName(name.c_str()) != ErrorStatus::Ok || table->add(layer.get(), id) != ErrorStatus::Ok)
        return zeroId;
    // The table owns the record once it is added, so the pointer gives it up and the record is
    // only closed.
    layer.release()->close();
    return id;
}

class ViewportBlockMaker {
public:
    ViewportBlockMaker(Pass& pass, const ViewportBlockRules& rules) : m_pass(pass), m_rules(rules) {}

    // Model space comes after the real viewports and joins the floating list with a null viewport.
    // Freezing has to wait until that list is complete, because each viewport freezes the layers
    // of all the others.
    ErrorStatus make(const XoDbObjectIdArray& overall, const XoDbObjectIdArray& floating) {
        ErrorStatus status = makeViewportBlocks(overall, kOverallPattern, m_pass.overall);
        if (status == ErrorStatus::Ok)
            status = makeViewportBlocks(floating, kFloatingPattern, m_pass.floating);
        if (status == ErrorStatus::Ok && m_pass.options.modelSpace)
            status = add({}, nameFor(kModelPattern, {}, m_pass.database.modelSpaceId()), m_pass.floating);
        return status == ErrorStatus::Ok ? freezeOtherViewportLayers() : status;
    }

private:
    ErrorStatus makeViewportBlocks(const XoDbObjectIdArray& viewports, const NamePattern& pattern,
                                   std::vector<ViewportBlock>& list) {
        const std::vector<std::wstring> layouts = layoutNamesOf(viewports, m_pass.options);
        for (size_t i = 0; i < viewports.size(); ++i) {
            std::vector<std::wstring> inserts{layouts[i]};
            // Patterns are told apart by address, so callers must pass the constants themselves
            // and not copies.
            if (&pattern == &kFloatingPattern)
                inserts.push_back(numberOf(viewports[i]));
            // This is the space whose objects the viewport shows, and so the one where a block of
            // an earlier export would be inserted: model space for a floating viewport, the
            // layout's own block for an overall one.
            const XoDbObjectId shown =
                &pattern == &kFloatingPattern ? m_pass.database.modelSpaceId() : ownerOf(viewports[i]);
            if (const ErrorStatus status = add(viewports[i], nameFor(pattern, inserts, shown), list);
                status != ErrorStatus::Ok)
                return status;
        }
        return ErrorStatus::Ok;
    }

    // Numbering stops if a pattern from the profile ignores the number.
    std::wstring nameFor(const NamePattern& pattern, std::vector<std::wstring> inserts, XoDbObjectId space) const {
        const bool isShort = m_pass.options.shortNames;
        std::wstring name = xoFormatMessage(getNamePattern(pattern, isShort, false), inserts), previous;
        // An empty last insert makes room for the number. The pattern for model space has no other
        // inserts, so its number is %1, whereas a floating viewport's is %3.
        inserts.emplace_back();
        for (int number = 1; name != previous && isTaken(name) && !mayShare(name, space); ++number) {
            inserts.back() = std::to_wstring(number);
            previous = std::exchange(name, xoFormatMessage(getNamePattern(pattern, isShort, true), inserts));
        }
        return name;
    }

    // The layer and the block get the same name, so it must be free in both tables.
    bool isTaken(const std::wstring& name) const {
        return !xodbLayerId(m_pass.database, name.c_str()).isNull() ||
               !xodbFindRecord(m_pass.database, XoDbTable::Blocks, name.c_str()).isNull();
    }

    // An export of an export keeps the blocks that it finds in the space, if there is nothing to add to them. Others of
    // the same name can come from a bound reference that was an export.
    bool mayShare(const std::wstring& name, XoDbObjectId space) const {
        // Without namesAsFormatted, a taken name is never shared and numbering goes on to a free
        // one. With it, the older form shares any taken name.
        if (m_pass.isOlderForm || !m_rules.namesAsFormatted)
            return m_rules.namesAsFormatted;
        XoDbObjectIdArray references;
        if (const XoDbOpened<XoDbBlockTableRecord> block(
                xodbFindRecord(m_pass.database, XoDbTable::Blocks, name.c_str()));
            block)
            block->referenceIds(references);
        // A name taken by a layer alone has no block and hence no references, so it is not shared
        // and gets a number.
        return m_isPlain && std::ranges::any_of(references, [&](XoDbObjectId id) { return ownerOf(id) == space; });
    }

    ErrorStatus add(XoDbObjectId viewport, const std::wstring& name, std::vector<ViewportBlock>& list) {
        // The look-up must come before getOrCreateLayer. Afterwards a layer made just now would
        // also be found, and would be left out of the freezing as if it came from an earlier
        // export.
        if (const XoDbObjectId former = xodbLayerId(m_pass.database, name.c_str()); !former.isNull())
            m_sharedLayers.append(former);
        list.push_back({viewport, getOrCreateLayer(name, m_pass.database, viewport)});
        // The block's id is written straight into the entry that was just added.
        return getOrCreateBlock(name, list.back().block, m_pass.database);
    }

    // Layer "0" holds the user's own work, so it is never frozen. Layers of an earlier export stay as they are, since
    // viewports that were added later show them.
    ErrorStatus freezeOtherViewportLayers() const {
        const XoDbObjectId zero = xodbLayerId(m_pass.database, L"0");
        for (const ViewportBlock& own : m_pass.floating) {
            // The entry for model space has no viewport in which anything could be frozen, but its
            // layer is still frozen in the others.
            if (own.viewport.isNull())
                continue;
            XoDbObjectIdArray layers;
            // With the layers A, B and C, the viewport of A freezes B and C. Comparing layers
            // rather than entries also spares a layer that two viewports share.
            for (const ViewportBlock& other : m_pass.floating)
                if (other.layer != own.layer && other.layer != zero &&
                    (m_pass.isOlderForm || !m_sharedLayers.contains(other.layer)))
                    layers.append(other.layer);
            const XoDbOpened<XoDbViewport> viewport(own.viewport, OpenMode::ForWrite);
            const ErrorStatus status =
                viewport ? report(ZelExportText::kLayersNotFrozen, viewport->freezeLayersInViewport(layers))
                         : report(ZelExportText::kViewportNotWritable, viewport.status());
            if (status != ErrorStatus::Ok)
                return status;
        }
        return ErrorStatus::Ok;
    }

    Pass& m_pass;
    const ViewportBlockRules& m_rules;
    // Tells whether the drawing holds no live product entities. It is read once, when the maker is
    // built, and its initializer uses m_pass, so it must stay declared after that member.
    const bool m_isPlain = liveObjects(m_pass.database, ZelDbEntity::desc()).isEmpty();
    XoDbObjectIdArray m_sharedLayers;
};

}  // namespace

XoDbObjectIdArray ZelExport::collectLayoutBlocks(const XoDbDatabase& database, bool withModelSpace) {
    XoDbObjectIdArray blocks = recordsOf(database, XoDbTable::Blocks);
    // Records that cannot be opened are dropped along with the blocks that belong to no layout.
    std::erase_if(blocks, [&](XoDbObjectId id) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        return !block || !block->isLayout() || (id == database.modelSpaceId() && !withModelSpace);
    });
    return blocks;
}

ErrorStatus ZelExport::collectLayoutViewports(XoDbObjectIdArray& overall, XoDbObjectIdArray& floating,
                                              const XoDbDatabase& database) {
    // collectLayoutBlocks gives an empty list when the table does not open, which would look like
    // a drawing without layouts. This check turns that case into an error.
    if (!XoDbOpened<XoDbSymbolTable>(database.tableId(XoDbTable::Blocks)))
        return ErrorStatus::InvalidInput;
    for (const XoDbObjectId block : collectLayoutBlocks(database, false))
        if (const ErrorStatus status = collectBlockViewports(block, overall, floating); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

ErrorStatus ZelExport::prepareViewportBlocks(Pass& pass, const ViewportBlockRules& rules) {
    Options& options = pass.options;
    // Any floating setting other than 0 overrules the chosen space: all layouts are then exported,
    // and the rules decide about model space. Otherwise the space sets at most one of the three
    // flags below. The flags are written to the options of the pass, where its later steps can
    // read them.
    options.allLayouts = options.floatingViewports != 0;
    options.modelSpace = options.allLayouts ? rules.modelSpaceToo : options.space == kModelWithTiles;
    options.paperSpace = !options.allLayouts && options.space == kPaperSpace;
    options.currentViewportOnly = !options.allLayouts && options.space == kModelThroughViewport;
    pass.overall.clear();
    pass.floating.clear();

    XoDbObjectIdArray overall, floating;
    // For paper space alone, only the current layout's block is searched.
    const ErrorStatus status = options.paperSpace
                                   ? collectBlockViewports(pass.database.paperSpaceId(), overall, floating)
                                   : collectLayoutViewports(overall, floating, pass.database);
    if (status != ErrorStatus::Ok)
        return status;
    if (options.allLayouts || options.paperSpace)
        return ViewportBlockMaker(pass, rules).make(overall, floating);
    for (const XoDbObjectId viewport : overall)
        pass.overall.push_back({viewport});
    // Without blocks, model space is seen through the user's current viewport alone, and the other
    // floating viewports that were collected are not used.
    pass.floating.push_back({xodbGetCurUserViewportId(&pass.database)});
    return ErrorStatus::Ok;
}

// The result is never empty. A space that is in neither list gets one entry of null ids, which
// stands for the current view and no block, so callers can loop over the result without a special
// case.
std::vector<ViewportBlock> ZelExport::viewportsOfSpace(const Pass& pass, XoDbObjectId space) {
    if (space == pass.database.modelSpaceId() && !pass.floating.empty())
        return pass.floating;
    for (const ViewportBlock& overall : pass.overall)
        if (ownerOf(overall.viewport) == space)
            return {overall};
    return {ViewportBlock()};
}

ErrorStatus ZelExport::insertViewportBlock(Pass& pass, const ViewportBlock& viewport, XoDbObjectId owner,
                                           const XoDbObjectIdArray& originals) {
    if (viewport.block.isNull())
        return ErrorStatus::Ok;
    XoDbObjectIdArray references;
    if (const XoDbOpened<XoDbBlockTableRecord> block(viewport.block); block)
        block->referenceIds(references);
    // A reference that already stands in the owner is reused, so a second call does not show the
    // block twice. References in other spaces do not count.
    std::erase_if(references, [&](XoDbObjectId id) { return ownerOf(id) != owner; });
    if (references.isEmpty()) {
        auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d::kOrigin, viewport.block);
        reference->setLayerId(viewport.layer);
        // The new element receives the id of the reference, so the list is no longer empty in the
        // steps that follow.
        const ErrorStatus status = Zel::appendOneToBlock(owner, std::move(reference), &references.emplace_back());
        if (report(ZelExportText::kBlockNotWritable, status) != ErrorStatus::Ok)
            return status;
        if (!originals.isEmpty())
            pass.origins[references.front()] = originals.front();
    }
    // References that were found are marked as well as a new one, since exploding either would
    // undo the block.
    pass.inserted.insert(references.begin(), references.end());
    return ErrorStatus::Ok;
}

ErrorStatus ZelExport::createExportBlock(const std::wstring& name, XoDbObjectId& id, XoDbDatabase& database) {
    XoDbBlockTableRecord* block = nullptr;
    const ErrorStatus status = Zel::createBlock(name.c_str(), &database, block, id);
    if (status != ErrorStatus::Ok) {
        zelPrintFailure(ZelExportText::kBlockNotMade, name, voloErrorStatusText(status));
        return status;
    }
    // The new block is still open here, so the path name is set before it is closed.
    block->setPathName(kZelExportPathName);
    return block->close();
}

ErrorStatus ZelExport::getOrCreateBlock(const std::wstring& name, XoDbObjectId& id, XoDbDatabase& database) {
    // A block that is found keeps its contents, and whatever is exploded into it later is added to
    // them.
    id = xodbFindRecord(database, XoDbTable::Blocks, name.c_str());
    return id.isNull() ? createExportBlock(name, id, database) : ErrorStatus::Ok;
}
