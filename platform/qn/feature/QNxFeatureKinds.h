#pragma once

#include <cstdint>
#include <span>

#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class QNxFeatureStep;

// A kind of feature, as its template knows it. Positions are those of its states; kNone: there is no such state.
struct QNxFeatureKind {
  using Compute = HWxResult (*)(QNxFeatureStep& step);
  enum EPosition { kNone = -1, kAlways = -1, kAsPreferred = -2 };

  const char* name;
  HWxGUID guid;
  uint32_t objectType;
  HWxGUID surfaceKey{};   // icon key of features that make a surface, when it differs from the GUID
  int result = kNone;     // the state that depends on the feature
  int bodyInput = kNone;  // the bodies that it changes
  int hidden = kNone;     // what it hides while it is there
  // Position of a value that says whether it hides that; kAsPreferred: when the user has inputs consumed.
  int hides = kAlways;
  bool simulates = false;  // it shows its bodies as a simulation needs them, until it is suppressed
  Compute compute = nullptr;
  bool writes = false;    // it changes other objects than bodies while it is computed
  bool hasTools = false;  // it changes bodies with tools that serve elsewhere, too, see QNxToolSearch
  // By what it goes where a pattern repeats it, see QNxFittedCopy, unless it does the same with a tool everywhere
  enum EFollows {
    kNothing,
    kBody,   // what is there, up to which it reaches
    kFaces,  // the faces that it is given, or what its plane or line meets
    kEdges,  // the edges that it is given
    kWhole   // the whole body: it is done once, to all copies
  } follows = kNothing;

  static std::span<const QNxFeatureKind> All();
  static const QNxFeatureKind* Find(const HWxGUID& guid);  // null when unknown
};

// Names the GUIDs of each kind: QNxCombine::g_guid is that of the template, g_guidSrf the icon key of such a feature
// with a surface result.
#define KIND(Class, ...)                                                          \
  struct Class {                                                                  \
    static constexpr HWxGUID g_guid = HWxGUID::FromName(#Class);                  \
    static constexpr HWxGUID g_guidSrf = HWxGUID::FromName(#Class "::g_guidSrf"); \
  };
#include "qn/feature/QNxFeatureKinds.def"

struct QNxBase {
  enum EState : size_t {
    kInput,  // the body that was brought in
    kResult,
    kChecked,  // whether the browser tells of its faults
    kPlace,    // the transform that brings it to its place and size; null: it came in as it is there
  };
  static constexpr HWxGUID g_guid = HWxGUID::FromName("QNxBase");
  static constexpr HWxGUID g_guidSrf = HWxGUID::FromName("QNxBase::g_guidSrf");
  static constexpr HWxGUID g_guidComposite = HWxGUID::FromName("QNxBase::g_guidComposite");
  static constexpr HWxGUID g_guidMetaSrf = HWxGUID::FromName("QNxBase::g_guidMetaSrf");
};

struct QNxMoveFace {
  static constexpr HWxGUID g_guid = HWxGUID::FromName("QNxMoveFace");
  static constexpr HWxGUID g_guidDirectMove = HWxGUID::FromName("QNxMoveFace::g_guidDirectMove");
  static constexpr HWxGUID g_guidDirectRotate = HWxGUID::FromName("QNxMoveFace::g_guidDirectRotate");
};

struct QNxTransformation {
  static constexpr HWxGUID g_guid = HWxGUID::FromName("QNxTransformation");
  static constexpr HWxGUID g_guidDirectMoveBody = HWxGUID::FromName("QNxTransformation::g_guidDirectMoveBody");
  static constexpr HWxGUID g_guidDirectRotateBody = HWxGUID::FromName("QNxTransformation::g_guidDirectRotateBody");
};

struct QNxFaceOffset {
  static constexpr HWxGUID g_guidSrf = HWxGUID::FromName("QNxFaceOffset::g_guidSrf");
};

struct QNxMidSurface {
  static constexpr HWxGUID g_guidSrf = HWxGUID::FromName("QNxMidSurface::g_guidSrf");
};

struct ExtendUtil {
  static constexpr HWxGUID GetExtendGuid() { return HWxGUID::FromName("ExtendUtil::GetExtendGuid"); }
};
