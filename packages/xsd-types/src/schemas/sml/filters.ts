/*
 * Declares autofilters, sort states, conditional formats and data validations under the prefix s.
 * A CT_AutoFilter lists its columns before the sort state, and a column holds its criteria in one
 * of several forms that share place 0. Attributes with qix: are the program's own additions to the
 * standard ones. Rows that carry such an attribute other than qix:_id also admit mc:Ignorable,
 * which names the prefixes that other readers may skip.
 */
import { table } from "../../types/table.ts";

// In CT_ColorScale all cfvo children precede the colors, and the two lists pair by position: a
// scale of three points is three cfvo followed by three color. CT_DataBar repeats cfvo too but
// takes a single color. Of the attributes of CT_CfRule just priority is required. The sqref of
// rules and validations is a list of texts, as one rule may cover several ranges, while the ref of
// a filter is a single text.
table(
  "s",
  "plain",
  `
# Autofilter and filter columns.
CT_AutoFilter     0.. filterColumn*>CT_FilterColumn sortState>CT_SortState $extLst
                  ; @ ref qix:isPartial>boolean qix:_id mc:Ignorable
CT_FilterColumn   0 filters>CT_Filters top10>CT_Top10 customFilters>CT_CustomFilters dynamicFilter>CT_DynamicFilter
                  colorFilter>CT_ColorFilter iconFilter>CT_IconFilter $extLst
                  ; @ colId!>number hiddenButton,showButton>boolean qix:_id qix:comparisonLocale mc:Ignorable
CT_Filters        0.. filter*>CT_Filter dateGroupItem*>CT_DateGroupItem
                  ; @ blank>boolean calendarType qix:exactKeys>boolean qix:comparisonFormats qix:comparisonLocale
                  mc:Ignorable
CT_Filter         @ val
CT_DateGroupItem  @ year!,month,day,hour,minute,second>number dateTimeGrouping!
CT_CustomFilters  0* customFilter!>CT_CustomFilter ; @ and>boolean qix:groupBy mc:Ignorable
CT_CustomFilter   @ operator val
CT_Top10          @ top,percent>boolean val!,filterVal>number
CT_DynamicFilter  @ type! valIso maxValIso val,maxVal>number
CT_ColorFilter    @ dxfId>number cellColor>boolean
CT_IconFilter     @ iconSet! iconId>number

# Sort state.
CT_SortState      0.. sortCondition*>CT_SortCondition $extLst
                  ; @ columnSort,caseSensitive>boolean sortMethod ref! qix:_id
CT_SortCondition  @ descending>boolean sortBy ref! customList iconSet dxfId,iconId>number qix:_id

# Conditional formatting.
CT_ConditionalFormatting  0.. cfRule*!>CT_CfRule $extLst ; @ pivot>boolean sqref>string[]
CT_CfRule                 0.. formula*>=string colorScale>CT_ColorScale dataBar>CT_DataBar iconSet>CT_IconSet $extLst
                          ; @ type operator text timePeriod dxfId,priority!,rank,stdDev>number
                          stopIfTrue,aboveAverage,percent,bottom,equalAverage>boolean qix:_id
CT_ColorScale             0.. cfvo*!>CT_Cfvo color*!>CT_Color
CT_DataBar                0.. cfvo*!>CT_Cfvo color!>CT_Color ; @ minLength,maxLength>number showValue>boolean
CT_IconSet                0* cfvo!>CT_Cfvo ; @ iconSet showValue,percent,reverse>boolean
CT_Cfvo                   0 $extLst ; @ type! val gte>boolean

# Data validation.
CT_DataValidations  0* dataValidation!>CT_DataValidation ; @ disablePrompts>boolean xWindow,yWindow,count>number
CT_DataValidation   0.. formula1,formula2>=string ; 0* qix:colors>qix:CT_CustomDataValidationColor
                    ; @ type errorStyle imeMode operator errorTitle error promptTitle prompt
                    allowBlank,showDropDown,showInputMessage,showErrorMessage>boolean sqref!>string[] qix:_id
                    qix:viewType mc:Ignorable
`,
);
