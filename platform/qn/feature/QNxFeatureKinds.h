#pragma once

#include <cstdint>
#include <span>

#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class QNxFeatureStep;

// One kind of feature, as its template knows it.
struct QNxFeatureKind {
  using Compute = HWxResult (*)(QNxFeatureStep& step);

  const char* name;
  HWxGUID guid;
  uint32_t objectType;
  int result;     // position of the state that depends on the feature; -1: none
  int bodyInput;  // position of the state whose bodies it changes; -1: none
  Compute compute;

  static std::span<const QNxFeatureKind> All();
  static const QNxFeatureKind* Find(const HWxGUID& guid);  // null when unknown
};

// QNxCombine::g_guid is the GUID of the template, g_guidSrf the icon key of such a feature with a surface result.
#define CLASS(...)
#define NAMED(...)
#define KIND(Class, ...)                                                          \
  struct Class {                                                                  \
    static constexpr HWxGUID g_guid = HWxGUID::FromName(#Class);                  \
    static constexpr HWxGUID g_guidSrf = HWxGUID::FromName(#Class "::g_guidSrf"); \
  };
#include "qn/feature/QNxFeatureKinds.def"
#undef CLASS
#undef NAMED
#undef KIND

struct QNxBase {
  enum EState : size_t {
    kInput,  // the body that was brought in
    kResult,
    kChecked,  // whether the browser tells of its faults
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
