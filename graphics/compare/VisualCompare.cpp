/*
 * Records what two drawings draw, compares the curves and lets the user look through the
 * differences. The baseline is recorded first, because its unit and its active space decide how
 * the other drawing is recorded. In memory both steps run in one call. With documents,
 * compareInDocuments keeps the recordings in the file's shared state and sends a command; the
 * entry that runs next finds them there and goes on to report. That function stops early if both
 * recordings are alike, and otherwise moves the curves out of the trees into a ZelVDiffResult.
 */
#include "graphics/compare/VisualCompare.h"

#include "app/subsystems/Graphics.h"
#include "base/session/DrawingEvents.h"
#include "base/units/Units.h"
#include "graphics/compare/CompareDocuments.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/CompareTexts.h"
#include "graphics/compare/Snapshots.h"
#include "graphics/compare/VDiffResult.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "host/ap/FileDialog.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/gs/Screen.h"
#include "host/rx/LibraryRange.h"
#include "system/files/Path.h"
#include "system/process/Memory.h"
#include "ui/prompts/PrValues.h"
#include "util/documents/Documents.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;
using namespace ZelVisualCompare;
namespace Text = ZelCompareText;

namespace {

constexpr int kFileDialogFlags = 32;

// The baseline has its own pointer so that report can free it before the review. The validate
// recording must stay, because its tree owns data that the result shows.
struct Recordings {
    std::unique_ptr<ZelVisualFile> baseline = std::make_unique<ZelVisualFile>();
    ZelVisualFile validate;
    bool isPaperSpace = false;
    int unit = Zel::kNoUnit;  // Of the baseline. The other drawing is converted to it, so that sizes are compared.
};

struct {
    std::unique_ptr<Recordings> awaitingSecondPhase;
    CompareHandler handler = nullptr;
    ZelRmCString lastDialogPath, lastTypedName;
} state;

// Returns an empty path, after printing a message, if there is no such file.
ZelRmCString existingDrawing(const ZelRmCString& name) {
    const ZelRmCString path = XoPath::typed(name, {L".dwg", L".dxf"});
    if (XoFile::exists(path))
        return path;
    zelPrintFailure(Text::kCannotReadDrawing, path);
    return {};
}

std::unique_ptr<Recordings> recordBaseline(const ZelRmCString& name) {
    ensureDocumentOpen(name, isCompareCopy(name));
    // The baseline must be active before anything is read, because the space, the unit and the
    // curves below all come from the working database.
    if (!activateDocument(name)) {
        zelPrintFailure(Text::kCannotReadDrawing, name);
        return nullptr;
    }
    auto recordings = std::make_unique<Recordings>();
    recordings->isPaperSpace = Zelu::isPaperSpaceActive(xodbWorkingDatabase());
    recordings->unit = zelBaseUnitCode(xodbWorkingDatabase());
    recordDatabase(xodbWorkingDatabase(), recordings->isPaperSpace, *recordings->baseline);
    return recordings;
}

void recordValidate(const XoDbDatabase* drawing, Recordings& recordings) {
    // Set before the recording, so that a line of 1 inch can match one of 25.4 mm in the baseline.
    recordings.validate.scale = Zel::unitFactor(zelBaseUnitCode(drawing), recordings.unit);
    recordDatabase(drawing, recordings.isPaperSpace, recordings.validate);
}

bool recordFromFile(const ZelRmCString& path, Recordings& recordings) {
    XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
    if (drawing.readDwgFile(path.c_str()) != ErrorStatus::Ok || drawing.closeInput() != ErrorStatus::Ok)
        return false;
    xoedXrefResolve(&drawing);  // A reference that is missing draws nothing, as it would on the screen.
    zelBaseOpenedDrawing(&drawing, false);
    bringUpToDate(drawing);
    recordValidate(&drawing, recordings);
    return true;
}

// Opens the other drawing as a document and makes it current. In the end the baseline is active again, and the other
// document is closed unless the user had it open.
class OtherDocument {
public:
    // Looks for the document before opening it, since afterwards it would seem to have been open
    // all along. m_baseline has its value by then, so it is the document that was current before.
    explicit OtherDocument(const ZelRmCString& path) : m_wasOpen(Zelu::findDocument(path) != nullptr) {
        ensureDocumentOpen(path, isCompareCopy(path));
        m_document = Zelu::findDocument(path);
        if (m_document)
            m_documents.setCurDocument(m_document);
    }
    ~OtherDocument() {
        if (!m_document)
            return;
        if (!m_wasOpen) {
            m_document->clearDbmod();
            zelBaseReportStatus(m_documents.closeDocument(m_document));
        }
        m_documents.activateDocument(m_baseline);
    }
    OtherDocument(const OtherDocument&) = delete;
    OtherDocument& operator=(const OtherDocument&) = delete;

