/*
 * Describes the Word elements inside VML shapes: borders, text wrap and an anchor lock.
 */
import { table } from "../types/table.ts";

table(
  "w10",
  "plain",
  `
$root  bordertop,borderleft,borderright,borderbottom>CT_Border wrap>CT_Wrap anchorlock>CT_AnchorLock

CT_Border      @ type shadow width>number
CT_Wrap        @ type side anchorx anchory
CT_AnchorLock
`,
);
