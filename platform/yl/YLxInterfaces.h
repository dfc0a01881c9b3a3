#pragma once

#include <string>

#include "hwx/HWxGuidForIFx.h"
#include "ulo/UloInterfaceOf.h"
#include "wrg/WrgPoint3d.h"

class QNxComponent;
class QNxNode;
class QNxPlane;

// Styles that requests name
class IFxStandardUtil : public IFxInterface {
 public:
  virtual bool IsStyleExisting(const UloRef<QNxComponent>& component, const std::wstring& name) = 0;
};

// How nodes are shown
class IFxSceneAccessUtil : public IFxInterface {
 public:
  // Two corners of the rectangle that shows a work plane, in the plane's coordinates; false for one without.
  virtual bool GetDisplayCorners(const UloRef<QNxPlane>& plane, WrgPoint3d& lowerLeft, WrgPoint3d& upperRight) = 0;
  virtual void UpdateNodeVisibility(const UloRef<QNxNode>& node, bool visible) = 0;
};

class IFxDocumentData : public IFxInterface {
 public:
  // Whether the user wants moved faces to be checked more thoroughly: an option that a host keeps for the document.
  virtual bool GetAdvFeatValidationOption() = 0;
};

// The interface objects that this library gives to each document.
class YLxIFxStandardUtil : public UloInterfaceOf<IFxStandardUtil> {
 public:
  YLxIFxStandardUtil() : UloInterfaceOf(HWxGuidForIFxStandardUtil()) {}
  bool IsStyleExisting(const UloRef<QNxComponent>& component, const std::wstring& name) override;
};

class YLxIFxSceneAccessUtil : public UloInterfaceOf<IFxSceneAccessUtil> {
 public:
  YLxIFxSceneAccessUtil() : UloInterfaceOf(HWxGuidForIFxSceneAccessUtil()) {}
  bool GetDisplayCorners(const UloRef<QNxPlane>& plane, WrgPoint3d& lowerLeft, WrgPoint3d& upperRight) override;
  void UpdateNodeVisibility(const UloRef<QNxNode>& node, bool visible) override;
};

class YLxIFxDocumentData : public UloInterfaceOf<IFxDocumentData> {
 public:
  YLxIFxDocumentData() : UloInterfaceOf(HWxGuidForIFxDocumentData()) {}
  bool GetAdvFeatValidationOption() override { return false; }
};

// Others only look whether these are there.
#define YLX_PRESENT(Name)                                     \
  class YLxIFx##Name : public UloInterfaceOf<IFxInterface> {  \
   public:                                                    \
    YLxIFx##Name() : UloInterfaceOf(HWxGuidForIFx##Name()) {} \
  };
YLX_PRESENT(UVaryUtil)
YLX_PRESENT(DimensionUtil)
YLX_PRESENT(ClientGraphics)
#undef YLX_PRESENT
