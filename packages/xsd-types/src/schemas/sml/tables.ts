/*
 * Describes five parts that bring structured or outside data into a sheet: tables, query tables,
 * connections, XML maps and single XML cells. Each has its own root type, reached through the
 * $root entry of workbook.ts. The parts do not contain one another but are joined by numbers:
 * connectionId leads to the id of a CT_Connection, mapId to the ID of a CT_Map, and
 * queryTableFieldId and tableColumnId tie table columns to query table fields. The DxfId
 * attributes of tables and columns point into the dxfs list of styles.ts. Renaming or retyping one
 * end of such a link leaves the other end unmatched.
 */
import { table } from "../../types/table.ts";

// In CT_Parameter the words string, double, integer and boolean are attribute names; a word is a
// type only after the >, so boolean>boolean is a boolean attribute called boolean. CT_TableMissing
// has neither children nor attributes, yet its row is needed because CT_Tables refers to it for m.
// CT_TableFormula ends in = string, which gives the element text of its own beside its array
// attribute. The ?! in CT_Schema and CT_DataBinding stands for one element of unlisted name, since
// a map embeds a foreign schema. The capitals in CT_MapInfo and CT_Map matter because XML names
// are case-sensitive, and ID is text in CT_Schema but a number in CT_Map.
table(
  "s",
  "plain",
  `
# Lists.
CT_TableColumns             0* tableColumn!>CT_TableColumn ; @ count>number
CT_QueryTableFields         0* queryTableField>CT_QueryTableField ; @ count>number
CT_QueryTableDeletedFields  0* deletedField!>CT_DeletedField ; @ count>number
CT_TextFields               0* textField!>CT_TextField ; @ count>number
CT_Parameters               0* parameter!>CT_Parameter ; @ count>number

# The table part.
CT_Table           0.. autoFilter>CT_AutoFilter sortState>CT_SortState tableColumns!>CT_TableColumns
                   tableStyleInfo>CT_TableStyleInfo $extLst
                   ; @ id!,headerRowCount,totalsRowCount,headerRowDxfId,dataDxfId,totalsRowDxfId>number
                   headerRowBorderDxfId,tableBorderDxfId,totalsRowBorderDxfId,connectionId>number name displayName!
                   comment ref! tableType headerRowCellStyle dataCellStyle totalsRowCellStyle
                   insertRow,insertRowShift,totalsRowShown,published>boolean
CT_TableColumn     0.. calculatedColumnFormula,totalsRowFormula>CT_TableFormula xmlColumnPr>CT_XmlColumnPr $extLst
                   ; @ id!,queryTableFieldId,headerRowDxfId,dataDxfId,totalsRowDxfId>number uniqueName name!
                   totalsRowFunction totalsRowLabel headerRowCellStyle dataCellStyle totalsRowCellStyle
CT_TableFormula    @ array>boolean ; = string
CT_XmlColumnPr     0 $extLst ; @ mapId!>number xpath! xmlDataType! denormalized>boolean
CT_TableStyleInfo  @ name showFirstColumn,showLastColumn,showRowStripes,showColumnStripes>boolean

# The query table part.
CT_QueryTable         0.. queryTableRefresh>CT_QueryTableRefresh $extLst
                      ; @ name! growShrinkType
                      headers,rowNumbers,disableRefresh,backgroundRefresh,firstBackgroundRefresh>boolean
                      refreshOnLoad,fillFormulas,removeDataOnSave,disableEdit,preserveFormatting>boolean
                      adjustColumnWidth,intermediate,applyNumberFormats,applyBorderFormats>boolean
                      applyFontFormats,applyPatternFormats,applyAlignmentFormats>boolean applyWidthHeightFormats>boolean
                      connectionId!,autoFormatId>number
CT_QueryTableRefresh  0.. queryTableFields!>CT_QueryTableFields queryTableDeletedFields>CT_QueryTableDeletedFields
                      sortState>CT_SortState $extLst
                      ; @ preserveSortFilterLayout,fieldIdWrapped,headersInLastRefresh>boolean
                      minimumVersion,nextId,unboundColumnsLeft,unboundColumnsRight>number
CT_QueryTableField    0 $extLst ; @ id!,tableColumnId>number name dataBound,rowNumbers,fillFormulas,clipped>boolean
CT_DeletedField       @ name!

# The connections part.
CT_Connections     0* connection!>CT_Connection
CT_Connection      0.. dbPr>CT_DbPr olapPr>CT_OlapPr webPr>CT_WebPr textPr>CT_TextPr parameters>CT_Parameters $extLst
                   ; @ id!,interval,type,reconnectionMethod,refreshedVersion!,minRefreshableVersion>number sourceFile
                   odcFile name description credentials singleSignOnId
                   keepAlive,savePassword,new,deleted,onlyUseConnectionFile,background>boolean
                   refreshOnLoad,saveData>boolean
CT_DbPr            @ connection! command serverCommand commandType>number
CT_OlapPr          @ local,localRefresh,sendLocale,serverFill,serverNumberFormat,serverFont>boolean
                   serverFontColor>boolean localConnection rowDrillCount>number
CT_WebPr           0 tables>CT_Tables
                   ; @ xml,sourceData,parsePre,consecutive,firstRow,xl97,textDates,xl2000,htmlTables>boolean url post
                   htmlFormat editPage
CT_Tables          0* m>CT_TableMissing s>CT_XStringElement x>CT_Index ; @ count>number
CT_TableMissing
CT_XStringElement  @ v!
CT_TextPr          0 textFields>CT_TextFields
                   ; @ prompt,delimited,tab,space,comma,semicolon,consecutive>boolean fileType characterSet sourceFile
                   decimal thousands qualifier delimiter codePage,firstRow>number
CT_TextField       @ type position>number
CT_Parameter       @ name parameterType prompt string cell sqlType,double,integer>number refreshOnChange,boolean>boolean

# The XML maps part.
CT_MapInfo      0.. Schema*!>CT_Schema Map*!>CT_Map ; @ SelectionNamespaces!
CT_Schema       0 ?! ; @ ID! SchemaRef Namespace SchemaLanguage
CT_Map          0 DataBinding>CT_DataBinding
                ; @ ID!>number Name! RootElement! SchemaID!
                ShowImportExportValidationErrors!,AutoFit!,Append!,PreserveSortAFLayout!>boolean PreserveFormat!>boolean
CT_DataBinding  0 ?! ; @ DataBindingName FileBindingName FileBinding>boolean ConnectionID,DataBindingLoadMode!>number

# The single XML cells part.
CT_SingleXmlCells  0* singleXmlCell!>CT_SingleXmlCell
CT_SingleXmlCell   0.. xmlCellPr!>CT_XmlCellPr $extLst ; @ id!,connectionId!>number r!
CT_XmlCellPr       0.. xmlPr!>CT_XmlPr $extLst ; @ id!>number uniqueName
CT_XmlPr           0 $extLst ; @ mapId!>number xpath! xmlDataType!
`,
);
