/*
 * Types tables from the grid down to the cell, with the properties of each level. A cell holds the
 * same $story as the document body, so tables can nest. Table, exception, grid, row and cell
 * properties are each split into a base and an extension that adds a change record.
 */
import { table } from "../../types/table.ts";

// An extension continues the positions of its base by hand. Table properties run from tblStyle at
// 0 to tblDescription at 16, so tblPrChange is at 17; the exceptions end with tblLook at 8, hence
// 9. Cell properties end with headers at 13, hence 14 for the choice of cellIns, cellDel and
// cellMerge, and 15 for tcPrChange. A field added to a base must raise these numbers, or two
// fields share a position and count as alternatives. CT_TrPrBase keeps all its fields at 0, so
// CT_TrPr can start at 1 however many there are.
table(
  "w",
  "qualified",
  `
# Range marks may also stand before "tblPr". They are taken with the rows all the same: a mark that follows the last row
# must not move to the front when the table is written.
CT_Tbl            0.. tblPr!>CT_TblPr tblGrid!>CT_TblGrid ; 2* $row ; @ qix:_id
CT_Row            0.. tblPrEx>CT_TblPrEx trPr>CT_TrPr ; 2* $cell ; @ rsidRPr rsidR rsidDel rsidTr qix:_id
CT_Tc             0 tcPr>CT_TcPr ; 1* $story ; @ id>rawString qix:_id

# Tables, and the exceptions that single rows make.
CT_TblPrBase      0.. tblStyle>CT_String tblpPr>CT_TblPPr tblOverlap>CT_TblOverlap bidiVisual>CT_OnOff
                  tblStyleRowBandSize,tblStyleColBandSize>CT_DecimalNumber tblW>CT_TblWidth jc>CT_JcTable
                  tblCellSpacing,tblInd>CT_TblWidth tblBorders>CT_TblBorders shd>CT_Shd tblLayout>CT_TblLayoutType
                  tblCellMar>CT_TblCellMar tblLook>CT_TblLook tblCaption,tblDescription>CT_String
CT_TblPr          +CT_TblPrBase ; 17 tblPrChange>CT_TblPrChange
CT_TblPrExBase    0.. tblW>CT_TblWidth jc>CT_JcTable tblCellSpacing,tblInd>CT_TblWidth tblBorders>CT_TblBorders
                  shd>CT_Shd tblLayout>CT_TblLayoutType tblCellMar>CT_TblCellMar tblLook>CT_TblLook
CT_TblPrEx        +CT_TblPrExBase ; 9 tblPrExChange>CT_TblPrExChange

# Columns.
CT_TblGridBase    0* gridCol>CT_TblGridCol
CT_TblGrid        +CT_TblGridBase ; 1 tblGridChange>CT_TblGridChange
CT_TblGridCol     @ w>twipPx

# Rows.
CT_TrPrBase       0* cnfStyle>CT_Cnf divId,gridBefore,gridAfter>CT_DecimalNumber wBefore,wAfter>CT_TblWidth
                  cantSplit>CT_OnOff trHeight>CT_Height tblHeader>CT_OnOff tblCellSpacing>CT_TblWidth jc>CT_JcTable
                  hidden>CT_OnOff
CT_TrPr           +CT_TrPrBase ; 1.. ins,del>CT_TrackChange trPrChange>CT_TrPrChange
CT_Height         @ val>twipPx hRule

# Cells.
CT_TcPrInner      0.. cnfStyle>CT_Cnf tcW>CT_TblWidth gridSpan>CT_DecimalNumber hMerge>CT_HMerge vMerge>CT_VMerge
                  tcBorders>CT_TcBorders shd>CT_Shd noWrap>CT_OnOff tcMar>CT_TcMar textDirection>CT_TextDirection
                  tcFitText>CT_OnOff vAlign>CT_VerticalJc hideMark>CT_OnOff headers>CT_Headers
                  ; 14 cellIns,cellDel>CT_TrackChange cellMerge>CT_CellMergeTrackChange
CT_TcPr           +CT_TcPrInner ; 15 tcPrChange>CT_TcPrChange
CT_HMerge         @ val
CT_VMerge         @ val
CT_Headers        0* header>CT_String

# Borders, margins and widths. "w" is divided as if it were a length also where "type" makes it a percentage.
CT_TblBorders     0.. top,start,left,bottom,end,right,insideH,insideV>CT_Border
CT_TcBorders      +CT_TblBorders ; 8.. tl2br,tr2bl>CT_Border
CT_TblCellMar     0.. top,start,left,bottom,end,right>CT_TblWidth
CT_TcMar          +CT_TblCellMar
CT_TblWidth       @ w>twipPx|pctPx type

# Layout, position and look.
CT_TblLayoutType  @ type
CT_TblOverlap     @ val!
CT_TblPPr         @ leftFromText,rightFromText,topFromText,bottomFromText>twipPx vertAnchor horzAnchor tblpXSpec
                  tblpX>twipPx tblpYSpec tblpY>twipPx
CT_TblLook        @ firstRow,lastRow,firstColumn,lastColumn,noHBand,noVBand>boolean val
`,
);
