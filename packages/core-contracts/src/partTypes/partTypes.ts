/*
 * Provides lookup tables in two steps: a relationship type leads to the content type of its
 * target, and a content type leads to the schema type of the part's root element. Text documents
 * and workbooks each have a pair of tables, which start with a copy of the pair for parts common
 * to both. The copies are made when the module loads, so the common tables must be defined first.
 * Each content type in a target table also has an entry in the root table of the same pair, and a
 * new kind of part needs both. A key without an entry gives undefined.
 */
import type { TypeName } from "@zorvy/xsd-types";
import { contentTypes, documentContentTypes, spreadsheetContentTypes } from "./contentTypes.ts";
import { relationshipTypes } from "./relationshipTypes.ts";

/** The root element types of parts, by content type. */
export type RootTypes = ReadonlyMap<string, TypeName>;

/** The content types of relationship targets, by relationship type. */
export type TargetContentTypes = ReadonlyMap<string, string>;

/**
 * Relationship parts have a root type here but no entry among the targets, because no relationship
 * points to them: their path is derived from that of the part they belong to.
 */
export const packageRootTypes: RootTypes = new Map([
  [contentTypes.relationships, "rel:CT_Relationships"],
  [contentTypes.coreProperties, "cp:CT_CoreProperties"],
  [contentTypes.extendedProperties, "ep:CT_Properties"],
  [contentTypes.customXmlProperties, "customXml:CT_DatastoreItem"],
  [contentTypes.theme, "a:CT_OfficeStyleSheet"],
]);

/**
 * Only targets with a fixed XML content type can be listed. The type of an image, for example,
 * depends on its file format, so the image relationship has no entry.
 */
export const packageTargetContentTypes: TargetContentTypes = new Map([
  [relationshipTypes.coreProperties, contentTypes.coreProperties],
  [relationshipTypes.extendedProperties, contentTypes.extendedProperties],
  [relationshipTypes.customXmlProps, contentTypes.customXmlProperties],
  [relationshipTypes.theme, contentTypes.theme],
]);

/**
 * Several content types can share a root type: documents, templates and their macro variants all
 * have "w:CT_Document", and headers and footers both have "w:CT_HdrFtr". They need separate
 * entries nevertheless, since the lookup is by the full content type.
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
 * A relationship type can have just one content type here, so `officeDocument` gives that of a
 * plain document. Templates and macro documents are reached through the same relationship type, so
 * this table can't tell them apart; only the content type recorded in the package can.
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

/**
 * The prefix of each type name selects the schema, and a workbook mixes many: "s" for the main
 * parts, "xdr" for drawings, "c" for charts and others for later additions. The entry for VML
 * drawings is the one whose content type doesn't end in "xml", so that ending can't be used to
 * decide whether a part has a root type.
 */
export const spreadsheetRootTypes: RootTypes = new Map([
  ...packageRootTypes,
  [spreadsheetContentTypes.workbook, "s:CT_Workbook"],
  [spreadsheetContentTypes.worksheet, "s:CT_Worksheet"],
  [spreadsheetContentTypes.chartsheet, "s:CT_Chartsheet"],
  [spreadsheetContentTypes.controlProperties, "x14:CT_FormControlPr"],
  [spreadsheetContentTypes.styles, "s:CT_Stylesheet"],
  [spreadsheetContentTypes.sharedStrings, "s:CT_Sst"],
  [spreadsheetContentTypes.sheetMetadata, "s:CT_Metadata"],
  [spreadsheetContentTypes.comments, "s:CT_Comments"],
  [spreadsheetContentTypes.table, "s:CT_Table"],
  [spreadsheetContentTypes.tableSingleCells, "s:CT_SingleXmlCells"],
  [spreadsheetContentTypes.pivotTable, "s:CT_pivotTableDefinition"],
  [spreadsheetContentTypes.pivotCacheDefinition, "s:CT_PivotCacheDefinition"],
  [spreadsheetContentTypes.pivotCacheRecords, "s:CT_PivotCacheRecords"],
  [spreadsheetContentTypes.externalLink, "s:CT_ExternalLink"],
  [spreadsheetContentTypes.drawing, "xdr:CT_Drawing"],
  [spreadsheetContentTypes.chart, "c:CT_ChartSpace"],
  [spreadsheetContentTypes.vmlDrawing, "v:CT_Part"],
  [spreadsheetContentTypes.slicer, "x14:CT_Slicers"],
  [spreadsheetContentTypes.slicerCache, "x14:CT_SlicerCacheDefinition"],
  [spreadsheetContentTypes.threadedComments, "sc:CT_ThreadedComments"],
  [spreadsheetContentTypes.persons, "sc:CT_PersonList"],
  [spreadsheetContentTypes.richValues, "rd:CT_RichValueData"],
  [spreadsheetContentTypes.richValueStructures, "rd:CT_RichValueStructures"],
  [spreadsheetContentTypes.richValueTypes, "rd2:CT_RichValueTypesInfo"],
  [spreadsheetContentTypes.richValueRels, "xrvr:CT_RichValueRels"],
  [spreadsheetContentTypes.zorvyRichData, "qix:CT_RichData"],
]);

