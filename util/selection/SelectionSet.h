// A selection set of the host. It can be filled by asking the user, with prompts, options, keywords and initially
// selected objects, or without any input.
//
//   ZelVoloSelSet set;
//   set.setOptionL(true);
//   if (set.select(filter) == ZelVoloSelSet::Normal) set.objectIds(ids);
#pragma once

#include "host/ed/input/InputContext.h"
#include "host/ed/selection/Selection.h"
#include "system/text/Text.h"

// Texts about selections.
namespace ZelSelectionText {
enum : int32_t { Unreadable = 11741, RemovePrompt = 11874, AddPrompt = 11875 };
}

namespace Zelu {
// Gets the letters that the host uses for a selection method. Returns InvalidInput and an empty text for unknown kinds.
Volo::ErrorStatus selectionMethodString(int kind, ZelRmCString& letters);
}  // namespace Zelu

class ZelVoloSelSet {
public:
    enum Status : int {
        Normal = 0,
        None = 1,  // nothing was selected; the set exists and is empty
        Cancelled = 2,
        Rejected = 3,
        Error = 4,
        Modeless = 5,
    };
    enum Method : int {
        Window = 0,
        Last = 1,
        Crossing = 2,
        Box = 3,
        All = 4,
        Fence = 5,
        WindowPolygon = 6,
        CrossingPolygon = 7,
        Group = 8,
        Auto = 9,
        Multiple = 10,
        Previous = 11,
        Number = 12,  // covers Last, All, Group and Previous
    };

    ZelVoloSelSet() = default;
    virtual ~ZelVoloSelSet();
    ZelVoloSelSet(const ZelVoloSelSet&) = delete;
    ZelVoloSelSet& operator=(const ZelVoloSelSet&) = delete;

    Status status() const { return m_status; }  // of the last selection
    const XoEdSetName& name() const { return m_name; }
    void free();
    Volo::ErrorStatus makeEmpty();  // returns NotApplicable if the host refuses

    // --- Options of interactive selections, which are passed to the host as letters ---
    void setDuplicatesOption(bool on) { m_duplicates = on; }
    void setEverythingOption(bool on) { m_everything = on; }
    void setSingle(bool on, bool withLast = true);  // ends after one pick; `withLast` also allows "last"
    void setOptionL(bool on) { m_optionL = on; }    // excludes objects on locked layers
    void setOptionC(bool on) { m_optionC = on; }    // C, P and T are passed on, but this host ignores them
    void setOptionP(bool on) { m_optionP = on; }
    void setOptionR(bool on) { m_optionR = on; }  // only objects checked out by the current long transaction
    void setOptionN(bool on) { m_optionN = on; }  // selects nested objects
    void setOptionT(bool on) { m_optionT = on; }
    // Whether an error of the host is treated as an empty selection, with the status None. This is the default.
    void setEmptyIsNone(bool on) { m_emptyIsNone = on; }
    void setKeywordCallback(const wchar_t* keywords, XoEdSelectionCallback callback);
    void setOtherCallback(XoEdSelectionCallback callback) { m_otherCallback = callback; }
    // Restrict the selection methods, either to the allowed ones or to all but the refused ones. Adding to one list
    // clears the other. Both return false for unknown kinds.
    bool allowMethod(int kind);
    bool refuseMethod(int kind);
    void clearAllowedMethods() { m_allowed.clear(); }
    void clearRefusedMethods() { m_refused.clear(); }
    // Adds an object with which the next interactive selection starts, even in a script. Returns InvalidInput if it
    // isn't an entity.
    Volo::ErrorStatus addInitial(XoDbObjectId id);
    void setPreselectedIds(const XoDbObjectIdArray& ids) { m_preselected = ids; }

