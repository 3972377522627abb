/*
 * Declares alternate content: any number of choices, each with a required Requires, then a
 * fallback at position 1. $any adds the same three attributes to all three types.
 */
import { table } from "../types/table.ts";

table(
  "mc",
  "plain",
  `
# Content in several versions, for who reads all of them. Readers of documents get the one that the program understands.
$root                 AlternateContent>CTA_AlternateContent
CTA_AlternateContent  0* Choice>CTA_Choice ; 1 Fallback>CTA_Fallback ; @ $any
CTA_Choice            0* ? ; @ Requires! $any
CTA_Fallback          0* ? ; @ $any
$any                  mc:Ignorable mc:MustUnderstand mc:ProcessContent
`,
);
