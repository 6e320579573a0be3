// The parts that an object draws, each with a look and a marker of its own.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/display/Markers.h"
#include "host/gi/DrawContext.h"
#include "host/rx/Class.h"

class XoDbEntity;
class ZelDbEntity;
class ZelStreamVolo;

// One display component of one object. Components have the markers 1 to 999.
class ZelDispItem : public XoRxObject {
    XO_CLASS(ZelDispItem)

public:
    using Graphics = std::function<void(ZelStreamVolo&)>;
    struct Look {
        bool isShown = true;
        XoDbObjectId layer;                      // null: the object's
        XoCmColor color = XoCmColor::byBlock();  // by block: the object's
        XoDbObjectId linetype;                   // null: the object's
        double linetypeScale = 1;
        int lineweight = XoGiTraits::kLineweightByBlock;
    };

    ZelDispItem() = default;
    ZelDispItem(XoDbObjectId owner, std::wstring name, int64_t marker, Graphics graphics = {})
        : m_owner(owner), m_name(std::move(name)), m_marker(marker), m_graphics(std::move(graphics)) {}

    XoDbObjectId owner() const { return m_owner; }
    const std::wstring& name() const { return m_name; }
    int64_t marker() const { return m_marker; }
    Look& look() { return m_look; }
    const Look& look() const { return m_look; }

    virtual void draw(ZelStreamVolo& stream) const;  // the graphics given to the constructor

private:
    XoDbObjectId m_owner;
    std::wstring m_name;
    int64_t m_marker = 0;
    Graphics m_graphics;
    Look m_look;
};

// A component of one of several kinds.
class ZelDispItemTyped : public ZelDispItem {
    XO_CLASS(ZelDispItemTyped)

public:
    ZelDispItemTyped() = default;
    ZelDispItemTyped(XoDbObjectId owner, std::wstring name, int64_t marker, int32_t kind, Graphics graphics = {})
        : ZelDispItem(owner, std::move(name), marker, std::move(graphics)), m_kind(kind) {}
    int32_t kind() const { return m_kind; }

private:
    int32_t m_kind = 0;
};

// A component that overlaps others on purpose: picks on it are taken as they come.
class ZelDispItemSkip : public ZelDispItem {
    XO_CLASS(ZelDispItemSkip)

public:
    using ZelDispItem::ZelDispItem;
};

using ZelDispItems = std::vector<std::unique_ptr<ZelDispItem>>;

// Finds the component of an object that a marker names.
class ZelMarkerContext {
public:
    explicit ZelMarkerContext(const ZelDbEntity& entity);  // as the current view shows it
    ~ZelMarkerContext();

    ZelDispItem* itemAt(int64_t marker) const;  // null for a marker without one
    // As a viewport shows it: the null id for the current view, else a viewport entity or record.
    std::vector<ZelDispItem*> items(XoDbObjectId viewport = {}) const;

private:
    const ZelDbEntity& m_entity;
    mutable std::map<XoDbObjectId, ZelDispItems> m_itemsOfViewport;  // made when first asked for
};

namespace Zel {
// The marker by which an object calls the part that the screen calls `marker`. False, `translated` unchanged: markers
// are the objects' own already.
bool translateMarker(XoDbObjectId object, int64_t marker, int64_t& translated);
}  // namespace Zel
