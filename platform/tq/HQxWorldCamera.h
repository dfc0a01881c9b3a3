#pragma once

#include "wrg/BBox.h"

// View of a document. Copied as a value.
class HQxWorldCamera {
 public:
  HQxWorldCamera(double width, double height) : width_(width), height_(height) {}

  // A point of the document in the camera's frame, where z is the depth.
  WrgPoint3d ToCamera(const WrgPoint3d& point) const { return frame_ * point; }
  BBox ToCamera(const BBox& box) const { return box.TransformedBy(frame_); }
  void SetFrame(const WrgMatrix3d& documentToCamera) { frame_ = documentToCamera; }

  void SetDepthRange(double nearest, double farthest) {
    nearest_ = nearest;
    farthest_ = farthest;
  }
  void SetViewSize(double width, double height) {
    width_ = width;
    height_ = height;
  }
  double Nearest() const { return nearest_; }
  double Farthest() const { return farthest_; }
  double Width() const { return width_; }
  double Height() const { return height_; }

 private:
  WrgMatrix3d frame_;
  double nearest_ = 0;
  double farthest_ = 0;
  double width_;
  double height_;
};
