// The command-line editor of multi-view block definitions. Each change is stored immediately, and nothing is open while
// the user is asked.
#pragma once

#include "base/blocks/MvBlockDef.h"
#include "ui/definitions/ScrStyle.h"

class ZelUiScrMvBlockDef : public ZelUiScrStyle {
public:
    explicit ZelUiScrMvBlockDef(XoDbDatabase* db);

    void edit(XoDbObjectId definition) override;
    std::unique_ptr<ZelDbDefDictionary> createDictionary(XoDbDatabase* db) const override;

    // --- The steps. Those that choose something return null, or -1, if the user chooses nothing. ---
    static void editGraphics(XoDbObjectId definition);
    static XoDbObjectId chooseDisplayRep(XoDbObjectId definition);
    static XoDbObjectId chooseDisplayRepByClass(const XoDbObjectIdArray& representations);
    static void editViewBlocks(XoDbObjectId definition);
    // These two change `set` and store it in the definition.
    static void addViewBlock(XoDbObjectId definition, ZelViewBlockSet& set);
    static void editViewDirections(XoDbObjectId definition, ZelViewBlockSet& set, int index);
    static int chooseViewBlock(int32_t message, const ZelViewBlockSet& set);
    static XoDbObjectId askBlockName(int32_t message, XoDbDatabase* db);
    static void listBlockNames(const ZelStrObjIdList& blocks);
    static void listViewBlockNames(const ZelStrObjIdList& blocks);
};
