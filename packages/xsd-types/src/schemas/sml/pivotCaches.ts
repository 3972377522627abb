/*
 * Declares the pivot cache, made of a definition and its records. The definition starts with the
 * required cacheSource and cacheFields, and the optional parts follow in fixed order. A record
 * holds its items in the order of the cache fields. An item is either a value written in place,
 * such as n or s, or an x whose number counts the shared items of that field from 0: an x with v 2
 * at the start of a record means the third shared item of the first field. Reordering fields or
 * shared items without rewriting the records would therefore change the data.
 */
import { table } from "../../types/table.ts";

// The item types behind m, n, b, e, s and d serve shared items, group items and records alike, so
// a change to CT_Number reaches all three, and the tuple cache entries too. CT_X and CT_Index both
// carry a number v, optional in the first and required in the second. Marks bind to a single name
// while the type covers the list: in CT_Set tpls repeats but sortByTuple does not, and maxRank is
// required but count is not. In CT_PivotCacheDefinition tupleCache is both a child and a boolean
// attribute, told apart by the @ between them.
table(
  "s",
  "plain",
  `
# Definition.
CT_PivotCacheDefinition  0.. cacheSource!>CT_CacheSource cacheFields!>CT_CacheFields
                         cacheHierarchies>CT_CacheHierarchies kpis>CT_PCDKPIs tupleCache>CT_TupleCache
                         calculatedItems>CT_CalculatedItems calculatedMembers>CT_CalculatedMembers
                         dimensions>CT_Dimensions measureGroups>CT_MeasureGroups maps>CT_MeasureDimensionMaps $extLst
                         ; @ r:id refreshedBy refreshedDateIso
                         invalid,saveData,refreshOnLoad,optimizeMemory,enableRefresh,backgroundQuery>boolean
                         upgradeOnRefresh,tupleCache,supportSubquery,supportAdvancedDrill>boolean
                         refreshedDate,missingItemsLimit,createdVersion,refreshedVersion>number
                         minRefreshableVersion,recordCount>number

# Cache source.
CT_CacheSource      0 worksheetSource>CT_WorksheetSource consolidation>CT_Consolidation $extLst
                    ; @ type! connectionId>number
CT_WorksheetSource  @ ref name sheet r:id
CT_Consolidation    0.. pages>CT_Pages rangeSets!>CT_RangeSets ; @ autoPage>boolean
CT_Pages            0* page!>CT_PCDSCPage ; @ count>number
CT_PCDSCPage        0* pageItem>CT_PageItem ; @ count>number
CT_PageItem         @ name!
CT_RangeSets        0* rangeSet!>CT_RangeSet ; @ count>number
CT_RangeSet         @ i1,i2,i3,i4>number ref name sheet r:id

# Cache fields.
CT_CacheFields  0* cacheField>CT_CacheField ; @ count>number
CT_CacheField   0.. sharedItems>CT_SharedItems fieldGroup>CT_FieldGroup mpMap*>CT_X $extLst
                ; @ name! caption propertyName formula serverField,uniqueList,databaseField,memberPropertyField>boolean
                numFmtId,sqlType,hierarchy,level,mappingCount>number

# Shared items and item values.
CT_SharedItems  0* m>CT_Missing n>CT_Number b>CT_Boolean e>CT_Error s>CT_String d>CT_DateTime
                ; @ containsSemiMixedTypes,containsNonDate,containsDate,containsString>boolean
                containsBlank,containsMixedTypes,containsNumber,containsInteger,longText>boolean
                minValue,maxValue,count>number minDate maxDate
CT_Missing      0.. tpls*>CT_Tuples x*>CT_X ; @ u,f,i,un,st,b>boolean c bc fc cp,in>number
CT_Number       0.. tpls*>CT_Tuples x*>CT_X ; @ v!,cp,in>number u,f,i,un,st,b>boolean c bc fc
CT_Boolean      0* x>CT_X ; @ v!,u,f>boolean c cp>number
CT_Error        0.. tpls>CT_Tuples x*>CT_X ; @ v! c bc fc u,f,i,un,st,b>boolean cp,in>number
CT_String       0.. tpls*>CT_Tuples x*>CT_X ; @ v! c bc fc u,f,i,un,st,b>boolean cp,in>number
CT_DateTime     0* x>CT_X ; @ v! c u,f>boolean cp>number
CT_X            @ v>number
CT_Tuples       0* tpl!>CT_Tuple ; @ c>number
CT_Tuple        @ fld,hier,item!>number

# Field groups.
CT_FieldGroup  0.. rangePr>CT_RangePr discretePr>CT_DiscretePr groupItems>CT_GroupItems ; @ par,base>number
CT_RangePr     @ autoStart,autoEnd>boolean groupBy startDate endDate startNum,endNum,groupInterval>number
CT_DiscretePr  0* x!>CT_Index ; @ count>number
CT_Index       @ v!>number
CT_GroupItems  0* m>CT_Missing n>CT_Number b>CT_Boolean e>CT_Error s>CT_String d>CT_DateTime ; @ count>number

# Cache hierarchies.
CT_CacheHierarchies  0* cacheHierarchy>CT_CacheHierarchy ; @ count>number
CT_CacheHierarchy    0.. fieldsUsage>CT_FieldsUsage groupLevels>CT_GroupLevels $extLst
                     ; @ uniqueName! caption defaultMemberUniqueName allUniqueName allCaption dimensionUniqueName
                     displayFolder measureGroup
                     measure,set,attribute,time,keyAttribute,measures,oneField,unbalanced>boolean
                     unbalancedGroup,hidden>boolean parentSet,iconSet,count!,memberValueDatatype>number
CT_FieldsUsage       0* fieldUsage>CT_FieldUsage ; @ count>number
CT_FieldUsage        @ x!>number
CT_GroupLevels       0* groupLevel!>CT_GroupLevel ; @ count>number
CT_GroupLevel        0.. groups>CT_Groups $extLst ; @ uniqueName! caption! user,customRollUp>boolean
CT_Groups            0* group!>CT_LevelGroup ; @ count>number
CT_LevelGroup        0 groupMembers!>CT_GroupMembers ; @ name! uniqueName! caption! uniqueParent id>number
CT_GroupMembers      0* groupMember!>CT_GroupMember ; @ count>number
CT_GroupMember       @ uniqueName! group>boolean

# KPIs.
CT_PCDKPIs  0* kpi>CT_PCDKPI ; @ count>number
CT_PCDKPI   @ uniqueName! caption displayFolder measureGroup parent value! goal status trend weight time

# Tuple cache.
CT_TupleCache      0.. entries>CT_PCDSDTCEntries sets>CT_Sets queryCache>CT_QueryCache serverFormats>CT_ServerFormats
                   $extLst
CT_PCDSDTCEntries  0* m>CT_Missing n>CT_Number e>CT_Error s>CT_String ; @ count>number
CT_Sets            0* set!>CT_Set ; @ count>number
CT_Set             0.. tpls*,sortByTuple>CT_Tuples ; @ count,maxRank!>number setDefinition! sortType queryFailed>boolean
CT_QueryCache      0* query!>CT_Query ; @ count>number
CT_Query           0 tpls>CT_Tuples ; @ mdx!
CT_ServerFormats   0* serverFormat>CT_ServerFormat ; @ count>number
CT_ServerFormat    @ culture format

# Calculated items and members.
CT_CalculatedItems    0* calculatedItem!>CT_CalculatedItem ; @ count>number
CT_CalculatedItem     0.. pivotArea!>CT_PivotArea $extLst ; @ field>number formula
CT_CalculatedMembers  0* calculatedMember!>CT_CalculatedMember ; @ count>number
CT_CalculatedMember   0 $extLst ; @ name! mdx! memberName hierarchy parent solveOrder>number set>boolean

# Dimensions, measure groups and maps.
CT_Dimensions            0* dimension>CT_PivotDimension ; @ count>number
CT_PivotDimension        @ measure>boolean name! uniqueName! caption!
CT_MeasureGroups         0* measureGroup>CT_MeasureGroup ; @ count>number
CT_MeasureGroup          @ name! caption!
CT_MeasureDimensionMaps  0* map>CT_MeasureDimensionMap ; @ count>number
CT_MeasureDimensionMap   @ measureGroup,dimension>number

# Records.
CT_PivotCacheRecords  0.. r*>CT_Record $extLst ; @ count>number
CT_Record             0* m>CT_Missing n>CT_Number b>CT_Boolean e>CT_Error s>CT_String d>CT_DateTime x>CT_Index
`,
);
