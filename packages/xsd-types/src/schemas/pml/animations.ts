/*
 * Declares slide transitions and the timing tree behind animations, under the prefix p.
 * CT_SlideTiming leads to a CT_TimeNodeList, whose nodes are containers, behaviours or media.
 * Containers hold a cTn, and the childTnLst and subTnLst of that cTn are again CT_TimeNodeList, so
 * the tree is recursive. Behaviours reach their cTn through cBhvr and media nodes through
 * cMediaNode, and there it sits beside the target. Build lists stand apart from the tree and name
 * shapes by spid. CT_Empty, CT_IndexRange and CT_ExtensionListModify come from presentation.ts,
 * which shares the prefix.
 */
import { table } from "../../types/table.ts";

// All transition effects share position 0, so sndAc follows at 1 and extLst at 2. A simple
// paragraph animation runs through tnLst, par, cTn, childTnLst, anim, cBhvr, tgtEl, spTgt, txEl
// and pRg. In CT_TLCommonTimeNodeData the conditions take 0 and 1, endSync 2, iterate 3,
// childTnLst 4 and subTnLst 5. Durations and delays are number|string, because a time can also be
// a word such as indefinite; code that calculates with them must check the type first. The names
// from, to and by are attributes in CT_TLAnimateRotationBehavior, but child points in
// CT_TLAnimateScaleBehavior and child colours in CT_TLAnimateColorBehavior.
table(
  "p",
  "plain",
  `
# Slide transitions.
CT_SlideTransition             0 blinds,checker>CT_OrientationTransition circle,dissolve>CT_Empty
                               comb>CT_OrientationTransition cover>CT_EightDirectionTransition
                               cut>CT_OptionalBlackTransition diamond>CT_Empty fade>CT_OptionalBlackTransition
                               newsflash,plus>CT_Empty pull>CT_EightDirectionTransition push>CT_SideDirectionTransition
                               random>CT_Empty randomBar>CT_OrientationTransition split>CT_SplitTransition
                               strips>CT_CornerDirectionTransition wedge>CT_Empty wheel>CT_WheelTransition
                               wipe>CT_SideDirectionTransition zoom>CT_InOutTransition
                               ; 1.. sndAc>CT_TransitionSoundAction extLst>CT_ExtensionListModify
                               ; @ spd advClick>boolean advTm>number
CT_SideDirectionTransition     @ dir
CT_CornerDirectionTransition   @ dir
CT_EightDirectionTransition    @ dir
CT_OrientationTransition       @ dir
CT_InOutTransition             @ dir
CT_OptionalBlackTransition     @ thruBlk>boolean
CT_SplitTransition             @ orient dir
CT_WheelTransition             @ spokes>number
CT_TransitionStartSoundAction  0 snd!>a:CT_EmbeddedWAVAudioFile ; @ loop>boolean
CT_TransitionSoundAction       0 stSnd>CT_TransitionStartSoundAction endSnd>CT_Empty

# Time nodes, conditions and targets.
CT_SlideTiming           0.. tnLst>CT_TimeNodeList bldLst>CT_BuildList extLst>CT_ExtensionListModify
CT_TimeNodeList          0* par>CT_TLTimeNodeParallel seq>CT_TLTimeNodeSequence excl>CT_TLTimeNodeExclusive
                         anim>CT_TLAnimateBehavior animClr>CT_TLAnimateColorBehavior
                         animEffect>CT_TLAnimateEffectBehavior animMotion>CT_TLAnimateMotionBehavior
                         animRot>CT_TLAnimateRotationBehavior animScale>CT_TLAnimateScaleBehavior
                         cmd>CT_TLCommandBehavior set>CT_TLSetBehavior audio>CT_TLMediaNodeAudio
                         video>CT_TLMediaNodeVideo
CT_TLCommonTimeNodeData  0.. stCondLst,endCondLst>CT_TLTimeConditionList endSync>CT_TLTimeCondition
                         iterate>CT_TLIterateData childTnLst,subTnLst>CT_TimeNodeList
                         ; @ id,presetID,presetSubtype,bldLvl,grpId>number presetClass restart fill syncBehavior
                         tmFilter evtFilter masterRel nodeType dur,repeatCount,repeatDur>number|string
                         spd,accel,decel>fracPrth autoRev,display,afterEffect,nodePh>boolean
CT_TLTimeNodeParallel    0 cTn!>CT_TLCommonTimeNodeData
CT_TLTimeNodeSequence    0.. cTn!>CT_TLCommonTimeNodeData prevCondLst,nextCondLst>CT_TLTimeConditionList
                         ; @ concurrent>boolean prevAc nextAc
CT_TLTimeNodeExclusive   0 cTn!>CT_TLCommonTimeNodeData
CT_TLTimeConditionList   0* cond!>CT_TLTimeCondition
CT_TLTimeCondition       0 tgtEl>CT_TLTimeTargetElement tn>CT_TLTriggerTimeNodeID rtn>CT_TLTriggerRuntimeNode
                         ; @ evt delay>number|string
CT_TLTimeTargetElement   0 sldTgt>CT_Empty sndTgt>a:CT_EmbeddedWAVAudioFile spTgt>CT_TLShapeTargetElement
                         inkTgt>CT_TLSubShapeId
CT_TLShapeTargetElement  0 bg>CT_Empty subSp>CT_TLSubShapeId oleChartEl>CT_TLOleChartTargetElement
                         txEl>CT_TLTextTargetElement graphicEl>a:CT_AnimationElementChoice ; @ spid!>number

# Behaviours and media nodes.
CT_TLCommonBehaviorData       0.. cTn!>CT_TLCommonTimeNodeData tgtEl!>CT_TLTimeTargetElement
                              attrNameLst>CT_TLBehaviorAttributeNameList
                              ; @ additive accumulate xfrmType from to by rctx override
CT_TLAnimateBehavior          0.. cBhvr!>CT_TLCommonBehaviorData tavLst>CT_TLTimeAnimateValueList
                              ; @ by from to calcmode valueType
CT_TLTimeAnimateValueList     0* tav>CT_TLTimeAnimateValue
CT_TLTimeAnimateValue         0 val>CT_TLAnimVariant ; @ tm>fracPrth|string fmla
CT_TLAnimateColorBehavior     0.. cBhvr!>CT_TLCommonBehaviorData by>CT_TLByAnimateColorTransform from,to>a:CT_Color
                              ; @ clrSpc dir
CT_TLAnimateEffectBehavior    0.. cBhvr!>CT_TLCommonBehaviorData progress>CT_TLAnimVariant ; @ transition filter prLst
CT_TLAnimateMotionBehavior    0.. cBhvr!>CT_TLCommonBehaviorData by,from,to,rCtr>CT_TLPoint
                              ; @ origin path pathEditMode ptsTypes rAng>number
CT_TLAnimateRotationBehavior  0 cBhvr!>CT_TLCommonBehaviorData ; @ by,from,to>number
CT_TLAnimateScaleBehavior     0.. cBhvr!>CT_TLCommonBehaviorData by,from,to>CT_TLPoint ; @ zoomContents>boolean
CT_TLCommandBehavior          0 cBhvr!>CT_TLCommonBehaviorData ; @ type cmd
CT_TLSetBehavior              0.. cBhvr!>CT_TLCommonBehaviorData to>CT_TLAnimVariant
CT_TLCommonMediaNodeData      0.. cTn!>CT_TLCommonTimeNodeData tgtEl!>CT_TLTimeTargetElement
                              ; @ vol>fracPrth mute,showWhenStopped>boolean numSld>number
CT_TLMediaNodeAudio           0 cMediaNode!>CT_TLCommonMediaNodeData ; @ isNarration>boolean
CT_TLMediaNodeVideo           0 cMediaNode!>CT_TLCommonMediaNodeData ; @ fullScrn>boolean

# Build lists.
CT_BuildList         0* bldP>CT_TLBuildParagraph bldDgm>CT_TLBuildDiagram bldOleChart>CT_TLOleBuildChart
                     bldGraphic>CT_TLGraphicalObjectBuild
CT_TLBuildParagraph  0 tmplLst>CT_TLTemplateList
                     ; @ spid!,grpId!,bldLvl>number uiExpand,animBg,autoUpdateAnimBg,rev>boolean build
                     advAuto>number|string
CT_TLTemplateList    0* tmpl>CT_TLTemplate
CT_TLTemplate        0 tnLst!>CT_TimeNodeList ; @ lvl>number

# Values, points and single targets.
CT_TLIterateIntervalTime        @ val!>number|string
CT_TLIterateIntervalPercentage  @ val!>fracPrth
CT_TLIterateData                0 tmAbs>CT_TLIterateIntervalTime tmPct>CT_TLIterateIntervalPercentage
                                ; @ type backwards>boolean
CT_TLSubShapeId                 @ spid!
CT_TLTextTargetElement          0 charRg,pRg>CT_IndexRange
CT_TLOleChartTargetElement      @ type! lvl>number
CT_TLTriggerTimeNodeID          @ val!>number
CT_TLTriggerRuntimeNode         @ val!
CT_TLBehaviorAttributeNameList  0* attrName!>=string
CT_TLAnimVariantBooleanVal      @ val!>boolean
CT_TLAnimVariantIntegerVal      @ val!>number
CT_TLAnimVariantFloatVal        @ val!>number
CT_TLAnimVariantStringVal       @ val!
CT_TLAnimVariant                0 boolVal>CT_TLAnimVariantBooleanVal intVal>CT_TLAnimVariantIntegerVal
                                fltVal>CT_TLAnimVariantFloatVal strVal>CT_TLAnimVariantStringVal clrVal>a:CT_Color
CT_TLByRgbColorTransform        @ r!,g!,b!>fracPrth
CT_TLByHslColorTransform        @ h!>number s!,l!>fracPrth
CT_TLByAnimateColorTransform    0 rgb>CT_TLByRgbColorTransform hsl>CT_TLByHslColorTransform
CT_TLPoint                      @ x!,y!>fracPrth
CT_TLBuildDiagram               @ spid!,grpId!>number uiExpand>boolean bld
CT_TLOleBuildChart              @ spid!,grpId!>number uiExpand,animBg>boolean bld
CT_TLGraphicalObjectBuild       0 bldAsOne>CT_Empty bldSub>a:CT_AnimationGraphicalObjectBuildProperties
                                ; @ spid!,grpId!>number uiExpand>boolean
`,
);
