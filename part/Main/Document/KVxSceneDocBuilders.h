#pragma once

#include "Main/KVxHeadChain.h"
#include "gz/GZxIFxSceneDocExBuilder.h"

// Build what this module adds to the documents of its two kinds.
class KVxIFxSceneDocExBuilder_KV final : public GZxIFxSceneDocExBuilder,
                                         public KVxHeadChain<KVxIFxSceneDocExBuilder_KV> {
 public:
  static KVxIFxSceneDocExBuilder_KV* Get() { return Head(); }
};
class KVxIFxSceneDocExBuilder_Feature final : public GZxIFxSceneDocExBuilder,
                                              public KVxHeadChain<KVxIFxSceneDocExBuilder_Feature> {
 public:
  static KVxIFxSceneDocExBuilder_Feature* Get() { return Head(); }
};
