/*
 * Describes the drawing layer on top of a chart, under the cdr prefix. Nothing is exported;
 * importing the module runs one table call whose result is discarded, so it works only through
 * that call. A drawing is a list of anchors, each holding an object: relSizeAnchor fixes two
 * markers, absSizeAnchor one marker and an extent. Group shapes nest the same object kinds again,
 * and formatting types are borrowed from the a prefix.
 */
import { table } from "../types/table.ts";

// Numbers give child order: 0.. counts up name by name, so in CT_RelSizeAnchor from is 0, to is 1
// and the $object choice is 2. Names under one number are alternatives, a star lets them repeat, !
// marks a required one and @ starts the attributes. The element a:graphic carries a prefix because
// it belongs to the a namespace itself, while xfrm only borrows its type from there.
table(
  "cdr",
  "plain",
  `
$object  sp>CT_Shape grpSp>CT_GroupShape graphicFrame>CT_GraphicFrame cxnSp>CT_Connector pic>CT_Picture

# Anchors.
CT_Drawing        0* relSizeAnchor>CT_RelSizeAnchor absSizeAnchor>CT_AbsSizeAnchor
CT_RelSizeAnchor  0.. from!,to!>CT_Marker ; 2 $object
CT_AbsSizeAnchor  0.. from!>CT_Marker ext!>a:CT_PositiveSize2D ; 2 $object
CT_Marker         0.. x!,y!>=number

# Objects.
CT_Shape         0.. nvSpPr!>CT_ShapeNonVisual spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle txBody>a:CT_TextBody
                 ; @ macro textlink fLocksText,fPublished>boolean
CT_Connector     0.. nvCxnSpPr!>CT_ConnectorNonVisual spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle
                 ; @ macro fPublished>boolean
CT_Picture       0.. nvPicPr!>CT_PictureNonVisual blipFill!>a:CT_BlipFillProperties spPr!>a:CT_ShapeProperties
                 style>a:CT_ShapeStyle ; @ macro fPublished>boolean
CT_GraphicFrame  0.. nvGraphicFramePr!>CT_GraphicFrameNonVisual xfrm!>a:CT_Transform2D a:graphic!>a:CT_GraphicalObject
                 ; @ macro fPublished>boolean
CT_GroupShape    0.. nvGrpSpPr!>CT_GroupShapeNonVisual grpSpPr!>a:CT_GroupShapeProperties
                 ; 2* sp>CT_Shape grpSp>CT_GroupShape graphicFrame>CT_GraphicFrame cxnSp>CT_Connector pic>CT_Picture

# Their non-visual properties.
CT_ShapeNonVisual         0.. cNvPr!>a:CT_NonVisualDrawingProps cNvSpPr!>a:CT_NonVisualDrawingShapeProps
CT_ConnectorNonVisual     0.. cNvPr!>a:CT_NonVisualDrawingProps cNvCxnSpPr!>a:CT_NonVisualConnectorProperties
CT_PictureNonVisual       0.. cNvPr!>a:CT_NonVisualDrawingProps cNvPicPr!>a:CT_NonVisualPictureProperties
CT_GraphicFrameNonVisual  0.. cNvPr!>a:CT_NonVisualDrawingProps cNvGraphicFramePr!>a:CT_NonVisualGraphicFrameProperties
CT_GroupShapeNonVisual    0.. cNvPr!>a:CT_NonVisualDrawingProps cNvGrpSpPr!>a:CT_NonVisualGroupDrawingShapeProps
`,
);
