/*
 * Describes the pivot table part as rows of text and hands them to table once, when the module
 * loads. Nothing is exported and the result of the call is dropped, so the module takes effect
 * only by being imported. The tree starts at CT_pivotTableDefinition, which the $root entry of
 * workbook.ts ties to the element pivotTableDefinition, and runs through the list types down to
 * single fields, items and formats. CT_PivotArea is the shared piece: sort scopes, formats,
 * conditional formats and chart formats here use it, and so does CT_PivotSelection in
 * worksheet.ts, so a change to it reaches sheets as well.
 */
import { table } from "../../types/table.ts";

// A row gives a type name, its children and, after @, its attributes. Commas join names that share
// the type after the >, a space ends the group, and a ! belongs to the one name it follows. In
// CT_Location, ref is required and has no type written, then five names are numbers, of which the
// first three are required. A long group is cut at a line end and repeats its suffix, as with
// >boolean in CT_PivotField; a name moved outside its group loses that type. Names are matched as
// spelled, so the small letters in CT_rowItems, CT_colItems and CT_pivotTableDefinition must stay.
table(
  "s",
  "plain",
  `
# Lists.
CT_PivotFields          0* pivotField!>CT_PivotField ; @ count>number
CT_Items                0* item!>CT_Item ; @ count>number
CT_RowFields            0* field!>CT_Field ; @ count>number
CT_ColFields            0* field!>CT_Field ; @ count>number
CT_rowItems             0* i!>CT_I ; @ count>number
CT_colItems             0* i!>CT_I ; @ count>number
CT_PageFields           0* pageField!>CT_PageField ; @ count>number
CT_DataFields           0* dataField!>CT_DataField ; @ count>number
CT_Formats              0* format!>CT_Format ; @ count>number
CT_ConditionalFormats   0* conditionalFormat!>CT_ConditionalFormat ; @ count>number
CT_ChartFormats         0* chartFormat!>CT_ChartFormat ; @ count>number
CT_PivotAreas           0* pivotArea>CT_PivotArea ; @ count>number
CT_PivotAreaReferences  0* reference!>CT_PivotAreaReference ; @ count>number
CT_PivotHierarchies     0* pivotHierarchy!>CT_PivotHierarchy ; @ count>number
CT_MemberProperties     0* mp!>CT_MemberProperty ; @ count>number
CT_RowHierarchiesUsage  0* rowHierarchyUsage!>CT_HierarchyUsage ; @ count>number
CT_ColHierarchiesUsage  0* colHierarchyUsage!>CT_HierarchyUsage ; @ count>number
CT_PivotFilters         0* filter>CT_PivotFilter ; @ count>number

# The definition.
CT_pivotTableDefinition  0.. location!>CT_Location pivotFields>CT_PivotFields rowFields>CT_RowFields
                         rowItems>CT_rowItems colFields>CT_ColFields colItems>CT_colItems pageFields>CT_PageFields
                         dataFields>CT_DataFields formats>CT_Formats conditionalFormats>CT_ConditionalFormats
                         chartFormats>CT_ChartFormats pivotHierarchies>CT_PivotHierarchies
                         pivotTableStyleInfo>CT_PivotTableStyle filters>CT_PivotFilters
                         rowHierarchiesUsage>CT_RowHierarchiesUsage colHierarchiesUsage>CT_ColHierarchiesUsage $extLst
                         ; @ name! dataCaption! grandTotalCaption errorCaption missingCaption pageStyle pivotTableStyle
                         vacatedStyle tag rowHeaderCaption colHeaderCaption
                         cacheId!,dataPosition,autoFormatId,updatedVersion,minRefreshableVersion>number
                         pageWrap,createdVersion,indent,chartFormat>number
                         dataOnRows,applyNumberFormats,applyBorderFormats,applyFontFormats>boolean
                         applyPatternFormats,applyAlignmentFormats,applyWidthHeightFormats,showError>boolean
                         showMissing,asteriskTotals,showItems,editData,disableFieldList,showCalcMbrs>boolean
                         visualTotals,showMultipleLabel,showDataDropDown,showDrill,printDrill>boolean
                         showMemberPropertyTips,showDataTips,enableWizard,enableDrill>boolean
                         enableFieldProperties,preserveFormatting,useAutoFormatting,pageOverThenDown>boolean
                         subtotalHiddenItems,rowGrandTotals,colGrandTotals,fieldPrintTitles>boolean
                         itemPrintTitles,mergeItem,showDropZones,showEmptyRow,showEmptyCol,showHeaders>boolean
                         compact,outline,outlineData,compactData,published,gridDropZones,immersive>boolean
                         multipleFieldFilters,fieldListSortAscending,mdxSubqueries,customListSort>boolean

# Location.
CT_Location  @ ref! firstHeaderRow!,firstDataRow!,firstDataCol!,rowPageCount,colPageCount>number

# Pivot fields and items.
CT_PivotField     0.. items>CT_Items autoSortScope>CT_AutoSortScope $extLst
                  ; @ name axis subtotalCaption uniqueMemberProperty sortType
                  dataField,showDropDowns,hiddenLevel,compact,allDrilled,outline,subtotalTop>boolean
                  dragToRow,dragToCol,multipleItemSelectionAllowed,dragToPage,dragToData,dragOff>boolean
                  showAll,insertBlankRow,serverField,insertPageBreak,autoShow,topAutoShow>boolean
                  hideNewItems,measureFilter,includeNewItemsInFilter,dataSourceSort>boolean
                  nonAutoSortDefault,defaultSubtotal,sumSubtotal,countASubtotal,avgSubtotal>boolean
                  maxSubtotal,minSubtotal,productSubtotal,countSubtotal,stdDevSubtotal>boolean
                  stdDevPSubtotal,varSubtotal,varPSubtotal,showPropCell,showPropTip>boolean
                  showPropAsCaption,defaultAttributeDrillState>boolean numFmtId,itemPageCount,rankBy>number
CT_Item           @ n t h,s,sd,f,m,c,d,e>boolean x>number
CT_AutoSortScope  0 pivotArea!>CT_PivotArea

# Row, column and page fields.
CT_Field      @ x!>number
CT_PageField  0 $extLst ; @ fld!,item,hier>number name cap

# Row and column items.
CT_I  0* x>CT_X ; @ t r,i>number

# Data fields.
CT_DataField  0 $extLst ; @ name subtotal showDataAs fld!,baseField,baseItem,numFmtId>number

# Formats.
CT_Format             0.. pivotArea!>CT_PivotArea $extLst ; @ action dxfId>number
CT_ConditionalFormat  0.. pivotAreas!>CT_PivotAreas $extLst ; @ scope type priority!>number
CT_ChartFormat        0 pivotArea!>CT_PivotArea ; @ chart!,format!>number series>boolean

# Pivot areas.
CT_PivotArea           0.. references>CT_PivotAreaReferences $extLst
                       ; @ field,fieldPosition>number type offset axis
                       dataOnly,labelOnly,grandRow,grandCol,cacheIndex,outline>boolean
                       collapsedLevelsAreSubtotals>boolean
CT_PivotAreaReference  0.. x*>CT_Index $extLst
                       ; @ field,count>number
                       selected,byPosition,relative,defaultSubtotal,sumSubtotal,countASubtotal>boolean
                       avgSubtotal,maxSubtotal,minSubtotal,productSubtotal,countSubtotal>boolean
                       stdDevSubtotal,stdDevPSubtotal,varSubtotal,varPSubtotal>boolean

# Hierarchies.
CT_PivotHierarchy  0.. mps>CT_MemberProperties members*>CT_Members $extLst
                   ; @ outline,multipleItemSelectionAllowed,subtotalTop,showInFieldList,dragToRow>boolean
                   dragToCol,dragToPage,dragToData,dragOff,includeNewItemsInFilter>boolean caption
CT_MemberProperty  @ name showCell,showTip,showAsCaption>boolean nameLen,pPos,pLen,level,field!>number
CT_Members         0* member!>CT_Member ; @ count,level>number
CT_Member          @ name!
CT_HierarchyUsage  @ hierarchyUsage!>number

# Style and filters.
CT_PivotTableStyle  @ name showRowHeaders,showColHeaders,showRowStripes,showColStripes,showLastColumn>boolean
CT_PivotFilter      0.. autoFilter!>CT_AutoFilter $extLst
                    ; @ fld!,mpFld,evalOrder,id!,iMeasureHier,iMeasureFld>number type! name description stringValue1
                    stringValue2
`,
);
