/*
 * Registers the w16se prefix with its root element symEx and the type of that element.
 */
import { table } from "../core/table.ts";

// "qualified" gives attributes without a prefix the table's own, so these two are w16se:font and
// w16se:char. In a "plain" table they would be looked for without a prefix.
table(
  "w16se",
  "qualified",
  `
$root     symEx>CT_SymEx
CT_SymEx  @ font>rawString char
`,
);
