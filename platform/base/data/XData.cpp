#include "base/data/XData.h"

#include "host/db/Database.h"
#include "host/db/ExtendedData.h"
#include "host/db/Object.h"
#include "host/db/Opened.h"
#include "host/db/filing/DxfCodes.h"
#include "host/rx/ResultBuffer.h"

using Volo::ErrorStatus;

namespace {

namespace ExtendedData = XoDbDxfCode::ExtendedData;

}  // namespace

ZelXDataAccess::ZelXDataAccess(const wchar_t* application, XoDbDatabase* db, Mode mode) : m_application(application) {
    if (mode == Mode::Write && db)
        xodbRegApp(application, db);
}

std::optional<int32_t> ZelXDataAccess::integer(int16_t key) const {
    const auto at = m_items.find(key);
    const auto* value = at == m_items.end() ? nullptr : std::get_if<int32_t>(&at->second);
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<ZelRmCString> ZelXDataAccess::text(int16_t key) const {
    const auto at = m_items.find(key);
    const auto* value = at == m_items.end() ? nullptr : std::get_if<ZelRmCString>(&at->second);
    return value ? std::optional(*value) : std::nullopt;
}

bool ZelXDataAccess::read(const XoDbObject& object) {
    m_items.clear();
    const XoResbufPtr chain(object.extendedData(m_application.c_str()));
    int16_t key = 0;
    for (const resbuf* item = chain.get(); item; item = item->next) {
        if (item->type == ExtendedData::Short)
            key = item->int16;
        else if (item->type == ExtendedData::Long)
            m_items[key] = static_cast<int32_t>(item->int64);
        else if (item->type == ExtendedData::Text)
            m_items[key] = ZelRmCString(item->text);
    }
    return chain != nullptr;
}

ErrorStatus ZelXDataAccess::write(XoDbObject& object) const {
    XoResbufPtr chain(xoutBuildList(ExtendedData::Application, m_application.c_str(), 0));
    resbuf* last = chain.get();
    const auto append = [&](resbuf* items) {
        last->next = items;
        while (last->next)
            last = last->next;
    };
    for (const auto& [key, value] : m_items) {
        if (const auto* integer = std::get_if<int32_t>(&value))
            append(xoutBuildList(ExtendedData::Short, key, ExtendedData::Long, *integer, 0));
        else
            append(
                xoutBuildList(ExtendedData::Short, key, ExtendedData::Text, std::get<ZelRmCString>(value).c_str(), 0));
    }
    return object.setExtendedData(chain.get());
}
