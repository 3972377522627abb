/**
 * Defines the URIs that tell what a relationship is for, and groups some of them for import and
 * clean-up. The URIs are compared as whole strings, so they must match those in files exactly. The
 * order of `requiredRelationshipTypes` is also the ranking that `sortRelationshipsForImport`
 * applies, so moving an entry there changes the order of import.
 */
const office = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/";
const packages = "http://schemas.openxmlformats.org/package/2006/relationships/";
/**
 * Ends before the year, because the year and month in these URIs differ from feature to feature.
 */
const extension = "http://schemas.microsoft.com/office/";

/** The relationship types by short names. */
export const relationshipTypes = {
  officeDocument: `${office}officeDocument`,
  comments: `${office}comments`,
  commentsExtended: `${extension}2011/relationships/commentsExtended`,
  numbering: `${office}numbering`,
  people: `${extension}2011/relationships/people`,
  settings: `${office}settings`,
  styles: `${office}styles`,
  theme: `${office}theme`,
  footnotes: `${office}footnotes`,
  endnotes: `${office}endnotes`,
  fontTable: `${office}fontTable`,
  webSettings: `${office}webSettings`,
  header: `${office}header`,
  footer: `${office}footer`,
  intelligence: `${extension}2020/10/relationships/intelligence`,
  coreProperties: `${packages}metadata/core-properties`,
  extendedProperties: `${office}extended-properties`,
  customXmlProps: `${office}customXmlProps`,
  image: `${office}image`,
  hdphoto: `${extension}2007/relationships/hdphoto`,
  audio: `${office}audio`,
  video: `${office}video`,
  media: `${extension}2007/relationships/media`,
  hyperlink: `${office}hyperlink`,
  worksheet: `${office}worksheet`,
  chartsheet: `${office}chartsheet`,
  controlProperties: `${office}ctrlProp`,
  sharedStrings: `${office}sharedStrings`,
  sheetMetadata: `${office}sheetMetadata`,
  calcChain: `${office}calcChain`,
  table: `${office}table`,
  tableSingleCells: `${office}tableSingleCells`,
  pivotTable: `${office}pivotTable`,
  pivotCacheDefinition: `${office}pivotCacheDefinition`,
  pivotCacheRecords: `${office}pivotCacheRecords`,
  externalLink: `${office}externalLink`,
  drawing: `${office}drawing`,
  chart: `${office}chart`,
  vmlDrawing: `${office}vmlDrawing`,
  slicer: `${extension}2007/relationships/slicer`,
  slicerCache: `${extension}2007/relationships/slicerCache`,
  threadedComments: `${extension}2017/10/relationships/threadedComment`,
  persons: `${extension}2017/10/relationships/person`,
  richValues: `${extension}2017/06/relationships/rdRichValue`,
  richValueStructures: `${extension}2017/06/relationships/rdRichValueStructure`,
  richValueTypes: `${extension}2017/06/relationships/rdRichValueTypes`,
  richValueRels: `${extension}2022/10/relationships/richValueRel`,
  zorvyRichData: "https://lumoko.com/schemas/document/relationships/richData",
} as const;

/** The types of the relationships that must be loaded to open a document, in the order in which they are read. */
export const requiredRelationshipTypes: readonly string[] = [
  relationshipTypes.comments,
  relationshipTypes.commentsExtended,
  relationshipTypes.numbering,
  relationshipTypes.people,
  relationshipTypes.settings,
  relationshipTypes.styles,
];

/** Sorts relationships so that those that others depend on come first. */
export function sortRelationshipsForImport<Relationship extends { Type?: string }>(
  relationships: readonly Relationship[],
): Relationship[] {
  // The rank is the position in the list of required types: 0 for comments, 5 for styles. A
  // relationship without a type counts as an empty string, which isn't in the list.
  const rank = ({ Type = "" }: Relationship) => {
    const index = requiredRelationshipTypes.indexOf(Type);
    // `indexOf` returns -1 for other types, which would sort them first. They get the length of
    // the list, 6, and so come last.
    return index < 0 ? requiredRelationshipTypes.length : index;
  };
  // Sorting happens in place, so a copy protects the caller's array. The sort is stable, so
  // relationships of equal rank keep their order. For example, image, styles and comments have the
  // ranks 6, 5 and 0 and become comments, styles, image.
  return [...relationships].sort((a, b) => rank(a) - rank(b));
}

/** The types of relationships that belong to the content which uses them, and are removed with it. */
export const cleanableRelationshipTypes: ReadonlySet<string> = new Set([
  relationshipTypes.image,
  relationshipTypes.hdphoto,
  relationshipTypes.audio,
  relationshipTypes.video,
  relationshipTypes.media,
  relationshipTypes.hyperlink,
]);

/** Returns a unique id. */
export function newRelationshipId(): string {
  // The prefix is needed because an XML id can't start with a digit, as a UUID may. The hyphen
  // also keeps these ids distinct from numbered ones such as "rId1". Uniqueness rests on the
  // random UUID, not on a check of existing ids.
  return `rId-${crypto.randomUUID()}`;
}
