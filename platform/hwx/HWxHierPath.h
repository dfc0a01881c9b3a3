#pragma once

// Path through a tree of the document: of the scene or of the browser. Asked for its run-time type.
class HWxHierPath {
 public:
  virtual ~HWxHierPath() = default;

 protected:
  HWxHierPath() = default;
  HWxHierPath(const HWxHierPath&) = default;
  HWxHierPath& operator=(const HWxHierPath&) = default;
};
