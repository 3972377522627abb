/*
 * Describes the three kinds of sheet: worksheets, chart sheets and dialog sheets. Their root types
 * share views, margins, headers and drawings where the content is the same, but a chart sheet has
 * its own types for properties, views, protection and page setup. Cell content runs from sheetData
 * through CT_Row to CT_Cell, whose s picks an entry of cellXfs in styles.ts and whose inline text
 * is a CT_Rst from there. Drawings, pictures and table parts are held as an r:id that leads to
 * another part. CT_Cell is also used by the cell changes in revisions.ts, so its attributes matter
 * there as well.
 */
import { table } from "../../types/table.ts";

// Child order in CT_Worksheet is the order of the standard, and spreadsheet programs may refuse a
// sheet that breaks it: mergeCells comes after sheetData, and conditionalFormatting before
// dataValidations. The star sits on the child in CT_SheetViews and CT_IgnoredErrors because a
// single extension list follows the repeated element, whereas CT_Cols has one kind of child and
// takes 0*. In CT_Cell, v>=string is an element of bare text, while f needs CT_CellFormula because
// it has attributes beside its text. CT_Col covers an inclusive range counted from 1, so min 2 and
// max 4 mean columns B to D. Types ending in string[], as for spans and sqref, are lists.
table(
  "s",
  "plain",
  `
# Sheet roots.
CT_Worksheet    0.. sheetPr>CT_SheetPr dimension>CT_SheetDimension sheetViews>CT_SheetViews
                sheetFormatPr>CT_SheetFormatPr cols*>CT_Cols sheetData!>CT_SheetData sheetCalcPr>CT_SheetCalcPr
                sheetProtection>CT_SheetProtection protectedRanges>CT_ProtectedRanges scenarios>CT_Scenarios
                autoFilter>CT_AutoFilter sortState>CT_SortState dataConsolidate>CT_DataConsolidate
                customSheetViews>CT_CustomSheetViews mergeCells>CT_MergeCells phoneticPr>CT_PhoneticPr
                conditionalFormatting*>CT_ConditionalFormatting dataValidations>CT_DataValidations
                hyperlinks>CT_Hyperlinks printOptions>CT_PrintOptions pageMargins>CT_PageMargins pageSetup>CT_PageSetup
                headerFooter>CT_HeaderFooter rowBreaks,colBreaks>CT_PageBreak customProperties>CT_CustomProperties
                cellWatches>CT_CellWatches ignoredErrors>CT_IgnoredErrors smartTags>CT_SmartTags drawing>CT_Drawing
                legacyDrawing,legacyDrawingHF>CT_LegacyDrawing drawingHF>CT_DrawingHF picture>CT_SheetBackgroundPicture
                oleObjects>CT_OleObjects controls>CT_Controls webPublishItems>CT_WebPublishItems
                tableParts>CT_TableParts $extLst ; @ qix:_id
CT_Chartsheet   0.. sheetPr>CT_ChartsheetPr sheetViews!>CT_ChartsheetViews sheetProtection>CT_ChartsheetProtection
                customSheetViews>CT_CustomChartsheetViews pageMargins>CT_PageMargins pageSetup>CT_CsPageSetup
                headerFooter>CT_HeaderFooter drawing!>CT_Drawing legacyDrawing,legacyDrawingHF>CT_LegacyDrawing
                drawingHF>CT_DrawingHF picture>CT_SheetBackgroundPicture webPublishItems>CT_WebPublishItems $extLst
CT_Dialogsheet  0.. sheetPr>CT_SheetPr sheetViews>CT_SheetViews sheetFormatPr>CT_SheetFormatPr
                sheetProtection>CT_SheetProtection customSheetViews>CT_CustomSheetViews printOptions>CT_PrintOptions
                pageMargins>CT_PageMargins pageSetup>CT_PageSetup headerFooter>CT_HeaderFooter drawing>CT_Drawing
                legacyDrawing,legacyDrawingHF>CT_LegacyDrawing drawingHF>CT_DrawingHF oleObjects>CT_OleObjects
                controls>CT_Controls $extLst

# Sheet properties.
CT_SheetPr         0.. tabColor>CT_Color outlinePr>CT_OutlinePr pageSetUpPr>CT_PageSetUpPr
                   ; @ syncHorizontal,syncVertical,transitionEvaluation,transitionEntry,published>boolean
                   filterMode,enableFormatConditionsCalculation>boolean syncRef codeName
CT_OutlinePr       @ applyStyles,summaryBelow,summaryRight,showOutlineSymbols>boolean
CT_PageSetUpPr     @ autoPageBreaks,fitToPage>boolean
CT_ChartsheetPr    0 tabColor>CT_Color ; @ published>boolean codeName
CT_SheetDimension  @ ref!
CT_SheetFormatPr   @ baseColWidth,defaultColWidth,defaultRowHeight!,outlineLevelRow,outlineLevelCol>number
                   customHeight,zeroHeight,thickTop,thickBottom>boolean
CT_SheetCalcPr     @ fullCalcOnLoad>boolean

# Sheet views.
CT_SheetViews       0.. sheetView*!>CT_SheetView $extLst
CT_SheetView        0.. pane>CT_Pane selection*>CT_Selection pivotSelection*>CT_PivotSelection $extLst
                    ; @ windowProtection,showFormulas,showGridLines,showRowColHeaders,showZeros>boolean
                    rightToLeft,tabSelected,showRuler,showOutlineSymbols,defaultGridColor>boolean showWhiteSpace>boolean
                    view topLeftCell colorId,zoomScale,zoomScaleNormal,zoomScaleSheetLayoutView>number
                    zoomScalePageLayoutView,workbookViewId!>number
CT_Pane             @ xSplit,ySplit>number topLeftCell activePane state
CT_Selection        @ pane activeCell activeCellId>number sqref>string[]
CT_PivotSelection   0 pivotArea!>CT_PivotArea
                    ; @ pane axis r:id showHeader,label,data,extendable>boolean
                    count,dimension,start,min,max,activeRow,activeCol,previousRow,previousCol>number click>number
CT_ChartsheetViews  0.. sheetView*!>CT_ChartsheetView $extLst
CT_ChartsheetView   0 $extLst ; @ tabSelected,zoomToFit>boolean zoomScale,workbookViewId!>number

# Custom sheet views.
CT_CustomSheetViews       0* customSheetView!>CT_CustomSheetView
CT_CustomSheetView        0.. pane>CT_Pane selection>CT_Selection rowBreaks,colBreaks>CT_PageBreak
                          pageMargins>CT_PageMargins printOptions>CT_PrintOptions pageSetup>CT_PageSetup
                          headerFooter>CT_HeaderFooter autoFilter>CT_AutoFilter $extLst
                          ; @ guid! state view topLeftCell scale,colorId>number
                          showPageBreaks,showFormulas,showGridLines,showRowCol,outlineSymbols,zeroValues>boolean
                          fitToPage,printArea,filter,showAutoFilter,hiddenRows,hiddenColumns>boolean
                          filterUnique,showRuler>boolean
CT_CustomChartsheetViews  0* customSheetView>CT_CustomChartsheetView
CT_CustomChartsheetView   0.. pageMargins>CT_PageMargins pageSetup>CT_CsPageSetup headerFooter>CT_HeaderFooter
                          ; @ guid! state scale>number zoomToFit>boolean

# Columns.
CT_Cols  0* col!>CT_Col
CT_Col   @ min!,max!,width,style,outlineLevel>number hidden,bestFit,customWidth,phonetic,collapsed>boolean

# Sheet data.
CT_SheetData             0* row>CT_Row
CT_Row                   0.. c*>CT_Cell $extLst
                         ; @ r,s,ht,outlineLevel>number spans>string[]
                         customFormat,hidden,customHeight,collapsed,thickTop,thickBot,ph,qix:isHiddenByUser>boolean
                         mc:Ignorable
CT_Cell                  0.. f>CT_CellFormula v>=string is>CT_Rst $extLst ; @ r t s,cm,vm>number ph>boolean qix:_id
CT_CellFormula           @ t ref r1 r2 aca,dt2D,dtr,del1,del2,ca,bx>boolean si>number ; = string
CT_MergeCells            0* mergeCell!>CT_MergeCell ; @ count>number
CT_MergeCell             @ ref!
CT_Hyperlinks            0* hyperlink!>CT_Hyperlink
CT_Hyperlink             @ ref! r:id location tooltip display
CT_SheetProtection       @ password algorithmName hashValue saltValue spinCount>number
                         sheet,objects,scenarios,formatCells,formatColumns,formatRows,insertColumns>boolean
                         insertRows,insertHyperlinks,deleteColumns,deleteRows,selectLockedCells,sort>boolean
                         autoFilter,pivotTables,selectUnlockedCells>boolean
CT_ChartsheetProtection  @ password algorithmName hashValue saltValue spinCount>number content,objects>boolean
CT_ProtectedRanges       0* protectedRange!>CT_ProtectedRange
CT_ProtectedRange        0* securityDescriptor>=string
                         ; @ password name! securityDescriptor algorithmName hashValue saltValue sqref!>string[]
                         spinCount>number
CT_Scenarios             0* scenario!>CT_Scenario ; @ current,show>number sqref>string[]
CT_Scenario              0* inputCells!>CT_InputCells ; @ name! user comment locked,hidden>boolean count>number
CT_InputCells            @ r! val! deleted,undone>boolean numFmtId>number

# Data consolidation.
CT_DataConsolidate  0 dataRefs>CT_DataRefs ; @ function startLabels,leftLabels,topLabels,link>boolean
CT_DataRefs         0* dataRef>CT_DataRef ; @ count>number
CT_DataRef          @ ref name sheet r:id

# Printing and page layout.
CT_PrintOptions      @ horizontalCentered,verticalCentered,headings,gridLines,gridLinesSet>boolean
CT_PageMargins       @ left!,right!,top!,bottom!,header!,footer!>number
CT_PageSetup         @ paperSize,scale,firstPageNumber,fitToWidth,fitToHeight,horizontalDpi>number
                     verticalDpi,copies>number paperHeight paperWidth pageOrder orientation cellComments errors r:id
                     usePrinterDefaults,blackAndWhite,draft,useFirstPageNumber>boolean
CT_CsPageSetup       @ paperSize,firstPageNumber,horizontalDpi,verticalDpi,copies>number paperHeight paperWidth
                     orientation r:id usePrinterDefaults,blackAndWhite,draft,useFirstPageNumber>boolean
CT_HeaderFooter      0.. oddHeader,oddFooter,evenHeader,evenFooter,firstHeader,firstFooter>=string
                     ; @ differentOddEven,differentFirst,scaleWithDoc,alignWithMargins>boolean
CT_PageBreak         0* brk>CT_Break ; @ count,manualBreakCount>number
CT_Break             @ id,min,max>number man,pt>boolean
CT_CustomProperties  0* customPr!>CT_CustomProperty
CT_CustomProperty    @ name! r:id!
CT_CellWatches       0* cellWatch!>CT_CellWatch
CT_CellWatch         @ r!
CT_IgnoredErrors     0.. ignoredError*!>CT_IgnoredError $extLst
CT_IgnoredError      @ sqref!>string[] evalError,twoDigitTextYear,numberStoredAsText,formula,formulaRange>boolean
                     unlockedFormula,emptyCellReference,listDataValidation,calculatedColumn>boolean
CT_SmartTags         0* cellSmartTags!>CT_CellSmartTags
CT_CellSmartTags     0* cellSmartTag!>CT_CellSmartTag ; @ r!
CT_CellSmartTag      0* cellSmartTagPr>CT_CellSmartTagPr ; @ type!>number deleted,xmlBased>boolean
CT_CellSmartTagPr    @ key! val!

# Drawings, the background picture, OLE objects and form controls.
CT_Drawing                 @ r:id!
CT_LegacyDrawing           @ r:id!
CT_DrawingHF               @ r:id! lho,lhe,lhf,cho,che,chf,rho,rhe,rhf,lfo,lfe,lff,cfo,cfe,cff,rfo,rfe,rff>number
CT_SheetBackgroundPicture  @ r:id!
CT_OleObjects              0* oleObject!>CT_OleObject
CT_OleObject               0 objectPr>CT_ObjectPr
                           ; @ progId dvAspect link oleUpdate r:id autoLoad>boolean shapeId!>number
CT_ObjectPr                0 anchor!>CT_ObjectAnchor
                           ; @ locked,defaultSize,print,disabled,uiObject,autoFill,autoLine,autoPict,dde>boolean macro
                           altText r:id
# The standard puts both markers into the namespace of drawings; controls in real files have them in that of the sheet.
CT_ObjectAnchor            0.. from,to,xdr:from,xdr:to>xdr:CT_Marker ; @ moveWithCells,sizeWithCells>boolean
CT_Controls                0* control!>CT_Control
CT_Control                 0 controlPr>CT_ControlPr ; @ shapeId!>number r:id! name
CT_ControlPr               0 anchor!>CT_ObjectAnchor
                           ; @ locked,defaultSize,print,disabled,recalcAlways,uiObject,autoFill,autoLine>boolean
                           autoPict>boolean macro altText linkedCell listFillRange cf r:id
CT_WebPublishItems         0* webPublishItem!>CT_WebPublishItem ; @ count>number
CT_WebPublishItem          @ id!>number divId! sourceType! sourceRef sourceObject destinationFile! title
                           autoRepublish>boolean
CT_TableParts              0* tablePart>CT_TablePart ; @ count>number
CT_TablePart               @ r:id!
`,
);
