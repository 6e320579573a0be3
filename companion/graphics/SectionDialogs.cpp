// The dialogs that generating a section needs.
#include "base/entity/MassElem.h"
#include "companion/dialogs/DialogRow.h"
#include "system/ui/TaskDialog.h"
#include "util/dialogs/GraphicsDialogs.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kProgressDialog = L"ZelUiDlgProgressCancel";

// Prints its title. A script cancels it with "%answer ZelUiDlgProgressCancel cancel".
class ProgressWindow : public ZelUiProgressWindow {
public:
    void setTitle(const wchar_t* text) override {
        // A null or empty title leaves no note in the script's output.
        if (text && *text)
            XoUiScript::instance().note(text);
    }
    void setMessage(const wchar_t*) override {}
    void setPosition(int, int) override {}
    void setRange(int) override {}
    int cancelRequested() override {
        XoUiScript& script = XoUiScript::instance();
        // The question is put only while the script expects one of this kind, so a script that
        // says nothing about the window is not held up. Any button but Cancel leaves the matter
        // open for the next call. Once cancelled, the window stays so and asks no more.
        if (!m_wasCancelled && script.expects(kProgressDialog)) {
            XoUiQuestion question;
            question.kind = kProgressDialog;
            m_wasCancelled = script.ask(question).button == static_cast<int32_t>(WqButton::Cancel);
        }
        return m_wasCancelled;
    }
    void finish(bool) override {}
    bool wasCancelled() override { return m_wasCancelled; }
    void close() override {}
    void begin(int) override {}

private:
    bool m_wasCancelled = false;
};

// A record that already has its window keeps it.
ErrorStatus showProgress(ZelUiDlgProgressCancelParams& record) {
    // The ownership flag is set only together with a window made here. For a window that came with
    // the record, the flag stays as it was.
    if (!record.progress) {
        record.progress = new ProgressWindow;
        record.ownsProgress = true;
    }
    return ErrorStatus::Ok;
}
const ZelDialogRow kProgress(kProgressDialog, &showProgress);

// Fills in the class alone and leaves the rest of the record as it came.
ErrorStatus nameMassElementClass(ZelDbMassElemParams& record) {
    record.massElementClass = ZelDbMassElem::desc();
    return ErrorStatus::Ok;
}
const ZelDialogRow kMassElement(L"ZelDbMassElem", &nameMassElementClass);

// Accepts the record as it is.
ErrorStatus generateSection(ZelUiDlgGenerateSectionParams&) {
    return ErrorStatus::Ok;
}
const ZelDialogRow kGenerateSection(L"ZelUiDlgGenerateSection", &generateSection);

}  // namespace
