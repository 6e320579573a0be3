// The runtime classes of this folder.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/AnnoScaleReactor.h"
#include "app/reactors/BaseDocumentReactor.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/BlockRefDatabaseReactor.h"
#include "app/reactors/LongTransactionReactor.h"
#include "app/reactors/RxDLinkerReactor.h"
#include "app/reactors/VisualStyleReactor.h"
#include "app/services/EditorServices.h"
#include "util/ClassAnnouncement.h"

namespace {

// Each entry pairs a class with its parent in the runtime class tree. Nothing reads the array by
// name: the entries take effect by being constructed when the library's static objects are, from
// top to bottom, and end in reverse order. Where a parent is listed too, it stands before its
// children, as ZelAppQpo does before ZelCoreApp and ZelDocumentData before ZelDocumentDataZelCore.
// A pair should name the same parent as the class's own body macro, as for ZelDatabaseDataZelCore.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelRxDLinkerReactor, XoRxDLinkerReactor>(),
    zelCoreClass<ZelBlockRefDatabaseReactor, XoDbDatabaseReactor>(),
    zelCoreClass<ZelCommandStackReactorProgressiveUpdate, XoEdCommandStackReactor>(),
    zelCoreClass<ZelAnnoScaleReactor, XoDbAnnotationScaleReactor>(),
    zelCoreClass<ZelAppQpo, ZelAppVrk>(),
    zelCoreClass<ZelAppEditorServicesVolo, ZelAppEditorServices>(),
    zelCoreClass<ZelBaseDocumentReactor, XoApDocManagerReactor>(),
    zelCoreClass<ZelBaseEditorReactor, XoEditorReactor>(),
    zelCoreClass<ZelBaseLongTransactionReactor, XoApLongTransactionReactor>(),
    zelCoreClass<ZelDatabaseDataZelCore, ZelDatabaseData>(),
    zelCoreClass<ZelDocumentData, XoRxObject>(),
    zelCoreClass<ZelDocumentDataZelCore, ZelDocumentData>(),
    zelCoreClass<ZelDocumentDataMgr, XoRxObject>(),
    zelCoreClass<ZelDocumentDataMgrDictionary, XoRxObject>(),
    zelCoreClass<ZelCoreApp, ZelAppQpo>(),
    zelCoreClass<ZelCoreServices, XoRxService>(),
    zelCoreClass<ZelVisualStyleReactor, XoDbDatabaseReactor>(),
};

}  // namespace
