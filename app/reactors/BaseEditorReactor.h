// Hears of every command, drawing, reference and variable. It marks in the document's data what is going on, and at the
// end does what had to wait. Its notices are told in three files: EditorCommands, EditorDrawings and EditorVariables.
#pragma once

#include <optional>

#include "app/views/ProgressiveUpdate.h"
#include "app/views/ViewportInvalidater.h"
#include "host/ed/EditorReactors.h"

class XoApDocument;
class ZelDocumentDataZelCore;

class ZelBaseEditorReactor : public XoEditorReactor {
    XO_CLASS(ZelBaseEditorReactor)

public:
    ZelBaseEditorReactor();  // attaches itself, and the reactors on commands that come with it
    ~ZelBaseEditorReactor() override;

    bool lispActive() const { return m_lispActive; }
    double currentViewHeight() const;  // the last one known while no view answers

    // --- Commands, expressions, palettes ---
    void commandWillStart(const wchar_t* name) override;
    void commandEnded(const wchar_t* name) override;
    void commandCancelled(const wchar_t* name) override;
    void commandFailed(const wchar_t* name) override;
    void lispWillStart(const wchar_t* firstLine) override;
    void lispEnded() override;
    void lispCancelled() override { lispEnded(); }
    void modelessOperationEnded(const wchar_t* context) override;
    void viewChanged() override;

    // --- Variables, selections, layouts ---
    void sysVarWillChange(const wchar_t* name) override;
    void sysVarChanged(const wchar_t* name, bool success) override;
    void pickfirstModified() override;
    void layoutToBeSwitched(const wchar_t* oldName, const wchar_t* newName) override;
    void layoutSwitched(const wchar_t* newName) override;

private:
    void startOf(const wchar_t* name, ZelDocumentDataZelCore* data);
    void startNavigation();
    void endOf(const wchar_t* name);  // on every way out

    bool m_lispActive = false;
    bool m_isNavigating = false;  // the coarse display of 3D navigation is on
    double m_viewHeight = 0;
    int m_orbitViewKind = 1;  // when 3DORBIT started
    ZelViewportInvalidater m_viewportInvalidater;
    XoGePoint3d m_insertionBase;         // before the change that is under way
    bool m_isChangingPickfirst = false;  // by itself
    bool m_keepsUiStates = true;         // of layouts; until one can't be kept
    std::shared_ptr<XoEdCommandStackReactor> m_constraintCommands;
    ZelCommandStackReactorProgressiveUpdate m_exportModes;
};

// Both put the filter, by which the base library sees selections with anchored objects, back into the document.
void installAnchorSelectionFilter(XoApDocument* document);
void reinstallAnchorSelectionFilter(XoApDocument* document);

// What the comparison of drawings takes for equal, as the user set it last; none before.
std::optional<double>& zelCompareTolerance();
