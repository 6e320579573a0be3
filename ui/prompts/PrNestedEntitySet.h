// Asks for any number of objects, also inside block references and external references. Each keeps the way to it.
#pragma once

#include <set>

#include "base/data/ObjectContainer.h"
#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/PrBase.h"
#include "util/selection/SelectionSet.h"

class XoDbEntity;
class ZelUiPrNestedEntitySet;

// Further conditions of other modules, which may remember something about each object that they let pass.
class ZelUiPickData {
public:
    virtual ~ZelUiPickData() = default;
};
class ZelUiPickValidator {
public:
    virtual ~ZelUiPickValidator() = default;
    virtual bool accepts(XoDbEntity& entity, std::unique_ptr<ZelUiPickData>& data) = 0;
};

// Watches the host's selection and keeps the prompt's picks in step with it.
class ZelUiNestedSSFilter : public XoEdSSGetFilter {
public:
    explicit ZelUiNestedSSFilter(ZelUiPrNestedEntitySet& prompt) : m_prompt(prompt) {}
    void addFilter(int flags, XoEdSelectionService& service, const XoDbObjectIdArray& current,
                   const XoDbObjectIdArray& added) override;
    void removeFilter(int flags, XoEdSelectionService& service, const XoDbObjectIdArray& current,
                      const XoDbObjectIdArray& removed) override;

    bool highlightsPicks = false;  // the nested object itself, not all of the reference

private:
    ZelUiPrNestedEntitySet& m_prompt;
};

class ZelUiPrNestedEntitySet : public ZelUiPrBase, public ZelUiKeywordListener {
public:
    ZelUiPrNestedEntitySet(const wchar_t* message, const wchar_t* keywords);
    int go() override;
    resbuf* onKeyword(const wchar_t* keyword) override;

    Volo::ErrorStatus addAllowedClass(XoRxClass* objectClass, bool exactly = false);  // DuplicateKey when listed
    bool isClassAllowed(const XoRxClass* objectClass) const {
        return objectClass && m_allowedClasses.takes(objectClass);
    }
    bool allowsBlockReferences() const;
    void addValidator(ZelUiPickValidator* validator);  // not owned; asked in order of adding

    // --- Of the last run; an index outside answers 0, false, null or the identity ---
    const ZelObjectContainer& nestedPicks() const { return m_picks; }
    using PickData = std::vector<std::unique_ptr<ZelUiPickData>>;
    const PickData* pickData(int index) const;
    int32_t kindAt(int index) const;  // a ZelUiPrNestedEntity::NestingKind
    bool hasViewportAt(int index) const { return !viewportAt(index).isNull(); }
    XoDbObjectId viewportAt(int index) const;
    XoGeMatrix3d transformAt(int index) const;  // from the block that holds the object to the world
    XoGeMatrix3d inverseTransformAt(int index) const { return transformAt(index).inverse(); }
    void clearPickData();
    ZelVoloSelSet::Status selectionStatus() const { return m_selection.status(); }

    // --- In place of asking: a crossing window, UCS. InvalidInput, and it is off, for one without a size. ---
    Volo::ErrorStatus setCrossingWindow(bool on, const XoGePoint3d& first, const XoGePoint3d& second);
    Volo::ErrorStatus setCrossingWindowFromView(bool on);  // all that the view shows
    bool crossingWindow() const { return m_hasCrossingWindow; }

    // --- Options ---
    bool rejectLocked() const { return m_rejectsLocked; }
    bool ignorePickfirst() const { return m_ignoresPickfirst; }
    bool optionC() const { return m_optionC; }  // this and the next: see ZelVoloSelSet
    bool optionP() const { return m_optionP; }
    bool workSetOnly() const { return m_isWorkSetOnly; }  // on at first
    bool resolveToBlockReference() const { return m_takesReferences; }
    Volo::ErrorStatus setRejectLocked(bool on) { return set(m_rejectsLocked, on); }
    Volo::ErrorStatus setIgnorePickfirst(bool on) { return set(m_ignoresPickfirst, on); }
    Volo::ErrorStatus setOptionC(bool on) { return set(m_optionC, on); }
    Volo::ErrorStatus setOptionP(bool on) { return set(m_optionP, on); }
    Volo::ErrorStatus setWorkSetOnly(bool on) { return set(m_isWorkSetOnly, on); }
    // While block references are wanted, a pick inside one takes the outermost that is no external reference.
    Volo::ErrorStatus setResolveToBlockReference(bool on) { return set(m_takesReferences, on); }
    void setKeepPickfirst(bool on) { m_keepsPickfirst = on; }
    void setOptionT() { m_selection.setOptionT(true); }
    void setHighlightPicks(bool on) { m_filter.highlightsPicks = on; }
    void clearPickfirst() const;  // unless it is to be kept

    // For callers that run the host's selection themselves: what `go` does around it.
    void beginNestedSelection();
    void endNestedSelection();
    static void splitNestedList(const resbuf* names, XoDbObjectId& id, XoDbObjectIdArray& containers);

private:
    friend class ZelUiNestedSSFilter;
    struct PickInfo {
        XoDbObjectId viewport;
        PickData data;
    };
    static Volo::ErrorStatus set(bool& option, bool on);
    ZelObjectEntry resolve(const XoArray<XoDbEntityName>& names) const;
    bool take(const ZelObjectEntry& entry, XoDbObjectId viewport);  // false: it is refused
    void drop(const ZelObjectEntry& entry);
    bool takePickfirst();
    bool has(int index) const { return index >= 0 && index < m_picks.count(); }

    ZelVoloSelSet m_selection;
    bool m_rejectsLocked = false, m_ignoresPickfirst = false, m_keepsPickfirst = false;
    bool m_optionC = true, m_optionP = true, m_isWorkSetOnly = true, m_takesReferences = false;
    bool m_hasCrossingWindow = false;
    XoGePoint3d m_firstCorner, m_secondCorner;
    ZelUiClassFilter m_allowedClasses;
    std::vector<ZelUiPickValidator*> m_validators;
    ZelObjectContainer m_picks;
    std::vector<PickInfo> m_infos;       // parallel to the picks
    std::set<ZelObjectEntry> m_present;  // the same picks, to be found fast
    ZelUiNestedSSFilter m_filter;
    XoApDocument* m_document = nullptr;  // in which a selection runs
};
