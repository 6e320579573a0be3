// The command-line stage of generating a section, and the defaults that it remembers in the user's profile.
#pragma once

#include <optional>

#include "base/data/Dictionaries.h"
#include "graphics/sections/SectionRequest.h"
#include "host/ed/selection/Selection.h"

// Works on a copy of the request, which replaces the request only if the stage succeeds.
class ZelGenerateSectionPrompter {
public:
    explicit ZelGenerateSectionPrompter(ZelUiDlgGenerateSectionParams* request) : m_request(request) {}

    bool run();  // returns whether generation may go on

private:
    enum class Next { AskAgain, Generate, Cancel };

    void listNames();
    bool promptInsertionPoint();
    bool promptOptions();
    // Both return the status of the host's prompt; XoResult::Keyword comes with the keyword.
    int promptReplaceKeyword(std::wstring& keyword) const;
    int promptNewPoint(std::wstring& keyword);
    void promptKind();
    Next follow(const std::wstring& keyword);

    ZelUiDlgGenerateSectionParams* m_request;
    std::optional<ZelUiDlgGenerateSectionParams> m_working;
    ZelStrObjIdList m_styles, m_displaySets;
};

// Asks for a name until one of the list is given; "?" lists them. The name of `id` is the default.
void promptNameFromList(const ZelStrObjIdList& names, XoDbObjectId& id, const ZelRmCString& message,
                        const ZelRmCString& header, const ZelRmCString& label);
// For a 2D result also returns whether it has edits, and its location.
bool promptSectionResultToReplace(int32_t kind, XoDbObjectId& resultId, bool& hasEdits, XoGePoint3d& insertionPoint);
// Objects that are no longer selected move from `included` to `excluded`. Those in `sourceObjects` are never taken.
void promptSectionObjects(XoDbObjectIdArray& included, const XoDbObjectIdArray& sourceObjects,
                          XoDbObjectIdArray& excluded);

// The point is only read and written for a new result. Reading fills only the ids that are null.
void readGenerateSectionProfile(int32_t mode, XoGePoint3d& insertionPoint, const ZelStrObjIdList& styles,
                                XoDbObjectId& styleId, XoDbObjectId& copyStyleId, const ZelStrObjIdList& displaySets,
                                XoDbObjectId& displaySetId);
void writeGenerateSectionProfile(int32_t mode, const XoGePoint3d& insertionPoint, const ZelStrObjIdList& styles,
                                 XoDbObjectId styleId, XoDbObjectId copyStyleId, const ZelStrObjIdList& displaySets,
                                 XoDbObjectId displaySetId);

// Returns false unless that member of the selection set was picked by a point.
bool getPickedEntityAndPoint(const XoEdSetName& set, int32_t index, XoDbEntityName& entity, XoGePoint3d& point);