    // --- Selections. Each returns the new status. Points are in UCS coordinates. ---
    Status select(const resbuf* filter = nullptr);
    // Null means the standard prompt.
    Status selectWithPrompts(const wchar_t* add, const wchar_t* remove, const resbuf* filter = nullptr);
    Status selectAtPoint(const XoGePoint3d& point, const resbuf* filter = nullptr);
    Status selectImplied(const resbuf* filter = nullptr) { return selectBy(L"_I", {}, filter); }
    Status selectLast(const resbuf* filter = nullptr) { return selectBy(L"_L", {}, filter); }
    Status selectPrevious(const resbuf* filter = nullptr) { return selectBy(L"_P", {}, filter); }
    Status selectAll(const resbuf* filter = nullptr) { return selectBy(L"_A", {}, filter); }  // all visible objects
    Status selectAllDatabase(const resbuf* filter = nullptr) {
        return selectBy(L"_X", {}, filter);
    }  // also hidden ones
    Status selectWindow(const XoGePoint3d& first, const XoGePoint3d& second, const resbuf* filter = nullptr);
    Status selectCrossing(const XoGePoint3d& first, const XoGePoint3d& second, const resbuf* filter = nullptr);
    Status selectBox(const XoGePoint3d& first, const XoGePoint3d& second, const resbuf* filter = nullptr);
    Status selectWindowPolygon(const XoArray<XoGePoint3d>& points, const resbuf* filter = nullptr);
    Status selectCrossingPolygon(const XoArray<XoGePoint3d>& points, const resbuf* filter = nullptr);
    Status selectFence(const XoArray<XoGePoint3d>& points, const resbuf* filter = nullptr);

    // --- Content ---
    int length() const;                                         // without a set, prints a message and returns 0
    Volo::ErrorStatus objectIds(XoDbObjectIdArray& ids) const;  // appends; NotDone without a set
    Volo::ErrorStatus add(const XoDbEntityName& entity);        // returns NotDone if the host refuses
    Volo::ErrorStatus remove(const XoDbEntityName& entity);
    bool isMember(const XoDbEntityName& entity) const;
    Volo::ErrorStatus add(XoDbObjectId id);
    Volo::ErrorStatus remove(XoDbObjectId id);
    bool isMember(XoDbObjectId id) const;
    bool subentityMarker(int index, XoDbObjectId& id, int32_t& marker) const;  // false if there is none

    Status setResult(int hostResult);  // for callers that run the host's selection themselves

private:
    bool measure(int32_t& length) const;
    ZelRmCString modeString(bool withPrompts) const;
    static bool addMethod(std::vector<ZelRmCString>& methods, int kind, bool isAllowedList);
    Status ask(XoEdSelectionRequest& request, const resbuf* filter);
    Status selectBy(const wchar_t* mode, const std::vector<XoGePoint3d>& points, const resbuf* filter);
    Status selectByChain(const wchar_t* mode, const XoArray<XoGePoint3d>& points, const resbuf* filter);

    XoEdSetName m_name{};
    Status m_status = Cancelled;
    bool m_duplicates = false, m_everything = false, m_single = false, m_singleWithLast = true;
    bool m_optionL = false, m_optionC = false, m_optionP = false, m_optionR = false, m_optionN = false,
         m_optionT = false, m_emptyIsNone = true;
    ZelRmCString m_keywords;
    XoEdSelectionCallback m_keywordCallback = nullptr, m_otherCallback = nullptr;
    std::vector<ZelRmCString> m_refused, m_allowed;
    XoDbObjectIdArray m_preselected, m_initial;
};

// Selects objects as soon as the document's next interactive selection begins, unless a script or LISP supplies the
// input.
class ZelPreSelectionHelper : public XoEdSSGetFilter {
public:
    explicit ZelPreSelectionHelper(XoApDocument* document) : m_document(document) {}
    ~ZelPreSelectionHelper() override;
    void prepare(const XoDbObjectIdArray& ids);  // does nothing for an empty list
    void beginSelection(const wchar_t* mode) override;

private:
    XoApDocument* m_document;
    bool m_isInstalled = false, m_isPending = false;
};
