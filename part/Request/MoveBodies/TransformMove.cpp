/*
 * Describes one move of bodies, from texts and picks to nodes in the part and back. Picks become a
 * direction and an arrow point, from which UpdateTransformMatrix works out the matrix for display.
 * Build turns the same inputs into parameters, a direction and a driver for the transform, and
 * Read finds them again from that driver. A direction is either work geometry, used directly, or
 * an entity, which is kept by name and looked up when the feature is built. When its pick can no
 * longer be found, the geometry that was read last stands in for it.
 */
#include "Request/MoveBodies/TransformMove.h"

#include <cmath>
#include <numbers>

#include "Request/MoveBodies/FollowedGeometry.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxText.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/sketch/QNxDirectComposer.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxInterfaces.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"Request/TransformReq"};
constexpr uint32_t kCannotMove = 0xE04B63EF, kNoPrinter = 0xE04B6401;
// Both limits are exclusive. The one for turns is in radians, so 360 degrees is refused and 359 is
// accepted, in either sense.
constexpr double kFarthest = 1e6, kFullTurn = 2 * std::numbers::pi;

// Without a unit manager or a current system the unit is empty.
QNxUnitComplex UnitOf(const TransformMove::Units& units, bool isAngle) {
  const QNxUnitSystem* system = units ? units->CurrentSystem() : nullptr;
  if (!system) return {};
  return isAngle ? system->InstanceAngle() : system->InstanceLength();
}

// An expression may not give another parameter a new value on the way.
bool ValidateMoveExpression(const std::wstring& text, const std::wstring& ownName, bool isAngle,
                            const TransformMove::Fragment& fragment, const TransformMove::Units& units, double& value) {
  const QNxUnitComplex expected = UnitOf(units, isAngle);
  QNxUnitComplex unit;
  if (QNxUnitUtil::IsValidEqn(text, value, units, fragment, expected, &unit) == QNxUnitUtil::E_Invalid) return false;
  // In "d5 = 20 mm" the name is d5. It is refused when d5 exists and is not the parameter of this
  // value; its own name or an unknown one passes this test.
  if (const size_t equals = text.find(L'='); equals != text.npos) {
    const std::wstring name(HWxText::Trim(text.substr(0, equals)));
    if (!name.empty() && name != ownName && fragment && fragment->FindVariable(name)) return false;
  }
  // A valid expression may still be of the wrong kind: 30 deg is no distance. One without any unit
  // is refused too.
  return !unit.IsEmpty() && unit.BaseType() == expected.BaseType();
}

double EvaluateMoveExpression(const std::wstring& text, bool isAngle, const TransformMove::Fragment& fragment,
                              const TransformMove::Units& units) {
  double value = 0;
  const bool valid = QNxUnitUtil::EqnIsDouble(text, value, units, fragment, UnitOf(units, isAngle));
  // An expression that cannot be evaluated counts as 0, so the display shows no movement instead
  // of failing while somebody types.
  return valid ? value : 0;
}

// The parameter of that name takes the expression; without a name there is a new one.
HWxResult MakeMoveParameter(FeatureStates& states, const std::wstring& text, const std::wstring& name,
                            const QNxUnit& kind, std::vector<UloRef<QNxReal>>& parameters) {
  UloRef<QNxReal> parameter;
  if (!name.empty()) {
    parameter = UloRef<QNxReal>(states.Fragment()->FindVariable(name));
    // A name that is not found is an error. Making a new parameter instead would lose the link to
    // the one that was meant.
    if (!parameter) return Fail(kCannotMove, 51, name);
  }
  HWX_TRY(states.SetParameter(text, kind, parameter));
  // Added in the order of the calls, on which Build relies when it takes own[0] to own[2] as x, y
  // and z.
  parameters.push_back(parameter);
  return {};
}

// A point alone means the edge there, if there is one.
HWxResult FindEntity(const UloRef<QNxPart>& part, _GeomId& name, ZOxENTITY& entity) {
  if (name.IsPoint()) {
    std::vector<ZOxBODY> bodies;
    part->GetModelerBodies(bodies);
    // The edge is tried first, because a point on an edge lies on the faces beside it as well.
    entity = zox::entity_at(bodies, zox::EntityKind::Edge, name.point);
    if (!entity) entity = zox::entity_at(bodies, zox::EntityKind::Face, name.point);
    return entity ? HWxResult() : Fail(kCannotMove, 66);
  }
  HWX_TRY(Picks::Find(part, name, {}, entity));
  // The search may end without an error and still have found nothing, so the entity is checked
  // too.
  return entity ? HWxResult() : Fail(kCannotMove, 72);
}

