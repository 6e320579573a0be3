/*
 * Attaches the editor reactor and its command stack reactors to the host, installs the selection
 * filter on documents, and gives the steps at the start and end of commands access to the working
 * drawing. workingData and workingUpdates look the drawing up anew at each call and return null
 * when there is none, so callers test the result each time.
 */
#include <algorithm>

#include "app/Components.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/CommandSteps.h"
#include "app/subsystems/Tools.h"
#include "base/app/VariableNames.h"
#include "base/relations/Updates.h"
#include "base/session/CommandMarks.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/Editor.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/selection/Selection.h"
#include "util/ClassAnnouncement.h"
#include "util/documents/SysVarStack.h"

ZEL_CORE_CLASS_BODY(ZelBaseEditorReactor, XoEditorReactor, nullptr)

// Has no state, so all documents share one object.
namespace {

class ZelAssocAnchorSelectionReactor : public XoEdSSGetFilter {
public:
    void addFilter(int, XoEdSelectionService&, const XoDbObjectIdArray&, const XoDbObjectIdArray&) override {
        zelBaseAnchorSelectionHook();
    }
    void removeFilter(int, XoEdSelectionService&, const XoDbObjectIdArray&, const XoDbObjectIdArray&) override {
        zelBaseAnchorSelectionHook();
    }
};
ZelAssocAnchorSelectionReactor anchorSelectionFilter;

}  // namespace

// prepareCommand and finishCommand repeat this through reinstallAnchorSelectionFilter, so the
// current document passes here at both ends of a command.
void installAnchorSelectionFilter(XoApDocument* document) {
    zelBaseAnchorSelectionHook();
    addSSgetFilterInputContextReactor(document, &anchorSelectionFilter);
}
void reinstallAnchorSelectionFilter(XoApDocument* document) {
    installAnchorSelectionFilter(document);
}

// The host gets plain pointers to the two command stack reactors; this object goes on owning them.
ZelBaseEditorReactor::ZelBaseEditorReactor() : m_constraintCommands(newConstraintCommandStackReactor()) {
    if (XoEditor* editor = xoedEditor())
        editor->addReactor(this);
    m_recoverCallBack.registerHook(&m_recoverHook);
    if (XoEdCommandStack* stack = xoedCommandStack()) {
        stack->addReactor(m_constraintCommands.get());
        stack->addReactor(&m_exportModes);
    }
}

ZelBaseEditorReactor::~ZelBaseEditorReactor() {
    m_constraintCommands.reset();
    detachConstraintCommandReactors();
    zelStopProgressiveUpdate();
}

std::shared_ptr<ZelBaseEditorReactor> newEditorReactor() {
    return std::make_shared<ZelBaseEditorReactor>();
}

double ZelBaseEditorReactor::currentViewHeight() const {
    // Starting from the stored height keeps that value when the variable can't be read.
    double height = m_viewHeight;
    Zelu::getSysVar(Zel::Variable::kViewHeight, height);
    return height;
}

ZelDatabaseDataZelBase* ZelCommandSteps::workingData() {
    const XoDbDatabase* db = xodbWorkingDatabase();
    return db ? zelBaseDatabaseData(zelBaseSession(), db) : nullptr;
}
ZelUpdateController* ZelCommandSteps::workingUpdates() {
    XoDbDatabase* db = xodbWorkingDatabase();
    return db ? zelBaseDeferredUpdates(zelBaseSession(), db) : nullptr;
}

// Runs before a command and again after its updates, so that changes made between two commands
// aren't counted as those of the next one.
void ZelCommandSteps::forgetChanges(ZelDatabaseDataZelBase& data) {
    data.modifiedInCommand.clear();
    data.appendedInCommand.clear();
    data.perCommandFlag = false;
}

// Without a view the result is 1, which commandEnded counts as a wireframe.
int ZelCommandSteps::currentStyleKind() {
    const XoGsView* view = zelCurrentGraphicsView();
    return view ? zelBaseVisualStyleKind(view) : 1;
}
