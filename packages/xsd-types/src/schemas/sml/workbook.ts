/*
 * Describes the workbook part and holds the two shared entries that tie the spreadsheet modules
 * together. $root maps 22 element names to their types, so it is where reading a part such as
 * worksheet, styleSheet or sst finds its starting type. $extLst stands for the optional extension
 * list and is used by rows in the other modules too, so an edit to it is felt well beyond the
 * workbook. From CT_Workbook the path goes through list types to sheets, defined names, views and
 * pivot caches. Sheets, pivot caches and external references hold an r:id, a relationship that
 * leads to another part, and not the content itself.
 */
import { table } from "../../types/table.ts";

// CT_Extension has three sections between semicolons: a wildcard child, the extension elements
// that have known types, and the uri attribute. A new typed extension belongs in the middle
// section. The prefix of an element and that of its type may differ, as x15:slicerCaches has the
// type x14:CT_SlicerCaches, so neither can be derived from the other. In CT_Workbook the children
// stand in schema order, with fileRecoveryPr* as the one that repeats. CT_Sheet keeps sheetId
// apart from r:id; localSheetId in CT_DefinedName is a position counted from 0, so with sheetIds 5
// and 2 in that order, localSheetId 1 means the sheet whose sheetId is 2.
table(
  "s",
  "plain",
  `
$root    calcChain>CT_CalcChain comments>CT_Comments MapInfo>CT_MapInfo connections>CT_Connections
         pivotCacheDefinition>CT_PivotCacheDefinition pivotCacheRecords>CT_PivotCacheRecords
         pivotTableDefinition>CT_pivotTableDefinition queryTable>CT_QueryTable sst>CT_Sst headers>CT_RevisionHeaders
         revisions>CT_Revisions users>CT_Users worksheet>CT_Worksheet chartsheet>CT_Chartsheet
         dialogsheet>CT_Dialogsheet metadata>CT_Metadata singleXmlCells>CT_SingleXmlCells styleSheet>CT_Stylesheet
         externalLink>CT_ExternalLink table>CT_Table volTypes>CT_VolTypes workbook>CT_Workbook
$extLst  extLst>CT_ExtensionList

# The two common entries.
CT_ExtensionList  0* ext>CT_Extension
CT_Extension      0 ?!
                  ; 0.. xda:dynamicArrayProperties>xda:CT_DynamicArrayProperties
                  x14:dataValidations>x14:CT_DataValidations x14:conditionalFormattings>x14:CT_ConditionalFormattings
                  x14:slicerList>x14:CT_SlicerRefs x14:slicerCaches>x14:CT_SlicerCaches
                  x15:slicerCaches>x14:CT_SlicerCaches x15:tableSlicerCache>x15:CT_TableSlicerCache
                  rd:rvb>rd:CT_RichValueBlock x14:sparklineGroups>x14:CT_SparklineGroups x14:id>=string ; @ uri

# Root.
CT_Workbook  0.. fileVersion>CT_FileVersion fileSharing>CT_FileSharing workbookPr>CT_WorkbookPr
             workbookProtection>CT_WorkbookProtection bookViews>CT_BookViews sheets!>CT_Sheets
             functionGroups>CT_FunctionGroups externalReferences>CT_ExternalReferences definedNames>CT_DefinedNames
             calcPr>CT_CalcPr oleSize>CT_OleSize customWorkbookViews>CT_CustomWorkbookViews pivotCaches>CT_PivotCaches
             smartTagPr>CT_SmartTagPr smartTagTypes>CT_SmartTagTypes webPublishing>CT_WebPublishing
             fileRecoveryPr*>CT_FileRecoveryPr webPublishObjects>CT_WebPublishObjects $extLst ; @ conformance qix:_id

# File version, file sharing and file recovery.
CT_FileVersion     @ appName lastEdited lowestEdited rupBuild codeName
CT_FileSharing     @ readOnlyRecommended>boolean userName reservationPassword algorithmName hashValue saltValue
                   spinCount>number
CT_FileRecoveryPr  @ autoRecover,crashSave,dataExtractLoad,repairLoad>boolean

# Workbook properties and protection.
CT_WorkbookPr          @ date1904,showBorderUnselectedTables,filterPrivacy,promptedSolutions>boolean
                       showInkAnnotation,backupFile,saveExternalLinkValues,hidePivotFieldList>boolean
                       showPivotChartFilter,allowRefreshQuery,publishItems,checkCompatibility>boolean
                       autoCompressPictures,refreshAllConnections>boolean showObjects updateLinks codeName
                       defaultThemeVersion>number
CT_WorkbookProtection  @ workbookPassword workbookPasswordCharacterSet revisionsPassword revisionsPasswordCharacterSet
                       revisionsAlgorithmName revisionsHashValue revisionsSaltValue workbookAlgorithmName
                       workbookHashValue workbookSaltValue lockStructure,lockWindows,lockRevision>boolean
                       revisionsSpinCount,workbookSpinCount>number

# Workbook views.
CT_BookView            0 $extLst
                       ; @ visibility minimized,showHorizontalScroll,showVerticalScroll,showSheetTabs>boolean
                       autoFilterDateGrouping>boolean
                       xWindow,yWindow,windowWidth,windowHeight,tabRatio,firstSheet,activeTab>number
CT_CustomWorkbookView  0 $extLst
                       ; @ name! guid! showComments showObjects
                       autoUpdate,changesSavedWin,onlySync,personalView,includePrintSettings>boolean
                       includeHiddenRowCol,maximized,minimized,showHorizontalScroll>boolean
                       showVerticalScroll,showSheetTabs,showFormulaBar,showStatusbar>boolean
                       mergeInterval,xWindow,yWindow,windowWidth!,windowHeight!,tabRatio>number activeSheetId!>number

# Sheets, function groups, external references and defined names.
CT_Sheet              @ name! state r:id! sheetId!>number qix:_id
CT_FunctionGroup      @ name
CT_ExternalReference  @ r:id!
CT_DefinedName        @ name! comment customMenu description help statusBar shortcutKey
                      localSheetId,functionGroupId>number
                      hidden,function,vbProcedure,xlm,publishToServer,workbookParameter>boolean qix:_id ; = string

# Calculation properties and OLE size.
CT_CalcPr   @ calcId,iterateCount,iterateDelta,concurrentManualCount>number calcMode refMode
            fullCalcOnLoad,iterate,fullPrecision,calcCompleted,calcOnSave,concurrentCalc>boolean forceFullCalc>boolean
CT_OleSize  @ ref!

# Pivot caches of the workbook.
CT_PivotCache  @ cacheId!>number r:id!

# Smart tags.
CT_SmartTagPr    @ embed>boolean show
CT_SmartTagType  @ namespaceUri name url

# Web publishing.
CT_WebPublishing     @ css,thicket,longFileNames,vml,allowPng>boolean targetScreenSize characterSet dpi,codePage>number
CT_WebPublishObject  @ id!>number divId! sourceObject destinationFile! title autoRepublish>boolean

# Lists.
CT_BookViews            0* workbookView!>CT_BookView
CT_CustomWorkbookViews  0* customWorkbookView!>CT_CustomWorkbookView
CT_Sheets               0* sheet!>CT_Sheet
CT_FunctionGroups       0* functionGroup>CT_FunctionGroup ; @ builtInGroupCount>number
CT_ExternalReferences   0* externalReference!>CT_ExternalReference
CT_DefinedNames         0* definedName>CT_DefinedName
CT_PivotCaches          0* pivotCache!>CT_PivotCache
CT_SmartTagTypes        0* smartTagType>CT_SmartTagType
CT_WebPublishObjects    0* webPublishObject!>CT_WebPublishObject ; @ count>number
`,
);
