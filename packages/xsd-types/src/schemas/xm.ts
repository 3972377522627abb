/*
 * Types xm formulas and ranges; the text of sqref is a space-separated list.
 */
import { table } from "../types/table.ts";

table(
  "xm",
  "plain",
  `
$root  f>=string ref>CT_Ref sqref>CT_Sqref

# Formulas and ranges.
CT_Ref    @ edited,adjusted,adjust>boolean ; = string
CT_Sqref  @ edited,split,adjusted,adjust>boolean ; = string[]
`,
);
