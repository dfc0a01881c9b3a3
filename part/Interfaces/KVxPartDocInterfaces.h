#pragma once

class KVxPartDoc;

namespace KVx {
// The interface objects of a document, by which other modules reach it.
void MakeInterfaces(KVxPartDoc* document);
}  // namespace KVx
