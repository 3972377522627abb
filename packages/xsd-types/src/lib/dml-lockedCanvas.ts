/*
 * Registers the root element of the drawLc prefix, whose type is borrowed from the table of the a
 * prefix.
 */
import { table } from "../core/table.ts";

table(
  "drawLc",
  "plain",
  `
$root  lockedCanvas>a:CT_GvmlGroupShape
`,
);
