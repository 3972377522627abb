/*
 * Declares the extension list that the int2 types end with.
 */
import { table } from "../types/table.ts";

table(
  "oel",
  "plain",
  `
CT_Extension      0 ?! ; @ uri
CT_ExtensionList  0* ext>CT_Extension
`,
);
