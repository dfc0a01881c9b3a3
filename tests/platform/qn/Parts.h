/*
 * Sets up a part with the segments, fragment and bodies that the tests work on, and gives helpers
 * that add features to it. The helpers only wire up nodes: a body made by NewBody stays empty
 * until a feature writes to it during Update. Tests derive from TestPart next to testing::Test and
 * use its members directly.
 */
#pragma once

#include <gtest/gtest.h>

#include "qn/body/QNxBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "ulo/UloTransaction.h"
#include "zo/entities/Bodies.h"
#include "zo/handles/UloKernelEntityContainer.h"

// A part in a database with the segments of a document.
struct TestPart {
  // The members below are initialised before this body runs, so the segments exist. The brep
  // segment gets its container before the part is made on it, and transacting starts last, when
  // the set-up is complete.
  TestPart() {
    brep->SetRoot(0, UloRef<UloIDed>(Ulo::New<UloKernelEntityContainer>(brep)));
    part = UloRef<QNxPart>(Ulo::New<QNxPart>(design, L"Part", brep, ZOxBODY(), false, false));
    fragment = part->GetFragment();
    design->SetRoot(0, part);
    solid = part->GetStoredSolidBody();
    hospital = UloRef<HWxHospital>(Ulo::New<QNxHospital>(browser, true));
    database.StartTransacting();
  }

  UloRef<QNxBody> NewBody() { return QNx::Make<QNxBody>(fragment, ZOxBODY(), OWx::eSolid, true, true, false); }
  UloRef<QNxFeature> NewFeature(const HWxGUID& kind) {
    const auto feature = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(kind), -2);
    part->MakeBrowserVisible(feature, nullptr, nullptr, QNxBrowserUtil::eAfter);
    return feature;
  }
  // Brings in a cuboid of size 1 × 1 × 1 that starts at a place on the X axis.
  UloRef<QNxFeature> Cuboid(const UloRef<QNxBody>& result, double x = 0, double length = 1) {
    ZOxBODY shape;
    EXPECT_TRUE(zox::make_cuboid(length, 1, 1, shape).IsOk());
    // Moves the centred cuboid by half its length so that it starts at x: for x = 2 and length 1
    // it is moved by 2.5 and spans 2 to 3. In y and z it stays between -0.5 and 0.5.
    EXPECT_TRUE(zox::translate_body(shape, WrgVector3d(x + length / 2, 0, 0)).IsOk());
    const auto feature = NewFeature(QNxBase::g_guid);
    feature->SetState(0, QNx::Make<QNxBody>(fragment, shape, OWx::eSolid, true, false, false));
    // State 0 is the shape brought in and state 1 the body it goes to, so several features can
    // work on one result.
    feature->SetState(1, result);
    return feature;
  }
  HWxResult Update() { return part->UpdateComponent(false, nullptr); }

  std::vector<std::vector<std::byte>> Stored() const {
    return {UloLoader::Save(*design), UloLoader::Save(*brep), UloLoader::Save(*browser)};
  }

  // Must stay ahead of the segments, which are made from it in the order of declaration, and of
  // the references, which are destroyed before it.
  UloDatabase database;
  UloSegment* brep = database.CreateSegment(L"brep", nullptr);
  UloSegment* design = database.CreateSegment(L"design", nullptr);
  UloSegment* browser = database.CreateSegment(L"browser", nullptr);
  UloRef<QNxPart> part;
  UloRef<QNxFragment> fragment;
  UloRef<QNxBody> solid;
  UloRef<HWxHospital> hospital;
};
