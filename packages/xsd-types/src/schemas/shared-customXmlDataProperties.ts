/*
 * Declares the datastoreItem root of custom XML data with its required itemID and the schemas it
 * refers to, its attributes being namespace-qualified.
 */
import { table } from "../types/table.ts";

table(
  "customXml",
  "qualified",
  `
$root  datastoreItem>CT_DatastoreItem

CT_DatastoreSchemaRef   @ uri!
CT_DatastoreSchemaRefs  0* schemaRef>CT_DatastoreSchemaRef
CT_DatastoreItem        0 schemaRefs>CT_DatastoreSchemaRefs ; @ itemID!
`,
);
