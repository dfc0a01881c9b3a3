#pragma once

#include <vector>

#include "yl/feature/SketchRequests.h"

class QNxCurve2;
class QNxLoop;
class QNxProfile;

// Makes a profile of loops of a sketch, for a feature to be made from. Without a choice it takes all closed ones. On
// its line a loop goes by one of its curves:
//   [{…}#1] NFxProfileCreateReq | Sketch = UloRef 12.1 | Loops = UloRefVect 13.1 14.1 |;
class NFxProfileCreateReq : public SketchRequest {
  AFX_RUNTIME_CLASS(NFxProfileCreateReq, YLxChildRequest)

 public:
  NFxProfileCreateReq();
  ~NFxProfileCreateReq() override;

  void SetSketch(const UloRef<QNxPlanarSketch>& sketch) { sketch_ = sketch; }
  const UloRef<QNxPlanarSketch>& GetSketch() const { return sketch_; }
  // The loop is the request's from now on.
  void AddLoop(const UloRef<QNxLoop>& loop, int index = 0) { loops_.push_back(loop); }
  const std::vector<UloRef<QNxLoop>>& GetLoops() const { return loops_; }
  bool IsOk() const;  // there is a loop

  const UloRef<QNxProfile>& GetProfile() const { return profile_; }

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  // Those that have one of the curves; without curves the closed ones.
  void ChooseLoops(const std::vector<UloRef<QNxCurve2>>& curves);

  std::vector<UloRef<QNxLoop>> loops_;
  UloRef<QNxProfile> profile_;
};
