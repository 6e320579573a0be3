#include "base/app/Messages.h"

#include "system/resources/ResourceModule.h"
#include "system/ui/UiScript.h"

namespace {

constexpr int32_t kStatusMessage = 13498;

}  // namespace

ZelRmCString Zel::loadText(const wchar_t* appName, int32_t number) {
    const XoResourceModule* resources = ZelRm::GetResourceHandle(appName);
    return resources ? resources->loadString(number) : ZelRmCString();
}

void Zel::showFailure(const ZelRmCString& text) {
    XoUiQuestion question;
    question.kind = XoUiScript::kTaskDialog;
    question.texts = {text};
    question.buttons = {{1, L"OK"}};
    question.defaultButton = 1;
    XoUiScript::instance().ask(question);
    xoutNoteFailure(text);
}

void zelBaseReportStatus(Volo::ErrorStatus status) {
    if (status != Volo::ErrorStatus::Ok)
        xoutReportFailure(xoFormat(Zel::loadText(L"ZelBase80", kStatusMessage), voloErrorStatusText(status)));
}
