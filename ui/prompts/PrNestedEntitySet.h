// Asks for any number of objects, which may be inside block references and external references. Each pick includes the
// path to the object.
#pragma once

#include <set>

#include "base/data/ObjectContainer.h"
#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/PrBase.h"
#include "util/selection/SelectionSet.h"

class XoDbEntity;
class ZelUiPrNestedEntitySet;

// Other modules can add validators, which can reject objects and store data with those that they accept.
class ZelUiPickData {
public:
    virtual ~ZelUiPickData() = default;
};
class ZelUiPickValidator {
public:
    virtual ~ZelUiPickValidator() = default;
    virtual bool accepts(XoDbEntity& entity, std::unique_ptr<ZelUiPickData>& data) = 0;
};

// Observes the host's selection and updates the prompt's picks accordingly.
class ZelUiNestedSSFilter : public XoEdSSGetFilter {
public:
    explicit ZelUiNestedSSFilter(ZelUiPrNestedEntitySet& prompt) : m_prompt(prompt) {}
    void addFilter(int flags, XoEdSelectionService& service, const XoDbObjectIdArray& current,
                   const XoDbObjectIdArray& added) override;
    void removeFilter(int flags, XoEdSelectionService& service, const XoDbObjectIdArray& current,
                      const XoDbObjectIdArray& removed) override;

    bool highlightsPicks = false;  // highlights the nested object instead of the whole reference

private:
    ZelUiPrNestedEntitySet& m_prompt;
};

class ZelUiPrNestedEntitySet : public ZelUiPrBase, public ZelUiKeywordListener {
public:
    ZelUiPrNestedEntitySet(const ZelRmCString& message, const ZelRmCString& keywords = {});
    int go() override;
    resbuf* onKeyword(const wchar_t* keyword) override;

    // DuplicateKey if already listed.
    Volo::ErrorStatus addAllowedClass(XoRxClass* objectClass, bool exactly = false);
    bool isClassAllowed(const XoRxClass* objectClass) const {
        return objectClass && m_allowedClasses.takes(objectClass);
    }
    bool allowsBlockReferences() const;
    void addValidator(ZelUiPickValidator* validator);  // not owned; called in the order of adding

    // --- The result of the last run; for an index out of range, these return 0, false, null or the identity ---
    const ZelObjectContainer& nestedPicks() const { return m_picks; }
    using PickData = std::vector<std::unique_ptr<ZelUiPickData>>;
    const PickData* pickData(int index) const;
    int32_t kindAt(int index) const;  // a ZelUiPrNestedEntity::NestingKind
    bool hasViewportAt(int index) const { return !viewportAt(index).isNull(); }
    XoDbObjectId viewportAt(int index) const;
    XoGeMatrix3d transformAt(int index) const;  // from the block that contains the object to the world
    XoGeMatrix3d inverseTransformAt(int index) const { return transformAt(index).inverse(); }
    void clearPickData();
    ZelVoloSelSet::Status selectionStatus() const { return m_selection.status(); }

    // --- A crossing window in the UCS that replaces the question. Without a size, it is switched off and InvalidInput
    // is returned ---
    Volo::ErrorStatus setCrossingWindow(bool on, const XoGePoint3d& first, const XoGePoint3d& second);
    Volo::ErrorStatus setCrossingWindowFromView(bool on);  // everything in the current view
    bool crossingWindow() const { return m_hasCrossingWindow; }

    // --- Options ---
    bool rejectLocked() const { return m_rejectsLocked; }
    bool workSetOnly() const { return m_isWorkSetOnly; }  // on by default
    bool ignorePickfirst() const { return m_ignoresPickfirst; }
    bool optionC() const { return m_optionC; }
    bool optionP() const { return m_optionP; }
    Volo::ErrorStatus setRejectLocked(bool on) { return set(m_rejectsLocked, on); }
    Volo::ErrorStatus setIgnorePickfirst(bool on) { return set(m_ignoresPickfirst, on); }
    Volo::ErrorStatus setOptionC(bool on) { return set(m_optionC, on); }
    Volo::ErrorStatus setOptionP(bool on) { return set(m_optionP, on); }
    Volo::ErrorStatus setWorkSetOnly(bool on) { return set(m_isWorkSetOnly, on); }
    // If block references are allowed, a pick inside one takes the outermost reference that is not an external one.
    Volo::ErrorStatus setResolveToBlockReference(bool on) { return set(m_takesReferences, on); }
    bool resolveToBlockReference() const { return m_takesReferences; }
    void setKeepPickfirst(bool on) { m_keepsPickfirst = on; }
    void setOptionT() { m_selection.setOptionT(true); }
    void setHighlightPicks(bool on) { m_filter.highlightsPicks = on; }
    void clearPickfirst() const;  // does nothing if the selection is kept

    // Callers that run the host's selection themselves must call these before and after it, as `go` does.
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
    bool take(const ZelObjectEntry& entry, XoDbObjectId viewport);  // false if it is rejected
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
    std::set<ZelObjectEntry> m_present;  // the same picks, for a fast search
    ZelUiNestedSSFilter m_filter;
    XoApDocument* m_document = nullptr;  // in which a selection runs
};
