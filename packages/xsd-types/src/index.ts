import "./text.ts";

export { dataDeserialize, dataDeserializeDeferred } from "./codec/dataDeserialize.ts";
export { dataSerialize, dataSerializeDeferred } from "./codec/dataSerialize.ts";
export { isValue } from "./codec/valueKinds.ts";
export { get, getConfigForField, getted } from "./types/get.ts";
export {
  getEntryFromRecordByTag,
  getFieldFromRecordByTag,
  getKeyFromRecordByTag,
} from "./types/getFieldFromRecordByTag.ts";
export {
  assertElementIdentity,
  assertElementTag,
  assertElementTypeFromConfig,
  ensureIdented,
  ensureIdentedByConfig,
  ensureIdentedByTag,
  matchElementIdentity,
  matchElementTag,
  matchElementTypeFromConfig,
} from "./types/identity.ts";
export {
  AnyKey,
  CT_Unknown_Type,
  type ElementField,
  type TypeConfig,
  type ValueType,
} from "./types/TypeConfig.ts";
export type { Typed, TypedElement, TypeName } from "./types/TypedElement.ts";
export { get as entryOf, isTypeName, rootType } from "./types/table.ts";
