/**
 * Ties each known namespace to one fixed prefix and brings strict names into their transitional
 * form. The rows of `twins` feed both maps: `namespaceByPrefix` takes the transitional address,
 * the one that is written, and `prefixByNamespace` is its reverse plus the strict addresses. A
 * strict namespace therefore reads as the same prefix as its twin, and a lookup through both maps
 * converts it. Relationship types aren't namespaces and are converted by their start instead. The
 * maps are built once when the module loads, each from the constants above it, so their order
 * matters.
 */
const ecma = "http://schemas.openxmlformats.org/";
/**
 * Serves as the start of the strict paths in `twins`, of strict relationship types and of the
 * search in `isStrictXml`. The `st` row also uses it for the form that is written, so that
 * namespace has no transitional twin and stays as it is.
 */
const strict = "http://purl.oclc.org/ooxml/";
/**
 * Paths are appended without a separator, so these constants must keep their final slash.
 */
const office = "http://schemas.microsoft.com/office/";
/**
 * This one is a URN, so it ends in a colon: with "office:word" it gives the namespace of `w10`.
 */
const vml = "urn:schemas-microsoft-com:";

/** Namespaces with a strict and a transitional form: prefix, transitional path, strict path. */
const twins = [
  ["a", "drawingml/2006/main", "drawingml/main"],
  ["bibliography", "officeDocument/2006/bibliography", "officeDocument/bibliography"],
  ["c", "drawingml/2006/chart", "drawingml/chart"],
  ["cdr", "drawingml/2006/chartDrawing", "drawingml/chartDrawing"],
  ["characteristics", "officeDocument/2006/characteristics", "officeDocument/characteristics"],
  ["customProperties", "officeDocument/2006/custom-properties", "officeDocument/customProperties"],
  ["customXml", "officeDocument/2006/customXml", "officeDocument/customXml"],
  ["drawDiag", "drawingml/2006/diagram", "drawingml/diagram"],
  ["drawLc", "drawingml/2006/lockedCanvas", "drawingml/lockedCanvas"],
  ["ep", "officeDocument/2006/extended-properties", "officeDocument/extendedProperties"],
  ["m", "officeDocument/2006/math", "officeDocument/math"],
  ["p", "presentationml/2006/main", "presentationml/main"],
  ["pic", "drawingml/2006/picture", "drawingml/picture"],
  ["r", "officeDocument/2006/relationships", "officeDocument/relationships"],
  ["s", "spreadsheetml/2006/main", "spreadsheetml/main"],
  ["sl", "schemaLibrary/2006/main", "schemaLibrary/main"],
  ["vt", "officeDocument/2006/docPropsVTypes", "officeDocument/docPropsVTypes"],
  ["w", "wordprocessingml/2006/main", "wordprocessingml/main"],
  ["wp", "drawingml/2006/wordprocessingDrawing", "drawingml/wordprocessingDrawing"],
  ["xdr", "drawingml/2006/spreadsheetDrawing", "drawingml/spreadsheetDrawing"],
] as const;

