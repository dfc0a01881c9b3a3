#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloInterfaceOf.h"
#include "ulo/UloTransactedPtr.h"

// The part of a document, found from any of its objects.
class IFxPart : public IFxInterface {
 public:
  virtual UloRef<QNxPart> GetPart() = 0;
  // Has the document show its part in another form.
  virtual void SetPart(const UloRef<QNxPart>& part) = 0;
  virtual UloRef<QNxPart> GetFlatPatternPart() = 0;  // null without a flat pattern
  virtual UloSegment* GetSegment() = 0;              // of the design core
  // Whether saving writes only what has changed.
  virtual bool GetDeltaPersistence() = 0;
  virtual void SetDeltaPersistence(bool on) = 0;
};

class IFxDesignUnit : public IFxInterface {
 public:
  virtual UloRef<QNxDesignUnit> GetDesignUnit() = 0;
  virtual UloSegment* GetSegment() = 0;
};

class IFxComponent : public IFxInterface {
 public:
  virtual UloRef<QNxComponent> GetComponent() = 0;
  virtual bool IsTableDriven() = 0;               // has a table of members, or was made from one
  virtual void SetOutOfDate(bool outOfDate) = 0;  // waits for the next update
};

class QNxIFxPart : public UloInterfaceOf<IFxPart> {
 public:
  // Icon keys of the part
  static constexpr HWxGUID guidMultiSolidPart = HWxGUID::FromName("QNxIFxPart::guidMultiSolidPart");
  static constexpr HWxGUID guidSurfacePart = HWxGUID::FromName("QNxIFxPart::guidSurfacePart");
  // The root of the design core that is the part of the flat pattern
  static constexpr HWxGUID flatPatternRoot{L"{43335EEA-A627-49A8-9EE1-3447E1A2CBDA}"};

  explicit QNxIFxPart(const UloRef<QNxPart>& part) : UloInterfaceOf(HWxGuidForIFxPart()) {
    part_.DbPointee(Ulo::DatabaseOf(part));
    part_.Set(part.Get());
  }

  UloRef<QNxPart> GetPart() override { return part_.Get(); }
  void SetPart(const UloRef<QNxPart>& part) override { part_.Set(part.Get()); }
  UloRef<QNxPart> GetFlatPatternPart() override {
    UloSegment* segment = GetSegment();
    return segment ? UloRef<QNxPart>(segment->GetRoot(segment->RootIndex(flatPatternRoot, false))) : nullptr;
  }
  UloSegment* GetSegment() override { return Ulo::SegmentOf(part_.Get()); }
  bool GetDeltaPersistence() override { return deltaPersistence_; }
  void SetDeltaPersistence(bool on) override { deltaPersistence_ = on; }

 private:
  // The part is the design unit and the component of its document, too.
  struct DesignUnit : UloInterfaceOf<IFxDesignUnit> {
    explicit DesignUnit(QNxIFxPart& part) : UloInterfaceOf(HWxGuidForIFxDesignUnit()), part(part) {}
    UloRef<QNxDesignUnit> GetDesignUnit() override { return part.GetPart(); }
    UloSegment* GetSegment() override { return part.GetSegment(); }
    QNxIFxPart& part;
  };
  struct Component : UloInterfaceOf<IFxComponent> {
    explicit Component(QNxIFxPart& part) : UloInterfaceOf(HWxGuidForIFxComponent()), part(part) {}
    UloRef<QNxComponent> GetComponent() override { return part.GetPart(); }
    bool IsTableDriven() override { return part.GetPart() && part.GetPart()->GetFamilyTable(); }
    void SetOutOfDate(bool outOfDate) override {
      if (part.GetPart())
        outOfDate ? part.GetPart()->SetFlag(QNxObject::kBehind) : part.GetPart()->ClearFlag(QNxObject::kBehind);
    }
    QNxIFxPart& part;
  };

  UloTransactedPtr<QNxPart> part_;
  UloField<bool> deltaPersistence_;  // follows undo, as all in the document's segment
  DesignUnit designUnit_{*this};
  Component component_{*this};
};