    const XoDbDatabase* drawing() const { return m_document ? m_document->database() : nullptr; }

private:
    XoApDocManager& m_documents = *xoapDocManager();
    XoApDocument* const m_baseline = m_documents.curDocument();
    const bool m_wasOpen;
    XoApDocument* m_document = nullptr;
};

bool recordFromDocument(const ZelRmCString& path, Recordings& recordings) {
    const OtherDocument document(path);
    if (document.drawing())
        recordValidate(document.drawing(), recordings);
    return document.drawing() != nullptr;
}

// Returns null, after printing why, if either drawing cannot be recorded.
std::unique_ptr<Recordings> recordBoth(const ZelRmCString& baseline, const ZelRmCString& validate,
                                       bool (*recordOther)(const ZelRmCString&, Recordings&)) {
    if (baseline.isEmpty() || validate.isEmpty())
        return nullptr;
    const ZelRmCString path = existingDrawing(validate);
    std::unique_ptr<Recordings> recordings = path.isEmpty() ? nullptr : recordBaseline(baseline);
    // Null recordings pass through here, as existingDrawing or recordBaseline has printed the
    // reason already. Only a failure to record the other drawing goes on to the message below.
    if (!recordings || recordOther(path, *recordings))
        return recordings;
    const bool isExchangeFile = xoEqualNoCase(XoPath::extension(path), L".dxf");
    zelPrintFailure(isExchangeFile ? Text::kCannotCompareExchangeFile : Text::kCannotReadDrawing, path);
    return nullptr;
}

// Removes the differences from the screen at the end of the review, even if it is cancelled.
struct DisplayScope {
    ~DisplayScope() {
        const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The screen can need a little.
        ZelVDiffDisplay::eraseAllDrawables();
        xoedRedraw(nullptr, 0);
    }
};

bool reportResult(bool differ, const ZelVDiffDisplay& result) {
    if (!differ) {
        zelPrint(Text::kNoDifference);
        return true;
    }
    zelPrint(Text::kDrawingsDiffer);
    // Has to exist before the review starts, so that its destructor clears the screen once the
    // review has returned, whatever the answer.
    const DisplayScope display;
    return result.reviewDifferences();
}

// Returns nothing without a tree. Trees need much memory, so this should be done for one recording after the other.
std::optional<ZelVDiffCurves> takeCurves(const ZelVisualFile& recording) {
    // The call to tree first adds and merges curves that are still waiting. The tree then gives up
    // its nodes but keeps the curves' data, so the recording must live as long as the curves are
    // in use.
    if (ZelVDiffSpatialTree* const tree = recording.tree())
        return std::move(*tree).takeCurves();
    return {};
}

bool report(std::unique_ptr<Recordings> recordings) {
    if (!recordings)
        return false;
    if (recordings->isPaperSpace)
        zelPrint(Text::kPaperSpaceCompared);
    // This needs no nodes, so it comes before takeCurves, which may have to build them. Equal
    // drawings that were recorded in another order are not noticed here and go through the full
    // comparison.
    if (recordings->baseline->hasRecordedLike(recordings->validate)) {
        zelPrint(Text::kNoDifference);
        return true;
    }
    std::optional<ZelVDiffCurves> baseline = takeCurves(*recordings->baseline);
    std::optional<ZelVDiffCurves> validate = takeCurves(recordings->validate);
    if (!baseline || !validate)
        return false;
    // The order matters: the result relies on the data of its first argument but copies what it
    // needs of the second, so only the baseline may be freed on the next line.
    const ZelVDiffResult result(std::move(*validate), std::move(*baseline));
    recordings->baseline.reset();  // The review needs much memory, and this no more.
    return reportResult(result.hasDifferences(), result);
}

}  // namespace

// --- Entries ---

