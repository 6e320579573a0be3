// Asks for any number of objects, or takes those that were selected before the command. The accepted objects can be
// limited by class, by layer, to unlocked layers, and to the objects that a long transaction has checked out.
//
//   ZelUiPrEntitySet prompt(text);
//   prompt.addAllowedClass(XoDbLine::desc());
//   if (prompt.go() == PromptResult::Value) use(prompt.selectedIds());
#pragma once

#include "ui/prompts/ClassFilter.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/PrBase.h"
#include "util/selection/SelectionSet.h"

class ZelUiPrEntitySet : public ZelUiPrBase, public ZelUiKeywordListener {
public:
    ZelUiPrEntitySet() : ZelUiPrEntitySet(nullptr) {}
    using ZelUiPrBase::ZelUiPrBase;

    int go() override;  // returns Empty if no accepted object was selected
    // Returns the selection filter for the host, or null for none.
    virtual XoResbufPtr buildFilter() const;
    virtual void listClasses() const;  // prints which classes the prompt accepts
    // Takes the objects that were selected before the command, and prints why others are dropped. With `single`, takes
    // none if there are several.
    virtual bool takePickfirst(bool single);

    // Returns InvalidInput for null and DuplicateKey for a class that is already listed.
    Volo::ErrorStatus addAllowedClass(XoRxClass* objectClass, bool exactly = false);
    void clearAllowedClasses() { m_allowedClasses.clear(); }
    // For the last run; true for all classes before the first one.
    bool isClassAllowed(const XoRxClass* objectClass) const;
    // Accepts only objects on these layers or, if `keeps` is false, only those on other layers. With `withReferences`,
    // the layer "Ref|Name" of an external reference is treated like "Name". Returns DuplicateKey if a layer was already
    // listed; the others are added nevertheless.
    Volo::ErrorStatus addLayers(const XoDbObjectIdArray* layers, bool keeps, bool withReferences);

    bool rejectLocked() const { return m_rejectsLocked; }  // drops objects on locked layers
    bool workSetOnly() const { return m_isWorkSetOnly; }
    bool ignorePickfirst() const { return m_ignoresPickfirst; }
    bool optionC() const { return m_optionC; }
    bool optionP() const { return m_optionP; }
    Volo::ErrorStatus setRejectLocked(bool on) { return set(m_rejectsLocked, on); }
    Volo::ErrorStatus setIgnorePickfirst(bool on) { return set(m_ignoresPickfirst, on); }
    Volo::ErrorStatus setOptionC(bool on) { return set(m_optionC, on); }
    Volo::ErrorStatus setOptionP(bool on) { return set(m_optionP, on); }
    Volo::ErrorStatus setWorkSetOnly(bool on) { return set(m_isWorkSetOnly, on); }
    void setKeepPickfirst(bool on) { m_keepsPickfirst = on; }  // leaves the objects selected

    XoDbObjectIdArray& selectedIds() { return m_selectedIds; }
    void clearPickfirst() const;  // does nothing if the selection is kept
    // Adds them to the host's selection set; returns the status of the last one.
    Volo::ErrorStatus addObjects(const XoDbObjectIdArray& ids);

    // The prompt whose selection is running, which receives the typed keywords. Null if there is none.
    static ZelUiPrEntitySet* currentPrompt();
    static void setCurrentPrompt(ZelUiPrEntitySet* prompt) { setCurrent(prompt); }
    resbuf* onKeyword(const wchar_t* keyword) override;

protected:
    const ZelUiClassFilter& allowedClasses() const { return m_allowedClasses; }
    ZelPickfirstRules pickfirstRules() const;
    void begin();  // starts a run: clears the previous answer and updates the list of classes
    // Sets the common options and runs the selection. For empty prompts, the host shows its own.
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

// Only accepts objects on layers whose names match one of the patterns, which are separated by commas. "*" and an empty
// text match all layers.
class ZelUiPrEntitySetLayerWildcard : public ZelUiPrEntitySet {
public:
    using ZelUiPrEntitySet::ZelUiPrEntitySet;
    XoResbufPtr buildFilter() const override;
    void listClasses() const override;

    void setLayerPattern(const wchar_t* pattern);

private:
    ZelRmCString m_layerPattern = L"*";
};

// Asks for one object.
class ZelUiPrEntitySetSingle : public ZelUiPrEntitySet {
public:
    explicit ZelUiPrEntitySetSingle(const ZelRmCString& message);
    int go() override;  // asks again after an empty selection, unless setNoneAllowed is on

    void setNoneAllowed(bool on) { m_isNoneAllowed = on; }

private:
    bool m_isNoneAllowed = false;
};

class ZelUiPrEntitySetSingleLayerWildcard : public ZelUiPrEntitySetSingle {
public:
    using ZelUiPrEntitySetSingle::ZelUiPrEntitySetSingle;
    XoResbufPtr buildFilter() const override;
    void listClasses() const override;

    void setLayerPattern(const wchar_t* pattern) { m_layerPattern = pattern; }

private:
    ZelRmCString m_layerPattern;
};

// Has separate prompts for adding and for removing objects. Typing a keyword ends the selection, except "FIlter", which
// lists the accepted classes.
class ZelUiPrEntitySetKw : public ZelUiPrEntitySet {
public:
    enum Mode : int32_t { Adding = L'a', Removing = L'r' };

    ZelUiPrEntitySetKw() = default;
    ZelUiPrEntitySetKw(const ZelRmCString& addPrompt, const ZelRmCString& removePrompt,
                       const ZelRmCString& keywords = {});
    int go() override;

    virtual void setMode(int32_t mode) { m_mode = mode; }
    virtual int32_t mode() const { return m_mode; }
    virtual void setAddPrompt(const wchar_t* text);  // both also set the mode; null is ignored
    virtual void setRemovePrompt(const wchar_t* text);
    virtual bool isAddMode() const { return m_mode == Adding; }
    virtual bool isRemoveMode() const { return m_mode == Removing; }
    virtual ZelRmCString promptText(int32_t which);  // the prompt of a mode; for any other number, the message
    virtual void setPromptText(const wchar_t* text, int32_t which);
    bool takenFromPickfirst() const { return m_isFromPickfirst; }

    // The host calls this for input that is no keyword. The text becomes the input text and ends the selection.
    static resbuf* textCallback(const wchar_t* text);
    resbuf* onKeyword(const wchar_t* keyword) override;

private:
    bool m_isKeywordTyped = false, m_isFromPickfirst = false;
    int32_t m_mode = Adding;
    ZelRmCString m_addPrompt, m_removePrompt;
};

// Limits the number of objects; -1 means no limit. Typing "FIlter" lists the accepted classes.
class ZelUiPrVariableEntitySet : public ZelUiPrEntitySet {
public:
    explicit ZelUiPrVariableEntitySet(int32_t maximum) : ZelUiPrVariableEntitySet(nullptr, maximum) {}
    ZelUiPrVariableEntitySet(const ZelRmCString& message, int32_t maximum)
        : ZelUiPrEntitySet(message), m_maximum(maximum) {}
    int go() override;
    bool takePickfirst(bool single) override;
    // Prints a message and returns false if there are too many objects. Otherwise removes those on other layers, and
    // returns whether any are left.
    virtual bool checkSelection(bool single);
    resbuf* onKeyword(const wchar_t* keyword) override;

private:
    int32_t maximum(bool single) const { return single ? 1 : m_maximum; }
    int32_t m_maximum;
};
