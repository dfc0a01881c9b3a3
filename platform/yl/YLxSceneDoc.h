#pragma once

#include "gz/GZxSceneDoc.h"

// A document of models, whose commands keep their state in it.
class YLxSceneDoc : public GZxSceneDoc {
  AFX_RUNTIME_CLASS(YLxSceneDoc, GZxSceneDoc)

 public:
  using GZxSceneDoc::GZxSceneDoc;
};
