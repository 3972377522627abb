/*
 * Declares a list of relationships for rich values, in which the rel children precede extLst and
 * need an r:id.
 */
import { table } from "../types/table.ts";

table(
  "xrvr",
  "plain",
  `
$root             richValueRels>CT_RichValueRels
CT_RichValueRels  0.. rel*>CT_RichValueRelRelationship extLst>s:CT_ExtensionList
CT_RichValueRelRelationship
                  @ r:id!
`,
);
