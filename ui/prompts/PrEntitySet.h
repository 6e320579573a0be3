// Asks for any number of objects, or takes those that the user selected before the command. Classes, locked layers, a
// set of layers and the work set of a long transaction say which objects count.
//
//   ZelUiPrEntitySet prompt(text.c_str(), nullptr);
//   prompt.addAllowedClass(XoDbLine::desc());
//   if (prompt.go() == PromptResult::Value) use(prompt.selectedIds());
#pragma once

#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/PrBase.h"
#include "util/selection/SelectionSet.h"

class ZelUiPrEntitySet : public ZelUiPrBase, public ZelUiKeywordListener {
public:
    ZelUiPrEntitySet() : ZelUiPrEntitySet(nullptr, nullptr) {}
    using ZelUiPrBase::ZelUiPrBase;

    int go() override;  // Empty: nothing was selected, or nothing of it is left
    // The filter for the host; null for none.
    virtual XoResbufPtr buildFilter() const;
    virtual void listClasses() const;  // tells the user what the prompt takes
    // Takes the objects selected before the command and tells why others are dropped. With `single` no more than one.
    virtual bool takePickfirst(bool single);

    // InvalidInput for null, DuplicateKey for a class listed already.
    Volo::ErrorStatus addAllowedClass(XoRxClass* objectClass, bool exactly = false);
    void clearAllowedClasses() { m_allowedClasses.clear(); }
    bool isClassAllowed(const XoRxClass* objectClass) const;  // as found by the last run; all of them before it
    // Only objects on these layers, or without `keeps` only the others. With `withReferences` "Ref|Name" counts as
    // "Name". DuplicateKey when one was there already; the others are added all the same.
    Volo::ErrorStatus addLayers(const XoDbObjectIdArray* layers, bool keeps, bool withReferences);

    bool rejectLocked() const { return m_rejectsLocked; }  // drops what lies on locked layers
    bool ignorePickfirst() const { return m_ignoresPickfirst; }
    bool optionC() const { return m_optionC; }  // this and the next: see ZelVoloSelSet
    bool optionP() const { return m_optionP; }
    bool workSetOnly() const { return m_isWorkSetOnly; }
    Volo::ErrorStatus setRejectLocked(bool on) { return set(m_rejectsLocked, on); }
    Volo::ErrorStatus setIgnorePickfirst(bool on) { return set(m_ignoresPickfirst, on); }
    Volo::ErrorStatus setOptionC(bool on) { return set(m_optionC, on); }
    Volo::ErrorStatus setOptionP(bool on) { return set(m_optionP, on); }
    Volo::ErrorStatus setWorkSetOnly(bool on) { return set(m_isWorkSetOnly, on); }
    void setKeepPickfirst(bool on) { m_keepsPickfirst = on; }  // what the user selected stays selected

    XoDbObjectIdArray& selectedIds() { return m_selectedIds; }
    void clearPickfirst() const;                                 // unless it is to be kept
    Volo::ErrorStatus addObjects(const XoDbObjectIdArray& ids);  // to the host's set; the last one's status

    // Whose selection runs, and gets the keywords typed meanwhile; null for none.
    static ZelUiPrEntitySet* currentPrompt();
    static void setCurrentPrompt(ZelUiPrEntitySet* prompt) { setCurrent(prompt); }
    resbuf* onKeyword(const wchar_t* keyword) override;

protected:
    const ZelUiClassFilter& allowedClasses() const { return m_allowedClasses; }
    ZelPickfirstRules pickfirstRules() const;
    void begin();  // a run: nothing selected or typed, classes as they are now
    // Sets the options that all kinds have, and selects. Empty prompts are the standard ones.
    ZelVoloSelSet::Status select(const std::wstring& keywords, const ZelRmCString& addPrompt,
                                 const ZelRmCString& removePrompt, bool hasPrompts);
    ZelVoloSelSet::Status selectWithMessage(const std::wstring& keywords);
    void takeSelected();
    void filterByLayers();

    ZelVoloSelSet m_selection;
    XoDbObjectIdArray m_selectedIds;

private:
    static Volo::ErrorStatus set(bool& option, bool on);

