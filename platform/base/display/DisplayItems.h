// The display components of an object: the parts that it draws, each with its own look and marker.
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

// One display component of an object. Components have the markers 1 to 999.
class ZelDispItem : public XoRxObject {
    XO_CLASS(ZelDispItem)

public:
    using Graphics = std::function<void(ZelStreamVolo&)>;
    struct Look {
        bool isShown = true;
        XoDbObjectId layer;                      // null means the object's layer
        XoCmColor color = XoCmColor::byBlock();  // by block means the object's colour
        XoDbObjectId linetype;                   // null means the object's linetype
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

    virtual void draw(ZelStreamVolo& stream) const;  // calls the function that was given to the constructor

private:
    XoDbObjectId m_owner;
    std::wstring m_name;
    int64_t m_marker = 0;
    Graphics m_graphics;
    Look m_look;
};

// A component with a number for its kind, which decides how picks on overlapping components are resolved.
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

// A component that overlaps others on purpose. A pick on it is taken as it is, without resolving the overlap.
class ZelDispItemSkip : public ZelDispItem {
    XO_CLASS(ZelDispItemSkip)

public:
    using ZelDispItem::ZelDispItem;
};

using ZelDispItems = std::vector<std::unique_ptr<ZelDispItem>>;

// Finds the component of an object that has a given marker. The entity must outlive the context.
class ZelMarkerContext {
public:
    explicit ZelMarkerContext(const ZelDbEntity& entity);
    ~ZelMarkerContext();

    ZelDispItem* itemAt(int64_t marker) const;  // in the current view; null if no component has the marker
    // Returns the components that are shown in a viewport, which can be a viewport entity or a viewport table record.
    // A null id means the current view.
    std::vector<ZelDispItem*> items(XoDbObjectId viewport = {}) const;

private:
    const ZelDbEntity& m_entity;
    mutable std::map<XoDbObjectId, ZelDispItems> m_itemsOfViewport;  // filled on first use
};

namespace Zel {
// Converts a marker that the host reports for a pick into the object's own marker. Returns false, with `translated`
// unchanged, if both are the same. They always are here, because objects draw with their own markers.
bool translateMarker(XoDbObjectId object, int64_t marker, int64_t& translated);
}  // namespace Zel
