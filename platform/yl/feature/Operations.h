#pragma once

// Operations of a feature on its body, for the lines that tell it: values of QNxOperationEnum with their meaning.
namespace Operations {

// Those that change a body which is there
inline constexpr wchar_t kOnBodies[] = L"Operation 2, 3 or 4";
inline bool AreOnBodies(int operation) { return operation >= 2 && operation <= 4; }

inline constexpr char kOfTwoBodies[] = "2 cut, 3 join, 4 intersect",
                      kOfSolids[] = "1 new body, 2 cut, 3 join, 4 intersect",
                      kAll[] = "1 new body, 2 cut, 3 join, 4 intersect, 5 surface";

}  // namespace Operations
