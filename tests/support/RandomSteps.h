#pragma once

#include <functional>
#include <random>
#include <string>
#include <vector>

#include "PartFixture.h"
#include "gz/GZxChangeRequest.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WireRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "zo/entities/Entities.h"

// A random series of what users do with a part: what its steps have in common.
class RandomSeries {
 public:
  virtual ~RandomSeries() = default;
  virtual void Do(const SmartPtr<GZxChangeRequest>& request) = 0;

  Part part;
  std::mt19937 random;
  bool lacksFeature = false;  // a step found nothing to work on

 protected:
  explicit RandomSeries(unsigned seed) : random(seed) {}
};

// The steps of a family stand below its test, and RandomEdits plays them with all others:
//   struct RandomCoil : RandomSteps {
//     using RandomSteps::RandomSteps;
//     void Coil();
//     void EditCoil();
//   };
//   const RandomStep kRandom[] = {{"coil", 3, &RandomCoil::Coil}, {"edit coil", 2, &RandomCoil::EditCoil}};
// A step may choose nonsense: a request that fails must change nothing.
class RandomSteps {
 public:
  explicit RandomSteps(RandomSeries& series)
      : part_(series.part), lacksFeature_(series.lacksFeature), series_(series) {}

  void MakeBase();
  void MakeSheet();  // a side of one tetrahedron, so that four of them may close

 protected:
  void Do(const SmartPtr<GZxChangeRequest>& request) { series_.Do(request); }
  int Below(int end) { return static_cast<int>(series_.random() % end); }
  template <class T>
  T Any(const std::vector<T>& all) {
    return all.empty() ? T() : all[Below(static_cast<int>(all.size()))];
  }

  UloRef<QNxBody> AnyBody();
  UloRef<QNxBody> AnySheet();
  ZOxFACE AnyFace(const UloRef<QNxBody>& body);
  ZOxEDGE AnyEdge(const UloRef<QNxBody>& body);
  UloRef<QNxFeature> AnyFeature(const HWxGUID& kind = {});
  UloRef<QNxNode> AnyRow();  // that the browser lists of the part as it is made, without the origin
  UloRef<QNxPlane> AnyPlane();
  template <class T>
  UloRef<T> InOrigin(const wchar_t* label) {
    return UloRef<T>(YLxWorkFeature::FindInOrigin(part_->GetPart(), label));
  }
  UloRef<QNxPlane> NewPlane();
  UloRef<QNxPlanarSketch> NewSketch(const UloRef<QNxPlane>& plane, const std::vector<WrgPoint2d>& points);
  std::vector<UloRef<QNxPoint2>> NewPoints(const UloRef<QNxPlane>& plane, const std::vector<WrgPoint2d>& places);
  SmartPtr<RQx2dPathCreateReq> NewPath(const UloRef<QNxPlane>& plane, const std::vector<WrgPoint2d>& points);
  static WrgPoint3d MiddleOf(const UloRef<QNxBody>& body);

  Part& part_;
  bool& lacksFeature_;

 private:
  RandomSeries& series_;
};

struct RandomStep {
  // `often`: how many times as often as one of 1
  template <class Steps>
  RandomStep(const char* itsName, int itsOften, void (Steps::*act)())
      : name(itsName), often(itsOften), play([act](RandomSeries& series) { (StepsOf<Steps>(series).*act)(); }) {
    All().push_back(this);
  }
  static std::vector<const RandomStep*>& All();

  const char* name;
  int often;
  std::function<void(RandomSeries& series)> play;

 private:
  // A series may have steps itself.
  template <class Steps>
  static decltype(auto) StepsOf(RandomSeries& series) {
    if constexpr (std::is_base_of_v<RandomSeries, Steps>) {
      return static_cast<Steps&>(series);
    } else {
      return Steps(series);
    }
  }
};
