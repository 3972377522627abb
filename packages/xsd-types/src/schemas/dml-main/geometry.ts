/*
 * Describes shape outlines and 3-D settings under the a prefix. $geometry offers either a preset
 * shape, named by prst and tuned through avLst, or a custom one built from guides, handles,
 * connection sites and paths. The scene types place camera and light, while CT_Shape3D gives the
 * shape its bevels and depth.
 */
import { table } from "../../types/table.ts";

// Coordinates and angles in custom geometry are number|string because each may be a literal or the
// name of a guide, so narrowing them to number would lose guide references. CT_Path2D is 0* since
// its commands form a sequence: moveTo, lnTo, lnTo, close is drawn in that order. Bezier commands
// hold their points as repeated pt children, whereas moveTo and lnTo hold one.
table(
  "a",
  "plain",
  `
$geometry  custGeom>CT_CustomGeometry2D prstGeom>CT_PresetGeometry2D

# Geometry.
CT_GeomGuide            @ name! fmla!
CT_GeomGuideList        0* gd>CT_GeomGuide
CT_AdjPoint2D           @ x!,y!>number|string
CT_GeomRect             @ l!,t!,r!,b!>number|string
CT_XYAdjustHandle       0 pos!>CT_AdjPoint2D ; @ gdRefX gdRefY minX,maxX,minY,maxY>number|string
CT_PolarAdjustHandle    0 pos!>CT_AdjPoint2D ; @ gdRefR gdRefAng minR,maxR,minAng,maxAng>number|string
CT_ConnectionSite       0 pos!>CT_AdjPoint2D ; @ ang!>number|string
CT_AdjustHandleList     0* ahXY>CT_XYAdjustHandle ahPolar>CT_PolarAdjustHandle
CT_ConnectionSiteList   0* cxn>CT_ConnectionSite
CT_Path2DMoveTo         0 pt!>CT_AdjPoint2D
CT_Path2DLineTo         0 pt!>CT_AdjPoint2D
CT_Path2DArcTo          @ wR!,hR!,stAng!,swAng!>number|string
CT_Path2DQuadBezierTo   0* pt!>CT_AdjPoint2D
CT_Path2DCubicBezierTo  0* pt!>CT_AdjPoint2D
CT_Path2DClose
CT_Path2D               0* close>CT_Path2DClose moveTo>CT_Path2DMoveTo lnTo>CT_Path2DLineTo arcTo>CT_Path2DArcTo
                        quadBezTo>CT_Path2DQuadBezierTo cubicBezTo>CT_Path2DCubicBezierTo
                        ; @ w,h>coordPx fill stroke,extrusionOk>boolean
CT_Path2DList           0* path>CT_Path2D
CT_PresetGeometry2D     0 avLst>CT_GeomGuideList ; @ prst!
CT_PresetTextShape      0 avLst>CT_GeomGuideList ; @ prst!
CT_CustomGeometry2D     0.. avLst,gdLst>CT_GeomGuideList ahLst>CT_AdjustHandleList cxnLst>CT_ConnectionSiteList
                        rect>CT_GeomRect pathLst!>CT_Path2DList

# Scene and shape 3-D.
CT_Camera    0 rot>CT_SphereCoords ; @ prst! fov>number zoom>fracPrth
CT_LightRig  0 rot>CT_SphereCoords ; @ rig! dir!
CT_Scene3D   0.. camera!>CT_Camera lightRig!>CT_LightRig backdrop>CT_Backdrop $extLst
CT_Backdrop  0.. anchor!>CT_Point3D norm!,up!>CT_Vector3D $extLst
CT_Bevel     @ w,h>coordPx prst
CT_Shape3D   0.. bevelT,bevelB>CT_Bevel extrusionClr,contourClr>CT_Color $extLst
             ; @ z,extrusionH,contourW>coordPx prstMaterial
CT_FlatText  @ z>coordPx
`,
);
