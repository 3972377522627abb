/*
 * Declares how drawings sit in a word-processing document, under the prefix wp: in the line or
 * anchored beside it, with text flowing around them, and as shapes, groups and canvases. Inline
 * and anchor both wrap an a:graphic, which holds the real content. Groups and canvases hold
 * shapes, pictures and further groups, so the types nest without a fixed depth. Text comes back in
 * through a shape: txbx leads to CT_TextboxInfo, then to CT_TxbxContent, whose content is the
 * w:$story shorthand.
 */
import { table } from "../types/table.ts";

// CT_Anchor counts simplePos to effectExtent as 0 to 4, puts the five wrap kinds together at 5 and
// goes on from docPr at 6, so wp14:sizeRelH lands at 9 and wp14:sizeRelV at 10. Its simplePos is
// both a child point and a boolean attribute, and the two are separate values. A group nested in a
// group is named grpSp, but in a canvas it is wgp, with one type for both. In
// CT_WordprocessingShape extLst is at 4, before the text box and bodyPr, unlike in groups and
// canvases, where it comes last.
table(
  "wp",
  "plain",
  `
$root                    wpc>CT_WordprocessingCanvas wgp>CT_WordprocessingGroup wsp>CT_WordprocessingShape
                         inline>CT_Inline anchor>CT_Anchor

# Drawings in the line and beside it.
CT_Inline                0.. extent!>a:CT_PositiveSize2D effectExtent>CT_EffectExtent docPr!>a:CT_NonVisualDrawingProps
                         cNvGraphicFramePr>a:CT_NonVisualGraphicFrameProperties a:graphic!>a:CT_GraphicalObject
                         ; @ distT,distB,distL,distR>coordPx
CT_Anchor                0.. simplePos!>a:CT_Point2D positionH!>CT_PosH positionV!>CT_PosV extent!>a:CT_PositiveSize2D
                         effectExtent>CT_EffectExtent ; 5 wrapNone>CT_WrapNone wrapSquare>CT_WrapSquare
                         wrapTight>CT_WrapTight wrapThrough>CT_WrapThrough wrapTopAndBottom>CT_WrapTopBottom
                         ; 6.. docPr!>a:CT_NonVisualDrawingProps cNvGraphicFramePr>a:CT_NonVisualGraphicFrameProperties
                         a:graphic!>a:CT_GraphicalObject wp14:sizeRelH>wp14:CT_SizeRelH wp14:sizeRelV>wp14:CT_SizeRelV
                         ; @ distT,distB,distL,distR>coordPx simplePos>boolean relativeHeight!>number
                         behindDoc!,locked!,layoutInCell!,hidden,allowOverlap!>boolean
CT_PosH                  0 align>=string posOffset>=coordPx ; @ relativeFrom!
CT_PosV                  0 align>=string posOffset>=coordPx ; @ relativeFrom!
CT_EffectExtent          @ l!,t!,r!,b!>coordPx

# How text flows around them.
CT_WrapNone
CT_WrapSquare            0 effectExtent>CT_EffectExtent ; @ wrapText! distT,distB,distL,distR>coordPx
CT_WrapTight             0 wrapPolygon!>CT_WrapPath ; @ wrapText! distL,distR>coordPx
CT_WrapThrough           0 wrapPolygon!>CT_WrapPath ; @ wrapText! distL,distR>coordPx
CT_WrapTopBottom         0 effectExtent>CT_EffectExtent ; @ distT,distB>coordPx
CT_WrapPath              0.. start!,lineTo*!>a:CT_Point2D ; @ edited>boolean

# Shapes, groups and canvases.
CT_WordprocessingShape   0 cNvPr>a:CT_NonVisualDrawingProps
                         ; 1 cNvSpPr>a:CT_NonVisualDrawingShapeProps cNvCnPr>a:CT_NonVisualConnectorProperties
                         ; 2.. spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle extLst>a:CT_OfficeArtExtensionList
                         ; 5 txbx>CT_TextboxInfo linkedTxbx>CT_LinkedTextboxInformation
                         ; 6 bodyPr!>a:CT_TextBodyProperties ; @ normalEastAsianFlow>boolean
CT_WordprocessingGroup   0.. cNvPr>a:CT_NonVisualDrawingProps cNvGrpSpPr!>a:CT_NonVisualGroupDrawingShapeProps
                         grpSpPr!>a:CT_GroupShapeProperties ; 3* wsp>CT_WordprocessingShape grpSp>CT_WordprocessingGroup
                         graphicFrame>CT_GraphicFrame pic:pic>pic:CT_Picture contentPart>CT_WordprocessingContentPart
                         ; 4 extLst>a:CT_OfficeArtExtensionList
CT_WordprocessingCanvas  0.. bg>a:CT_BackgroundFormatting whole>a:CT_WholeE2oFormatting ; 2* wsp>CT_WordprocessingShape
                         pic:pic>pic:CT_Picture contentPart>CT_WordprocessingContentPart wgp>CT_WordprocessingGroup
                         graphicFrame>CT_GraphicFrame ; 3 extLst>a:CT_OfficeArtExtensionList
CT_GraphicFrame          0.. cNvPr!>a:CT_NonVisualDrawingProps cNvFrPr!>a:CT_NonVisualGraphicFrameProperties
                         xfrm!>a:CT_Transform2D a:graphic!>a:CT_GraphicalObject extLst>a:CT_OfficeArtExtensionList
CT_WordprocessingContentPart
                         0.. nvContentPartPr>CT_WordprocessingContentPartNonVisual xfrm>a:CT_Transform2D
                         extLst>a:CT_OfficeArtExtensionList ; @ bwMode r:id!
CT_WordprocessingContentPartNonVisual
                         0.. cNvPr>a:CT_NonVisualDrawingProps cNvContentPartPr>a:CT_NonVisualContentPartProperties

# Text boxes.
CT_TextboxInfo           0.. txbxContent!>CT_TxbxContent extLst>a:CT_OfficeArtExtensionList ; @ id>number
CT_LinkedTextboxInformation
                         0 extLst>a:CT_OfficeArtExtensionList ; @ id!,seq!>number
CT_TxbxContent           0* w:$story
`,
);
