#pragma once

// Operations of a feature on its body, for the lines that tell it: values of QNxOperationEnum with their meaning.
namespace Operations {

inline constexpr char kOfTwoBodies[] = "2 cut, 3 join, 4 intersect",
                      kOfSolids[] = "1 new body, 2 cut, 3 join, 4 intersect",
                      kAll[] = "1 new body, 2 cut, 3 join, 4 intersect, 5 surface";

}  // namespace Operations
