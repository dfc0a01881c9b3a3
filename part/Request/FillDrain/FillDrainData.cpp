#include "Request/FillDrain/FillDrainData.h"

#include <algorithm>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/sketch/QNxGeometry3.h"

namespace {
constexpr HWxSource Fail{"Request\\FillDrainReq"};
constexpr uint32_t kCannotFill = 0xE04B63BF, kCannotEdit = 0xE04B63C1;
}  // namespace

void LimitEntityObject::SetLimitEntity(const UloRef<QNxState>& entity) {
  if (UloRef<QNxBody>(entity) || UloRef<QNxPlane>(entity)) entity_ = entity;
}

FillDrainData::FillDrainData(const UloRef<QNxPart>& part) : BodyPickData(part) {}
FillDrainData::FillDrainData(const FillDrainData& other) : BodyPickData(other) { *this = other; }
FillDrainData::~FillDrainData() = default;

FillDrainData& FillDrainData::operator=(const FillDrainData& other) {
  if (this == &other) return *this;
  BodyPickData::operator=(other);
  blank_ = other.blank_;
  fills_ = other.fills_;
  makesBody_ = other.makesBody_;
  onlyOneSolid_ = other.onlyOneSolid_;
  limits_.clear();
  for (const auto& limit : other.limits_) limits_.push_back(std::make_unique<LimitEntityObject>(*limit));
  return *this;
}

void FillDrainData::Reset() {
  BodyPickData::Reset();
  blank_ = nullptr;
  fills_ = true;
  makesBody_ = onlyOneSolid_ = false;
  limits_.clear();
}

LimitEntityObject* FillDrainData::AddLimitEntityObject() {
  return limits_.emplace_back(std::make_unique<LimitEntityObject>()).get();
}

LimitEntityObject* FillDrainData::GetLimitEntityObject(int index) const {
  return static_cast<size_t>(index) < limits_.size() ? limits_[index].get() : nullptr;
}

bool FillDrainData::RemoveLimitEntityObject(int index) { return RemoveLimitEntityObject(GetLimitEntityObject(index)); }

bool FillDrainData::RemoveLimitEntityObject(LimitEntityObject* limit) {
  return limit && std::erase_if(limits_, [limit](const auto& one) { return one.get() == limit; }) > 0;
}

std::vector<UloRef<QNxBody>> FillDrainData::GetLimitingBodies() const {
  std::vector<UloRef<QNxBody>> bodies;
  for (const auto& limit : limits_) {
    if (const UloRef<QNxBody> body(limit->GetLimitEntity()); body) bodies.push_back(body);
  }
  return bodies;
}

std::wstring FillDrainData::LabelOf(const UloRef<QNxState>& limit) {
  const UloRef<QNxBody> body(limit);
  const UloRef<QNxNode> shown = body ? UloRef<QNxNode>(MakerOf(body)) : UloRef<QNxNode>(limit);
  return shown ? shown->GetBrowserLabel() : std::wstring();
}

void FillDrainData::Keys(YLxLine& line, bool creates) {
  std::vector<UloRef<QNxState>> entities;
  std::vector<int> directions;
  for (const auto& limit : limits_) {
    entities.push_back(limit->GetLimitEntity());
    directions.push_back(limit->GetDirection());
  }
  line(L"Limit Entities", entities);
  line(L"Limit Entity Direction", directions, "0 the side to which each faces, 1 the other one, 2 neither");
  if (entities.size() != directions.size()) line.Try(creates ? Fail(kCannotFill, 562) : Fail(kCannotEdit, 1433));
  if (!line.Result().IsOk()) return;
  line(L"Operation Type", fills_, "true fills, false takes away");
  if (!line.IsReading()) {
    line(L"New SolidBody", makesBody_);
    if (!makesBody_) line(L"Modify ExistingBodies", blank_);
    return;
  }
  limits_.clear();
  for (size_t i = 0; i < std::min(entities.size(), directions.size()); ++i) {
    LimitEntityObject* limit = AddLimitEntityObject();
    limit->SetLimitEntity(entities[i]);
    limit->SetName(LabelOf(limit->GetLimitEntity()));
    limit->SetDirection(static_cast<EDirection>(directions[i]));
  }
  // Lines of earlier releases change the stored solid.
  if (!blank_ && !line.Has(L"New SolidBody")) blank_ = GetContainingPart()->GetStoredSolidBody();
  line.Later(L"New SolidBody", makesBody_);
  line.OrOther(L"Modify ExistingBodies", blank_);
}
