#include "util/objects/DetailComponents.h"

#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/DxfCodes.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

namespace {

// The extended data consists of two texts that describe the component, then two numbers and a name that identify it.
struct DetailComponent {
    int32_t first = 0, second = 0;
    std::wstring name;

    bool isSame(const DetailComponent& other) const {
        return first == other.first && second == other.second && xoEqualNoCase(name, other.name);
    }
};

namespace ExtendedData = XoDbDxfCode::ExtendedData;

std::optional<DetailComponent> detailComponentOf(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id);
    const XoResbufPtr data(entity ? entity->extendedData(L"ZEL_DTLCOMP_INFO") : nullptr);
    std::vector<const resbuf*> values;
    for (const resbuf* item = data ? data->next : nullptr; item; item = item->next)
        values.push_back(item);
    const auto isText = [&values](size_t at) { return values[at]->type == ExtendedData::Text; };
    const auto isInteger = [&values](size_t at) {
        return values[at]->type == ExtendedData::Short || values[at]->type == ExtendedData::Long;
    };
    if (values.size() < 5 || !isText(0) || !isText(1) || !isInteger(2) || !isInteger(3) || !isText(4))
        return {};
    const auto integer = [&values](size_t at) {
        return values[at]->type == ExtendedData::Short ? values[at]->int16 : static_cast<int32_t>(values[at]->int64);
    };
    return DetailComponent{integer(2), integer(3), values[4]->text};
}

}  // namespace

bool Zelu::haveSameDetailComponent(const XoDbObjectIdArray& ids) {
    const std::optional<DetailComponent> first = ids.isEmpty() ? std::nullopt : detailComponentOf(ids.front());
    return first && std::all_of(ids.begin(), ids.end(), [&first](XoDbObjectId id) {
               const std::optional<DetailComponent> component = detailComponentOf(id);
               return component && component->isSame(*first);
           });
}
