#pragma once

#include "yl/select/KVxPartSelection.h"

// Something that is drawn in a sketch, or a point on it: the class, those of the sketch and the object, and the name of
// the operation that answers the object.
#define KVX_DRAWN_SELECTION(Class, Sketch, Object, Getter)                                      \
  class Class : public KVxNodeSelection {                                                       \
    AFX_RUNTIME_CLASS(Class, KVxNodeSelection)                                                  \
                                                                                                \
   public:                                                                                      \
    Class(const UloRef<Sketch>& sketch, const UloRef<Object>& object, const TQxScenePath& path, \
          const WrgPoint3d& point)                                                              \
        : KVxNodeSelection(object, path, point), sketch_(sketch) {}                             \
    const UloRef<Sketch>& GetSketch() const { return sketch_; }                                 \
    UloRef<Object> Getter() const { return UloRef<Object>::Trusted(Node()); }                   \
                                                                                                \
   private:                                                                                     \
    UloRef<Sketch> sketch_;                                                                     \
  };
