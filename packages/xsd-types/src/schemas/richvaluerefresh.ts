/*
 * Declares the refresh intervals of rich values, where interval is required and the resource may
 * be given as a number or a text.
 */
import { table } from "../types/table.ts";

table(
  "xlrichvaluerefresh",
  "plain",
  `
$root                        refreshIntervals>CT_RichValueRefreshIntervals
CT_RichValueRefreshIntervals
                             0* refreshInterval!>CT_RichValueRefreshInterval
CT_RichValueRefreshInterval  @ resourceIdInt>number resourceIdStr interval!>number
`,
);
