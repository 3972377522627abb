import { getFieldFromRecordByTag } from "./getFieldFromRecordByTag.ts";
import type { AttributeField, ElementField, TypeConfig, ValueType } from "./TypeConfig.ts";
import type { TypeName } from "./TypedElement.ts";
import { get as entryOf } from "./table.ts";

/** Returns the fields of a type: `get("w:CT_P")`. Elements that are read with it are of type `Typed<"w:CT_P">`. */
export function get<Name extends TypeName>(type: Name): TypeConfig<Name> {
  return entryOf(type) as TypeConfig<Name>;
}

/** Returns the fields of the elements that a field contains. */
export function getted(field: ElementField): TypeConfig {
  return entryOf(field.target);
}

/**
 * Returns the field of a member of a typed element, or `undefined` for repeatable elements, which are in `children`.
 */
export function getConfigForField(
  entry: TypeConfig,
  name: string,
): ElementField | AttributeField | ValueType | undefined {
  return (
    getFieldFromRecordByTag(entry.properties, name) ??
    getFieldFromRecordByTag(entry.attributes, name) ??
    (name === "content" ? entry.content : undefined)
  );
}
