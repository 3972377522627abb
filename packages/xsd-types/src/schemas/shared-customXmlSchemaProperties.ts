/*
 * Declares a library of schemas with namespace-qualified attributes, all four of which may be left
 * out.
 */
import { table } from "../types/table.ts";

table(
  "sl",
  "qualified",
  `
$root             schemaLibrary>CT_SchemaLibrary
CT_SchemaLibrary  0* schema>CT_Schema
CT_Schema         @ uri manifestLocation schemaLocation schemaLanguage
`,
);
