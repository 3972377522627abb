import "./text.ts";

export { assertComplete, MissingAttributeError, MissingElementError } from "./codec/assertComplete.ts";
export { type DeserializeOptions, dataDeserialize, dataDeserializeDeferred } from "./codec/dataDeserialize.ts";
export { dataSerialize, dataSerializeDeferred, type SerializeOptions } from "./codec/dataSerialize.ts";
export { get, getted } from "./types/get.ts";
export {
  ensureIdented,
  matchElementIdentity,
  matchElementTypeFromConfig,
} from "./types/identity.ts";
export {
  AnyKey,
  type AttributeField,
  CT_Unknown_Type,
  type ElementField,
  Meta_Any_Type,
  type TypeConfig,
  type ValueKind,
  type ValueType,
} from "./types/TypeConfig.ts";
export type { Text, Typed, TypedElement, TypeName, UnknownElement } from "./types/TypedElement.ts";
export { get as entryOf, rootType } from "./types/table.ts";
