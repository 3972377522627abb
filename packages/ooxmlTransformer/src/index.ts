export { isStrictXml, type NamespaceContext, namespaceByPrefix, prefixByNamespace } from "./namespaces.ts";
export type { OOJSON } from "./OOJSON.ts";
export { OoxmlTransformer } from "./OoxmlTransformer.ts";
export { MixedContentError } from "./Xml2Json.ts";
export { XmlSyntaxError } from "./XmlParser.ts";
export { decodeXmlText, detectXmlEncoding } from "./xmlEncoding.ts";
