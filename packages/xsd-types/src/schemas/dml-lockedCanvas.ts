/*
 * Declares the locked canvas root element, whose content is a group shape.
 */
import { table } from "../types/table.ts";

table(
  "drawLc",
  "plain",
  `
$root  lockedCanvas>a:CT_GvmlGroupShape
`,
);
