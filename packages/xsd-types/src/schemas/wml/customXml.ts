/*
 * Describes custom XML wrappers and smart tags, which surround the same content groups that stand
 * there unwrapped.
 */
import { table } from "../../types/table.ts";

// The properties come first at 0, then the wrapped content repeats at 1. $element serves all five
// wrappers: uri may be absent, element must not.
table(
  "w",
  "qualified",
  `
# Elements of other schemas around blocks, runs, rows and cells, and smart tags around runs.
CT_CustomXmlBlock  0 customXmlPr>CT_CustomXmlPr ; 1* $block ; @ $element
CT_CustomXmlRun    0 customXmlPr>CT_CustomXmlPr ; 1* $paragraph ; @ $element
CT_CustomXmlRow    0 customXmlPr>CT_CustomXmlPr ; 1* $row ; @ $element
CT_CustomXmlCell   0 customXmlPr>CT_CustomXmlPr ; 1* $cell ; @ $element
CT_SmartTagRun     0 smartTagPr>CT_SmartTagPr ; 1* $paragraph ; @ $element
$element           uri>rawString element!
CT_CustomXmlPr     0.. placeholder>CT_String attr*>CT_Attr
CT_SmartTagPr      0* attr>CT_Attr
CT_Attr            @ uri,name!,val!>rawString
`,
);
