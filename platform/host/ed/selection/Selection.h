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

using XoEdSetName = std::array<uint64_t, 2>;  // Both are 0 for no set.

// A member of a selection set, and how it was selected.
struct XoEdSelected {
    enum class How { Other = 0, Pick = 1, Window = 2, Crossing = 3, Fence = 4 };

    XoDbObjectId entity;
    XoDbObjectIdArray containers;  // outermost first
    XoDbObjectId viewport;         // Null unless it was selected through a layout viewport.
    int64_t marker = 0;
    How how = How::Other;
    XoGePoint3d point;  // world
    XoGeVector3d viewDirection{0, 0, 1};

    bool operator==(const XoEdSelected& other) const {  // Ignores how they were selected.
        return entity == other.entity && containers == other.containers;
    }
};

// All selection sets of the process, and the pickfirst, grip and previous sets of each document.
class XoEdSelectionSets : public XoPickfirstKeeper {
public:
    static XoEdSelectionSets& instance();
    // Whether the entity lies on another sheet, or in the model while the user works on a sheet.
    static bool isElsewhere(XoDbObjectId entity);

    int count() const { return static_cast<int>(m_sets.size()); }  // Tests use it to find sets that were never freed.
    XoEdSetName make(std::vector<XoEdSelected> members = {});
    bool free(const XoEdSetName& set);
    const std::vector<XoEdSelected>* members(const XoEdSetName& set) const;  // Returns null for an unknown name.
    bool has(const XoEdSetName& set, XoDbObjectId entity) const;
    bool add(const XoEdSetName& set, const XoEdSelected& member);  // Returns false if it is already a member.
    bool remove(const XoEdSetName& set, XoDbObjectId entity);

    // While on, a selection can contain the same object several times, selected through different block references.
    void setAllowsDuplicates(const XoApDocument* document, bool on) { m_documents[document].allowsDuplicates = on; }
    bool allowsDuplicates(const XoApDocument* document) const { return of(document).allowsDuplicates; }

    // Sets the grip set and the pickfirst set. If this changes one of them, the editor's reactors are notified.
    void setFirst(const XoApDocument* document, std::vector<XoEdSelected> gripped, std::vector<XoEdSelected> pickfirst);
    const std::vector<XoEdSelected>& pickfirst(const XoApDocument* document) const;
    const std::vector<XoEdSelected>& gripped(const XoApDocument* document) const;
    void clear(XoApDocument& document) override;  // Does nothing while setKeepsPickfirst is on.
    int changes(const XoApDocument& document) const override;
    void setKeepsPickfirst(const XoApDocument* document, bool on);  // It is switched off when the next command starts.

    // Stores a finished selection, as the previous one of the document and as that of the running command.
    void finishSelection(const XoApDocument* document, const std::vector<XoEdSelected>& members, bool wasPickfirst);
    const std::vector<XoEdSelected>& previous(const XoApDocument* document) const;
    const std::vector<XoEdSelected>* ofRunningCommand(const XoApDocument* document) const;  // Null if it has made none.
    bool hasTakenPickfirst(const XoApDocument* document) const;  // Whether the running command has used it.
    void commandStarts(const XoApDocument* document);
    void commandEnds(const XoApDocument* document);

    // The world corners of the last selection window.
    using Window = std::pair<XoGePoint3d, XoGePoint3d>;
    void setLastWindow(const XoApDocument* document, const Window& window) {
        m_documents[document].lastWindow = window;
    }
    std::optional<Window> lastWindow(const XoApDocument* document) const { return of(document).lastWindow; }