// Without a parameter, text and name keep what they had, which for a new move are its defaults.
void ReadValue(const FeatureStates& states, const UloRef<QNxReal>& parameter, std::wstring& text, std::wstring& name) {
  if (!parameter) return;
  parameter->GetDisplayValue(states.Document()->GetUnitMgr(), text);
  name = parameter->GetName();
}

WrgPoint3d MiddleOf(const UloRef<QNxPlane>& plane) {
  auto* access = FindInterface<IFxSceneAccessUtil>(Ulo::InterfaceSet(plane), HWxGuidForIFxSceneAccessUtil());
  WrgPoint3d lower, upper, origin;
  if (access) access->GetDisplayCorners(plane, lower, upper);
  WrgVector3d x, y;
  plane->GetPlane().getCoordSystem(origin, x, y);
  // The corners are measured along the axes of the plane. Corners (0, 0) and (10, 4) give the
  // origin plus 5 along x and 2 along y.
  return origin + x * ((lower.x + upper.x) / 2) + y * ((lower.y + upper.y) / 2);
}
}  // namespace

// The set of picks is made here, so the other methods can ask it without a test for null.
TransformMove::TransformMove(ETransformType type)
    : type_(type), directionPicks_(SmartPtr<GZxSelectionSet>(new GZxSelectionSet)) {
  constexpr size_t kDirectionColor = 1;
  directionPicks_->SetColor(
      SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme().at(kDirectionColor));
}

void TransformMove::UpdateDirection() {
  // Only the first pick counts, and as long as there is one the cached geometry is not looked at.
  if (!directionPicks_->IsEmpty()) return TakePick(*directionPicks_->First());
  direction_.Clear();
  directionName_ = {};
  // Without a warning, no pick means no direction. With one, the geometry from the feature is
  // used, so that the move still shows where it went.
  if (!warning_) return;
  if (const UloRef<QNxLine3> axis(cachedGeometry_); axis) {
    direction_.SetAxis(axis);
    arrow_ = axis->GetLine3().midPoint();
  } else if (const UloRef<QNxPlane> plane(cachedGeometry_); plane) {
    direction_.SetPlane(plane);
    arrow_ = {};
  }
}

// Sets the direction and the point where its arrow stands. A pick that fits none of the kinds
// below changes neither. For a turn the arrow point is also the centre of rotation, so it has to
// lie on the axis.
void TransformMove::TakePick(const GZxSelection& pick) {
  const auto* scenePick = dynamic_cast<const TQxSelection*>(&pick);
  const WrgPoint3d point = scenePick ? scenePick->ClosestPoint() : WrgPoint3d();
  if (const auto* edge = dynamic_cast<const KVxEdgeSelection*>(&pick); edge && edge->Edge()) {
    direction_.SetEdge(edge->Edge());
    // A default point means that the pick had no place of its own, so the middle of the edge is
    // taken.
    arrow_ = point == WrgPoint3d() ? zox::edge_mid_position(edge->Edge()) : point;
  } else if (const auto* axis = dynamic_cast<const YLxWorkaxisSelection*>(&pick); axis && axis->GetWorkaxis()) {
    const WrgLineSeg3d line = axis->GetWorkaxis()->GetLine3();
    direction_.SetAxis(axis->GetWorkaxis());
    // The picked point is kept only if it is on the line; otherwise the arrow would stand beside
    // its axis.
    arrow_ = line.isOn(point) ? point : line.midPoint();
  } else if (const auto* face = dynamic_cast<const KVxFaceSelection*>(&pick); face && face->Face()) {
    direction_.SetFace(face->Face());
    WrgLine3d turned;
    if (type_ == kTranslate) arrow_ = zox::plane_point(face->Face());
    if (type_ == kRotate && zox::get_face_axis(face->Face(), turned.point, turned.direction)) {
      // A pick on a round face lies off the axis, so it is brought to the nearest point on it.
      arrow_ = turned.closestPointTo(point);
    }
  } else if (const auto* plane = dynamic_cast<const YLxWorkplaneSelection*>(&pick); plane && plane->GetWorkplane()) {
    direction_.SetPlane(plane->GetWorkplane());
    arrow_ = MiddleOf(plane->GetWorkplane());
  }
}