/** The namespaces of the fixed prefixes, in the form in which they are written. */
export const namespaceByPrefix: ReadonlyMap<string, string> = new Map<string, string>([
  ...twins.map(([prefix, path]): [string, string] => [prefix, ecma + path]),

  ["cp", `${ecma}package/2006/metadata/core-properties`],
  ["ct", `${ecma}package/2006/content-types`],
  ["drawCompat", `${ecma}drawingml/2006/compatibility`],
  ["ds", `${ecma}package/2006/digital-signature`],
  ["mc", `${ecma}markup-compatibility/2006`],
  ["rel", `${ecma}package/2006/relationships`],
  ["st", `${strict}officeDocument/sharedTypes`],

  ["ac", `${office}drawing/2013/main/command`],
  ["a14", `${office}drawing/2010/main`],
  ["a16", `${office}drawing/2014/main`],
  ["aink", `${office}drawing/2016/ink`],
  ["am3d", `${office}drawing/2017/model3d`],
  ["asvg", `${office}drawing/2016/SVG/main`],
  ["c14", `${office}drawing/2007/8/2/chart`],
  ["c15", `${office}drawing/2012/chart`],
  ["c16r2", `${office}drawing/2015/06/chart`],
  ["cx", `${office}drawing/2014/chartex`],
  ["cx1", `${office}drawing/2015/9/8/chartex`],
  ["cx2", `${office}drawing/2015/10/21/chartex`],
  ["cx3", `${office}drawing/2016/5/9/chartex`],
  ["cx4", `${office}drawing/2016/5/10/chartex`],
  ["cx5", `${office}drawing/2016/5/11/chartex`],
  ["cx6", `${office}drawing/2016/5/12/chartex`],
  ["cx7", `${office}drawing/2016/5/13/chartex`],
  ["cx8", `${office}drawing/2016/5/14/chartex`],
  ["sle15", `${office}drawing/2012/slicer`],
  ["int2", `${office}intelligence/2020/intelligence`],
  ["oel", `${office}2019/extlst`],
  ["p14", `${office}powerpoint/2010/main`],
  ["p15", `${office}powerpoint/2012/main`],
  ["p1510", `${office}powerpoint/2015/10/main`],
  ["p159", `${office}powerpoint/2015/09/main`],
  ["p16", `${office}powerpoint/2015/main`],
  ["p166", `${office}powerpoint/2016/6/main`],
  ["p1710", `${office}powerpoint/2017/10/main`],
  ["p173", `${office}powerpoint/2017/3/main`],
  ["p184", `${office}powerpoint/2018/4/main`],
  ["p188", `${office}powerpoint/2018/8/main`],
  ["p202", `${office}powerpoint/2020/02/main`],
  ["pc", `${office}powerpoint/2013/main/command`],
  ["pc2", `${office}powerpoint/2019/9/main/command`],
  ["pc226", `${office}powerpoint/2022/06/main/command`],
  ["psez", `${office}powerpoint/2016/sectionzoom`],
  ["pslz", `${office}powerpoint/2016/slidezoom`],
  ["psuz", `${office}powerpoint/2016/summaryzoom`],
  ["sc", `${office}spreadsheetml/2018/threadedcomments`],
  ["thm15", `${office}thememl/2012/main`],
  ["w14", `${office}word/2010/wordml`],
  ["w15", `${office}word/2012/wordml`],
  ["w16", `${office}word/2018/wordml`],
  ["w16cex", `${office}word/2018/wordml/cex`],
  ["w16cid", `${office}word/2016/wordml/cid`],
  ["w16sdtdh", `${office}word/2020/wordml/sdtdatahash`],
  ["w16se", `${office}word/2015/wordml/symex`],
  ["wne", `${office}word/2006/wordml`],
  ["wp14", `${office}word/2010/wordprocessingDrawing`],
  ["wpc", `${office}word/2010/wordprocessingCanvas`],
  ["wpg", `${office}word/2010/wordprocessingGroup`],
  ["wpi", `${office}word/2010/wordprocessingInk`],
  ["wps", `${office}word/2010/wordprocessingShape`],
  ["x14", `${office}spreadsheetml/2009/9/main`],
  ["x15", `${office}spreadsheetml/2010/11/main`],
  ["x14ac", `${office}spreadsheetml/2009/9/ac`],
  ["x16r2", `${office}spreadsheetml/2015/02/main`],
  ["xm", `${office}excel/2006/main`],
  ["xr", `${office}spreadsheetml/2014/revision`],
  ["xr2", `${office}spreadsheetml/2015/revision2`],
  ["xr3", `${office}spreadsheetml/2016/revision3`],
  ["xr6", `${office}spreadsheetml/2016/revision6`],
  ["xr10", `${office}spreadsheetml/2016/revision10`],
  ["xrvr", `${office}spreadsheetml/2022/richvaluerel`],
  ["rd", `${office}spreadsheetml/2017/richdata`],
  ["rd2", `${office}spreadsheetml/2017/richdata2`],
  ["xda", `${office}spreadsheetml/2017/dynamicarray`],

  ["v", `${vml}vml`],
  ["o", `${vml}office:office`],
  ["w10", `${vml}office:word`],
  ["x", `${vml}office:excel`],
  ["ppt", `${vml}office:powerpoint`],

  ["cm", "http://schemas.apple.com/cocoa/2006/metadata"],
  ["dc", "http://purl.org/dc/elements/1.1/"],
  ["dcmitype", "http://purl.org/dc/dcmitype/"],
  ["dcterms", "http://purl.org/dc/terms/"],
  ["xml", "http://www.w3.org/XML/1998/namespace"],
  ["xs", "http://www.w3.org/2001/XMLSchema"],
  ["xsi", "http://www.w3.org/2001/XMLSchema-instance"],
  ["qix", "https://lumoko.com/schemas/document/model"],
]);

