/*
 * Describes paragraphs and their properties. CT_P has one optional pPr and then the $paragraph
 * content. CT_PPrBase holds what the two extended types share; CT_PPr adds run properties, a
 * section and a change record, while CT_PPrGeneral adds just the change record. The base also
 * stands alone as the earlier state inside CT_PPrChange, where it can't hold a further pPrChange.
 */
import { table } from "../../types/table.ts";

// CT_PPrBase counts from pStyle at 0 to cnfStyle at 32, so the extensions continue at 33: in
// CT_PPr, rPr is 33, sectPr 34 and pPrChange 35. A property added to the base means raising both
// 33s, or positions would overlap. twipPx divides by 15, as the 240 and 16 below show, so an
// indent of 720 is held as 48. CT_Ind lists start and end beside left and right as separate
// attributes.
table(
  "w",
  "qualified",
  `
CT_P                 0 pPr>CT_PPr ; 1* $paragraph
                     ; @ rsidRPr rsidR rsidDel rsidP rsidRDefault w14:paraId w14:textId qix:_id

# The properties that all paragraphs have, those of styles and numbering levels, and those of a paragraph itself.
CT_PPrBase           0.. pStyle>CT_String keepNext,keepLines,pageBreakBefore>CT_OnOff framePr>CT_FramePr
                     widowControl>CT_OnOff numPr>CT_NumPr suppressLineNumbers>CT_OnOff pBdr>CT_PBdr shd>CT_Shd
                     tabs>CT_Tabs suppressAutoHyphens,kinsoku,wordWrap,overflowPunct,topLinePunct,autoSpaceDE>CT_OnOff
                     autoSpaceDN,bidi,adjustRightInd,snapToGrid>CT_OnOff spacing>CT_Spacing ind>CT_Ind
                     contextualSpacing,mirrorIndents,suppressOverlap>CT_OnOff jc>CT_Jc textDirection>CT_TextDirection
                     textAlignment>CT_TextAlignment textboxTightWrap>CT_TextboxTightWrap
                     outlineLvl,divId>CT_DecimalNumber cnfStyle>CT_Cnf
CT_PPrGeneral        +CT_PPrBase ; 33 pPrChange>CT_PPrChange
CT_PPr               +CT_PPrBase ; 33.. rPr>CT_ParaRPr sectPr>CT_SectPr pPrChange>CT_PPrChange

CT_FramePr           @ dropCap lines>number w,h,vSpace,hSpace>twipPx wrap hAnchor vAnchor x>twipPx xAlign y>twipPx
                     yAlign hRule anchorLock>boolean
CT_Tabs              0* tab!>CT_TabStop
CT_TabStop           @ val! leader pos!>twipPx

# "line" is a length whatever "lineRule" says: a line of 240 under the rule "auto" is single spacing, held as 16.
CT_Spacing           @ before>twipPx beforeLines>number beforeAutospacing>boolean after>twipPx afterLines>number
                     afterAutospacing>boolean line>twipPx lineRule
CT_Ind               @ start>twipPx startChars>number end>twipPx endChars>number left>twipPx leftChars>number
                     right>twipPx rightChars>number hanging>twipPx hangingChars>number firstLine>twipPx
                     firstLineChars>number

CT_NumPr             0.. ilvl,numId>CT_DecimalNumber numberingChange>CT_TrackChangeNumbering ins>CT_TrackChange
CT_PBdr              0.. top,left,bottom,right,between,bar>CT_Border
CT_Cnf               @ val firstRow,lastRow,firstColumn,lastColumn,oddVBand,evenVBand,oddHBand,evenHBand>boolean
                     firstRowFirstColumn,firstRowLastColumn,lastRowFirstColumn,lastRowLastColumn>boolean
CT_TextboxTightWrap  @ val!
`,
);
