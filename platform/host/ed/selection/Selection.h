// Selection sets, the pickfirst set and the grip set.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/ed/CommandRunner.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ResultBuffer.h"

class XoApDocument;
class XoDbDatabase;

using XoEdSetName = std::array<uint64_t, 2>;  // both 0: none

// How one member came into its set.
struct XoEdSelected {
    enum class How { Other = 0, Pick = 1, Window = 2, Crossing = 3, Fence = 4 };

    XoDbObjectId entity;
    XoDbObjectIdArray containers;  // outermost first
    XoDbObjectId viewport;         // null outside a layout viewport
    int64_t marker = 0;
    How how = How::Other;
    XoGePoint3d point;  // world
    XoGeVector3d viewDirection{0, 0, 1};

    bool operator==(const XoEdSelected& other) const {  // the same thing, however it was selected
        return entity == other.entity && containers == other.containers;
    }
};

// All selection sets of the process, and per document the sets that outlive a command.
class XoEdSelectionSets : public XoPickfirstKeeper {
public:
    static XoEdSelectionSets& instance();

    int count() const { return static_cast<int>(m_sets.size()); }  // what nobody frees shows here
    XoEdSetName make(std::vector<XoEdSelected> members = {});
    bool free(const XoEdSetName& set);
    const std::vector<XoEdSelected>* members(const XoEdSetName& set) const;  // null for a name that is none
    bool has(const XoEdSetName& set, XoDbObjectId entity) const;
    bool add(const XoEdSetName& set, const XoEdSelected& member);  // false when it was there
    bool remove(const XoEdSetName& set, XoDbObjectId entity);

    // While on, one object may be in a selection several times, met through different references.
    void setAllowsDuplicates(const XoApDocument* document, bool on) { m_documents[document].allowsDuplicates = on; }
    bool allowsDuplicates(const XoApDocument* document) const { return of(document).allowsDuplicates; }

    // Every change of these two, clearing included, tells the editor's reactors at once.
    void setFirst(const XoApDocument* document, std::vector<XoEdSelected> gripped, std::vector<XoEdSelected> pickfirst);
    const std::vector<XoEdSelected>& pickfirst(const XoApDocument* document) const;
    const std::vector<XoEdSelected>& gripped(const XoApDocument* document) const;
    void clear(XoApDocument& document) override;  // left out while setKeepsPickfirst holds
    int changes(const XoApDocument& document) const override;
    void setKeepsPickfirst(const XoApDocument* document, bool on);  // until the next command has started

    // The last finished selection: "Previous", and what the running command selected.
    void finishSelection(const XoApDocument* document, const std::vector<XoEdSelected>& members, bool wasPickfirst);
    const std::vector<XoEdSelected>& previous(const XoApDocument* document) const;
    const std::vector<XoEdSelected>* ofRunningCommand(const XoApDocument* document) const;  // null without one
    bool hasTakenPickfirst(const XoApDocument* document) const;                             // the running command
    void commandStarts(const XoApDocument* document);
    void commandEnds(const XoApDocument* document);

    // The last window of a selection, world corners; none before the first.
    using Window = std::pair<XoGePoint3d, XoGePoint3d>;
    void setLastWindow(const XoApDocument* document, const Window& window) {
        m_documents[document].lastWindow = window;
    }
    std::optional<Window> lastWindow(const XoApDocument* document) const { return of(document).lastWindow; }

    void forget(const XoApDocument* document);  // it closes

private:
    struct Set {
        std::vector<XoEdSelected> members;
        std::unordered_multiset<XoDbObjectId> ids;
    };
    struct OfCommand {
        std::optional<std::vector<XoEdSelected>> selection;
        bool hasTakenPickfirst = false;
    };
    struct DocumentSets {
        std::vector<XoEdSelected> pickfirst, gripped, previous;
        std::vector<OfCommand> commands;  // innermost last
        std::optional<Window> lastWindow;
        int changes = 0;
        bool keepsPickfirst = false, allowsDuplicates = false;
    };
    const DocumentSets& of(const XoApDocument* document) const;

    std::map<uint64_t, Set> m_sets;
    std::map<const XoApDocument*, DocumentSets> m_documents;
    uint64_t m_lastNumber = 0;
};

// Runs a selection. `mode` names the way and its options:
//   null or ""  asks the user; a command with flag 2 takes a pickfirst set at once
//   "_I" pickfirst set   "_P" previous   "_L" last entity   "_A" all shown   "_X" whole drawing
//   "_W" "_C" "_B" two points   "_WP" "_CP" "_F" a chain of points   (UCS)
//   "_" and options     -A, +W  methods refused, or the only ones allowed     +.  single points     :S  one pick ends
//   it
//                       :$  two prompts     :D  duplicates     :L  no locked layers     :r  only the current work set
//                       :N  nested     :K  keywords go to the callback     :?  other text too
//               with a point: what lies there, without asking
// The filter is a list of -4 "<or" and "or>", 0 with a DXF name and 8 with a pattern for the layer name. An empty
// result is Error with "ERRORNUMBER" 52, a missed single pick Error with 1. `out` is the caller's to free.
struct XoEdSelectionRequest {
    std::wstring mode;
    std::vector<XoGePoint3d> points;
    std::wstring addPrompt, removePrompt;  // with ":$"
    std::wstring keywords;                 // with ":K"
    const resbuf* filter = nullptr;
    XoDbObjectIdArray initial{};  // An interactive selection starts with those of these that pass the filter.
};
int xoedSSGet(const XoEdSelectionRequest& request, XoEdSetName& out);
int xoedSSGet(const wchar_t* mode, const resbuf* filter, XoEdSetName& out);
int xoedSSGet(const wchar_t* mode, const XoGePoint3d& first, const XoGePoint3d& second, const resbuf* filter,
              XoEdSetName& out);

// What a callback answers goes on with the selection when null; the one item (Short, -1) ends it with Error. The list
// is freed by the selection.
using XoEdSelectionCallback = resbuf* (*)(const wchar_t* text);
XoEdSelectionCallback xoedSSSetKeywordCallback(XoEdSelectionCallback callback);  // both answer the former one
XoEdSelectionCallback xoedSSSetOtherCallback(XoEdSelectionCallback callback);

int xoedSSAdd(const XoDbEntityName* entity, const XoEdSetName* set, XoEdSetName& out);  // both null: a new empty set
int xoedSSRemove(const XoDbEntityName& entity, const XoEdSetName& set);
int xoedSSHas(const XoDbEntityName& entity, const XoEdSetName& set);  // Normal or Error
int xoedSSLength(const XoEdSetName& set, int32_t& length);
int xoedSSName(const XoEdSetName& set, int32_t index, XoDbEntityName& entity);
int xoedSSFree(const XoEdSetName& set);

// How a member was selected. The caller frees the list.
int xoedSSNameX(resbuf*& out, const XoEdSetName& set, int32_t index);  // third the entity's name, fourth its marker
int xoedSSNameXEx(resbuf*& out, const XoEdSetName& set, int32_t index, int flags);

// The sets are copied; null clears. xoedSSGetFirst makes sets that the caller frees; none for an empty one.
int xoedSSSetFirst(const XoEdSetName* gripped, const XoEdSetName* pickfirst);
int xoedSSGetFirst(XoEdSetName& gripped, XoEdSetName& pickfirst);
void xoedSetKeepPickfirstSelectionSet(bool on);
// The last finished selection of the running command; without one, the pickfirst set.
Volo::ErrorStatus xoedGetCurrentSelectionSet(XoDbObjectIdArray& ids);

void setAllowDuplicateSelection(XoApDocument* document, bool on);
