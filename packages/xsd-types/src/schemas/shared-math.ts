/*
 * Declares formulas and their document-wide settings under the prefix m. A CT_OMath holds
 * $content, and a structure such as CT_F leads through CT_OMathArg back to $content, so structures
 * nest to any depth. That group joins the structures in $math with wrappers and inline content of
 * the w prefix; a structure added to $math is thereby valid in formulas and arguments alike. The
 * structures share one pattern, with optional properties first, ending in ctrlPr, and the
 * arguments after them. Attributes are namespace-qualified, as in m:val, which sets this table
 * apart from the plain ones.
 */
import { table } from "../types/table.ts";

// The place rises for each name after 0.., also within a comma list. CT_MathPr shows the count:
// mathFont 0, brkBin 1, brkBinSub 2, smallFrac 3, dispDef 4, lMargin 5, rMargin 6, defJc 7 and the
// four spacings 8 to 11. So wrapIndent and wrapRight share 12 as alternatives, and intLim and
// naryLim follow at 13 and 14. A setting inserted earlier means raising the written 12 and 13 too.
// The order of arguments is particular to a structure: CT_SSub has e before sub, but CT_SPre has
// sub and sup before e.
table(
  "m",
  "qualified",
  `
$root               oMathPara>CT_OMathPara oMath>CT_OMath mathPr>CT_MathPr

# Formulas, and the arguments of their structures.
CT_OMathPara        0.. oMathParaPr>CT_OMathParaPr oMath*!>CT_OMath
CT_OMathParaPr      0 jc>CT_OMathJc
CT_OMath            0* $content
CT_OMathArg         0 argPr>CT_OMathArgPr ; 1* $content ; 2 ctrlPr>CT_CtrlPr
CT_OMathArgPr       0 argSz>CT_Integer2
$content            $math w:customXml>w:CT_CustomXmlRun w:fldSimple>w:CT_SimpleField w:hyperlink>w:CT_Hyperlink
                    w:smartTag>w:CT_SmartTagRun w:sdt>w:CT_SdtRun w:$inline
$math               acc>CT_Acc bar>CT_Bar box>CT_Box borderBox>CT_BorderBox d>CT_D eqArr>CT_EqArr f>CT_F func>CT_Func
                    groupChr>CT_GroupChr limLow>CT_LimLow limUpp>CT_LimUpp m>CT_M nary>CT_Nary phant>CT_Phant rad>CT_Rad
                    sPre>CT_SPre sSub>CT_SSub sSubSup>CT_SSubSup sSup>CT_SSup r>CT_R

# Runs. They carry formatting and text of both kinds.
CT_R                0.. rPr>CT_RPR w:rPr>w:CT_RPr ; 2* w:$text t>CT_Text
CT_RPR              0 lit>CT_OnOff ; 1 nor>CT_OnOff scr>CT_Script ; 2.. sty>CT_Style brk>CT_ManualBreak aln>CT_OnOff
CT_Text             @ xml:space ; = rawString
CT_CtrlPr           0 w:rPr>w:CT_RPr w:ins>w:CT_MathCtrlIns w:del>w:CT_MathCtrlDel

# Structures.
CT_Acc              0.. accPr>CT_AccPr e!>CT_OMathArg
CT_AccPr            0.. chr>CT_Char ctrlPr>CT_CtrlPr
CT_Bar              0.. barPr>CT_BarPr e!>CT_OMathArg
CT_BarPr            0.. pos>CT_TopBot ctrlPr>CT_CtrlPr
CT_Box              0.. boxPr>CT_BoxPr e!>CT_OMathArg
CT_BoxPr            0.. opEmu,noBreak,diff>CT_OnOff brk>CT_ManualBreak aln>CT_OnOff ctrlPr>CT_CtrlPr
CT_BorderBox        0.. borderBoxPr>CT_BorderBoxPr e!>CT_OMathArg
CT_BorderBoxPr      0.. hideTop,hideBot,hideLeft,hideRight,strikeH,strikeV,strikeBLTR,strikeTLBR>CT_OnOff
                    ctrlPr>CT_CtrlPr
CT_D                0.. dPr>CT_DPr e*!>CT_OMathArg
CT_DPr              0.. begChr,sepChr,endChr>CT_Char grow>CT_OnOff shp>CT_Shp ctrlPr>CT_CtrlPr
CT_EqArr            0.. eqArrPr>CT_EqArrPr e*!>CT_OMathArg
CT_EqArrPr          0.. baseJc>CT_YAlign maxDist,objDist>CT_OnOff rSpRule>CT_SpacingRule rSp>CT_UnSignedInteger
                    ctrlPr>CT_CtrlPr
CT_F                0.. fPr>CT_FPr num!,den!>CT_OMathArg
CT_FPr              0.. type>CT_FType ctrlPr>CT_CtrlPr
CT_Func             0.. funcPr>CT_FuncPr fName!,e!>CT_OMathArg
CT_FuncPr           0 ctrlPr>CT_CtrlPr
CT_GroupChr         0.. groupChrPr>CT_GroupChrPr e!>CT_OMathArg
CT_GroupChrPr       0.. chr>CT_Char pos,vertJc>CT_TopBot ctrlPr>CT_CtrlPr
CT_LimLow           0.. limLowPr>CT_LimLowPr e!,lim!>CT_OMathArg
CT_LimLowPr         0 ctrlPr>CT_CtrlPr
CT_LimUpp           0.. limUppPr>CT_LimUppPr e!,lim!>CT_OMathArg
CT_LimUppPr         0 ctrlPr>CT_CtrlPr
CT_Nary             0.. naryPr>CT_NaryPr sub!,sup!,e!>CT_OMathArg
CT_NaryPr           0.. chr>CT_Char limLoc>CT_LimLoc grow,subHide,supHide>CT_OnOff ctrlPr>CT_CtrlPr
CT_Phant            0.. phantPr>CT_PhantPr e!>CT_OMathArg
CT_PhantPr          0.. show,zeroWid,zeroAsc,zeroDesc,transp>CT_OnOff ctrlPr>CT_CtrlPr
CT_Rad              0.. radPr>CT_RadPr deg!,e!>CT_OMathArg
CT_RadPr            0.. degHide>CT_OnOff ctrlPr>CT_CtrlPr
CT_SPre             0.. sPrePr>CT_SPrePr sub!,sup!,e!>CT_OMathArg
CT_SPrePr           0 ctrlPr>CT_CtrlPr
CT_SSub             0.. sSubPr>CT_SSubPr e!,sub!>CT_OMathArg
CT_SSubPr           0 ctrlPr>CT_CtrlPr
CT_SSubSup          0.. sSubSupPr>CT_SSubSupPr e!,sub!,sup!>CT_OMathArg
CT_SSubSupPr        0.. alnScr>CT_OnOff ctrlPr>CT_CtrlPr
CT_SSup             0.. sSupPr>CT_SSupPr e!,sup!>CT_OMathArg
CT_SSupPr           0 ctrlPr>CT_CtrlPr

# Matrices.
CT_M                0.. mPr>CT_MPr mr*!>CT_MR
CT_MPr              0.. baseJc>CT_YAlign plcHide>CT_OnOff rSpRule,cGpRule>CT_SpacingRule rSp,cSp,cGp>CT_UnSignedInteger
                    mcs>CT_MCS ctrlPr>CT_CtrlPr
CT_MR               0* e!>CT_OMathArg
CT_MCS              0* mc!>CT_MC
CT_MC               0 mcPr>CT_MCPr
CT_MCPr             0.. count>CT_Integer255 mcJc>CT_XAlign

# Settings for the whole document.
CT_MathPr           0.. mathFont>CT_String brkBin>CT_BreakBin brkBinSub>CT_BreakBinSub smallFrac,dispDef>CT_OnOff
                    lMargin,rMargin>CT_TwipsMeasure defJc>CT_OMathJc preSp,postSp,interSp,intraSp>CT_TwipsMeasure
                    ; 12 wrapIndent>CT_TwipsMeasure wrapRight>CT_OnOff ; 13.. intLim,naryLim>CT_LimLoc

# Values. Unlike paragraphs, formulas are justified to "left" and "right": "start" and "end" would not be valid here.
CT_OMathJc          @ val
CT_Char             @ val!
CT_OnOff            @ val>boolean
CT_String           @ val>rawString
CT_Integer255       @ val!>number
CT_Integer2         @ val!>number
CT_SpacingRule      @ val!>number
CT_UnSignedInteger  @ val!>number
CT_TwipsMeasure     @ val!>twipPx
CT_XAlign           @ val!
CT_YAlign           @ val!
CT_Shp              @ val!
CT_FType            @ val!
CT_LimLoc           @ val!
CT_TopBot           @ val!
CT_Script           @ val
CT_Style            @ val
CT_BreakBin         @ val
CT_BreakBinSub      @ val
CT_ManualBreak      @ alnAt>number
`,
);