    void leaveSpace(const XoApDocument* document);  // Empties the sets when the user goes to a sheet or the model.
    void forget(const XoApDocument* document);      // Called when the document closes.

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

// Selects objects. `mode` is one of these:
//
//   ""             Asks the user. A command with the flag UsePickfirst gets the pickfirst set instead, once.
//   "_I" "_P"      The pickfirst set; the previous selection.
//   "_L" "_A"      The last entity; all entities that are shown.
//   "_X"           All entities of the drawing.
//   "_W" "_C"      The entities inside a window; those inside or crossing it. Needs two UCS points. "_B" is like "_C".
//   "_WP" "_CP"    The same for a polygon of UCS points.
//   "_F"           The entities that cross a fence, a chain of UCS points.
//   "_" + options  Asks the user, or with one point selects the object there. The options can be combined:
//                    -A+W  Forbids a method, or allows only those listed. "." stands for single picks.
//                    :S    The first pick or window ends the selection.
//                    :$    Uses addPrompt and removePrompt.
//                    :D    Allows an object several times.
//                    :L    Leaves out objects on locked layers.
//                    :r    Selects only objects of the current work set.
//                    :N    Selects objects inside blocks.
//                    :K    Passes `keywords` to the keyword callback.
//                    :?    Passes other text to the other callback.
//
// The filter is a list of pairs: 0 and a DXF name, or 8 and a pattern for the layer name. All must match, but between
// -4 "<or" and -4 "or>" one is enough. If nothing was selected, returns Error with "ERRORNUMBER" 52, or with 1 if a
// single pick missed. The caller frees `out`.
struct XoEdSelectionRequest {
    std::wstring mode;
    std::vector<XoGePoint3d> points;
    std::wstring addPrompt, removePrompt;  // For ":$".
    std::wstring keywords;                 // For ":K".
    const resbuf* filter = nullptr;
    XoDbObjectIdArray initial{};  // An interactive selection starts with those that pass the filter.
};
int xoedSSGet(const XoEdSelectionRequest& request, XoEdSetName& out);
int xoedSSGet(const wchar_t* mode, const resbuf* filter, XoEdSetName& out);
int xoedSSGet(const wchar_t* mode, const XoGePoint3d& first, const XoGePoint3d& second, const resbuf* filter,
              XoEdSetName& out);

// A callback for typed text during a selection. If it returns a list with the single item (Short, -1), the selection
// ends with Error; otherwise it continues. The selection frees the list.
using XoEdSelectionCallback = resbuf* (*)(const wchar_t* text);
XoEdSelectionCallback xoedSSSetKeywordCallback(XoEdSelectionCallback callback);  // Both return the previous callback.
XoEdSelectionCallback xoedSSSetOtherCallback(XoEdSelectionCallback callback);

// If `set` is null, makes a new set. `entity` can be null.
int xoedSSAdd(const XoDbEntityName* entity, const XoEdSetName* set, XoEdSetName& out);
int xoedSSRemove(const XoDbEntityName& entity, const XoEdSetName& set);
int xoedSSHas(const XoDbEntityName& entity, const XoEdSetName& set);  // Normal or Error
int xoedSSLength(const XoEdSetName& set, int32_t& length);
int xoedSSName(const XoEdSetName& set, int32_t index, XoDbEntityName& entity);
int xoedSSFree(const XoEdSetName& set);

// Frees a set at the end of the scope.
class XoEdSetScope {
public:
    explicit XoEdSetScope(const XoEdSetName& set) : m_set(set) {}
    ~XoEdSetScope() { xoedSSFree(m_set); }
    XoEdSetScope(const XoEdSetScope&) = delete;
    XoEdSetScope& operator=(const XoEdSetScope&) = delete;

private:
    const XoEdSetName& m_set;
};

// Both describe how a member was selected. The caller frees the list.
// The third item is the entity's name, the fourth its marker.
int xoedSSNameX(resbuf*& out, const XoEdSetName& set, int32_t index);
int xoedSSNameXEx(resbuf*& out, const XoEdSetName& set, int32_t index, int flags);

// xoedSSSetFirst copies the sets; null clears one. xoedSSGetFirst makes new sets, which the caller frees. For an empty
// set it returns the name of no set.
int xoedSSSetFirst(const XoEdSetName* gripped, const XoEdSetName* pickfirst);
int xoedSSGetFirst(XoEdSetName& gripped, XoEdSetName& pickfirst);
void xoedSetKeepPickfirstSelectionSet(bool on);
// Returns the last selection of the running command, or the pickfirst set if the command has made none.
Volo::ErrorStatus xoedGetCurrentSelectionSet(XoDbObjectIdArray& ids);

void setAllowDuplicateSelection(XoApDocument* document, bool on);
