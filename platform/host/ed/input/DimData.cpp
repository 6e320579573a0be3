#include "host/ed/input/DimData.h"

#include "host/db/entities/Dimension.h"
#include "host/ed/Variables.h"
#include "host/gs/ViewState.h"

XoEdDimData::XoEdDimData() = default;
XoEdDimData::~XoEdDimData() = default;

bool XoEdDimData::isShown() const {
    if ((flags & kHidden) || XoRxVariablesDictionary::theDictionary()->getInt16(L"DYNMODE") <= 0)
        return false;
    return !(flags & kHiddenWhileZero) || !dimension ||
           std::abs(dimension->measurement()) > XoGeContext::gTol.equalPoint;
}

namespace {
bool takesValues(const std::shared_ptr<XoEdDimData>& data) {
    return data && data->isShown() && data->isEditable();
}
}  // namespace

std::shared_ptr<XoEdDimData> XoEdDimFocus::find(const XoEdDimDataArray& list) {
    std::vector<uint32_t> flags;
    for (const auto& data : list)
        flags.push_back(data ? data->flags : 0);
    const auto chosen = m_chosen.lock();
    if (chosen && list.contains(chosen) && takesValues(chosen) && flags == m_flags)
        return chosen;

    auto found = std::find_if(list.begin(), list.end(), [](const auto& data) {
        return takesValues(data) && (data->flags & XoEdDimData::kFocal);
    });
    if (found == list.end())
        found = std::find_if(list.begin(), list.end(), &takesValues);
    m_flags = std::move(flags);
    m_chosen = found == list.end() ? nullptr : *found;
    return m_chosen.lock();
}

void XoEdDimFocus::next(const XoEdDimDataArray& list) {
    const int from = list.find(find(list));
    for (int step = 1; from >= 0 && step <= list.length(); ++step) {
        const auto& data = list[static_cast<size_t>((from + step) % list.length())];
        if (takesValues(data)) {
            m_chosen = data;
            return;
        }
    }
}

bool xoedDynDimTextData(const XoDbDimension* dimension, const XoGePoint3d& point, const wchar_t* text, const wchar_t*,
                        bool, XoEdPixelBox& out) {
    constexpr double kWidth = 8, kHeight = 16;  // The size of a character in pixels.
    if (!dimension || XoRxVariablesDictionary::theDictionary()->getInt16(L"DYNMODE") <= 0)
        return false;
    const std::wstring shown = text ? std::wstring(text) : std::wstring(dimension->shownText());
    const XoGePoint3d middle = XoGsViewState::current().worldToPixels() * point;
    const double halfWidth = kWidth * static_cast<double>(shown.size()) / 2;
    out = {middle.x - halfWidth, middle.y - kHeight / 2, middle.x + halfWidth, middle.y + kHeight / 2};
    return true;
}
