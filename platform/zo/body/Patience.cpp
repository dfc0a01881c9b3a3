#include "zo/body/Patience.h"

#include <BRep_Tool.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <exception>
#include <map>

#include "zo/body/standins/ShapeOrder.h"

namespace zox {
namespace {

// One is a fortieth of a microsecond, and all of them about five seconds, with a second more for forty surfaces: large
// bodies would else be refused for their size. Nearly all that succeeds takes less than a quarter.
constexpr long kPoints = 200'000'000, kPointsOfSurface = 2'000'000, kPointsOfTool = 500'000;

struct Account {
  bool isOpen = false;
  long left = 0, floor = 0;
  // Surfaces with their places. Keeps them, or a new one may have the address.
  std::map<std::pair<const Geom_Surface*, std::uint64_t>, Handle(Geom_Surface)> known;
};
thread_local Account account;

}  // namespace

Patience::Patience(EShare share) : floor_(account.isOpen ? account.floor : -1) {
  if (!account.isOpen) account = {true, kPoints, 0, {}};
  else if (share == EShare::Half && !IsGone()) account.floor += (account.left - account.floor) / 2;
}

Patience::~Patience() {
  if (floor_ < 0) account = {};
  else account.floor = floor_;
}

bool Patience::IsGone() const { return account.left < account.floor; }

void Patience::AddFor(std::size_t tools) { account.left += kPointsOfTool * static_cast<long>(tools); }

void Patience::Renew() { account.left = std::max(account.left, account.floor + kPoints); }

void Patience::GiveUp() {
  account.left = std::min(account.left, account.floor - 1);
  throw Gone();
}

void Patience::Take(long points) {
  if (!account.isOpen) return;
  account.left -= points;
  // What the kernel catches all the same is thrown again at the next point.
  if (account.left < account.floor && std::uncaught_exceptions() == 0) throw Gone();
}

void Patience::Meet(const TopoDS_Face& face) {
  if (!account.isOpen) return;
  TopLoc_Location place;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, place);  // with the place applied it is new each time
  if (surface.IsNull()) return;
  const std::pair key(surface.get(), HashOf(place));
  if (account.known.try_emplace(key, surface).second) account.left += kPointsOfSurface;
}

}  // namespace zox
