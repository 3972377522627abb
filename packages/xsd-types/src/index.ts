import "./text.ts";

export { type DeserializeOptions, dataDeserialize, dataDeserializeDeferred } from "./core/dataDeserialize.ts";
export { dataSerialize, dataSerializeDeferred, type SerializeOptions } from "./core/dataSerialize.ts";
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
export type { TypedElement } from "./core/TypedElement.ts";
export { get } from "./core/table.ts";