    ZelUiClassFilter m_allowedClasses;
    XoArray<XoRxClass*> m_expandedClasses;
    XoDbObjectIdArray m_layers;
    bool m_keepsLayers = true, m_countsReferenceLayers = true;
    bool m_rejectsLocked = false, m_ignoresPickfirst = false, m_keepsPickfirst = false;
    bool m_optionC = true, m_optionP = true, m_isWorkSetOnly = false;
};

// Only what lies on layers of certain names: patterns parted by commas. "*" and an empty one mean all.
class ZelUiPrEntitySetLayerWildcard : public ZelUiPrEntitySet {
public:
    using ZelUiPrEntitySet::ZelUiPrEntitySet;
    XoResbufPtr buildFilter() const override;
    void listClasses() const override;

    const ZelRmCString& layerPattern() const { return m_layerPattern; }
    void setLayerPattern(const wchar_t* pattern);

private:
    ZelRmCString m_layerPattern = L"*";
};

// One object.
class ZelUiPrEntitySetSingle : public ZelUiPrEntitySet {
public:
    explicit ZelUiPrEntitySetSingle(const wchar_t* message);
    int go() override;  // asks again after a miss, unless none is allowed

    void setNoneAllowed(bool on) { m_isNoneAllowed = on; }

private:
    bool m_isNoneAllowed = false;
};

class ZelUiPrEntitySetSingleLayerWildcard : public ZelUiPrEntitySetSingle {
public:
    using ZelUiPrEntitySetSingle::ZelUiPrEntitySetSingle;
    XoResbufPtr buildFilter() const override;
    void listClasses() const override;

    const ZelRmCString& layerPattern() const { return m_layerPattern; }
    void setLayerPattern(const wchar_t* pattern) { m_layerPattern = pattern; }

private:
    ZelRmCString m_layerPattern;
};

// With prompts of its own for adding and for removing. Its keywords end the selection; "FIlter" lists the classes.
class ZelUiPrEntitySetKw : public ZelUiPrEntitySet {
public:
    enum Mode : int32_t { Adding = L'a', Removing = L'r' };

    ZelUiPrEntitySetKw() = default;
    ZelUiPrEntitySetKw(const wchar_t* addPrompt, const wchar_t* removePrompt, const wchar_t* keywords = nullptr);
    int go() override;

    virtual void setMode(int32_t mode) { m_mode = mode; }
    virtual int32_t mode() const { return m_mode; }
    virtual void setAddPrompt(const wchar_t* text);  // both also set the mode; null does nothing
    virtual void setRemovePrompt(const wchar_t* text);
    virtual bool isAddMode() const { return m_mode == Adding; }
    virtual bool isRemoveMode() const { return m_mode == Removing; }
    virtual ZelRmCString promptText(int32_t which);  // of a mode; the message for others
    virtual void setPromptText(const wchar_t* text, int32_t which);
    bool takenFromPickfirst() const { return m_isFromPickfirst; }

    // For the host's other input: any text becomes the input text and ends the selection.
    static resbuf* textCallback(const wchar_t* text);
    resbuf* onKeyword(const wchar_t* keyword) override;

private:
    bool m_isKeywordTyped = false, m_isFromPickfirst = false;
    int32_t m_mode = Adding;
    ZelRmCString m_addPrompt, m_removePrompt;
};

// No more than a number of objects; -1 for any. "FIlter" lists the classes.
class ZelUiPrVariableEntitySet : public ZelUiPrEntitySet {
public:
    explicit ZelUiPrVariableEntitySet(int32_t maximum) : ZelUiPrVariableEntitySet(nullptr, maximum) {}
    ZelUiPrVariableEntitySet(const wchar_t* message, int32_t maximum)
        : ZelUiPrEntitySet(message, nullptr), m_maximum(maximum) {}
    int go() override;
    bool takePickfirst(bool single) override;
    // False, and a message, for too many; else whether objects are left by the set of layers.
    virtual bool checkSelection(bool single);
    resbuf* onKeyword(const wchar_t* keyword) override;

private:
    int32_t maximum(bool single) const { return single ? 1 : m_maximum; }
    int32_t m_maximum;
};
