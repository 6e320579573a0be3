// A drawing from elsewhere can contain what no program writes. No command may crash on it or go on for ever.
#include <filesystem>

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Xrecord.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolTables.h"
#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

using XoDb::OpenMode;

namespace {

class DamagedDrawings : public ScriptedProgram {
protected:
    // Replaces what the dictionary has under this name; that there was nothing is no error, as the
    // result of remove is ignored. The entry is closed here, so callers pass a new object and open
    // it again by the returned id.
    static XoDbObjectId addEntry(XoDbObjectId dictionary, const wchar_t* name, XoDbObject* entry) {
        XoDbObjectId id;
        const XoDbOpened<XoDbDictionary> opened(dictionary, OpenMode::ForWrite);
        opened->remove(name);
        EXPECT_EQ(opened->add(name, entry, id), Volo::ErrorStatus::Ok);
        entry->close();
        return id;
    }

    // Lets the objects of a class refer to `target` wherever they refer to an object of the class `replaced`. With a
    // null target, they refer to themselves.
    static void redirect(XoDbDatabase& drawing, const wchar_t* className, const wchar_t* replaced,
                         XoDbObjectId target) {
        drawing.forEachObject(xorxFindClass(className), [&](XoDbObjectId id) {
            const XoDbOpened<XoDbObject> object(id, OpenMode::ForWrite);
            // The references are changed in the image of the object as it is filed, which is then
            // read back. So no setter is involved that could refuse an object of the wrong class.
            XoDbObjectImage image = *xodbImageOf(*object, XoDbDwgFiler::kFileFiler);
            // Classes are compared for equality, so a reference to an object of a derived class
            // stays as it is.
            for (XoDbObjectId& reference : image.ids)
                if (reference.runtimeClass() == xorxFindClass(replaced))
                    reference = target.isNull() ? id : target;
            EXPECT_EQ(xodbReadImage(*object, image, XoDbDwgFiler::kFileFiler), Volo::ErrorStatus::Ok);
        });
    }

    static void nameLayerAsDefinition(XoDbDatabase& drawing) {
        redirect(drawing, L"ZelDbPropertySet", L"ZelDbPropertySetDef",
                 xodbFindRecord(drawing, XoDbTable::Layers, L"0"));
    }
    // With the null target, a grid gets its own id where the id of its clipping polyline was.
    static void letGridClipItself(XoDbDatabase& drawing) {
        redirect(drawing, L"ZelDbLayoutGrid2d", L"XoDbPolyline", {});
    }
    static void addRecordAsConfiguration(XoDbDatabase& drawing) {
        const XoDbObjectId configurations =
            addEntry(drawing.rootDictionaryId(), L"ZEL_DISP_REP_CONFIGURATIONS", new XoDbDictionary);
        addEntry(configurations, L"Standard", new XoDbXrecord);
    }
    // Attaches a record to all entities in model space.
    static void addRecordsThatOwnThemselves(XoDbDatabase& drawing) {
        for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds()) {
            const XoDbOpened<XoDbObject> entity(id, OpenMode::ForWrite);
            entity->makeExtensionDictionary();
            // The record must be in the dictionary before it can refer to itself, because its
            // entity name is made from its id. Group 360 stands for a hard owner, so the record
            // becomes its own owner, and a walk along owned objects comes back to it.
            const XoDbObjectId record = addEntry(entity->extensionDictionaryId(), L"RING", new XoDbXrecord);
            XoDbEntityName name;
            xodbGetEntityName(name, record);
            const XoResbufPtr owned(xoutBuildList(360, name, 0));
            XoDbOpened<XoDbXrecord>(record, OpenMode::ForWrite)->setChain(owned.get());
        }
    }
};

}  // namespace

TEST_F(DamagedDrawings, StopNoCommand) {
    // Walls that are drawn after this get a property set. Since redirect changes only what exists,
    // the first damage would do nothing without one.
    const std::string define =
        "%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbWall properties=Mark:Text:m\n"
        "ZelPropertySetDefine\nSETVAR ZELPSDAUTOATTACH 1\n";
    // The rectangle from -10,90 to 150,250 surrounds the grid at 0,100. The grid is picked at
    // 0,110 and the rectangle on its left side, at -10,110.
    const std::string clippedGrid =
        "-ZelLayoutGridAdd\n0,100\n0\n\nZOOM\nExtents\nRECTANG\n-10,90\n150,250\n"
        "ZelLayoutGridClip\nSet\n0,110\n\n-10,110\n\n";
    const std::string overlay = "XREF\nOverlay\nC:\\guest.dwg\n0,0\nZOOM\nExtents\n";
    const struct {
        const char* name;
        void (*damage)(XoDbDatabase&);
    } damages[] = {
        {"a layer as the definition of property sets", &nameLayerAsDefinition},
        {"a record as the display configuration", &addRecordAsConfiguration},
        {"records that own themselves", &addRecordsThatOwnThemselves},
        {"a grid that clips itself", &letGridClipItself},
    };
    for (const auto& each : damages) {
        SCOPED_TRACE(each.name);
        script("%new\n" + define + clippedGrid + "%wall 0,0 50,0\n");
        each.damage(*database());
        script("SAVEAS\nC:\\guest.dwg\n%close");
        for (const std::string& road :
             {std::string("INSERT\nC:\\guest.dwg\n0,0\n\n\n"), overlay + "XREF\nBind\nguest\n",
              overlay + "REFEDIT\n25,0.5\n\nCOPY\n25,0.5\n\n0,0\n0,50\nREFCLOSE\nSave\nXREF\nBind\nguest\n"}) {
            SCOPED_TRACE(road);
            // The receiving drawing has its own definition named Wall, which meets the damaged
            // one. That a wall is listed after EXPLODE shows that the contents arrived and the
            // commands did not just give up.
            script("%new\n" + define + road + "EXPLODE\nLast\n\n%show objects\n%expect ZelDbWall\n");
            script("%close");
        }
        // The next damage is saved under the same name and must not find the file of this one.
        std::filesystem::remove(XoPath::real(L"C:\\guest.dwg"));
    }
}
