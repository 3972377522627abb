/*
 * Types x15 slicer caches, including those that filter a table, which require numeric table and
 * column ids.
 */
import { table } from "../types/table.ts";

table(
  "x15",
  "plain",
  `
$root  slicerCaches>x14:CT_SlicerCaches tableSlicerCache>CT_TableSlicerCache

# What a slicer filters, if that is a table.
CT_TableSlicerCache  0 extLst>s:CT_ExtensionList
                     ; @ tableId!,column!>number sortOrder customListSort>boolean crossFilter
`,
);
