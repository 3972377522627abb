/*
 * Lookup tables that lead in two steps from a relationship type to the content type of its target,
 * and from there to the type of that part's root element. In a document,
 * `relationshipTypes.header` gives `documentContentTypes.header`, which gives `w:CT_HdrFtr`. The
 * document tables start from the entries of the package tables, and since a `Map` keeps the last
 * value for a repeated key, a document entry with the same key would replace the package's.
 */
import type { TypeName } from "@zorvy/xsd-types";
import { contentTypes, documentContentTypes } from "./contentTypes.ts";
import { relationshipTypes } from "./relationshipTypes.ts";

/** The type of the root element of parts, by content type. */
export type RootTypes = ReadonlyMap<string, TypeName>;

/** The content types of the parts that relationships lead to, by relationship type. */
export type TargetContentTypes = ReadonlyMap<string, string>;

/**
 * A content type without an entry yields `undefined`, so callers must handle parts whose root type
 * isn't known here.
 */
export const packageRootTypes: RootTypes = new Map([
  [contentTypes.relationships, "rel:CT_Relationships"],
  [contentTypes.coreProperties, "cp:CT_CoreProperties"],
  [contentTypes.extendedProperties, "ep:CT_Properties"],
  [contentTypes.customXmlProperties, "customXml:CT_DatastoreItem"],
  [contentTypes.theme, "a:CT_OfficeStyleSheet"],
]);

/**
 * No relationship type leads to `contentTypes.relationships`, although it has a root type above.
 */
export const packageTargetContentTypes: TargetContentTypes = new Map([
  [relationshipTypes.coreProperties, contentTypes.coreProperties],
  [relationshipTypes.extendedProperties, contentTypes.extendedProperties],
  [relationshipTypes.customXmlProps, contentTypes.customXmlProperties],
  [relationshipTypes.theme, contentTypes.theme],
]);

/**
 * Not reversible: four content types share `w:CT_Document`, and headers and footers share
 * `w:CT_HdrFtr`, so a root type alone doesn't determine the content type.
 */
export const documentRootTypes: RootTypes = new Map([
  ...packageRootTypes,
  [documentContentTypes.document, "w:CT_Document"],
  [documentContentTypes.template, "w:CT_Document"],
  [documentContentTypes.macroDocument, "w:CT_Document"],
  [documentContentTypes.macroTemplate, "w:CT_Document"],
  [documentContentTypes.footnotes, "w:CT_Footnotes"],
  [documentContentTypes.endnotes, "w:CT_Endnotes"],
  [documentContentTypes.numbering, "w:CT_Numbering"],
  [documentContentTypes.styles, "w:CT_Styles"],
  [documentContentTypes.settings, "w:CT_Settings"],
  [documentContentTypes.fontTable, "w:CT_FontsList"],
  [documentContentTypes.webSettings, "w:CT_WebSettings"],
  [documentContentTypes.header, "w:CT_HdrFtr"],
  [documentContentTypes.footer, "w:CT_HdrFtr"],
  [documentContentTypes.comments, "w:CT_Comments"],
  [documentContentTypes.commentsExtended, "w15:CT_CommentsEx"],
  [documentContentTypes.people, "w15:CT_People"],
  [documentContentTypes.intelligence, "int2:CT_Intelligence"],
]);

/**
 * Each value is also a key of `documentRootTypes`; keep both in step when adding a part.
 * `officeDocument` yields the plain document type, so a template or macro variant can't be told
 * from the relationship type.
 */
export const documentTargetContentTypes: TargetContentTypes = new Map([
  ...packageTargetContentTypes,
  [relationshipTypes.officeDocument, documentContentTypes.document],
  [relationshipTypes.footnotes, documentContentTypes.footnotes],
  [relationshipTypes.endnotes, documentContentTypes.endnotes],
  [relationshipTypes.numbering, documentContentTypes.numbering],
  [relationshipTypes.styles, documentContentTypes.styles],
  [relationshipTypes.settings, documentContentTypes.settings],
  [relationshipTypes.fontTable, documentContentTypes.fontTable],
  [relationshipTypes.webSettings, documentContentTypes.webSettings],
  [relationshipTypes.header, documentContentTypes.header],
  [relationshipTypes.footer, documentContentTypes.footer],
  [relationshipTypes.comments, documentContentTypes.comments],
  [relationshipTypes.commentsExtended, documentContentTypes.commentsExtended],
  [relationshipTypes.people, documentContentTypes.people],
  [relationshipTypes.intelligence, documentContentTypes.intelligence],
]);
