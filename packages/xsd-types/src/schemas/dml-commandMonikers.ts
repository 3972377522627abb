/*
 * Declares two moniker lists under the ac prefix, each open to arbitrary children.
 */
import { table } from "../types/table.ts";

// The ? names no child, so this table gives the lists' content no types.
table(
  "ac",
  "plain",
  `
# Where a comment of a presentation points to.
$root                         deMkLst>CT_DrawingElementMonikerList txMkLst>CT_TextCharRangeMonikerList
CT_DrawingElementMonikerList  0* ?
CT_TextCharRangeMonikerList   0* ?
`,
);
