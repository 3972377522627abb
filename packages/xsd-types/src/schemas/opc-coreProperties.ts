/*
 * Declares the core properties of a package. Keywords may mix plain text with value elements, each
 * with its own xml:lang, so they need types of their own.
 */
import { table } from "../types/table.ts";

table(
  "cp",
  "plain",
  `
$root  coreProperties>CT_CoreProperties

# All in any order. The dates are kept as they are written.
CT_CoreProperties  0 category,contentStatus,lastModifiedBy,lastPrinted,revision,version>=string keywords>CT_Keywords
                   dc:creator,dc:description,dc:identifier,dc:language,dc:subject,dc:title>?
                   dcterms:created,dcterms:modified>?
CT_Keywords        0* value>CT_Keyword ; @ xml:lang
CT_Keyword         @ xml:lang ; = string
`,
);
