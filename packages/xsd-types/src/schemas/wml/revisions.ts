/*
 * Describes tracked changes. CT_TrackChange gives the id, author and date, and the types that
 * extend it add moved or edited content, the earlier state of some properties, or a few
 * attributes. CT_TblGridChange stands apart with an id alone.
 */
import { table } from "../../types/table.ts";

// CT_TrackChange has no children, so an extension starts its own at 0. CT_PPrChange refers to
// CT_PPrBase, not CT_PPr, which keeps one change record from nesting in another.
// CT_ParaRPrOriginal starts $rPr at 4, behind the positions 0 to 3 left to $paragraphMark.
table(
  "w",
  "qualified",
  `
# Inserted, deleted and moved content, inside formulas too.
CT_TrackChange           @ id!>number author!>rawString date
CT_RunTrackChange        +CT_TrackChange ; 0* $run m:$math

# Formatting as it was before a change.
CT_RPrChange             +CT_TrackChange ; 0 rPr!>CT_RPrOriginal
CT_RPrOriginal           0* $rPr
CT_ParaRPrChange         +CT_TrackChange ; 0 rPr!>CT_ParaRPrOriginal
CT_ParaRPrOriginal       0.. $paragraphMark ; 4* $rPr
CT_PPrChange             +CT_TrackChange ; 0 pPr!>CT_PPrBase
CT_SectPrChange          +CT_TrackChange ; 0 sectPr>CT_SectPrBase
CT_TblPrChange           +CT_TrackChange ; 0 tblPr!>CT_TblPrBase
CT_TblPrExChange         +CT_TrackChange ; 0 tblPrEx!>CT_TblPrExBase
CT_TrPrChange            +CT_TrackChange ; 0 trPr!>CT_TrPrBase
CT_TcPrChange            +CT_TrackChange ; 0 tcPr!>CT_TcPrInner
CT_TblGridChange         0 tblGrid!>CT_TblGridBase ; @ id!>number

# Merged cells, numbering, and the signs of a formula.
CT_CellMergeTrackChange  +CT_TrackChange ; @ vMerge vMergeOrig
CT_TrackChangeNumbering  +CT_TrackChange ; @ original>rawString
CT_MathCtrlIns           +CT_TrackChange ; 0 del>CT_RPrChange rPr>CT_RPr
CT_MathCtrlDel           +CT_TrackChange ; 0 rPr>CT_RPr
`,
);
