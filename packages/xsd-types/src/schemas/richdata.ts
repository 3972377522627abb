/*
 * Declares the rich values of cells in two tables, rd for the values and their structures and rd2
 * for the types that set flags on their keys. The number s of a CT_RichValue picks a structure by
 * its position. The v texts then match the k keys of that structure one by one, so reordering
 * either list breaks the pairing.
 */
import { table } from "../types/table.ts";

table(
  "rd",
  "plain",
  `
$root  rvData>CT_RichValueData rvStructures>CT_RichValueStructures rvb>CT_RichValueBlock

# Rich data.
CT_RichValueData        0.. rv*>CT_RichValue extLst>s:CT_ExtensionList ; @ count!>number
CT_RichValue            0.. fb>CT_RichValueFallback v*!>CT_Value ; @ s!>number
CT_RichValueFallback    @ t ; = string
CT_Value                = string
CT_RichValueStructures  0.. s*>CT_RichValueStructure extLst>s:CT_ExtensionList ; @ count!>number
CT_RichValueStructure   0* k!>CT_Key ; @ t!
CT_Key                  @ n! t
CT_RichValueBlock       @ i!>number
`,
);

// The plus sign takes over the children of CT_RichValueGlobalType, keyFlags at 0 and extLst at 1,
// and CT_RichValueType adds the required name.
table(
  "rd2",
  "plain",
  `
$root  rvTypesInfo>CT_RichValueTypesInfo

# What the keys of rich values are good for.
CT_RichValueTypesInfo            0.. global>CT_RichValueGlobalType types>CT_RichValueTypes extLst>s:CT_ExtensionList
CT_RichValueGlobalType           0.. keyFlags>CT_RichValueTypeKeyFlags extLst>s:CT_ExtensionList
CT_RichValueTypes                0* type>CT_RichValueType
CT_RichValueType                 +CT_RichValueGlobalType ; @ name!
CT_RichValueTypeKeyFlags         0* key!>CT_RichValueTypeReservedKey
CT_RichValueTypeReservedKey      0* flag!>CT_RichValueTypeReservedKeyFlag ; @ name!
CT_RichValueTypeReservedKeyFlag  @ name! value!>boolean
`,
);
