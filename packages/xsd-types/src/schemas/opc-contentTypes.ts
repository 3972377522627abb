/*
 * Declares content types, given by default per extension or overridden per part name.
 */
import { table } from "../types/table.ts";

table(
  "ct",
  "plain",
  `
$root  Types>CT_Types Default>CT_Default Override>CT_Override

CT_Types     0* Default>CT_Default Override>CT_Override
CT_Default   @ Extension! ContentType!
CT_Override  @ ContentType! PartName!
`,
);
