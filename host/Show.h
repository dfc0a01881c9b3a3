#pragma once

#include <iosfwd>

class GZxSceneDoc;

// Prints the browser tree of a part, its parameters and its bodies.
void Show(GZxSceneDoc* document, std::ostream& out);
