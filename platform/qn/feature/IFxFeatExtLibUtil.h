#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxBody;
class QNxFeature;
class QNxSketch3d;

// Answers what kind of thing a feature is, and which bodies it deals with.
class IFxFeatExtLibUtil : public IFxStaticInterface {
 public:
  using Bodies = std::vector<UloRef<QNxBody>>;
  static constexpr std::uint32_t kNoInput = 0xFFFFFFFF;

  virtual bool IsPattern(const UloRef<QNxFeature>& feature) = 0;
  // `kind` is the text with which the browser begins the names of such features.
  virtual bool IsOfKind(const std::wstring& kind, const UloRef<QNxFeature>& feature) = 0;
  virtual bool IsLibraryFeature(const UloRef<QNxFeature>& feature) = 0;
  virtual bool IsBaseFeature(const UloRef<QNxFeature>& feature) = 0;
  virtual bool IsShownInBodyView(const UloRef<QNxFeature>& feature) = 0;
  virtual bool CountsAsSurface(const UloRef<QNxFeature>& feature) = 0;
  virtual bool IsNonParametric(const UloRef<QNxSketch3d>& sketch) = 0;

  // The bodies that a feature changes without being one of their features, and those that it uses up
  virtual void AffectedNodes(const UloRef<QNxFeature>& feature, Bodies& bodies) = 0;
  virtual void ConsumedNodes(const UloRef<QNxFeature>& feature, Bodies& bodies) = 0;
  // The bodies that a feature needs and makes, asked for before an edit and handed on to IFxBodyManagerUtil after it
  virtual void InputBodies(const UloRef<QNxFeature>& feature, Bodies& bodies) = 0;
  virtual void OutputBodies(const UloRef<QNxFeature>& feature, Bodies& bodies) = 0;

  // The position of the state that holds the bodies which the feature changes
  virtual std::uint32_t BodyInputState(const UloRef<QNxFeature>& feature) = 0;
  virtual bool AcceptsSeveralBodies(const UloRef<QNxFeature>& feature) = 0;

  // Numbers for kinds, valid in this process
  virtual std::uint16_t TypeNumber(const std::wstring& kind) = 0;
  virtual std::uint16_t TypeNumberOf(const UloRef<QNxFeature>& feature) = 0;
  virtual std::uint16_t AnyType() = 0;
};
