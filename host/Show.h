#pragma once

#include <iosfwd>

class GZxSceneDoc;

// Prints the browser tree of a part, its parameters and its bodies; of an assembly what it consists of.
void Show(GZxSceneDoc* document, std::ostream& out);
// Warns of each feature that can't be computed; false when there is none.
bool WarnOfSickFeatures(GZxSceneDoc* document);
