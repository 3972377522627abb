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
export { get, rootElements, table } from "./core/table.ts";
