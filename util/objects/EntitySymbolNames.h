// The names of an entity's symbols as strings of the host's heap. The caller frees them with xoutDelString.
#pragma once

class XoDbEntity;

// Both return null for a null entity, and if the name can't be read.
wchar_t* entityLayerName(const XoDbEntity* entity);
wchar_t* entityLinetypeName(const XoDbEntity* entity);
