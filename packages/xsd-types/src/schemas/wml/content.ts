/*
 * Defines the groups of children that the "w" tables share, from paragraph content down to marks,
 * and the types of the marks themselves. The groups nest: $paragraph includes $run, which includes
 * $inline, which includes $range, so a bookmark is allowed wherever one of them is used. $block,
 * $row and $cell include $inline directly.
 */
import { table } from "../../types/table.ts";

// The group decides an element's type, so sdt is CT_SdtRun in $run but CT_SdtBlock in $block. A
// name added to $range reaches paragraphs, blocks, rows and cells at once. An end mark carries no
// name or author, so its id is what ties it to its start.
table(
  "w",
  "qualified",
  `
# What paragraphs, blocks, rows and cells can hold. "sdt" and "customXml" are of another type in each group.
$paragraph       $run fldSimple>CT_SimpleField hyperlink>CT_Hyperlink subDoc>CT_Rel
$run             customXml>CT_CustomXmlRun smartTag>CT_SmartTagRun sdt>CT_SdtRun dir>CT_DirContentRun
                 bdo>CT_BdoContentRun r>CT_R $inline
$block           customXml>CT_CustomXmlBlock sdt>CT_SdtBlock p>CT_P tbl>CT_Tbl $inline
$row             tr>CT_Row customXml>CT_CustomXmlRow sdt>CT_SdtRow $inline
$cell            tc>CT_Tc customXml>CT_CustomXmlCell sdt>CT_SdtCell $inline

# What can stand at every level: marks, revisions and formulas.
$inline          proofErr>CT_ProofErr permStart>CT_PermStart permEnd>CT_Perm $range
                 ins,del,moveFrom,moveTo>CT_RunTrackChange m:oMathPara>m:CT_OMathPara m:oMath>m:CT_OMath
$range           bookmarkStart>CT_Bookmark bookmarkEnd>CT_MarkupRange moveFromRangeStart>CT_MoveBookmark
                 moveFromRangeEnd>CT_MarkupRange moveToRangeStart>CT_MoveBookmark moveToRangeEnd>CT_MarkupRange
                 commentRangeStart,commentRangeEnd>CT_MarkupRange customXmlInsRangeStart>CT_TrackChange
                 customXmlInsRangeEnd>CT_Markup customXmlDelRangeStart>CT_TrackChange customXmlDelRangeEnd>CT_Markup
                 customXmlMoveFromRangeStart>CT_TrackChange customXmlMoveFromRangeEnd>CT_Markup
                 customXmlMoveToRangeStart>CT_TrackChange customXmlMoveToRangeEnd>CT_Markup

# The marks. A permission has a text as its id, all others a number.
CT_Markup        @ id!>number
CT_MarkupRange   @ id!>number displacedByCustomXml qix:_id
CT_Bookmark      @ id!>number displacedByCustomXml colFirst,colLast>number name!>rawString qix:_id
CT_MoveBookmark  @ id!>number displacedByCustomXml colFirst,colLast>number name!,author!>rawString date!
CT_Perm          @ id!>rawString displacedByCustomXml
CT_PermStart     @ id!>rawString displacedByCustomXml edGrp ed>rawString colFirst,colLast>number
CT_ProofErr      @ type!
`,
);
