// Turns a text into the attribute definition of a tag: it looks like the text, has the text as its default, and shows
// the named property.
#pragma once

#include <memory>

#include "host/db/entities/Attribute.h"

std::unique_ptr<XoDbAttributeDefinition> attributeDefinitionFromText(const XoDbText& text,
                                                                     const ZelRmCString& definition,
                                                                     const ZelRmCString& property);
// The lines are joined without separators.
std::unique_ptr<XoDbAttributeDefinition> attributeDefinitionFromMText(const XoDbMText& text,
                                                                      const ZelRmCString& definition,
                                                                      const ZelRmCString& property);

struct ZelRunningText {
    ZelRmCString text;
    double widthFactor = 1;  // of the last fragment
};
// Returns true, to go on with the next fragment, unless an argument is null.
bool appendMTextFragment(const XoDbMText::Fragment* fragment, ZelRunningText* running);
