// Identifiers of classes and interfaces that are declared in other folders or not at all.
#pragma once

#include "system/com/Guid.h"

namespace XoIds {

// Interfaces of the automation objects that wrap the objects of a drawing.
inline constexpr XoGuid kVoloBaseObject{"{5F3C54C0-49E1-11CF-93D5-0800099EB3B7}"};
inline constexpr XoGuid kVoloBaseObject2{"{ADAAAEC4-C7FE-11D5-8D60-0010830243CE}"};
inline constexpr XoGuid kBoundSpaces{"{E8CCE305-BF69-431B-9153-1FF0DEF8F613}"};
inline constexpr XoGuid kPaletteRefresh{"{DD91DEDB-2A60-47DF-AAC3-8EBFE1599CE2}"};
inline constexpr XoGuid kZelMVBlockRef{"{E8CCE30B-BF69-431B-9153-1FF0DEF8F613}"};
inline constexpr XoGuid kZelMaskBlockRef{"{E8CCE309-BF69-431B-9153-1FF0DEF8F613}"};
inline constexpr XoGuid kZelPolygon{"{70AB5B86-4A39-4EC4-AE9D-C2F28E202EB4}"};
inline constexpr XoGuid kZelLayoutGrid2D{"{C7B83755-F90E-4C79-A52E-9B0B001795CA}"};
inline constexpr XoGuid kZelLayoutGrid3D{"{BE11A991-F871-49F5-B9C4-E335B88B650C}"};

// Classes of these automation objects. The first one wraps any entity, but can't create one.
inline constexpr XoGuid kEntityWrapper{"{1E6C3A70-52D4-4B19-8F0A-7D3B52E94C61}"};
inline constexpr XoGuid kPolygonWrapper{"{85DE15E7-E0F8-454B-AD26-B25A35F2B3F8}"};
inline constexpr XoGuid kMVBlockRefWrapper{"{68C97ED5-846B-4C0A-BF92-06DE8E21BE64}"};
inline constexpr XoGuid kMaskBlockRefWrapper{"{E76971A5-C1E1-4D5E-87CD-24D722F76F61}"};
inline constexpr XoGuid kLayoutGrid2DWrapper{"{AE5E140B-E253-4F98-B2B5-4EEAC2F487D8}"};
inline constexpr XoGuid kLayoutGrid3DWrapper{"{F414CFD1-201C-46B2-8921-BD6D8DFF71E8}"};

// The service that copies the data which applications attached to one object to a new object with the same properties.
inline constexpr XoGuid kObjectCopyClass{"{E8CCF504-BF69-431B-9153-1FF0DEF8F613}"};
inline constexpr XoGuid kObjectCopy{"{E8CCF509-BF69-431B-9153-1FF0DEF8F613}"};

// The host's packaging of drawings: two classes with their interfaces, and the interfaces that they call back.
inline constexpr XoGuid kPackagingEngineClass{"{285E7936-DD53-44EF-B300-D6B7A81AC141}"};
inline constexpr XoGuid kPackagingEngine{"{5ABC28D9-463B-41CB-BDB6-896876F7EF58}"};
inline constexpr XoGuid kPackagingUiClass{"{11F755CB-83EC-47C6-97C0-F39B36F76A2D}"};
inline constexpr XoGuid kPackagingUi{"{D2E1D9B8-679D-40B3-AE6B-0833923B073D}"};
inline constexpr XoGuid kPackagingMainDialogCallback{"{5A6E30A8-B591-4656-A4BB-39B75753CA7F}"};
inline constexpr XoGuid kPackagingSetupDialogCallback{"{5FE83F1F-0C15-4399-8C2E-A74957126159}"};
inline constexpr XoGuid kPackagingAddFileHandler{"{BF7950BE-E66C-4F4B-BC15-1003861DC313}"};
inline constexpr XoGuid kPackagingDatabaseHandler{"{0D58A4FA-8C8E-4A80-AC57-765CE040202A}"};
inline constexpr XoGuid kPackagingCreationHandler{"{2A911202-4221-42B8-BD1A-B67F63454951}"};

}  // namespace XoIds
