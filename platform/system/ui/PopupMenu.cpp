#include "system/ui/PopupMenu.h"

#include "system/resources/Menu.h"
#include "system/ui/UiScript.h"

namespace {

void list(CMenu& menu, XoUiQuestion& question) {
    for (int i = 0; i < menu.count(); ++i) {
        const uint32_t state = menu.stateAt(i);
        const std::wstring text = menu.textAt(i) + (state & kMenuChecked ? L" (checked)" : L"");
        if (state & kMenuSeparator)
            continue;
        if (CMenu* const subMenu = menu.subMenuAt(i); subMenu && !(state & kMenuGreyed))
            list(*subMenu, question);
        else if (subMenu || state & (kMenuGreyed | kMenuDisabled))
            question.texts.push_back(text + L" (greyed)");
        else
            question.buttons.push_back({menu.idAt(i), text});
    }
}

}  // namespace

int32_t xoTrackPopupMenu(CMenu& menu) {
    XoUiQuestion question;
    question.kind = XoUiScript::kMenu;
    list(menu, question);
    return XoUiScript::instance().ask(question).button;
}
