/*
 * Describes a symbol given by its font and a character.
 */
import { table } from "../types/table.ts";

table(
  "w16se",
  "qualified",
  `
$root     symEx>CT_SymEx
CT_SymEx  @ font>rawString char
`,
);
