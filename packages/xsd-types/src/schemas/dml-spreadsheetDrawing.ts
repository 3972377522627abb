/*
 * Declares spreadsheet drawings under the prefix xdr: a drawing is a list of anchors, and each
 * anchor holds a position, one object and its client data. The three anchor kinds differ only in
 * how they start: two markers, a marker and a size, or a point and a size. $object names what an
 * anchor may hold, so a new kind of object is added there once for all three.
 */
import { table } from "../types/table.ts";

// The first two children of an anchor fill 0 and 1, which is why $object stands at 2 and
// clientData at 3. CT_GroupShape can't use $object, since its list leaves out contentPart, so a
// new object kind must be added there by hand. A name without a prefix belongs to this table even
// if its type is foreign: xfrm has the type a:CT_Transform2D, while a:graphic is foreign in both
// name and type.
table(
  "xdr",
  "plain",
  `
$root    from,to>CT_Marker wsDr>CT_Drawing
$object  sp>CT_Shape grpSp>CT_GroupShape graphicFrame>CT_GraphicalObjectFrame cxnSp>CT_Connector pic>CT_Picture
         contentPart>CT_Rel

# Anchors.
CT_Drawing           0* twoCellAnchor>CT_TwoCellAnchor oneCellAnchor>CT_OneCellAnchor absoluteAnchor>CT_AbsoluteAnchor
                     ; @ qix:_id
CT_TwoCellAnchor     0.. from!,to!>CT_Marker ; 2 $object ; 3 clientData!>CT_AnchorClientData ; @ editAs qix:_id
CT_OneCellAnchor     0.. from!>CT_Marker ext!>a:CT_PositiveSize2D ; 2 $object ; 3 clientData!>CT_AnchorClientData
                     ; @ qix:_id
CT_AbsoluteAnchor    0.. pos!>a:CT_Point2D ext!>a:CT_PositiveSize2D ; 2 $object ; 3 clientData!>CT_AnchorClientData
                     ; @ qix:_id
CT_Marker            0.. col!>=number colOff!>=coordPx row!>=number rowOff!>=coordPx
CT_AnchorClientData  @ fLocksWithSheet,fPrintsWithSheet>boolean
CT_Rel               @ r:id!

# Objects.
CT_Shape                 0.. nvSpPr!>CT_ShapeNonVisual spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle
                         txBody>a:CT_TextBody ; @ macro textlink fLocksText,fPublished>boolean
CT_Connector             0.. nvCxnSpPr!>CT_ConnectorNonVisual spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle
                         ; @ macro fPublished>boolean
CT_Picture               0.. nvPicPr!>CT_PictureNonVisual blipFill!>a:CT_BlipFillProperties spPr!>a:CT_ShapeProperties
                         style>a:CT_ShapeStyle ; @ macro fPublished>boolean
CT_GraphicalObjectFrame  0.. nvGraphicFramePr!>CT_GraphicalObjectFrameNonVisual xfrm!>a:CT_Transform2D
                         a:graphic!>a:CT_GraphicalObject ; @ macro fPublished>boolean
CT_GroupShape            0.. nvGrpSpPr!>CT_GroupShapeNonVisual grpSpPr!>a:CT_GroupShapeProperties
                         ; 2* sp>CT_Shape grpSp>CT_GroupShape graphicFrame>CT_GraphicalObjectFrame cxnSp>CT_Connector
                         pic>CT_Picture

# Their non-visual properties.
CT_ShapeNonVisual                 0.. cNvPr!>a:CT_NonVisualDrawingProps cNvSpPr!>a:CT_NonVisualDrawingShapeProps
CT_ConnectorNonVisual             0.. cNvPr!>a:CT_NonVisualDrawingProps cNvCxnSpPr!>a:CT_NonVisualConnectorProperties
CT_PictureNonVisual               0.. cNvPr!>a:CT_NonVisualDrawingProps cNvPicPr!>a:CT_NonVisualPictureProperties
CT_GraphicalObjectFrameNonVisual  0.. cNvPr!>a:CT_NonVisualDrawingProps
                                  cNvGraphicFramePr!>a:CT_NonVisualGraphicFrameProperties
CT_GroupShapeNonVisual            0.. cNvPr!>a:CT_NonVisualDrawingProps cNvGrpSpPr!>a:CT_NonVisualGroupDrawingShapeProps
`,
);