/** The fixed prefixes of namespaces, including strict ones. */
export const prefixByNamespace: ReadonlyMap<string, string> = new Map([
  ...[...namespaceByPrefix].map(([prefix, namespace]): [string, string] => [namespace, prefix]),
  ...twins.map(([prefix, , path]): [string, string] => [strict + path, prefix]),
]);

/** Whether a part uses strict namespaces or relationship types. */
export function isStrictXml(text: string): boolean {
  // Searches the raw text without parsing it, so it can run before a part is read. One occurrence
  // is enough, whether in a namespace declaration or in the `Type` of a relationship.
  return text.includes(strict);
}

/** Returns the transitional form of a namespace in a value. */
export function transitionalNamespace(namespace: string): string {
  // Goes from the namespace to its prefix and from there to the form that is written. The strict
  // "drawingml/picture" gives `pic`, which gives "drawingml/2006/picture". A transitional
  // namespace comes back as itself, so converting twice does no harm, and one without a fixed
  // prefix is returned unchanged. Only whole namespaces match, which is why longer addresses such
  // as relationship types need a function of their own.
  return namespaceByPrefix.get(prefixByNamespace.get(namespace) ?? "") ?? namespace;
}

/**
 * With the slash at the end, only addresses that go on with a type name match, not the bare
 * namespace of `r`.
 */
const strictRelationships = `${strict}officeDocument/relationships/`;
/**
 * Holds only the types whose last segment is spelled differently in the two forms. All others keep
 * their name and need no entry.
 */
const renamedRelationships: Record<string, string | undefined> = {
  customProperties: "custom-properties",
  extendedProperties: "extended-properties",
};

/** Returns the transitional form of a relationship type. */
export function transitionalRelationshipType(type: string): string {
  // Types that are already transitional, or that come from another vendor, leave here unchanged. A
  // converted type no longer has the strict start, so a second call leaves it alone too.
  if (!type.startsWith(strictRelationships)) return type;
  // What remains is the bare type name, such as "extendedProperties" or "image".
  const name = type.slice(strictRelationships.length);
  // The transitional namespace of `r` has no slash at its end, so one is added here.
  // "extendedProperties" is looked up and ends as
  // "officeDocument/2006/relationships/extended-properties", while "image" has no entry and is
  // appended as it is. This relies on the `r` row in `twins`: without it, the text "undefined"
  // would take the place of the address.
  return `${namespaceByPrefix.get("r")}/${renamedRelationships[name] ?? name}`;
}

/** Prefixes whose elements are written in the default namespace, as other programs expect. */
export const defaultNamespaces: ReadonlySet<string> = new Set(["ct", "rel", "ep", "s"]);

/**
 * The namespaces of a package without a fixed prefix, by the keys "unk1", "unk2" and so on, with the prefix in the
 * original file ("" for a default namespace). Must be kept with the package: its trees can't be written without it.
 */
export type NamespaceContext = Record<string, { prefix: string; namespace: string }>;

/** Whether the value of an attribute is a list of prefixes or qualified names. */
export function isPrefixList(element: string, attribute: string): boolean {
  // Both names must already have their fixed prefixes, so the reader has to resolve the element's
  // name before it asks about attributes. The two `mc` attributes count on every element.
  // `Requires` has no prefix and could mean something else elsewhere, so it counts only on
  // `mc:Choice`; on `w:r` its value stays as written. An attribute that is missed here would keep
  // the file's own prefixes, which may stand for something else once names have their fixed ones.
  return (
    attribute === "mc:Ignorable" ||
    attribute === "mc:ProcessContent" ||
    (attribute === "Requires" && element === "mc:Choice")
  );
}
