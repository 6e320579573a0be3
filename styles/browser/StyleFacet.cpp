/*
 * Lets the host read a style's name, display name, description and object type as properties of a
 * facet class. attach() registers that class, which makeMembers() fills, and then gives the
 * provider to the member query engine, whose getFacets() calls add the facet to objects that are
 * styles. A read goes through StyleProperty::getValue(), which checks the object's class and
 * leaves the value to valueOf() of the derived property.
 */
#include "styles/browser/StyleFacet.h"

#include "styles/browser/Style.h"
#include "ui/styles/StyleHelper.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kFacetName = L"ZelDiStyleFacet";

XoRxClass* facetClass = nullptr;
ZelDiStyleFacetProvider provider;

class StyleProperty : public XoRxProperty {
public:
    StyleProperty(const wchar_t* name, XoValueType type) : XoRxProperty(name, type, ZelDbStyle::desc()) {}

    ErrorStatus getValue(const XoRxObject* object, XoValue& value) const override {
        const auto* style = xoCast<ZelDbStyle>(object);
        // For an object that is not a style, value keeps what the caller had in it.
        if (!style)
            return ErrorStatus::WrongClass;
        value = valueOf(*style);
        return ErrorStatus::Ok;
    }

private:
    virtual XoValue valueOf(const ZelDbStyle& style) const = 0;
};

class ZelDiStyleNameProperty : public StyleProperty {
public:
    ZelDiStyleNameProperty() : StyleProperty(L"Name", XoValueType::String) {}
    XoValue valueOf(const ZelDbStyle& style) const override { return XoString(style.objectName().c_str()); }
};

class ZelDiStyleDisplayNameProperty : public StyleProperty {
public:
    ZelDiStyleDisplayNameProperty() : StyleProperty(L"DisplayName", XoValueType::String) {}
    XoValue valueOf(const ZelDbStyle& style) const override { return XoString(style.displayName().c_str()); }
};

class ZelDiStyleDescProperty : public StyleProperty {
public:
    ZelDiStyleDescProperty() : StyleProperty(L"Description", XoValueType::String) {}
    XoValue valueOf(const ZelDbStyle& style) const override { return XoString(style.description().c_str()); }
};

class ZelDiAssociatedObjectTypeProperty : public StyleProperty {
public:
    ZelDiAssociatedObjectTypeProperty() : StyleProperty(L"AssociatedObjectType", XoValueType::TextPointer) {}
    XoValue valueOf(const ZelDbStyle& style) const override {
        const ZelStyleRegisterData* record = ZelStyleHelper::theHelper().findRegisterData(style.isA());
        // The && binds tighter than the ?:, so className is null both when the style's class has
        // no register record and when the record has no object class.
        const wchar_t* className = record && record->objectClass() ? record->objectClass()->name() : nullptr;
        return className;
    }
};

}  // namespace

void ZelDiImpStyle::makeMembers(XoRxClass* facet) {
    facet->addMember(new ZelDiStyleNameProperty);
    facet->addMember(new ZelDiStyleDisplayNameProperty);
    facet->addMember(new ZelDiStyleDescProperty);
    facet->addMember(new ZelDiAssociatedObjectTypeProperty);
}

void ZelDiStyleFacetProvider::attach() {
    // detach() leaves the class registered, so a later attach() finds its own class here and only
    // adds the provider again. A class of this name other than facetClass was registered by
    // someone else, and its members can't be relied on.
    const XoRxClass* existing = xorxFindClass(kFacetName);
    if (!existing)
        newXoRxClass(kFacetName, L"XoRxObject", nullptr, 0, nullptr, kZelCoreName, &ZelDiImpStyle::makeMembers,
                     &facetClass);
    else if (existing != facetClass)
        xorx_abort(L"Class mismatch");
    XoRxMemberQueryEngine::theEngine()->addFacetProvider(&provider);
}

void ZelDiStyleFacetProvider::detach() {
    XoRxMemberQueryEngine::theEngine()->removeFacetProvider(&provider);
}

void ZelDiStyleFacetProvider::getFacets(const XoRxObject* object, std::vector<XoRxClass*>& facets) {
    // The engine gets the provider only at the end of attach(), when facetClass is already set.
    // Objects of other classes leave the list as it was.
    if (xoCast<ZelDbStyle>(object))
        facets.push_back(facetClass);
}
