/*
 * Describes content controls at four levels. Each level takes the shared $sdt properties and then
 * a content type of its own, which repeats the group that the level allows. Since those groups
 * contain sdt again, controls can nest: CT_SdtRow leads through $row to further CT_SdtRow
 * elements.
 */
import { table } from "../../types/table.ts";

// In CT_SdtPr, "0.." numbers eleven names from rPr at 0 to tabIndex at 10, which is why the kinds
// start at 11; a property added before them must move that number. The kinds share position 11, so
// a control has at most one. In the four outer types $sdt takes 0 and 1, leaving sdtContent at 2.
table(
  "w",
  "qualified",
  `
# Around blocks, runs, rows and cells.
CT_SdtBlock            0.. $sdt sdtContent>CT_SdtContentBlock
CT_SdtRun              0.. $sdt sdtContent>CT_SdtContentRun
CT_SdtRow              0.. $sdt sdtContent>CT_SdtContentRow
CT_SdtCell             0.. $sdt sdtContent>CT_SdtContentCell
$sdt                   sdtPr>CT_SdtPr sdtEndPr>CT_SdtEndPr
CT_SdtContentBlock     0* $block
CT_SdtContentRun       0* $paragraph
CT_SdtContentRow       0* $row
CT_SdtContentCell      0* $cell

# The last position of the properties says what kind of control it is.
CT_SdtPr               0.. rPr>CT_RPr alias,tag>CT_String id>CT_DecimalNumber lock>CT_Lock placeholder>CT_Placeholder
                       temporary,showingPlcHdr>CT_OnOff dataBinding>CT_DataBinding label>CT_DecimalNumber
                       tabIndex>CT_UnsignedDecimalNumber ; 11 equation>CT_Empty comboBox>CT_SdtComboBox date>CT_SdtDate
                       docPartObj,docPartList>CT_SdtDocPart dropDownList>CT_SdtDropDownList picture,richText>CT_Empty
                       text>CT_SdtText citation,group,bibliography>CT_Empty
CT_SdtEndPr            0* rPr>CT_RPr
CT_Lock                @ val
CT_Placeholder         0 docPart!>CT_String
CT_DataBinding         @ prefixMappings,xpath!,storeItemID!>rawString

# Kinds of controls.
CT_SdtComboBox         0* listItem>CT_SdtListItem ; @ lastValue>rawString
CT_SdtDropDownList     0* listItem>CT_SdtListItem ; @ lastValue>rawString
CT_SdtListItem         @ displayText,value>rawString
CT_SdtDate             0.. dateFormat>CT_String lid>CT_Lang storeMappedDataAs>CT_SdtDateMappingType
                       calendar>CT_CalendarType ; @ fullDate
CT_SdtDateMappingType  @ val
CT_CalendarType        @ val
CT_SdtDocPart          0.. docPartGallery,docPartCategory>CT_String docPartUnique>CT_OnOff
CT_SdtText             @ multiLine>boolean
`,
);
