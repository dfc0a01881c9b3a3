/*
 * Holds transcript lines for tests in two lists, each built at the first call and then shared by
 * reference. The text of the .def file is pasted into the first list, so each entry there has to
 * be an initializer of a GoodLine.
 */
#include "GoodLines.h"

const std::vector<GoodLine>& GoodLines() {
  static const std::vector<GoodLine> lines = {
#include "part/Request/GoodLines.def"
  };
  return lines;
}

const std::vector<std::wstring>& GoodLinesStart() {
  // The order counts, as later lines use what earlier ones make. A result goes by one more than
  // the number at the end of its line: the offset plane ends with 20 and the sketch takes it as
  // 21.1; the first circle ends with 31 and the profile takes it as 32.1.
  static const std::vector<std::wstring> start = {
      L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 10 6 4 | Position = Point3 5,3,2 |; 10",
      L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 4 2 | Position = Point3 10,3,2 |; 11",
      L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 0.5 3 | Position = Point3 20,0,0 |; 12",
      L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect 0 0 8 10 0 8 10 6 8 0 6 8 |; 13",
      L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect 5 -1 7 5 7 7 5 7 9 5 -1 9 |; 14",
      L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"2 cm\" |; 20",
      L"FixedPointReq | Position = Point3 0,0,1 |; 21",
      L"FixedPointReq | Position = Point3 1,0,1 |; 22",
      L"FixedPointReq | Position = Point3 0,1,1 |; 23",
      L"PointsAxisReq | Points = UloRefVect 22.1 23.1 |; 24",
      L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 30",
      L"RQxCircByCtrReq | Center = DoubleVect 5 3 | Radius = Double 1 |; 31",
      L"RQxCircByCtrReq | Center = DoubleVect 2 3 | Radius = Double 0.5 |; 32",
      L"NFxProfileCreateReq | Loops = UloRefVect 32.1 |; 33",
      L"RQxNewSketch3dReq |; 40",
      L"RQxCurve3dReq | Shape = String \"Lines\" | Points = Point3Vect 0,0,0 4,0,0 4,0,3 |; 41",
      L"YLxGetVectorReq | Origin Axis = String \"Z Axis\" |; 50",
  };
  return start;
}
