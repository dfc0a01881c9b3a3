#pragma once

#include <cstdint>
#include <vector>

#include "others/oy/OYxCollector.h"
#include "qn/part/QNxOccurrence.h"
#include "wrg/WrgMatrix3d.h"
#include "yl/feature/InputModel.h"
#include "zo/entities/GeomId.h"

class QNxAssembly;

// Choice of what is to come into a part from its construction environment, from its own bodies or from other parts, and
// as what.
class PromoteData {
 public:
  enum EOption : std::uint32_t {
    E_Confirmed = 1,
    E_Editing = 2,
    E_KeepOriginal = 4,
    E_Stitch = 8,
    E_Promote = 16,
    E_CrossPart = 32,
    E_AsSurface = 64,
    E_AsComposite = 128,
    E_AsMultiSolids = 256,
    E_Associative = 512,
    E_ToCE = 1024,
    E_ToIFO = 2048,
    E_Healing = 4096,  // an edit replaces what the feature has; else it adds to that
    E_AlwaysComposite = 8192,
    E_FromTandel = 16384,
  };
  struct PlacedBody {
    UloRef<QNxBody> body;
    WrgMatrix3d place;  // in the part that it comes into
  };
  // A part at its place in an assembly
  struct Occurrence {
    UloRef<QNxAssembly> owner;
    QNxPassiveOccPath path;
  };
  struct Leaf {
    UloRef<QNxBody> body;
    Occurrence occurrence;
  };

  explicit PromoteData(const UloRef<QNxPart>& part = {}) : part_(part) {}

  const UloRef<QNxPart>& GetContainingPart() const { return part_; }
  void SetContainingPart(const UloRef<QNxPart>& part) { part_ = part; }
  UloRef<QNxFragment> GetFragment() const { return part_ ? part_->GetFragment() : nullptr; }

  bool Is(std::uint32_t options) const { return (options_ & options) != 0; }
  void Set(std::uint32_t options, bool on = true) { options_ = on ? options_ | options : options_ & ~options; }
  bool EditingFeature() const { return Is(E_Editing); }
  bool NeedToKeepOriginal() const { return Is(E_KeepOriginal); }
  bool IsCrossPartPromote() const { return Is(E_CrossPart); }
  bool IsPromoteAsSurface() const { return Is(E_AsSurface); }
  bool IsPromoteAsComposite() const { return Is(E_AsComposite); }
  bool IsPromoteAsMultiSolids() const { return Is(E_AsMultiSolids); }
  bool IsPromoteToCE() const { return Is(E_ToCE); }
  bool IsAssociativePromote() const { return Is(E_Associative); }

  // A body counts once, whether it is named by itself, by a reference or by its node.
  void AddBody(const ZOxBODY& body);
  void AddOYRef(const OYxRef& reference);
  void AddQNxBodyTransf(const UloRef<QNxBody>& body, const WrgMatrix3d& place);
  void AddFace(const ZOxFACE& face);
  void AddBodyOccurrence(const UloRef<QNxBody>& leaf, const Occurrence& occurrence) {
    leaves_.push_back({leaf, occurrence});
  }
  void GetAllBodies(std::vector<ZOxBODY>& all) const;
  void NameBodiesOfPart();  // by their nodes, where a replay finds them again

  const std::vector<OYxRef>& GetAllOYRefs() const { return references_; }
  const std::vector<PlacedBody>& GetQNxBodies() const { return placed_; }
  std::vector<ZOxBODY> GetFreeBodies() const;  // that nothing else here names
  const std::vector<_GeomId>& GetFaces() const { return faces_; }
  const std::vector<Leaf>& GetLeaves() const { return leaves_; }

  // Keys on the lines of the requests
  void Keys(YLxLine& line);
  void RedefineKeys(YLxLine& line);
  void RemoveKeys(YLxLine& line);

  YLX_INPUT(UloRef<QNxFeature>, Feature, feature_);               // that is changed
  YLX_INPUT(UloRef<OYxCollector>, Collector, collector_);         // in which the command works
  YLX_INPUT(UloRef<UloIDed>, Destination, destination_);          // a collector, or what stands for an imported file
  YLX_INPUT(Occurrence, TargetOccurrence, target_);               // the part that is promoted into

 private:
  void Option(YLxLine& line, const wchar_t* key, EOption option, bool later = true);
  void PartKey(YLxLine& line);
  void Head(YLxLine& line);
  void References(YLxLine& line, bool redefines);
  void PlacedBodies(YLxLine& line);
  void FreeBodies(YLxLine& line);
  void Faces(YLxLine& line);
  void Occurrences(YLxLine& line);

  UloRef<QNxPart> part_;
  std::uint32_t options_ = 0;
  std::vector<ZOxBODY> bodies_;
  std::vector<OYxRef> references_;
  std::vector<PlacedBody> placed_;
  std::vector<_GeomId> faces_;
  std::vector<Leaf> leaves_;
};
