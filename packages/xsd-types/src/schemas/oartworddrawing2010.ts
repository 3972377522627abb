/*
 * Declares the relative sizes that wp:CT_Anchor uses as its last two children.
 */
import { table } from "../types/table.ts";

table(
  "wp14",
  "plain",
  `
CT_SizeRelH  0 pctWidth!>=fracPrth ; @ relativeFrom!
CT_SizeRelV  0 pctHeight!>=fracPrth ; @ relativeFrom!
`,
);
