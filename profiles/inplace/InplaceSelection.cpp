// What the user can select during an in-place edit.
#include "app/documents/CoreDocumentData.h"
#include "app/subsystems/Profiles.h"
#include "base/inplace/InplaceEdits.h"
#include "host/ap/Document.h"
#include "host/db/Opened.h"
#include "host/ed/input/InputContext.h"
#include "profiles/inplace/InplaceTexts.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using ZelInplace::Text;

namespace {

// Keeps the edited parent out of ERASE, and the whole edit out of commands that would take it apart. The document data
// owns and registers it, and like every reactor it leaves the host's list when it is destroyed.
class ZelEdInplaceEditSelectionReactor : public XoEdSSGetFilter {
public:
    explicit ZelEdInplaceEditSelectionReactor(XoApDocument* document) : m_document(document) {}

    void addFilter(int flags, XoEdSelectionService& service, const XoDbObjectIdArray&,
                   const XoDbObjectIdArray& added) override {
        const ZelDocumentDataZelCore* const data =
            flags & kPickfirst ? nullptr : ZelDocumentDataZelCore::of(m_document);
        if (data && data->eraseInProgress)
            leaveOut({ZelInplaceEdits::editedParent(m_document->database())}, added, service,
                     Text::ParentCannotBeErased);
        else if (data && data->inPlaceEditCommand)
            leaveOut(ZelInplaceEdits::rejectedIds(added), added, service, Text::NotPartOfEdit);
    }

private:
    static void leaveOut(const XoDbObjectIdArray& unwanted, const XoDbObjectIdArray& added,
                         XoEdSelectionService& service, Text message) {
        bool wasFound = false;
        for (int i = 0; i < added.length(); ++i)
            if (unwanted.contains(added[i])) {
                service.remove(i);
                wasFound = true;
            }
        if (wasFound)
            zelPrint(message);
    }

    XoApDocument* m_document;
};

// Returns null unless the object is a parent whose edit works on the components.
XoDbObjectId firstComponentOf(XoDbObjectId parent) {
    const XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::runningEditor(parent));
    return editor && editor->isRunning() ? editor->componentAt(0) : XoDbObjectId();
}

}  // namespace

std::shared_ptr<XoEdSSGetFilter> newInPlaceEditSelectionReactor(XoApDocument* document) {
    return std::make_shared<ZelEdInplaceEditSelectionReactor>(document);
}

bool redirectPickfirstToFirstComponent(const XoDbObjectIdArray& picked) {
    const XoDbObjectId component = firstComponentOf(picked.front());
    if (!component.isNull())
        Zelu::setPickfirstIds(component.isErased() ? XoDbObjectIdArray() : XoDbObjectIdArray{component});
    return !component.isNull();
}

bool redirectPickfirstToEditObject(const XoDbObjectIdArray& picked) {
    const XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::editorOf(picked.front()));
    return editor && !editor->isRunning() && Zelu::setPickfirstId(editor->parentId());
}

bool redirectPickfirstSetToComponent(const XoDbObjectIdArray& picked) {
    const XoDbObjectId parent = ZelInplaceEdits::editedParent(picked.front().database());
    const XoDbObjectId component = picked.contains(parent) ? firstComponentOf(parent) : XoDbObjectId();
    if (component.isNull())
        return false;
    XoDbObjectIdArray ids = picked;
    ids.remove(parent);
    if (!ids.contains(component) && !component.isErased())
        ids.append(component);
    return Zelu::setPickfirstIds(ids);
}
