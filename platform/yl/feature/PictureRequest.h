#pragma once

#include "yl/feature/SketchRequests.h"

class QNxPicture;

// Puts a picture file (PNG, JPEG or BMP) into a sketch. The part keeps its bytes, so the file may go.
class RQxInsertPictureReq final : public DrawRequest {
  GZX_REQUEST(RQxInsertPictureReq, YLxChildRequest, L"RQxInsertPictureReq")

 public:
  RQxInsertPictureReq();
  // Places a picture with its lower left corner at the point; its height follows from the width.
  RQxInsertPictureReq(const UloRef<QNxPlanarSketch>& sketch, const std::wstring& file, const WrgPoint2d& corner,
                      double width);

  const UloRef<QNxPicture>& GetPicture() const { return picture_; }

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  std::wstring file_;
  std::vector<double> corner_;
  double width_ = 0;
  UloRef<QNxPicture> picture_;
};
