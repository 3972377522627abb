/*
 * Declares the properties of dynamic arrays, two optional flags and an extension list.
 */
import { table } from "../types/table.ts";

table(
  "xda",
  "plain",
  `
$root  dynamicArrayProperties>CT_DynamicArrayProperties

# Dynamic arrays.
CT_DynamicArrayProperties  0 extLst>s:CT_ExtensionList ; @ fDynamic,fCollapsed>boolean
`,
);
