/*
 * Declares links to external workbooks, DDE and OLE sources, and with them the calculation chain
 * and volatile dependencies. CT_ExternalLink takes its kind of link at place 0 and extensions
 * after it. Cached values hang below the link, by sheet, row and cell for a workbook and in a grid
 * of rows and cols for DDE.
 */
import { table } from "../../types/table.ts";

// Cached values are text whatever they mean, in v for a cell and val for DDE, and the attribute t
// tells their type; dropping t would make a number and a text look alike. In CT_VolTopic the
// places are v 0, stp 1 and tr 2, so the result precedes the topic strings and the cells that use
// it.
table(
  "s",
  "plain",
  `
# External link root.
CT_ExternalLink  0 externalBook>CT_ExternalBook ddeLink>CT_DdeLink oleLink>CT_OleLink ; 1 $extLst

# External workbook.
CT_ExternalBook          0.. sheetNames>CT_ExternalSheetNames definedNames>CT_ExternalDefinedNames
                         sheetDataSet>CT_ExternalSheetDataSet ; @ r:id!
CT_ExternalSheetNames    0* sheetName!>CT_ExternalSheetName
CT_ExternalSheetName     @ val
CT_ExternalDefinedNames  0* definedName>CT_ExternalDefinedName
CT_ExternalDefinedName   @ name! refersTo sheetId>number
CT_ExternalSheetDataSet  0* sheetData!>CT_ExternalSheetData
CT_ExternalSheetData     0* row>CT_ExternalRow ; @ sheetId!>number refreshError>boolean
CT_ExternalRow           0* cell>CT_ExternalCell ; @ r!>number
CT_ExternalCell          0 v>=string ; @ r t vm>number

# DDE link.
CT_DdeLink    0 ddeItems>CT_DdeItems ; @ ddeService! ddeTopic!
CT_DdeItems   0* ddeItem>CT_DdeItem
CT_DdeItem    0 values>CT_DdeValues ; @ name ole,advise,preferPic>boolean
CT_DdeValues  0* value!>CT_DdeValue ; @ rows,cols>number
CT_DdeValue   0 val!>=string ; @ t

# OLE link.
CT_OleLink   0 oleItems>CT_OleItems ; @ r:id! progId!
CT_OleItems  0* oleItem>CT_OleItem
CT_OleItem   @ name! icon,advise,preferPic>boolean

# Calculation chain.
CT_CalcChain  0.. c*!>CT_CalcCell $extLst
CT_CalcCell   @ r ref i>number s,l,t,a>boolean

# Volatile dependencies.
CT_VolTypes     0.. volType*!>CT_VolType $extLst
CT_VolType      0* main!>CT_VolMain ; @ type!
CT_VolMain      0* tp!>CT_VolTopic ; @ first!
CT_VolTopic     0.. v!,stp*>=string tr*!>CT_VolTopicRef ; @ t
CT_VolTopicRef  @ r! s!>number
`,
);
