/*
 * Turns the entities of a drawing space into a snapshot and compares the working drawing with a
 * snapshot on disk. Recording goes through recordSpace, which stores the camera, gathers the
 * entity ids and lets the ZelVisualFile record them. A comparison records the drawing, reads the
 * baseline and fills a result, which can then be drawn or written as a report. Names of snapshots
 * and reports derive from the drawing's name.
 */
#include "graphics/compare/Snapshots.h"

#include "app/views/KernelDescriptor.h"
#include "base/app/VariableNames.h"
#include "base/data/Access.h"
#include "graphics/compare/CompareSettings.h"
#include "host/ap/FileDialog.h"
#include "system/files/File.h"
#include "system/files/Path.h"
#include "util/documents/Documents.h"
#include "util/documents/SysVarStack.h"
#include "util/view/StreamGrDraw.h"

using Volo::ErrorStatus;

namespace {

constexpr int kBaselineColor = 4;

// Switches tree mode off for its lifetime, then restores the earlier mode. The member initializer
// reads that mode before the constructor's body changes it.
class MapModeScope {
public:
    MapModeScope() { ZelVisualCompare::setTreeMode(false); }
    ~MapModeScope() { ZelVisualCompare::setTreeMode(m_wasTreeMode); }
    MapModeScope(const MapModeScope&) = delete;
    MapModeScope& operator=(const MapModeScope&) = delete;

private:
    bool m_wasTreeMode = ZelVisualCompare::treeMode();
};

// The camera keeps its earlier eye if no view can be made or the viewport cannot be read. A
// created view is deleted in both outcomes, while the kernel holder is still alive.
void readEyeOfCurrentViewport(ZelVisualCamera& camera) {
    const ZelGsKernelHolder kernel;
    XoGsManager* const manager = xogsGetManager();
    XoGsView* const view = manager->createView(kernel.kernel());
    if (!view)
        return;
    if (manager->setViewFromViewport(view, 0)) {
        camera.position = view->position();
        camera.target = view->target();
        camera.upVector = view->upVector();
        camera.isPerspective = view->isPerspective();
    }
    manager->deleteView(view);
}

void recordSpace(const XoDbDatabase* database, bool isPaperSpace, ZelVisualFile& snapshot) {
    ZelVisualCamera camera;
    ZelVisualCompare::currentCamera(camera);  // The snapshot is useful without its camera.
    snapshot.setCamera(camera);
    XoDbObjectIdArray ids;
    ZelVisualCompare::collectSpaceEntities(ids, isPaperSpace, database);
    snapshot.recordCurrentView(ids);
}

void drawDifferences(const ZelVisualFile& result) {
    ZelStreamGrDraw stream(xodbWorkingDatabase());
    result.drawFlagged(ZelVisualFlags::kInValidate, stream);
    // Pushed after the first group is drawn, so that it applies to the baseline's records alone.
    stream.pushColor(kBaselineColor);
    result.drawFlagged(ZelVisualFlags::kInBaseline, stream);
    stream.flush();
}

// Cuts the file's name before its first ".dwg", in whatever case. A name without one leaves nothing but the extension.
ZelRmCString namedAfter(const std::wstring& drawingName, const wchar_t* extension) {
    // The search starts behind the folder, so a ".dwg" in a folder's name does not count. The
    // position found in the lower-case copy cuts the original: "Plan.v2.DWG" is cut at 7 and
    // becomes "Plan.v2.csv".
    const size_t cut = xoLower(drawingName).find(L".dwg", XoPath::folder(drawingName).size());
    return ZelRmCString((cut == std::wstring::npos ? std::wstring() : drawingName.substr(0, cut)) + extension);
}

ZelRmCString workingDrawingName() {
    ZelRmCString name;
    Zelu::getDrawingFileName(xodbWorkingDatabase(), name);  // Stays empty without a drawing.
    return name;
}

}  // namespace

void ZelVisualCompare::collectSpaceEntities(XoDbObjectIdArray& ids, bool isPaperSpace, const XoDbDatabase* database) {
    if (database)
        Zel::blockEntityIds(isPaperSpace ? database->paperSpaceId() : database->modelSpaceId(), ids);
}

ErrorStatus ZelVisualCompare::currentCamera(ZelVisualCamera& camera) {
    readEyeOfCurrentViewport(camera);
    XoGePoint2d screen;
    double height = 0;
    if (Zelu::getSysVar(Zel::Variable::kScreenSize, screen) != ErrorStatus::Ok ||
        Zelu::getSysVar(Zel::Variable::kViewHeight, height) != ErrorStatus::Ok)
        return ErrorStatus::InvalidInput;
    camera.fieldHeight = height;
    // Scaled by the screen's aspect ratio: a height of 10 on a screen of 1600 by 800 gives a width
    // of 20.
    camera.fieldWidth = height * screen.x / screen.y;
    return ErrorStatus::Ok;
}

void ZelVisualCompare::recordDatabase(const XoDbDatabase* database, bool isPaperSpace, ZelVisualFile& snapshot) {
    if (!database)
        return;
    readMergeOption(snapshot.options);
    recordSpace(database, isPaperSpace, snapshot);
}

ErrorStatus ZelVisualCompare::recordToFile(const wchar_t* path) {
    ZelVisualFile snapshot;
    recordSpace(xodbWorkingDatabase(), /*isPaperSpace=*/false, snapshot);
    return snapshot.writeFile(path);
}

ErrorStatus ZelVisualCompare::compareWithFile(ZelVisualFile& result, const wchar_t* path, bool drawsDifferences) {
    // Must precede recordSpace: with tree mode on, ZelStreamVisualFidelity::record can send curves
    // to a tree instead of the snapshot.
    const MapModeScope mapMode;
    ZelVisualFile current, baseline;
    recordSpace(xodbWorkingDatabase(), /*isPaperSpace=*/false, current);
    const ErrorStatus status = baseline.readFile(path);
    bool differ = false;
    baseline.compare(current, result, differ);
    if (drawsDifferences)
        drawDifferences(result);
    return status;
}

ErrorStatus ZelVisualCompare::writeReport(const ZelVisualFile& result) {
    return result.writeTextFile(namedAfter(workingDrawingName(), L".csv").c_str());
}

void ZelVisualCompare::snapshotFileName(const ZelRmCString& drawingName, ZelRmCString& path, bool askIfMissing) {
    path = namedAfter(drawingName, L".vif");
    // The derived path is also what the dialog starts with. Cancelling leaves it unchanged, so it
    // is cleared here to tell the caller that there is no file.
    if (askIfMissing && !XoFile::exists(path) && !browseSnapshotFile(/*isForOpening=*/true, path))
        path.clear();
}

void ZelVisualCompare::currentSnapshotFileName(ZelRmCString& path, bool askIfMissing) {
    snapshotFileName(workingDrawingName(), path, askIfMissing);
}

bool ZelVisualCompare::browseSnapshotFile(bool isForOpening, ZelRmCString& path, const wchar_t* title) {
    resbuf* answer = nullptr;
    if (xoedGetFileNavDialog(title ? title : L"Open Visual Fidelity File", path.c_str(), L"vif",
                             L"Visual Difference Files(*.vif)", isForOpening ? 0 : int{XoFileDialog::Save},
                             answer) != XoResult::Normal)
        return false;
    // The temporary owner lasts until the end of the statement, so the text can still be read
    // during the assignment.
    path = XoResbufPtr(answer)->text;
    return true;
}