bool TransformMove::IsOk(const Fragment& fragment, const Units& units) const {
  const auto isValid = [&](const std::wstring& text, const std::wstring& name, bool isAngle, double limit,
                           double& value) {
    // The order matters: the value is compared only after the expression has proved valid.
    return ValidateMoveExpression(text, name, isAngle, fragment, units, value) && std::abs(value) < limit;
  };
  double value = 0, y = 0, z = 0;
  switch (type_) {
    case kFreeDrag:
      // One offset may be zero, but not all three: 0, 0 and 5 is a move, 0, 0 and 0 is not.
      return isValid(x_, xName_, false, kFarthest, value) && isValid(y_, yName_, false, kFarthest, y) &&
             isValid(z_, zName_, false, kFarthest, z) && (value != 0 || y != 0 || z != 0);
    case kTranslate:
      // A direction that is only left over from the feature is not enough; there has to be a pick.
      return isValid(distance_, distanceName_, false, kFarthest, value) && value != 0 && !directionPicks_->IsEmpty();
    // A direct edit has no text or pick that could be wrong.
    case kDirect:
      return true;
    case kSnapToBed:
      return !directionPicks_->IsEmpty();
    // This is the turn. An angle of 0 is refused, as it would move nothing.
    default:
      return isValid(angle_, angleName_, true, kFullTurn, value) && value != 0 && !directionPicks_->IsEmpty();
  }
}

void TransformMove::UpdateTransformMatrix(const Fragment& fragment, const Units& units) {
  matrix_ = WrgMatrix3d();
  // A move in trouble is shown as no movement, since its inputs cannot be relied on.
  if (warning_) return;
  const auto valueOf = [&](const std::wstring& text, bool isAngle) {
    return EvaluateMoveExpression(text, isAngle, fragment, units);
  };
  const WrgVector3d along = direction_.GetDirection(flip_);
  if (type_ == kFreeDrag) {
    matrix_ = WrgMatrix3d::translation({valueOf(x_, false), valueOf(y_, false), valueOf(z_, false)});
  } else if (type_ == kTranslate) {
    matrix_ = WrgMatrix3d::translation(along * valueOf(distance_, false));
  } else if (type_ == kSnapToBed) {
    const auto printer = QNx3DPrinterDevice::FindPrinterDevice(fragment);
    (void)QNxDirectSnapToBedComposer::CalcTransf(printer, ZOxFACE(direction_.GetEntity()), matrix_);
  } else if (const double angle = type_ == kRotate ? valueOf(angle_, true) : 0; std::abs(angle) < kFullTurn) {
    matrix_ = WrgMatrix3d::rotation(angle, along, arrow_);
  }
}

// Passes the keys of one move. Only an edit names the parameters: those of a new feature are new.
void TransformMove::Keys(YLxLine& line, const UloRef<QNxPart>& part, const std::wstring& number, bool creates) {
  // The number of the move ends each key, so the first distance has the key TranslateDistance0.
  const auto value = [&](const wchar_t* key, std::wstring& text, const wchar_t* nameKey, std::wstring& name) {
    line((key + number).c_str(), text);
    if (!creates) line.Later((nameKey + number).c_str(), name);
  };
  const auto three = [&](const std::wstring& key, bool optional, std::wstring& x, std::wstring& y, std::wstring& z) {
    // Begins with the present texts, so they come back unchanged if the line does not touch the
    // list.
    std::vector<std::wstring> texts{x, y, z};
    optional ? line.Later(key.c_str(), texts) : line(key.c_str(), texts);
    // The list may come from a line with too few or too many texts, and then none of the three is
    // changed.
    if (texts.size() != 3) return line.Try(Fail(kCannotMove, 171));
    x = texts[0];
    y = texts[1];
    z = texts[2];
  };
  switch (type_) {
    case kFreeDrag:
      three(L"FreeDragOffset" + number, false, x_, y_, z_);
      if (!creates) three(L"OffsetName" + number, true, xName_, yName_, zName_);
      break;
    case kTranslate:
      value(L"TranslateDistance", distance_, L"DistanceName", distanceName_);
      DirectionKeys(line, part, L"TranslateDirection", number);
      break;
    case kRotate:
      value(L"RotateAngle", angle_, L"AngleName", angleName_);
      DirectionKeys(line, part, L"RotateAxis", number);
      break;
    case kSnapToBed:
      // A snap does not go through DirectionKeys, so the name has to be brought up to date here.
      NameDirection();
      line((L"SnapToBedFace" + number).c_str(), directionName_);
      break;
    default:
      break;
  }
}