ZelRmCString ZelVisualCompare::askValidateDrawing() {
    resbuf* answer = nullptr;
    if (xoedGetFileNavDialog(zelText(Text::kFileDialogTitle).c_str(), state.lastDialogPath.c_str(), L"dwg",
                             L"ZelVisualCompareFileOpen", kFileDialogFlags, answer) != XoResult::Normal)
        return {};
    state.lastDialogPath = XoResbufPtr(answer)->text;
    return state.lastDialogPath;
}

bool ZelVisualCompare::compareWithDialog() {
    if (isSecondPhaseDue())
        return compareDrawings({}, {});
    const ZelRmCString baseline = currentDrawingName();
    return compareDrawings(baseline, askValidateDrawing());
}

void ZelVisualCompare::compareWithPrompt() {
    if (isSecondPhaseDue()) {
        compareDrawings({}, {});
        return;
    }
    const ZelRmCString baseline = currentDrawingName();
    ZelRmCString message = zelText(Text::kOtherDrawing);
    if (!state.lastTypedName.isEmpty())
        message += xoFormat(L" <%s>", state.lastTypedName);
    ZelUiPrString prompt(message, /*allowSpaces=*/true);
    if (prompt.go() != PromptResult::Value)
        return;
    // An empty answer keeps the name shown in the brackets. If there is none yet, the empty name
    // makes recordBoth stop without a message.
    if (!prompt.value().isEmpty())
        state.lastTypedName = prompt.value();
    compareDrawings(baseline, state.lastTypedName);
}

static const XoRxLeftoverCheck kForgetsHandler(L"a compare handler", [](const XoRxLibraryRange& library) {
    // The handler is a bare function pointer, so it must not outlive the library that holds its
    // code. The result is the number of handlers dropped, 0 or 1.
    const bool isGone = state.handler && library.owns(state.handler);
    if (isGone)
        setCompareHandler(nullptr);
    return size_t{isGone};
});

void ZelVisualCompare::setCompareHandler(CompareHandler handler) {
    state.handler = handler;
}

// --- Comparing ---

bool ZelVisualCompare::compareDrawings(const ZelRmCString& baseline, const ZelRmCString& validate) {
    // The handler also gets empty names and reports nothing back, so the result tells only whether
    // there was a name to compare with.
    if (state.handler) {
        state.handler(baseline, validate);
        return !validate.isEmpty();
    }
    return openDocumentsMode() || isSecondPhaseDue() ? compareInDocuments(baseline, validate)
                                                     : compareInMemory(baseline, validate);
}

bool ZelVisualCompare::compareInMemory(const ZelRmCString& baseline, const ZelRmCString& validate) {
    state.awaitingSecondPhase.reset();
    return report(recordBoth(baseline, validate, &recordFromFile));
}

bool ZelVisualCompare::compareInDocuments(const ZelRmCString& baseline, const ZelRmCString& validate) {
    // Moving the recordings out clears the shared state, so the next entry starts a new compare.
    // In the first phase, true means only that both drawings are recorded and the command is sent.
    if (isSecondPhaseDue())
        return report(std::move(state.awaitingSecondPhase));
    state.awaitingSecondPhase = recordBoth(baseline, validate, &recordFromDocument);
    if (isSecondPhaseDue())
        xoapDocManager()->executeString(xoapCurrentDocument(), L"ZelVCompare\n");
    return isSecondPhaseDue();
}

bool ZelVisualCompare::compareAndReport(ZelVisualFile& baseline, ZelVisualFile& validate) {
    ZelVDiffSpatialTree* const tree = validate.tree();
    if (!tree || !baseline.tree())
        return false;
    // Here the validate tree is both operand and result: compareWith copies into it what only the
    // baseline has, and flags its nodes for the review.
    tree->compareWith(baseline.tree());
    return reportResult(tree->differenceCount() > 0, *tree);
}

bool ZelVisualCompare::isSecondPhaseDue() {
    return state.awaitingSecondPhase != nullptr;
}

void ZelVisualCompare::closeCompare() {
    state.awaitingSecondPhase.reset();
    ZelVDiffSpatialTree::eraseAllDrawables();
}

// closeCompare leaves the handler set, so it is dropped separately.
void stopVisualCompare() {
    closeCompare();
    setCompareHandler(nullptr);
}
