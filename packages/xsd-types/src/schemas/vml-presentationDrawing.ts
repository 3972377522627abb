/*
 * Describes the two PowerPoint elements that VML shapes can carry.
 */
import { table } from "../types/table.ts";

table(
  "ppt",
  "plain",
  `
$root  iscomment>CT_Empty textdata>CT_Rel

CT_Empty
CT_Rel    @ id
`,
);
