#pragma once

class GZxSceneDoc;

// Builds what a program adds to its documents; each kind of document has a chain of them.
class GZxIFxSceneDocExBuilder {
 public:
  virtual ~GZxIFxSceneDocExBuilder() = default;
  virtual void Construct(GZxSceneDoc* document) {}
};
