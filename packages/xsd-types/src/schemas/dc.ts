/*
 * Registers the elements of the dc prefix, of which only "any" has a type declared here.
 */
import { table } from "../types/table.ts";

// The table is "plain", so the language attribute must carry its prefix: a bare "lang" would mean
// an attribute without one.
table(
  "dc",
  "plain",
  `
$root          any>SimpleLiteral
               title,creator,subject,description,publisher,contributor,date,type,format,identifier,source,language>?
               relation,coverage,rights>?
SimpleLiteral  0 ? ; @ xml:lang
`,
);
