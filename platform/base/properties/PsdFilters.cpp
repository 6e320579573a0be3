/*
 * Decides whether a property set definition applies to an object. The constructors copy the
 * definition's criteria through readDefinition, and the later questions are answered from that
 * copy without opening the definition again. appliesTo checks the class before the
 * classifications, which require opening the object or its style. rejects is not simply the
 * opposite of appliesTo: it also answers false when the criteria are not known well enough.
 */
#include "base/properties/PsdFilters.h"

#include "base/entity/DbEntity.h"
#include "base/properties/PropertySetDef.h"
#include "host/db/Opened.h"

namespace {

// Returns whether `node` is `ancestor` or lies below it.
bool isAtOrBelow(XoDbObjectId node, XoDbObjectId ancestor) {
    std::set<XoDbObjectId> visited;  // the parents in a damaged drawing may form a ring
    // A node counts as below itself, so equal ids end the loop at once. In a ring the second visit
    // to a node fails to insert, and the result is false unless the ancestor was met before.
    while (node != ancestor && visited.insert(node).second) {
        const XoDbOpened<ZelDbClassification> opened(node);
        if (!opened)
            return false;
        node = opened->parent();
    }
    return node == ancestor;
}

}  // namespace

ZelPsdFilters::ZelPsdFilters(const ZelDbPropertySetDef& definition) {
    readDefinition(definition);
}

ZelPsdFilters::ZelPsdFilters(XoDbObjectId definition) {
    if (const XoDbOpened<ZelDbPropertySetDef> opened(definition); opened)
        readDefinition(*opened);
}

void ZelPsdFilters::readDefinition(const ZelDbPropertySetDef& definition) {
    m_classNames.insert(definition.appliesTo().begin(), definition.appliesTo().end());
    m_classifications = definition.classificationFilter();
    m_isStyleBased = definition.isStyleBased();
    m_appliesToAll = definition.appliesToAll();
    m_wasRead = true;
}

const std::set<const XoRxClass*>& ZelPsdFilters::resolvedClasses() const {
    // Class names are resolved on first use rather than in the constructor, so a module loaded in
    // between still counts. Once one name is found the set is kept, and the others are not looked
    // up again.
    if (m_resolvedClasses.empty())
        for (const ZelRmCString& name : m_classNames)
            if (const XoRxClass* const found = xorxFindClass(name.c_str()))
                m_resolvedClasses.insert(found);
    return m_resolvedClasses;
}

bool ZelPsdFilters::appliesToClass(const XoRxClass* objectClass) const {
    const auto isBase = [&](const XoRxClass* named) { return objectClass && objectClass->isDerivedFrom(named); };
    return m_appliesToAll || std::ranges::any_of(resolvedClasses(), isBase);
}

bool ZelPsdFilters::appliesTo(XoDbObjectId object) const {
    // Comes first because a definition that applies to all would otherwise accept erased objects.
    // Such a definition also skips the classification filter below.
    if (object.isErased())
        return false;
    return m_appliesToAll || (appliesToClass(object.runtimeClass()) && !isExcludedByClassification(object));
}

bool ZelPsdFilters::rejects(XoDbObjectId object) const {
    // Names without a single known class leave the answer open. An empty list of names is
    // different: it is a clear statement, and the definition rejects every object unless it
    // applies to all.
    const bool knowsNoClass = !m_classNames.empty() && resolvedClasses().empty();
    return m_wasRead && !knowsNoClass && !appliesTo(object);
}

bool ZelPsdFilters::isExcludedByClassification(XoDbObjectId object) const {
    if (!m_classifications)
        return false;
    XoDbObjectId styleId = object;
    if (const XoDbOpened<ZelDbEntity> entity(object); entity) {
        // Classifications of the entity decide alone, and its style is not asked even if none of
        // them match. An object that is no entity is taken for a style itself.
        if (entity->classifications())
            return !matchesAny(entity->classifications());
        styleId = entity->styleId();
    }
    const XoDbOpened<ZelDbStyle> style(styleId);
    // With a filter set, a style that cannot be opened or has no classifications is excluded.
    return !style || !matchesAny(style->classifications());
}

bool ZelPsdFilters::matchesAny(const ZelClassificationArray* classifications) const {
    return classifications && std::ranges::any_of(*classifications, [this](XoDbObjectId id) {
               return m_classifications->contains(id) || matchesAcrossDatabases(id);
           });
}

bool ZelPsdFilters::matchesAcrossDatabases(XoDbObjectId classification) const {
    const XoDbOpened<ZelDbClassification> foreign(classification);
    // The filter is tested here too because this method is public and can be called without the
    // check in isExcludedByClassification.
    if (!foreign || !m_classifications)
        return false;
    return std::ranges::any_of(*m_classifications, [&](XoDbObjectId wantedId) {
        const XoDbOpened<ZelDbClassification> wanted(wantedId);
        if (!wanted || wanted->database() == foreign->database() ||
            wanted->definitionName() != foreign->definitionName())
            return false;
        const XoDbOpened<ZelDbClassificationDef> tree(wanted->definitionId());
        // The foreign name is looked up in the tree of this drawing, and the walk upwards uses
        // this drawing's parents. If the filter holds "Walls" and the foreign classification is
        // "Exterior", it matches if "Exterior" lies below "Walls" here, wherever it lies in its
        // own drawing.
        return tree && isAtOrBelow(tree->find(foreign->name()), wantedId);
    });
}

bool ZelPsdFilters::differsFrom(const ZelPsdFilters& other) const {
    // Compares the names and not the resolved classes, so loading a module does not count as a
    // difference.
    return m_isStyleBased != other.m_isStyleBased || m_appliesToAll != other.m_appliesToAll ||
           m_classNames != other.m_classNames ||
           ZelClassificationArray::differs(m_classifications.get(), other.m_classifications.get());
}
