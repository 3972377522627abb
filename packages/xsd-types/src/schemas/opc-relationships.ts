/*
 * Declares package relationships, of which only TargetMode may be left out.
 */
import { table } from "../types/table.ts";

table(
  "rel",
  "plain",
  `
$root  Relationships>CT_Relationships Relationship>CT_Relationship

CT_Relationships  0* Relationship>CT_Relationship
CT_Relationship   @ TargetMode Target! Type! Id! ; = string
`,
);
