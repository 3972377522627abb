import "./text.ts";

export { assertComplete, MissingAttributeError, MissingElementError } from "./core/assertComplete.ts";
export { type DeserializeOptions, dataDeserialize, dataDeserializeDeferred } from "./core/dataDeserialize.ts";
export { dataSerialize, dataSerializeDeferred, type SerializeOptions } from "./core/dataSerialize.ts";
export {
  ensureIdented,
  matchElementIdentity,
  matchElementTypeFromConfig,
} from "./core/identity.ts";
export {
  AnyKey,
  type AttributeField,
  CT_Unknown_Type,
  type ElementField,
  Meta_Any_Type,
  type TypeConfig,
  type ValueKind,
  type ValueType,
} from "./core/TypeConfig.ts";
export type { Text, Typed, TypedElement, TypeName, UnknownElement } from "./core/TypedElement.ts";
export { get as entryOf, rootType } from "./core/table.ts";
export { get, getted } from "./get.ts";
