/*
 * Declares custom document properties, which carry a typed value from the group vt:$value beside
 * the required fmtid and pid.
 */
import { table } from "../types/table.ts";

table(
  "customProperties",
  "plain",
  `
$root          Properties>CT_Properties
CT_Properties  0* property>CT_Property
CT_Property    0 vt:$value ; @ fmtid! pid!>number name linkTarget
`,
);