// Renews the name only when another entity has been picked. A name that came from a line or from
// Read, with no entity picked, is thus kept; without this test it would be replaced by an empty
// one.
void TransformMove::NameDirection() {
  const ZOxENTITY& picked = direction_.GetEntity();
  if (picked == named_) return;
  directionName_ = picked.Name() ? zox::NameOf(picked) : _GeomId();
  named_ = picked;
}

void TransformMove::DirectionKeys(YLxLine& line, const UloRef<QNxPart>& part, const wchar_t* key,
                                  const std::wstring& number) {
  NameDirection();
  const std::wstring own = key + number, origin = L"Origin " + own, kind = L"IsEntity" + number;
  // Work geometry is passed as itself, and everything else by the name of an entity.
  bool isEntity = !direction_.GetGeometry();
  line.Replaces({own, origin}, {own, origin, kind});
  // A line written by hand need not say which kind it has, so that is seen from whether the key
  // holds a pick.
  if (line.IsByHand()) isEntity = line.HasPick(own);
  // Passed before the direction, because its value decides how the direction is read.
  line.Usual(kind.c_str(), isEntity, "true for an ENTITY: an edge or a face");
  if (isEntity) {
    line(own.c_str(), directionName_);
  } else {
    UloRef<QNxGeometry3> geometry = direction_.GetGeometry();
    YLxWorkFeature::Pass(line, own, part, geometry);
    if (const UloRef<QNxLine3> axis(geometry); axis) direction_.SetAxis(axis);
    // A plane gives a direction to move along but no axis to turn about.
    if (const UloRef<QNxPlane> plane(geometry); plane && type_ == kTranslate) direction_.SetPlane(plane);
  }
  line.Usual((L"IsFlip" + number).c_str(), flip_);
}

// On entry the transform is the one that stood at this place before, or null; on return it is the
// one to use. Parameters are added to the list only when the move was built.
HWxResult TransformMove::Build(FeatureStates& states, UloRef<QNxTransform>& transform,
                               std::vector<UloRef<QNxReal>>& parameters) {
  const UloRef<QNxFragment>& fragment = states.Fragment();
  std::vector<UloRef<QNxReal>> own;
  // A direct move that was not edited again keeps its old transform, and only its values are
  // collected. Without an old transform of that kind there is nothing to keep, so it fails.
  if (type_ == kDirect && !composer_) {
    const UloRef<QNxDirectComposer> driver = transform ? QNxDirectComposer::Of(transform) : nullptr;
    if (!driver) return Fail(kCannotMove, 231);
    std::ranges::copy_if(driver->GetValues(), std::back_inserter(parameters),
                         [](const auto& value) { return !!value; });
    return {};
  }
  // The other moves get a new transform, even where there was one before.
  transform = QNx::Make<QNxTransform>(fragment);
  if (type_ == kFreeDrag) {
    HWX_TRY(MakeMoveParameter(states, x_, xName_, QNxUnitMeter(), own));
    HWX_TRY(MakeMoveParameter(states, y_, yName_, QNxUnitMeter(), own));
    HWX_TRY(MakeMoveParameter(states, z_, zName_, QNxUnitMeter(), own));
    QNx::Make<QNxTranslator>(fragment, own[0], own[1], own[2], transform);
  } else if (type_ == kTranslate || type_ == kRotate) {
    UloRef<QNxGeometry3> direction;
    // The parameter comes before the direction, and own[0] below is this one.
    HWX_TRY(type_ == kRotate ? MakeMoveParameter(states, angle_, angleName_, QNxUnitRadian(), own)
                             : MakeMoveParameter(states, distance_, distanceName_, QNxUnitMeter(), own));
    HWX_TRY(MakeDirection(states, direction));
    if (type_ == kRotate) {
      QNx::Make<QNxRotator>(fragment, own[0], UloRef<QNxLine3>(direction), flip_, transform);
    } else {
      QNx::Make<QNxRayTranslator>(fragment, own[0], direction, flip_, transform);
    }
  } else if (type_ == kSnapToBed) {
    HWX_TRY(MakeSnap(states, transform));
  } else {
    HWX_TRY(composer_(states, transform, own));
  }
  parameters.insert(parameters.end(), own.begin(), own.end());
  return {};
}

