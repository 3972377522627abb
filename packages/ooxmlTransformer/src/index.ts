export { isLocalName } from "./names/names.ts";
export { isStrictXml, type NamespaceContext, namespaceByPrefix } from "./names/namespaces.ts";
export type { OOJSON } from "./OOJSON.ts";
export { OoxmlTransformer } from "./OoxmlTransformer.ts";
export { decodeXmlText } from "./reading/decodeXmlText.ts";
export { type ContentReader, MixedContentError } from "./reading/Xml2Json.ts";
export { XmlSyntaxError } from "./reading/XmlParser.ts";
export { withChildren } from "./withChildren.ts";
export type { XmlWriter } from "./writing/XmlWriter.ts";
