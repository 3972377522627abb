export { isStrictXml, type NamespaceContext, namespaceByPrefix } from "./namespaces.ts";
export type { OOJSON } from "./OOJSON.ts";
export { OoxmlTransformer } from "./OoxmlTransformer.ts";
export { type ContentReader, MixedContentError } from "./Xml2Json.ts";
export { XmlSyntaxError } from "./XmlParser.ts";
export type { XmlWriter } from "./XmlWriter.ts";
export { decodeXmlText } from "./xmlEncoding.ts";
