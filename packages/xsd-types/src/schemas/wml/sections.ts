/*
 * Types section properties: page setup, line and page numbering, columns, and the settings of
 * footnotes and endnotes. CT_SectPr and CT_SectPrBase share $sectPr and $sectPrRsids, but only
 * CT_SectPr has header and footer references and a change record. The note types serve twice,
 * since the document-wide variants extend the section ones with a list of separator references.
 */
import { table } from "../../types/table.ts";

// $sectPr starts at 1 in CT_SectPr because the repeatable references occupy 0, and at 0 in
// CT_SectPrBase; footnotePr is thus at 1 or 0, while the sequence stays the same. footnote and
// endnote stand at 4 because the inherited pos, numFmt, numStart and numRestart take 0 to 3, so a
// field added to the base has to move them.
table(
  "w",
  "qualified",
  `
CT_SectPr            0* headerReference,footerReference>CT_HdrFtrRef ; 1.. $sectPr sectPrChange>CT_SectPrChange
                     ; @ $sectPrRsids qix:_id
CT_SectPrBase        0.. $sectPr ; @ $sectPrRsids
$sectPr              footnotePr>CT_FtnProps endnotePr>CT_EdnProps type>CT_SectType pgSz>CT_PageSz pgMar>CT_PageMar
                     paperSrc>CT_PaperSource pgBorders>CT_PageBorders lnNumType>CT_LineNumber pgNumType>CT_PageNumber
                     cols>CT_Columns formProt>CT_OnOff vAlign>CT_VerticalJc noEndnote,titlePg>CT_OnOff
                     textDirection>CT_TextDirection bidi,rtlGutter>CT_OnOff docGrid>CT_DocGrid printerSettings>CT_Rel
$sectPrRsids         rsidRPr rsidDel rsidR rsidSect
CT_HdrFtrRef         @ r:id! type!

# Paper, margins and page borders.
CT_SectType          @ val
CT_PageSz            @ w,h>twipPx orient code>number
CT_PageMar           @ top!,right!,bottom!,left!,header!,footer!,gutter!>twipPx
CT_PaperSource       @ first,other>number
CT_PageBorders       0.. top>CT_TopPageBorder left>CT_PageBorder bottom>CT_BottomPageBorder right>CT_PageBorder
                     ; @ zOrder display offsetFrom
CT_PageBorder        +CT_Border ; @ r:id
CT_TopPageBorder     +CT_PageBorder ; @ r:topLeft r:topRight
CT_BottomPageBorder  +CT_PageBorder ; @ r:bottomLeft r:bottomRight

# Numbers of lines and pages, columns, the grid for East Asian text.
CT_LineNumber        @ countBy,start>number distance>twipPx restart
CT_PageNumber        @ fmt start,chapStyle>number chapSep
CT_Columns           0* col>CT_Column ; @ equalWidth>boolean space>twipPx num>number sep>boolean
CT_Column            @ w,space>twipPx
CT_DocGrid           @ type linePitch,charSpace>number

# Notes, in a section and for the whole document.
CT_FtnProps          0.. pos>CT_FtnPos numFmt>CT_NumFmt numStart>CT_DecimalNumber numRestart>CT_NumRestart
CT_EdnProps          0.. pos>CT_EdnPos numFmt>CT_NumFmt numStart>CT_DecimalNumber numRestart>CT_NumRestart
CT_FtnDocProps       +CT_FtnProps ; 4* footnote>CT_FtnEdnSepRef
CT_EdnDocProps       +CT_EdnProps ; 4* endnote>CT_FtnEdnSepRef
CT_FtnPos            @ val!
CT_EdnPos            @ val!
CT_NumFmt            @ val! format>rawString
CT_NumRestart        @ val!
`,
);
