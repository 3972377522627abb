/*
 * Declares package signature details: a time with its format, and references by relationship id or
 * by relationship type.
 */
import { table } from "../types/table.ts";

table(
  "ds",
  "plain",
  `
$root  SignatureTime>CT_SignatureTime RelationshipReference>CT_RelationshipReference
       RelationshipsGroupReference>CT_RelationshipsGroupReference

CT_SignatureTime                0.. Format!,Value!>=string
CT_RelationshipReference        @ SourceId! ; = string
CT_RelationshipsGroupReference  @ SourceType! ; = string
`,
);
