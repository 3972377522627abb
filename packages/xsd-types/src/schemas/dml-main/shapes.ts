/*
 * Combines the colour, fill, effect and geometry tables of the a prefix into whole shapes.
 * $geometry, $fill, $effects and $color are declared in those tables, so renaming a group there
 * breaks rows here. The non-visual types carry id, name, hyperlinks and locks, and other drawing
 * tables such as the chart drawing one reuse them. Each Gvml object pairs such a non-visual part
 * with its formatting, and CT_GvmlGroupShape can contain itself, which makes the shape tree. That
 * group type is also the content of the locked canvas root.
 */
import { table } from "../../types/table.ts";

// In CT_ShapeProperties xfrm is 0, geometry 1, fill 2, ln 3, effects 4, then scene3d 5, sp3d 6 and
// the extension list 7; the groups need their own numbers because each is a choice. Group and
// graphic frame locks spell out their flags instead of using $locks, since their sets differ: only
// groups have noUngrp, only frames noDrilldown. CT_GraphicalObjectData accepts anything through ?
// but types pictures and charts in the same slot. CT_GvmlGraphicalObjectFrame puts graphic before
// xfrm, the reverse of the chart drawing's frame, so the two orders must not be unified.
table(
  "a",
  "plain",
  `
$locks  noGrp,noSelect,noRot,noChangeAspect,noMove,noResize,noEditPoints>boolean
        noAdjustHandles,noChangeArrowheads,noChangeShapeType>boolean

# Shape properties, style references and formatting.
CT_ShapeProperties       0 xfrm>CT_Transform2D ; 1 $geometry ; 2 $fill ; 3 ln>CT_LineProperties ; 4 $effects
                         ; 5.. scene3d>CT_Scene3D sp3d>CT_Shape3D $extLst ; @ bwMode
CT_GroupShapeProperties  0 xfrm>CT_GroupTransform2D ; 1 $fill ; 2 $effects ; 3.. scene3d>CT_Scene3D $extLst ; @ bwMode
CT_StyleMatrixReference  0 $color ; @ idx!>number
CT_FontReference         0 $color ; @ idx!
CT_ShapeStyle            0.. lnRef!,fillRef!,effectRef!>CT_StyleMatrixReference fontRef!>CT_FontReference
CT_BackgroundFormatting  0 $fill ; 1 $effects
CT_WholeE2oFormatting    0 ln>CT_LineProperties ; 1 $effects

# Hyperlinks, non-visual properties and locks.
CT_Hyperlink                        0.. snd>CT_EmbeddedWAVAudioFile $extLst
                                    ; @ r:id invalidUrl action tgtFrame tooltip history,highlightClick,endSnd>boolean
CT_Connection                       @ id!,idx!>number
CT_ConnectorLocking                 0 $extLst ; @ $locks
CT_ShapeLocking                     0 $extLst ; @ $locks noTextEdit>boolean
CT_PictureLocking                   0 $extLst ; @ $locks noCrop>boolean
CT_GroupLocking                     0 $extLst ; @ noGrp,noUngrp,noSelect,noRot,noChangeAspect,noMove,noResize>boolean
CT_GraphicalObjectFrameLocking      0 $extLst ; @ noGrp,noDrilldown,noSelect,noChangeAspect,noMove,noResize>boolean
CT_ContentPartLocking               0 $extLst ; @ $locks
CT_NonVisualDrawingProps            0.. hlinkClick,hlinkHover>CT_Hyperlink $extLst
                                    ; @ id!>number name! descr title hidden>boolean
CT_NonVisualDrawingShapeProps       0.. spLocks>CT_ShapeLocking $extLst ; @ txBox>boolean
CT_NonVisualConnectorProperties     0.. cxnSpLocks>CT_ConnectorLocking stCxn,endCxn>CT_Connection $extLst
CT_NonVisualPictureProperties       0.. picLocks>CT_PictureLocking $extLst ; @ preferRelativeResize>boolean
CT_NonVisualGroupDrawingShapeProps  0.. grpSpLocks>CT_GroupLocking $extLst
CT_NonVisualGraphicFrameProperties  0.. graphicFrameLocks>CT_GraphicalObjectFrameLocking $extLst
CT_NonVisualContentPartProperties   0.. cpLocks>CT_ContentPartLocking $extLst ; @ isComment>boolean

# Graphical objects and build animation.
CT_GraphicalObject                0 graphicData!>CT_GraphicalObjectData
CT_GraphicalObjectData            0* ? ; 0 pic:pic>pic:CT_Picture c:chart>c:CT_RelId ; @ uri!
CT_AnimationDgmElement            @ id bldStep
CT_AnimationChartElement          @ seriesIdx,categoryIdx>number bldStep!
CT_AnimationElementChoice         0 dgm>CT_AnimationDgmElement chart>CT_AnimationChartElement
CT_AnimationDgmBuildProperties    @ bld rev>boolean
CT_AnimationChartBuildProperties  @ bld animBg>boolean
CT_AnimationGraphicalObjectBuildProperties
                                  0 bldDgm>CT_AnimationDgmBuildProperties bldChart>CT_AnimationChartBuildProperties

# Shape tree.
CT_GvmlUseShapeRectangle
CT_GvmlTextShape              0 txBody!>CT_TextBody ; 1 useSpRect>CT_GvmlUseShapeRectangle xfrm>CT_Transform2D
                              ; 2 $extLst
CT_GvmlShapeNonVisual         0.. cNvPr!>CT_NonVisualDrawingProps cNvSpPr!>CT_NonVisualDrawingShapeProps
CT_GvmlShape                  0.. nvSpPr!>CT_GvmlShapeNonVisual spPr!>CT_ShapeProperties txSp>CT_GvmlTextShape
                              style>CT_ShapeStyle $extLst
CT_GvmlConnectorNonVisual     0.. cNvPr!>CT_NonVisualDrawingProps cNvCxnSpPr!>CT_NonVisualConnectorProperties
CT_GvmlConnector              0.. nvCxnSpPr!>CT_GvmlConnectorNonVisual spPr!>CT_ShapeProperties style>CT_ShapeStyle
                              $extLst
CT_GvmlPictureNonVisual       0.. cNvPr!>CT_NonVisualDrawingProps cNvPicPr!>CT_NonVisualPictureProperties
CT_GvmlPicture                0.. nvPicPr!>CT_GvmlPictureNonVisual blipFill!>CT_BlipFillProperties
                              spPr!>CT_ShapeProperties style>CT_ShapeStyle $extLst
CT_GvmlGraphicFrameNonVisual  0.. cNvPr!>CT_NonVisualDrawingProps cNvGraphicFramePr!>CT_NonVisualGraphicFrameProperties
CT_GvmlGraphicalObjectFrame   0.. nvGraphicFramePr!>CT_GvmlGraphicFrameNonVisual graphic!>CT_GraphicalObject
                              xfrm!>CT_Transform2D $extLst
CT_GvmlGroupShapeNonVisual    0.. cNvPr!>CT_NonVisualDrawingProps cNvGrpSpPr!>CT_NonVisualGroupDrawingShapeProps
CT_GvmlGroupShape             0.. nvGrpSpPr!>CT_GvmlGroupShapeNonVisual grpSpPr!>CT_GroupShapeProperties
                              ; 2* txSp>CT_GvmlTextShape sp>CT_GvmlShape cxnSp>CT_GvmlConnector pic>CT_GvmlPicture
                              graphicFrame>CT_GvmlGraphicalObjectFrame grpSp>CT_GvmlGroupShape ; 3 $extLst
`,
);
