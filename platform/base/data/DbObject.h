// The base classes of the product's drawing objects that are not entities.
#pragma once

#include "base/app/Decorators.h"
#include "base/data/Appearance.h"
#include "base/relations/Relations.h"
#include "host/db/Object.h"

class ZelClassificationArray;

// Every class of the product files a version number before its own data, so that a later version can add values:
//   ZelClassVersion::write(filer, 2);
//   int16_t version = 0;
//   if (const auto status = ZelClassVersion::read(filer, version, 2); status != Ok) return status;
namespace ZelClassVersion {
Volo::ErrorStatus write(XoDbDwgFiler* filer, int16_t version);
Volo::ErrorStatus read(XoDbDwgFiler* filer, int16_t& version, int16_t newest);  // DamagedDrawing for a newer one
}  // namespace ZelClassVersion

class ZelDbObject : public XoDbObject {
    XO_CLASS(ZelDbObject)

public:
    virtual void relations(ZelRelations& out) const;  // appends the objects that this one refers to
    // Also scales the object's sizes. The host's own transformation changes only positions and directions.
    virtual Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix);
    // Returns the icon of the class by default, or false if there is none.
    virtual bool iconData(int& iconId, ZelRmCString& resourceModule) const;
};

// A record of one of the product's dictionaries. Its name is its key there.
class ZelDbDictRecord : public ZelDbObject {
    XO_CLASS(ZelDbDictRecord)

public:
    ZelRmCString objectName() const;  // empty outside a dictionary
    // The name shown to the user. By default, the object name.
    ZelRmCString displayName() const { return m_displayName.isEmpty() ? objectName() : m_displayName; }
    Volo::ErrorStatus setDisplayName(const wchar_t* name);
    const ZelRmCString& description() const { return m_description; }
    Volo::ErrorStatus setDescription(const wchar_t* text);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus fileInRecord(XoDbDwgFiler* filer, int16_t& version);  // also returns the filed version

private:
    ZelRmCString m_displayName, m_description;
};

// The base class of styles and definitions, whose settings are shared by many objects.
class ZelDbStyle : public ZelDbDictRecord {
    XO_CLASS(ZelDbStyle)

public:
    virtual bool hasStandard() const { return false; }  // whether every drawing has one named "Standard"
    // Whether texts and settings refer to it by its name, so that a drawing must not have two versions of it.
    virtual bool isFoundByName() const { return false; }

    const ZelAppearance& appearance() const { return m_appearance; }
    virtual int materialComponentCount() const { return 0; }
    // Assigns materials to components, which are numbered from 1. Returns NotApplicable if the style has no components.
    virtual Volo::ErrorStatus assignComponentMaterials(const XoArray<int>& components,
                                                       const XoDbObjectIdArray& materials);

    const ZelClassificationArray* classifications() const { return m_classifications.get(); }  // null if it has none
    Volo::ErrorStatus setClassifications(const XoDbObjectIdArray& classifications);

    void relations(ZelRelations& out) const override;
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;  // also copies the display properties

protected:
    void subAppended() override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::shared_ptr<const ZelClassificationArray> m_classifications;
    ZelAppearance m_appearance;
};

// The class body for classes whose objects are stored in drawings. The last argument is the class's name in files.
#define ZEL_DB_CLASS_BODY(Class, Parent, Maker, DxfName) \
    ZEL_CLASS_BODY_NAMED(Class, Parent, Maker, L"ZelBase80", DxfName)
