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
    static XoDbObjectId addEntry(XoDbObjectId dictionary, const wchar_t* name, XoDbObject* entry) {
        XoDbObjectId id;
        const XoDbOpened<XoDbDictionary> opened(dictionary, OpenMode::ForWrite);
        opened->remove(name);
        EXPECT_EQ(opened->add(name, entry, id), Volo::ErrorStatus::Ok);
        entry->close();
        return id;
    }

    static void nameLayerAsDefinition(XoDbDatabase& drawing) {
        const XoDbObjectId layer = xodbFindRecord(drawing, XoDbTable::Layers, L"0");
        drawing.forEachObject(xorxFindClass(L"ZelDbPropertySet"), [&](XoDbObjectId id) {
            const XoDbOpened<XoDbObject> set(id, OpenMode::ForWrite);
            XoDbObjectImage image = *xodbImageOf(*set, XoDbDwgFiler::kFileFiler);
            for (XoDbObjectId& definition : image.ids)
                if (definition.runtimeClass() == xorxFindClass(L"ZelDbPropertySetDef"))
                    definition = layer;
            EXPECT_EQ(xodbReadImage(*set, image, XoDbDwgFiler::kFileFiler), Volo::ErrorStatus::Ok);
        });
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
    const std::string define =
        "%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbWall properties=Mark:Text:m\n"
        "ZelPropertySetDefine\nSETVAR ZELPSDAUTOATTACH 1\n";
    const std::string overlay = "XREF\nOverlay\nC:\\guest.dwg\n0,0\nZOOM\nExtents\n";
    const struct {
        const char* name;
        void (*damage)(XoDbDatabase&);
    } damages[] = {
        {"a layer as the definition of property sets", &nameLayerAsDefinition},
        {"a record as the display configuration", &addRecordAsConfiguration},
        {"records that own themselves", &addRecordsThatOwnThemselves},
    };
    for (const auto& each : damages) {
        SCOPED_TRACE(each.name);
        script("%new\n" + define + "%wall 0,0 50,0\n");
        each.damage(*database());
        script("SAVEAS\nC:\\guest.dwg\n%close");
        for (const std::string& road :
             {std::string("INSERT\nC:\\guest.dwg\n0,0\n\n\n"), overlay + "XREF\nBind\nguest\n",
              overlay + "REFEDIT\n25,0.5\n\nCOPY\n25,0.5\n\n0,0\n0,50\nREFCLOSE\nSave\nXREF\nBind\nguest\n"}) {
            SCOPED_TRACE(road);
            script("%new\n" + define + road + "EXPLODE\nLast\n\n%show objects\n%expect ZelDbWall\n");
            script("%close");
        }
        std::filesystem::remove(XoPath::real(L"C:\\guest.dwg"));
    }
}
