// A host session with helpers that export its drawing and compare what two drawings show.
#pragma once

#include <set>

#include "base/profiles/Polygon.h"
#include "export/ObjectExploderImp.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Layout.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/files/File.h"
#include "system/text/Format.h"
#include "tests/graphics/DrawingTest.h"
#include "tests/support/Picture.h"
#include "tests/support/ProfileText.h"

using ZelExport::FileKind;

class ExportTest : public DrawingTest {
protected:
    using Names = std::vector<std::wstring>;

    static XoDbObjectId addPolygon(double x, XoDbObjectId block = {}, const char* shape = "0,0 10,0 10,7 0,7") {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->setDatabaseDefaults(xodbWorkingDatabase());
        polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape)));
        polygon->setLocation({x, 0, 0});
        return add(std::move(polygon), block);
    }
    // The block DOOR holds a line and a polygon. Returns its reference.
    static XoDbObjectId addDoor() {
        const XoDbObjectId door = addBlock(L"DOOR");
        addLine({}, {0, 9, 0}, door);
        addPolygon(1, door);
        return addReference(door, {50, 0, 0});
    }
    XoDbObjectId addViewport(const XoGeVector3d& direction) {
        auto viewport = std::make_unique<XoDbViewport>();
        XoDbViewData view;
        view.direction = direction;
        viewport->setView(view);
        return add(std::move(viewport), database()->paperSpaceId());
    }
    void inCommand(const std::function<void()>& step, std::wstring_view typed = {}) {
        askWith([&] { return step(), 0; }, typed);
    }
    void saveAs(const wchar_t* name) {
        ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), pathOf(name).c_str()), ErrorStatus::Ok);
    }

    // Types the command with these answers to its options, and reads the file that it wrote.
    ZelExport::Database exported(const std::wstring& options = {}) {
        m_lastFile = pathOf(xoFormat(L"export%d.dwg", ++m_exports).c_str());
        run(L"-ZelExportToMorvane\n" + options + L"\n" + m_lastFile + L"\n");
        return reopened(m_lastFile);
    }
    // An empty drawing if the file cannot be read.
    ZelExport::Database reopened(const std::wstring& file) {
        ZelExport::Database drawing;
        EXPECT_EQ(ZelExport::readDrawing(file, drawing), ErrorStatus::Ok) << xoToUtf8(output());
        if (!drawing)
            return std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.withoutDocument = true});
        xoedXrefResolve(drawing.get());
        return drawing;
    }
    const std::wstring& lastFile() const { return m_lastFile; }
    static XoDbFileSummary summaryOf(const std::wstring& file) {
        XoDbFileSummary summary;
        EXPECT_EQ(xodbSummarizeFile(file.c_str(), summary), ErrorStatus::Ok);
        return summary;
    }
    static std::string foreignClassesIn(const std::wstring& file) {
        std::string foreign;
        for (const std::wstring& name : summaryOf(file).classes)
            if (!name.starts_with(L"XoDb"))
                foreign += xoToUtf8(name) + ' ';
        return foreign;
    }

    static Names namesIn(const XoDbDatabase& drawing, XoDbTable table) {
        Names names;
        for (const XoDbObjectId id : ZelExport::recordsOf(drawing, table))
            if (const std::wstring name = read<XoDbSymbolTableRecord>(id)->name(); !name.starts_with(L'*'))
                names.push_back(name);
        return names;
    }
    static XoDbObjectId blockIn(const XoDbDatabase& drawing, const wchar_t* name) {
        return xodbFindRecord(drawing, XoDbTable::Blocks, name);
    }
    // Lists the classes of the entities, sorted. A reference is listed by its block, an unnamed one as "*".
    static std::string contentsOf(XoDbObjectId block) {
        std::multiset<std::wstring> kinds;
        for (const XoDbObjectId id : block.isNull() ? XoDbObjectIdArray() : entitiesOf(block)) {
            const XoDbOpened<XoDbSymbolTableRecord> shown(read(id)->shownBlockId());
            kinds.insert(!shown ? id.runtimeClass()->name() : shown->name()[0] == L'*' ? L"*" : shown->name());
        }
        std::string text;
        for (const std::wstring& kind : kinds)
            text += (text.empty() ? "" : " ") + xoToUtf8(kind);
        return text;
    }

    // What a floating viewport shows of the model, or for null the Model tab. The viewport may belong to a drawing of
    // which this one is an export.
    static Picture pictureOf(XoDbDatabase& drawing, XoDbObjectId viewport = {}) {
        XoGiViewInfo view;
        view.viewport = viewport.isNull() ? viewport : drawing.idOfHandle(viewport.handle());
        view.direction =
            viewport.isNull()
                ? read<XoDbAbstractViewTableRecord>(xodbGetCurVportTableRecordId(&drawing))->view().direction
                : read<XoDbViewport>(view.viewport)->view().direction;
        view.direction = view.direction.normal();
        const XoDbDrawnViewportScope annotationScale(view.viewport);
        XoGiRecorder recorder(&drawing);
        recorder.setView(view);
        recorder.setHonourLayers(true);
        for (const XoDbObjectId id : entitiesOf(drawing.modelSpaceId()))
            recorder.draw(read(id).get());
        return ::pictureOf(recorder);
    }

private:
    std::wstring m_lastFile;
    int m_exports = 0;
};