HWxResult TransformMove::MakeDirection(const FeatureStates& states, UloRef<QNxGeometry3>& direction) {
  // Work geometry is used directly. Only an entity needs geometry made to follow it.
  direction = direction_.GetGeometry();
  if (direction) return {};
  NameDirection();
  ZOxENTITY entity;
  HWX_TRY(FindEntity(states.Part(), directionName_, entity));
  direction = FollowedGeometry::Of(states.Part(), entity);
  // A flat face serves a shift but not a turn. A round face serves a turn only, as a shift accepts
  // an axis only from an edge. A straight edge serves both. An edge that gives only its middle is
  // refused, as is null.
  const bool isFlat = UloRef<QNxPlane>(direction) && type_ != kRotate;
  const bool isStraight = UloRef<QNxLine3>(direction) && (type_ == kRotate || entity.Kind() == zox::EntityKind::Edge);
  return isFlat || isStraight ? HWxResult() : Fail(kCannotMove, 251);
}

HWxResult TransformMove::MakeSnap(const FeatureStates& states, const UloRef<QNxTransform>& transform) {
  const auto printer = QNx3DPrinterDevice::FindPrinterDevice(states.Fragment());
  UloRef<QNxGeometry3> face;
  // Checked before MakeDirection, so that no plane is made for the face when there is no printer.
  if (!printer) return Fail(kNoPrinter, 260);
  HWX_TRY(MakeDirection(states, face));
  QNx::Make<QNxDirectSnapToBedComposer>(states.Fragment(), UloRef<QNxPlane>(face), printer->GetBottomPlane(),
                                        transform);
  return {};
}

void TransformMove::Read(const FeatureStates& states, const UloRef<QNxTransform>& transform) {
  // A transform has one driver. With any other number of inputs it is read as a matrix only and
  // keeps the type it had.
  const UloRef<QNxNode> driver = transform->Inputs().size() == 1 ? transform->Inputs().front() : nullptr;
  // Set before the direction is read, because UpdateDirection falls back on the old geometry only
  // when there is a warning.
  warning_ = transform->IsSick() || (driver && !driver->IsHealthy());
  if (const UloRef<QNxTranslator> offsets(driver); offsets) {
    type_ = kFreeDrag;
    ReadValue(states, offsets->GetXDist(), x_, xName_);
    ReadValue(states, offsets->GetYDist(), y_, yName_);
    ReadValue(states, offsets->GetZDist(), z_, zName_);
  } else if (const UloRef<QNxDirectedMove> directed(driver); directed) {
    // Turns and shifts along a direction share one base, so only the test for a rotator tells them
    // apart.
    type_ = UloRef<QNxRotator>(driver) ? kRotate : kTranslate;
    type_ == kRotate ? ReadValue(states, directed->GetValue(), angle_, angleName_)
                     : ReadValue(states, directed->GetValue(), distance_, distanceName_);
    flip_ = directed->IsFlipped();
    ReadDirection(states, directed->GetDirection());
  } else if (const UloRef<QNxDirectSnapToBedComposer> snap(driver); snap) {
    type_ = kSnapToBed;
    ReadDirection(states, snap->GetReferences().front());
  } else if (UloRef<QNxDirectComposer>(driver)) {
    type_ = kDirect;
  }
  // Takes the matrix as the feature has it instead of working it out from the texts.
  matrix_ = transform->GetTransform();
}

void TransformMove::ReadDirection(const FeatureStates& states, const UloRef<QNxGeometry3>& direction) {
  if (!direction) return;
  // Has to be stored before UpdateDirection, which may need it in place of a pick.
  cachedGeometry_ = direction;
  const UloRef<QNxBrepId> id(direction->Inputs().empty() ? nullptr : direction->Inputs().front());
  // Adds to the warning from Read and does not clear it.
  warning_ |= id && !id->IsHealthy();
  const SmartPtr<GZxSelection> pick = FollowedGeometry::PickFor(states.Part(), direction);
  if (pick) directionPicks_->Add(pick);
  UpdateDirection();
  // Comes after UpdateDirection, which empties the name when there is no pick. The old name is
  // kept so that it can still be passed on and searched for.
  if (id && !pick && direction_.IsEmpty())
    directionName_ = zox::NameOf(id->GetNamed().front());  // a later step has changed it
}