/**
 * This table can't be merged with that of text documents, because both use the relationship types
 * `officeDocument`, `styles` and `comments` with different content types, and the later entry
 * would replace the earlier. For example, `styles` leads to the spreadsheet styles and then to
 * "s:CT_Stylesheet" here, but to "w:CT_Styles" in a text document. `calcChain` has a relationship
 * type but no entry, so looking it up gives undefined.
 */
export const spreadsheetTargetContentTypes: TargetContentTypes = new Map([
  ...packageTargetContentTypes,
  [relationshipTypes.officeDocument, spreadsheetContentTypes.workbook],
  [relationshipTypes.worksheet, spreadsheetContentTypes.worksheet],
  [relationshipTypes.chartsheet, spreadsheetContentTypes.chartsheet],
  [relationshipTypes.controlProperties, spreadsheetContentTypes.controlProperties],
  [relationshipTypes.styles, spreadsheetContentTypes.styles],
  [relationshipTypes.sharedStrings, spreadsheetContentTypes.sharedStrings],
  [relationshipTypes.sheetMetadata, spreadsheetContentTypes.sheetMetadata],
  [relationshipTypes.comments, spreadsheetContentTypes.comments],
  [relationshipTypes.table, spreadsheetContentTypes.table],
  [relationshipTypes.tableSingleCells, spreadsheetContentTypes.tableSingleCells],
  [relationshipTypes.pivotTable, spreadsheetContentTypes.pivotTable],
  [relationshipTypes.pivotCacheDefinition, spreadsheetContentTypes.pivotCacheDefinition],
  [relationshipTypes.pivotCacheRecords, spreadsheetContentTypes.pivotCacheRecords],
  [relationshipTypes.externalLink, spreadsheetContentTypes.externalLink],
  [relationshipTypes.drawing, spreadsheetContentTypes.drawing],
  [relationshipTypes.chart, spreadsheetContentTypes.chart],
  [relationshipTypes.vmlDrawing, spreadsheetContentTypes.vmlDrawing],
  [relationshipTypes.slicer, spreadsheetContentTypes.slicer],
  [relationshipTypes.slicerCache, spreadsheetContentTypes.slicerCache],
  [relationshipTypes.threadedComments, spreadsheetContentTypes.threadedComments],
  [relationshipTypes.persons, spreadsheetContentTypes.persons],
  [relationshipTypes.richValues, spreadsheetContentTypes.richValues],
  [relationshipTypes.richValueStructures, spreadsheetContentTypes.richValueStructures],
  [relationshipTypes.richValueTypes, spreadsheetContentTypes.richValueTypes],
  [relationshipTypes.richValueRels, spreadsheetContentTypes.richValueRels],
  [relationshipTypes.zorvyRichData, spreadsheetContentTypes.zorvyRichData],
]);
