/*
 * Describes the content and attributes of presentation parts as a text table, handed to table()
 * under the prefix p when the module loads; the result of the call is not used, so it matters for
 * its effect alone. Slides, layouts, masters and notes hold a required cSld, whose spTree leads
 * into the shape tree. From there groups nest through grpSp, and the shapes split into non-visual
 * properties, geometry and style. Names with a:, such as a:CT_ShapeProperties, belong to the
 * drawing prefix, bare ones such as CT_Picture to p. Embedded objects and controls lead back to
 * the tree, since both may hold a pic.
 */
import { table } from "../../types/table.ts";

// A leading number is a child's place in the order of its parent, and names that share a place are
// not ordered among themselves: in CT_BackgroundProperties the six fills stand at 0, the two
// effects at 1 and $extLst at 2. After 0.. the place rises by one per name, so in CT_GroupShape
// nvGrpSpPr is at 0 and grpSpPr at 1; 2* then lets the shapes repeat and mix freely, and extLst
// closes at 3. An exclamation mark means required. Attributes follow @, and a type covers its
// whole comma list, so sldNum,hdr,ftr,dt>boolean declares four booleans.
table(
  "p",
  "plain",
  `
# Slides, layouts, masters and notes.
CT_Slide                   0.. cSld!>CT_CommonSlideData clrMapOvr>a:CT_ColorMappingOverride
                           transition>CT_SlideTransition timing>CT_SlideTiming extLst>CT_ExtensionListModify
                           ; @ showMasterSp,showMasterPhAnim,show>boolean
CT_SlideLayout             0.. cSld!>CT_CommonSlideData clrMapOvr>a:CT_ColorMappingOverride
                           transition>CT_SlideTransition timing>CT_SlideTiming hf>CT_HeaderFooter
                           extLst>CT_ExtensionListModify
                           ; @ showMasterSp,showMasterPhAnim,preserve,userDrawn>boolean matchingName type
CT_SlideMaster             0.. cSld!>CT_CommonSlideData clrMap!>a:CT_ColorMapping sldLayoutIdLst>CT_SlideLayoutIdList
                           transition>CT_SlideTransition timing>CT_SlideTiming hf>CT_HeaderFooter
                           txStyles>CT_SlideMasterTextStyles extLst>CT_ExtensionListModify ; @ preserve>boolean
CT_HandoutMaster           0.. cSld!>CT_CommonSlideData clrMap!>a:CT_ColorMapping hf>CT_HeaderFooter
                           extLst>CT_ExtensionListModify
CT_NotesMaster             0.. cSld!>CT_CommonSlideData clrMap!>a:CT_ColorMapping hf>CT_HeaderFooter
                           notesStyle>a:CT_TextListStyle extLst>CT_ExtensionListModify
CT_NotesSlide              0.. cSld!>CT_CommonSlideData clrMapOvr>a:CT_ColorMappingOverride
                           extLst>CT_ExtensionListModify ; @ showMasterSp,showMasterPhAnim>boolean
CT_CommonSlideData         0.. bg>CT_Background spTree!>CT_GroupShape custDataLst>CT_CustomerDataList
                           controls>CT_ControlList $extLst ; @ name
CT_Background              0 bgPr>CT_BackgroundProperties bgRef>a:CT_StyleMatrixReference ; @ bwMode
CT_BackgroundProperties    0 a:noFill>a:CT_NoFillProperties a:solidFill>a:CT_SolidColorFillProperties
                           a:gradFill>a:CT_GradientFillProperties a:blipFill>a:CT_BlipFillProperties
                           a:pattFill>a:CT_PatternFillProperties a:grpFill>a:CT_GroupFillProperties
                           ; 1 a:effectLst>a:CT_EffectList a:effectDag>a:CT_EffectContainer ; 2 $extLst
                           ; @ shadeToTitle>boolean
CT_HeaderFooter            0 extLst>CT_ExtensionListModify ; @ sldNum,hdr,ftr,dt>boolean
CT_SlideMasterTextStyles   0.. titleStyle,bodyStyle,otherStyle>a:CT_TextListStyle $extLst
CT_SlideLayoutIdList       0* sldLayoutId>CT_SlideLayoutIdListEntry
CT_SlideLayoutIdListEntry  0 $extLst ; @ id>number r:id!
CT_CustomerData            @ r:id!
CT_TagsData                @ r:id!
CT_CustomerDataList        0.. custData*>CT_CustomerData tags>CT_TagsData
CT_Rel                     @ r:id!

# The shape tree.
CT_GroupShape                       0.. nvGrpSpPr!>CT_GroupShapeNonVisual grpSpPr!>a:CT_GroupShapeProperties
                                    ; 2* sp>CT_Shape grpSp>CT_GroupShape graphicFrame>CT_GraphicalObjectFrame
                                    cxnSp>CT_Connector pic>CT_Picture contentPart>CT_Rel
                                    ; 3 extLst>CT_ExtensionListModify
CT_Shape                            0.. nvSpPr!>CT_ShapeNonVisual spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle
                                    txBody>a:CT_TextBody extLst>CT_ExtensionListModify ; @ useBgFill>boolean
CT_Connector                        0.. nvCxnSpPr!>CT_ConnectorNonVisual spPr!>a:CT_ShapeProperties
                                    style>a:CT_ShapeStyle extLst>CT_ExtensionListModify
CT_Picture                          0.. nvPicPr!>CT_PictureNonVisual blipFill!>a:CT_BlipFillProperties
                                    spPr!>a:CT_ShapeProperties style>a:CT_ShapeStyle extLst>CT_ExtensionListModify
CT_GraphicalObjectFrame             0.. nvGraphicFramePr!>CT_GraphicalObjectFrameNonVisual xfrm!>a:CT_Transform2D
                                    a:graphic!>a:CT_GraphicalObject extLst>CT_ExtensionListModify ; @ bwMode
CT_ApplicationNonVisualDrawingProps
                                    0 ph>CT_Placeholder
                                    ; 1 a:audioCd>a:CT_AudioCD a:wavAudioFile>a:CT_EmbeddedWAVAudioFile
                                    a:audioFile>a:CT_AudioFile a:videoFile>a:CT_VideoFile
                                    a:quickTimeFile>a:CT_QuickTimeFile ; 2.. custDataLst>CT_CustomerDataList $extLst
                                    ; @ isPhoto,userDrawn>boolean
CT_Placeholder                      0 extLst>CT_ExtensionListModify
                                    ; @ type orient sz idx>number hasCustomPrompt>boolean

# Non-visual properties.
CT_ShapeNonVisual                 0.. cNvPr!>a:CT_NonVisualDrawingProps cNvSpPr!>a:CT_NonVisualDrawingShapeProps
                                  nvPr!>CT_ApplicationNonVisualDrawingProps
CT_ConnectorNonVisual             0.. cNvPr!>a:CT_NonVisualDrawingProps cNvCxnSpPr!>a:CT_NonVisualConnectorProperties
                                  nvPr!>CT_ApplicationNonVisualDrawingProps
CT_PictureNonVisual               0.. cNvPr!>a:CT_NonVisualDrawingProps cNvPicPr!>a:CT_NonVisualPictureProperties
                                  nvPr!>CT_ApplicationNonVisualDrawingProps
CT_GraphicalObjectFrameNonVisual  0.. cNvPr!>a:CT_NonVisualDrawingProps
                                  cNvGraphicFramePr!>a:CT_NonVisualGraphicFrameProperties
                                  nvPr!>CT_ApplicationNonVisualDrawingProps
CT_GroupShapeNonVisual            0.. cNvPr!>a:CT_NonVisualDrawingProps cNvGrpSpPr!>a:CT_NonVisualGroupDrawingShapeProps
                                  nvPr!>CT_ApplicationNonVisualDrawingProps

# Embedded objects and controls.
CT_OleObject       0 embed>CT_OleObjectEmbed link>CT_OleObjectLink ; 1 pic>CT_Picture
                   ; @ spid name r:id progId showAsIcon>boolean imgW,imgH>coordPx
CT_OleObjectEmbed  0 $extLst ; @ followColorScheme
CT_OleObjectLink   0 $extLst ; @ updateAutomatic>boolean
CT_ControlList     0* control>CT_Control
CT_Control         0.. $extLst pic>CT_Picture ; @ spid name r:id showAsIcon>boolean imgW,imgH>coordPx
`,
);
