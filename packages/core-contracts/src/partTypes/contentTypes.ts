/**
 * Holds the content types of package parts as constants and answers questions about a type or a
 * file extension. The constants also serve as keys of the root type maps, which compare them
 * exactly, so a change in spelling or case breaks those lookups. `ContentTypeTable` asks
 * `contentTypeByExtension` last, when a package's own table has no rule for a path.
 */
const base = "application/vnd.openxmlformats-";

/** Content types of parts that occur in all office packages. */
export const contentTypes = {
  xml: "application/xml",
  relationships: `${base}package.relationships+xml`,
  coreProperties: `${base}package.core-properties+xml`,
  extendedProperties: `${base}officedocument.extended-properties+xml`,
  customXmlProperties: `${base}officedocument.customXmlProperties+xml`,
  theme: `${base}officedocument.theme+xml`,
  /** For parts without a known type. */
  unknown: "application/octet-stream",
} as const;

/**
 * Ends with a dot, so that the name of a part follows directly.
 */
const text = `${base}officedocument.wordprocessingml.`;

/** Content types of the parts of text documents. */
export const documentContentTypes = {
  document: `${text}document.main+xml`,
  template: `${text}template.main+xml`,
  macroDocument: "application/vnd.ms-word.document.macroEnabled.main+xml",
  macroTemplate: "application/vnd.ms-word.template.macroEnabledTemplate.main+xml",
  footnotes: `${text}footnotes+xml`,
  endnotes: `${text}endnotes+xml`,
  numbering: `${text}numbering+xml`,
  styles: `${text}styles+xml`,
  settings: `${text}settings+xml`,
  fontTable: `${text}fontTable+xml`,
  webSettings: `${text}webSettings+xml`,
  header: `${text}header+xml`,
  footer: `${text}footer+xml`,
  comments: `${text}comments+xml`,
  commentsExtended: `${text}commentsExtended+xml`,
  people: `${text}people+xml`,
  intelligence: "application/vnd.ms-office.intelligence2+xml",
} as const;

const sheet = `${base}officedocument.spreadsheetml.`;
/**
 * Prefix of the types that Excel added outside the `spreadsheetml` family, such as slicers and
 * threaded comments.
 */
const sheetExtension = "application/vnd.ms-excel.";

/** Content types of the parts of workbooks. */
export const spreadsheetContentTypes = {
  workbook: `${sheet}sheet.main+xml`,
  worksheet: `${sheet}worksheet+xml`,
  chartsheet: `${sheet}chartsheet+xml`,
  styles: `${sheet}styles+xml`,
  sharedStrings: `${sheet}sharedStrings+xml`,
  sheetMetadata: `${sheet}sheetMetadata+xml`,
  comments: `${sheet}comments+xml`,
  table: `${sheet}table+xml`,
  tableSingleCells: `${sheet}tableSingleCells+xml`,
  pivotTable: `${sheet}pivotTable+xml`,
  pivotCacheDefinition: `${sheet}pivotCacheDefinition+xml`,
  pivotCacheRecords: `${sheet}pivotCacheRecords+xml`,
  externalLink: `${sheet}externalLink+xml`,
  drawing: `${base}officedocument.drawing+xml`,
  chart: `${base}officedocument.drawingml.chart+xml`,
  vmlDrawing: `${base}officedocument.vmlDrawing`,
  threadedComments: `${sheetExtension}threadedcomments+xml`,
  slicer: `${sheetExtension}slicer+xml`,
  slicerCache: `${sheetExtension}slicerCache+xml`,
  controlProperties: `${sheetExtension}controlproperties+xml`,
  persons: `${sheetExtension}person+xml`,
  richValues: `${sheetExtension}rdrichvalue+xml`,
  richValueStructures: `${sheetExtension}rdrichvaluestructure+xml`,
  richValueTypes: `${sheetExtension}rdrichvaluetypes+xml`,
  richValueRels: `${sheetExtension}richvaluerel+xml`,
  zorvyRichData: "application/vnd.lumoko.richdata+xml",
} as const;

/**
 * Keys must be in lower case, because extensions are lowered before the lookup. Several extensions
 * can share a type: "jpg", "jpeg" and "jpe" all give "image/jpeg".
 */
const imageContentTypes: Record<string, string | undefined> = {
  apng: "image/apng",
  avif: "image/avif",
  webp: "image/webp",
  gif: "image/gif",
  jpeg: "image/jpeg",
  jpg: "image/jpeg",
  jpe: "image/jpeg",
  png: "image/png",
  svg: "image/svg+xml",
  svgz: "image/svg+xml",
  bmp: "image/bmp",
  ico: "image/x-icon",
  cur: "image/x-icon",
  wdp: "image/vnd.ms-photo",
  hdp: "image/vnd.ms-photo",
  wmf: "image/x-wmf",
  tif: "image/tiff",
  tiff: "image/tiff",
  emf: "image/x-emf",
};

/**
 * Expects the extension without its dot and ignores case, so "PNG" gives "image/png". The result
 * is undefined if the extension isn't listed.
 */
export function imageContentTypeByExtension(extension: string): string | undefined {
  const name = extension.toLowerCase();
  // The check for own keys keeps an extension such as "constructor" from returning a member
  // inherited from `Object.prototype`.
  return Object.hasOwn(imageContentTypes, name) ? imageContentTypes[name] : undefined;
}

/** Returns the content type of a part that isn't in the package's table. */
export function contentTypeByExtension(extension: string): string | undefined {
  // "rels" and "vml" get the general XML type here, not a specific one. Other extensions are
  // looked up among the images and may give undefined.
  return /^(xml|rels|vml)$/i.test(extension) ? contentTypes.xml : imageContentTypeByExtension(extension);
}

/** Whether a content type is that of an XML part of an office document, such as "application/vnd.example+xml". */
export function isXmlContentType(contentType: string): boolean {
  // The ending must follow a dot or a plus sign. The lookahead rejects the plus sign in image
  // types, so "image/svg+xml" doesn't match and is handled as an image. "application/xml" doesn't
  // match either, since a slash precedes its ending.
  return /(\.|^(?!image).*\+)(xml|rels|vml)$/.test(contentType);
}

/** Whether a content type is that of a main part: a document or workbook. */
export function isMainContentType(contentType: string): boolean {
  // Covers documents, templates, their macro variants and workbooks, as all of these end in
  // ".main+xml". A type such as that of styles has no "main" and fails.
  return contentType.endsWith(".main+xml");
}
