// Names of the host's system variables that the product's modules read through this one list.
#pragma once

namespace Zel::Variable {

inline constexpr const wchar_t* kViewCentre = L"VIEWCTR";
inline constexpr const wchar_t* kViewHeight = L"VIEWSIZE";
inline constexpr const wchar_t* kViewTwist = L"VIEWTWIST";
inline constexpr const wchar_t* kViewDirection = L"VIEWDIR";
inline constexpr const wchar_t* kScreenSize = L"SCREENSIZE";
inline constexpr const wchar_t* kViewportNumber = L"CVPORT";
inline constexpr const wchar_t* kCommandActivity = L"CMDACTIVE";
inline constexpr const wchar_t* kHatchName = L"HATCHNAME";
inline constexpr const wchar_t* kHatchAngle = L"HATCHANGLE";
inline constexpr const wchar_t* kHatchScale = L"HATCHSCALE";
inline constexpr const wchar_t* kHatchSpacing = L"HATCHSPACING";
inline constexpr const wchar_t* kHatchDouble = L"HATCHDOUBLE";
inline constexpr const wchar_t* kUcsIsWorld = L"UCSISWORLD";
inline constexpr const wchar_t* kErrorNumber = L"ERRORNUMBER";
inline constexpr const wchar_t* kFileDialog = L"FILEDIALOG";
inline constexpr const wchar_t* kUcsKeep = L"UCSKEEP";
inline constexpr const wchar_t* kDrawingName = L"DRAWINGNAME";

}  // namespace Zel::Variable
