/*
 * Holds what a colouring command has gathered: the picked faces, the colour, the feature and the
 * component it belongs to, with plain setters and no checks.
 */
#pragma once

#include <memory>
#include <string>

#include "gz/GZxSelectionSet.h"
#include "others/xt/XTxFFColorUtil.h"
#include "ulo/UloRef.h"

class QNxFeature;
class QNxPart;

// The picks of the command that colours a feature.
class FFColorData {
 public:
  const SmartPtr<GZxSelectionSet>& GetFaceSelectionSet() const { return faces_; }
  // Null until a colour is set. The object stays owned here.
  FFColorInfo* GetFFColorInfo() const { return info_.get(); }
  // Takes ownership of what FFColorInfo::make() hands out and deletes the info held before, so
  // pointers got from GetFFColorInfo() earlier no longer hold.
  void SetFFColorInfo(FFColorInfo* info) { info_.reset(info); }
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  void SetFeature(const UloRef<QNxFeature>& feature) { feature_ = feature; }
  const UloRef<QNxPart>& GetComponent() const { return component_; }
  void SetComponent(const UloRef<QNxPart>& component) { component_ = component; }
  // The name that the style keeps when it is renamed.
  const std::wstring& GetSecondStyleName() const { return secondName_; }
  void SetSecondStyleName(const std::wstring& name) { secondName_ = name; }
  bool AlignsTexture() const { return alignTexture_; }
  void SetAlignsTexture(bool align) { alignTexture_ = align; }

 private:
  // Made together with the object, so the selection set is there, though empty, before the first
  // pick.
  SmartPtr<GZxSelectionSet> faces_{new GZxSelectionSet};
  std::unique_ptr<FFColorInfo> info_;
  UloRef<QNxFeature> feature_;
  UloRef<QNxPart> component_;
  std::wstring secondName_;
  bool alignTexture_ = false;
};
