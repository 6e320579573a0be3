// The registry of styles that is shared by all modules of the family: their plug-ins, the objects that are currently
// being created, listeners to style dictionaries, and functions to find these dictionaries.
#pragma once

#include <map>
#include <memory>

#include "host/ap/Automation.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/styles/StyleDictReactor.h"
#include "ui/styles/StylePlugins.h"

class ZelDict;
class ZelStyleRegisterData;

// The options for the preview of a style.
class ZelStylePreviewParameter {
public:
    // 2 top, 3 bottom, 4 left, 5 right, 6 front, 7 back; 8 to 11 from above over the corners south-west, south-east,
    // north-east and north-west. Any other number means top.
    int32_t viewKind = 0;
    XoGeVector3d getViewDirection() const;  // towards the viewer; not of unit length
};

// Is notified when another object is being created. Either argument can be null.
class ZelStyleHelperReactor : public XoListedReactor {
public:
    virtual void creatingObjectChanged(IVoloBaseObject2* /*previous*/, IVoloBaseObject2* /*current*/) {}
};

class ZelStyleHelper {
public:
    static ZelStyleHelper& theHelper();

    ZelStyleHelper() = default;
    ZelStyleHelper(const ZelStyleHelper&) = delete;
    ZelStyleHelper& operator=(const ZelStyleHelper&) = delete;

    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many plug-ins and listeners those were

    // --- Plug-ins are null if none is registered. A second one is rejected with AlreadyThere; setting null removes the
    // first. ---
    IZelStructuralMemberStyleHelper* structuralMemberStyleHelper() const { return m_structuralMemberStyleHelper; }
    IVunStyleHelper* wbxStyleHelper() const { return m_wbxStyleHelper; }
    IZelStyleInternalUtil* styleInternalUtil() const { return m_styleInternalUtil; }
    IZelStyleImportPalette* styleImportPalette() const { return m_styleImportPalette; }
    IZelStyleImportCommnadExtension* importCommandExtension() const { return m_importCommandExtension; }
    IZelDiStyleLibraryManager* styleLibraryManager() const { return m_styleLibraryManager; }
    IZelContentLibraryManager* contentLibraryManager() const { return m_contentLibraryManager; }
    Volo::ErrorStatus setStructuralMemberStyleHelper(IZelStructuralMemberStyleHelper* plugin);
    Volo::ErrorStatus setWbxStyleHelper(IVunStyleHelper* plugin);
    Volo::ErrorStatus setStyleInternalUtil(IZelStyleInternalUtil* plugin);
    Volo::ErrorStatus setStyleImportPalette(IZelStyleImportPalette* plugin);
    Volo::ErrorStatus setImportCommandExtension(IZelStyleImportCommnadExtension* plugin);
    Volo::ErrorStatus setStyleLibraryManager(IZelDiStyleLibraryManager* plugin);
    Volo::ErrorStatus setContentLibraryManager(IZelContentLibraryManager* plugin);

    // --- The wrappers of the objects being created. The registry holds references to them ---
    IVoloBaseObject2* creatingObject() const;  // the latest one; null if there is none
    bool isCreatingObject(IVoloBaseObject2* object) const { return m_creatingObjects.contains(object); }
    Volo::ErrorStatus setCreatingObject(IVoloBaseObject2* object);     // NullHandle, AlreadyListed
    Volo::ErrorStatus removeCreatingObject(IVoloBaseObject2* object);  // NullHandle, NotListed
    // The listener that was added last is notified first. Listeners are not owned.
    void addReactor(ZelStyleHelperReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZelStyleHelperReactor* reactor) { m_reactors.remove(reactor); }

    // --- Dictionaries of styles. Listeners observe the dictionary of the drawing that was the working one when the
    // first listener of their class was added. Returns InvalidInput for null, and NullObject if the listener has no
    // class. ---
    Volo::ErrorStatus addReactor(IZelStyleDictReactor* listener);
    Volo::ErrorStatus removeReactor(IZelStyleDictReactor* listener);  // NotListed
    ZelStyleDictReactor* dictReactorFor(const XoRxClass* styleClass) const;

    // Finds a record by the class of the objects, the styles or the dictionary; null if there is none.
    ZelStyleRegisterData* findRegisterData(const XoRxClass* anyOfThem) const;
    // The caller owns the dictionary. Returns null for a class without styles. Without a drawing, uses the working one.
    ZelDict* openDictForClass(const XoRxClass* anyOfThem, XoDbDatabase* db = nullptr) const;
    bool isWBXStyleClass(const XoRxClass* styleClass) const;  // whether it is a style of the building systems

    // These return the root folders of the content libraries. If the setting is missing, `folder` doesn't change.
    // Always Ok.
    Volo::ErrorStatus getPLVContentLibraryDirectory(XoString& folder) const;  // architecture
    Volo::ErrorStatus getWBXContentLibraryDirectory(XoString& folder) const;  // building systems

private:
    void notifyReactors(IVoloBaseObject2* previous, IVoloBaseObject2* current);

    IZelStructuralMemberStyleHelper* m_structuralMemberStyleHelper = nullptr;
    IVunStyleHelper* m_wbxStyleHelper = nullptr;
    IZelStyleInternalUtil* m_styleInternalUtil = nullptr;
    IZelStyleImportPalette* m_styleImportPalette = nullptr;
    IZelStyleImportCommnadExtension* m_importCommandExtension = nullptr;
    IZelDiStyleLibraryManager* m_styleLibraryManager = nullptr;
    IZelContentLibraryManager* m_contentLibraryManager = nullptr;

    XoArray<XoComPtr<IVoloBaseObject2>> m_creatingObjects;
    XoReactorList<ZelStyleHelperReactor> m_reactors;
    std::map<const XoRxClass*, std::unique_ptr<ZelStyleDictReactor>> m_dictReactors;
};
