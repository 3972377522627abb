/*
 * Describes the parts that record the change history of a shared workbook: the list of revision
 * headers, the log of revisions and the list of users. They are three separate trees, entered
 * through headers, revisions and users in the $root entry of workbook.ts. The log builds on types
 * from other modules, since a cell change holds old and new cells as CT_Cell from worksheet.ts and
 * formats as CT_Dxf from styles.ts. An edit to either of those types therefore also changes what a
 * revision can hold.
 */
import { table } from "../../types/table.ts";

// CT_Revisions mixes twelve kinds of record under one 0*, so they may repeat and follow one
// another as the edits came. Two of them, rcc and rfmt, also occur inside CT_RevisionRowColumn and
// CT_RevisionMove, so their types serve both levels. In CT_RevisionCellChange the group oc,nc!
// requires nc alone, which leaves room for a change with no old cell. The name odxf stands there
// twice without conflict, as a child of type CT_Dxf before the @ and as a boolean attribute after
// it. The attribute rId is a plain number, unlike the prefixed r:id of CT_RevisionHeader, which
// names a relationship.
table(
  "s",
  "plain",
  `
# Revision headers.
CT_RevisionHeaders    0* header!>CT_RevisionHeader
                      ; @ guid! lastGuid shared,diskRevisions,history,trackRevisions,exclusive,keepChangeHistory>boolean
                      protected>boolean revisionId,version,preserveHistory>number
CT_RevisionHeader     0.. sheetIdMap!>CT_SheetIdMap reviewedList>CT_ReviewedRevisions $extLst
                      ; @ guid! dateTime! userName! r:id! maxSheetId!,minRId,maxRId>number
CT_SheetIdMap         0* sheetId!>CT_SheetId ; @ count>number
CT_SheetId            @ val!>number
CT_ReviewedRevisions  0* reviewed!>CT_Reviewed ; @ count>number
CT_Reviewed           @ rId!>number

# The revision log.
CT_Revisions  0* rrc>CT_RevisionRowColumn rm>CT_RevisionMove rcv>CT_RevisionCustomView rsnm>CT_RevisionSheetRename
              ris>CT_RevisionInsertSheet rcc>CT_RevisionCellChange rfmt>CT_RevisionFormatting
              raf>CT_RevisionAutoFormatting rdn>CT_RevisionDefinedName rcmt>CT_RevisionComment
              rqt>CT_RevisionQueryTableField rcft>CT_RevisionConflict

# Row, column and range moves.
CT_RevisionRowColumn  0* undo>CT_UndoInfo rcc>CT_RevisionCellChange rfmt>CT_RevisionFormatting
                      ; @ rId!,sId!>number ua,ra,eol,edge>boolean ref! action!
CT_RevisionMove       0* undo>CT_UndoInfo rcc>CT_RevisionCellChange rfmt>CT_RevisionFormatting
                      ; @ rId!,sheetId!,sourceSheetId>number ua,ra>boolean source! destination!
CT_UndoInfo           @ index!,sId>number exp! dr! dn r ref3D,array,v,nf,cs>boolean

# Cell changes and formatting.
CT_RevisionCellChange      0.. oc,nc!>CT_Cell odxf,ndxf>CT_Dxf $extLst
                           ; @ rId!,sId!,numFmtId>number
                           ua,ra,odxf,xfDxf,s,dxf,quotePrefix,oldQuotePrefix,ph,oldPh>boolean
                           endOfListFormulaUpdate>boolean
CT_RevisionFormatting      0.. dxf>CT_Dxf $extLst ; @ sheetId!,start,length>number xfDxf,s>boolean sqref!>string[]
CT_RevisionAutoFormatting  @ sheetId!,autoFormatId>number
                           applyNumberFormats,applyBorderFormats,applyFontFormats,applyPatternFormats>boolean
                           applyAlignmentFormats,applyWidthHeightFormats>boolean ref!

# Sheets, views, names, comments, query tables and conflicts.
CT_RevisionSheetRename      0 $extLst ; @ rId!,sheetId!>number ua,ra>boolean oldName! newName!
CT_RevisionInsertSheet      @ rId!,sheetId!,sheetPosition!>number ua,ra>boolean name!
CT_RevisionCustomView       @ guid! action!
CT_RevisionDefinedName      0.. formula,oldFormula>=string $extLst
                            ; @ rId!,localSheetId,functionGroupId,oldFunctionGroupId,shortcutKey>number
                            oldShortcutKey>number ua,ra,customView,function,oldFunction,hidden,oldHidden>boolean name!
                            customMenu oldCustomMenu description oldDescription help oldHelp statusBar oldStatusBar
                            comment oldComment
CT_RevisionComment          @ sheetId!,oldLength,newLength>number cell! guid! action author!
                            alwaysShow,old,hiddenRow,hiddenColumn>boolean
CT_RevisionQueryTableField  @ sheetId!,fieldId!>number ref!
CT_RevisionConflict         @ rId!,sheetId>number ua,ra>boolean

# Users.
CT_Users       0* userInfo>CT_SharedUser ; @ count>number
CT_SharedUser  0 $extLst ; @ guid! name! dateTime! id!>number
`,
);
