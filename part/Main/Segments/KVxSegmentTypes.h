#pragma once

class GZxDocumentState;
class GZxDocumentStates;
class UloSegmentType;

// The schemas of the segments of a part document, and the stages in which a document loads them. Each is one object
// for the process, made on first use.
namespace KVx {

UloSegmentType* AppSegType();
UloSegmentType* LHxSegType();
UloSegmentType* BrepSegType();
UloSegmentType* RvSegType();
UloSegmentType* HQxSegType();
UloSegmentType* ResultSegType();
UloSegmentType* OyDataSegType();
UloSegmentType* OySceneSegType();

GZxDocumentState* InitializedState();
GZxDocumentState* ViewedState();
GZxDocumentState* ActivatedState();
GZxDocumentState* FullyLoadedState();
GZxDocumentStates* DocumentStates();
// A construction environment is loaded last. The stages for it follow with the first document that has one.
void AddExplicitEnvrStates();

}  // namespace KVx
