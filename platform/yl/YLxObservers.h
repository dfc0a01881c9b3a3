#pragma once

#include "gz/GZxSceneDoc.h"
#include "ulo/UloObjectObserver.h"
#include "yl/select/OWxPathedObject.h"

class QNxPart;

// Another object is edited in a document: the flat pattern, or the sketch of before.
class YLxChangeEditObjectEvent : public UloEvent {
 public:
  enum ECode : std::uint32_t { kNothingEdited = 1573, kFlatPatternEdited = 1577 };

  template <class Application>
  YLxChangeEditObjectEvent(const Application* application, std::uint32_t code, const OWxPathedObject& object,
                           GZxSceneDoc* document)
      : UloEvent(application, code), object_(object), document_(document) {}
  template <class Application>
  YLxChangeEditObjectEvent(const Application* application, std::uint32_t code, const UloRefBase& sketch,
                           GZxSceneDoc* document)
      : YLxChangeEditObjectEvent(application, code, OWxPathedObject(sketch, 0), document) {}

  const OWxPathedObject& GetObject() const { return object_; }
  GZxSceneDoc* GetDocument() const { return document_; }

 private:
  OWxPathedObject object_;
  GZxSceneDoc* document_;
};

// Hears that the browser of a part was filled, to put the folder of its component interfaces after the origin. Parts
// have no component interfaces here.
class YLxComponentInterfaceObserver : public UloObjectObserver {
 public:
  explicit YLxComponentInterfaceObserver(GZxSceneDoc*) {}
  void Observe(const UloRef<QNxPart>& part);
  bool OnEvent(const UloEvent*) override { return false; }
};

// Hears of the embedded documents of a document, to bring the browser's rows of them up to date or to drop them;
// nothing makes such rows. Derived classes map its events to these handlers.
class YLxCntrItemObserver : public UloObjectObserverM {
 public:
  bool OnChanged(const UloEvent*) { return false; }
  bool OnDelete(const UloEvent*) { return false; }
};
