/*
 * Types the x14 elements of workbooks: form controls, conditional formatting, data validation,
 * sparklines, and slicers with their caches. The usual path runs from an element in $root through
 * a list type to its entries and their values. Formulas and ranges are child elements with the
 * prefix xm, while colours, dxf and extension lists use types of s. With "plain", the attributes
 * carry no prefix in the file, unlike those of the w tables. $extLst is a group of one field,
 * which each type places at its own position in the sequence.
 */
import { table } from "../types/table.ts";

// An equals sign after the arrow gives an element a plain value in place of a type, so xm:f is
// just the text of its formula. In CT_CfRule the formulas repeat at 0, and colorScale, dataBar,
// iconSet, dxf and extLst follow at 1 to 5. CT_ColorScale puts all cfvo at 0 and all color at 1:
// with three of each, the first color belongs to the first cfvo, so both lists must keep their
// order. In CT_SlicerCacheData olap and tabular share 0, as a choice. Slicers stand in CT_Slicers,
// whereas CT_SlicerRefs holds only relationship ids.
table(
  "x14",
  "plain",
  `
$root    conditionalFormattings>CT_ConditionalFormattings dataValidations>CT_DataValidations
         slicerCacheDefinition>CT_SlicerCacheDefinition slicers>CT_Slicers slicerCaches>CT_SlicerCaches
         slicerList>CT_SlicerRefs sparklineGroups>CT_SparklineGroups formControlPr>CT_FormControlPr
$extLst  extLst>s:CT_ExtensionList

# Form controls, as far as they refer to cells.
CT_FormControlPr  @ objectType fmlaGroup fmlaLink fmlaRange fmlaTxbx

# 2009 conditional formatting.
CT_ConditionalFormattings  0* conditionalFormatting!>CT_ConditionalFormatting
CT_ConditionalFormatting   0.. cfRule*>CT_CfRule xm:sqref>xm:CT_Sqref $extLst ; @ pivot>boolean
CT_CfRule                  0.. xm:f*>=string colorScale>CT_ColorScale dataBar>CT_DataBar iconSet>CT_IconSet dxf>s:CT_Dxf
                           $extLst
                           ; @ type operator text timePeriod id priority,rank,stdDev>number
                           stopIfTrue,aboveAverage,percent,bottom,equalAverage,activePresent>boolean qix:_id
CT_ColorScale              0.. cfvo*!>CT_Cfvo color*!>s:CT_Color
CT_DataBar                 0.. cfvo*!>CT_Cfvo
                           fillColor,borderColor,negativeFillColor,negativeBorderColor,axisColor>s:CT_Color
                           ; @ minLength,maxLength>number
                           showValue,border,gradient,negativeBarColorSameAsPositive>boolean
                           negativeBarBorderColorSameAsPositive>boolean direction axisPosition
CT_IconSet                 0.. cfvo*!>CT_Cfvo cfIcon*>CT_CfIcon ; @ iconSet showValue,percent,reverse,custom>boolean
CT_Cfvo                    0.. xm:f>=string $extLst ; @ type! gte>boolean
CT_CfIcon                  @ iconSet! iconId!>number

# 2009 data validation.
CT_DataValidations        0* dataValidation!>CT_DataValidation ; @ disablePrompts>boolean xWindow,yWindow,count>number
CT_DataValidation         0.. formula1,formula2>CT_DataValidationFormula xm:sqref!>xm:CT_Sqref
                          ; @ type errorStyle imeMode operator errorTitle error promptTitle prompt xr:uid
                          allowBlank,showDropDown,showInputMessage,showErrorMessage>boolean qix:_id
CT_DataValidationFormula  0 xm:f!>=string

# Sparklines.
CT_SparklineGroups  0* sparklineGroup!>CT_SparklineGroup
CT_SparklineGroup   0.. colorSeries,colorNegative,colorAxis,colorMarkers,colorFirst,colorLast>s:CT_Color
                    colorHigh,colorLow>s:CT_Color xm:f>=string sparklines!>CT_Sparklines
                    ; @ type displayEmptyCellsAs minAxisType maxAxisType manualMax,manualMin,lineWeight>number
                    dateAxis,markers,high,low,first,last,negative,displayXAxis,displayHidden,rightToLeft>boolean
CT_Sparklines       0* sparkline!>CT_Sparkline
CT_Sparkline        0.. xm:f>=string xm:sqref!>xm:CT_Sqref

# Slicers and slicer lists.
CT_Slicers       0* slicer!>CT_Slicer
CT_Slicer        0 $extLst
                 ; @ name! cache! caption style startItem,columnCount,level,rowHeight!>number
                 showCaption,lockedPosition>boolean
CT_SlicerRefs    0* slicer!>CT_SlicerRef
CT_SlicerRef     @ r:id!
CT_SlicerCaches  0* slicerCache!>CT_SlicerCache
CT_SlicerCache   @ r:id!

# Slicer cache definitions.
CT_SlicerCacheDefinition      0.. pivotTables>CT_SlicerCachePivotTables data>CT_SlicerCacheData $extLst
                              ; @ name! sourceName!
CT_SlicerCachePivotTables     0* pivotTable!>CT_SlicerCachePivotTable
CT_SlicerCachePivotTable      @ tabId!>number name!
CT_SlicerCacheData            0 olap>CT_OlapSlicerCache tabular>CT_TabularSlicerCache
CT_OlapSlicerCache            0.. levels!>CT_OlapSlicerCacheLevelsData selections!>CT_OlapSlicerCacheSelections
                              $extLst
                              ; @ pivotCacheId!>number
CT_OlapSlicerCacheLevelsData  0* level!>CT_OlapSlicerCacheLevelData ; @ count>number
CT_OlapSlicerCacheLevelData   0 ranges>CT_OlapSlicerCacheRanges
                              ; @ uniqueName! sourceCaption sortOrder crossFilter count!>number
CT_OlapSlicerCacheRanges      0* range>CT_OlapSlicerCacheRange
CT_OlapSlicerCacheRange       0* i!>CT_OlapSlicerCacheItem ; @ startItem!>number
CT_OlapSlicerCacheItem        0* p>CT_OlapSlicerCacheItemParent ; @ n! c nd>boolean
CT_OlapSlicerCacheItemParent  @ n!
CT_OlapSlicerCacheSelections  0* selection!>CT_OlapSlicerCacheSelection ; @ count>number
CT_OlapSlicerCacheSelection   0* p>CT_OlapSlicerCacheItemParent ; @ n!
CT_TabularSlicerCache         0.. items>CT_TabularSlicerCacheItems $extLst
                              ; @ pivotCacheId!>number sortOrder crossFilter customListSort,showMissing>boolean
CT_TabularSlicerCacheItems    0* i!>CT_TabularSlicerCacheItem ; @ count>number
CT_TabularSlicerCacheItem     @ x!>number s,nd>boolean
`,
);
