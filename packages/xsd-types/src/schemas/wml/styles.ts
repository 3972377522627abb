/*
 * Types the style sheet: document defaults, latent styles, and the styles with their conditional
 * table parts. Styles reuse the formatting types of runs and tables, so new run formatting becomes
 * available here as well.
 */
import { table } from "../../types/table.ts";

// tblPr is a CT_TblPrBase here, so it lacks the tblPrChange that CT_TblPr adds. tblStylePr repeats
// and goes into children, while the formatting before it consists of single members.
table(
  "w",
  "qualified",
  `
CT_Styles        0.. docDefaults>CT_DocDefaults latentStyles>CT_LatentStyles style*>CT_Style
CT_DocDefaults   0.. rPrDefault>CT_RPrDefault pPrDefault>CT_PPrDefault
CT_RPrDefault    0 rPr>CT_RPr
CT_PPrDefault    0 pPr>CT_PPrGeneral
CT_Style         0.. name,aliases,basedOn,next,link>CT_String autoRedefine,hidden>CT_OnOff uiPriority>CT_DecimalNumber
                 semiHidden,unhideWhenUsed,qFormat,locked,personal,personalCompose,personalReply>CT_OnOff
                 rsid>CT_LongHexNumber pPr>CT_PPrGeneral rPr>CT_RPr tblPr>CT_TblPrBase trPr>CT_TrPr tcPr>CT_TcPr
                 tblStylePr*>CT_TblStylePr ; @ type styleId>rawString default,customStyle>boolean
CT_TblStylePr    0.. pPr>CT_PPrGeneral rPr>CT_RPr tblPr>CT_TblPrBase trPr>CT_TrPr tcPr>CT_TcPr ; @ type!

# How the styles that a document knows but does not hold are to be listed.
CT_LatentStyles  0* lsdException>CT_LsdException ; @ defLockedState>boolean defUIPriority>number
                 defSemiHidden,defUnhideWhenUsed,defQFormat>boolean count>number
CT_LsdException  @ name!>rawString locked>boolean uiPriority>number semiHidden,unhideWhenUsed,qFormat>boolean
`,
);
