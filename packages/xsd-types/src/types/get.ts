import { getFieldFromRecordByTag } from "./getFieldFromRecordByTag.ts";
import type { AttributeField, ElementField, TypeConfig, ValueType } from "./TypeConfig.ts";
import type { TypeName } from "./TypedElement.ts";
import { get as entryOf } from "./table.ts";

/** The entry of a type: `get("w:CT_P")`. What is read with it is a `Typed<"w:CT_P">`. */
export function get<Name extends TypeName>(type: Name): TypeConfig<Name> {
  return entryOf(type) as TypeConfig<Name>;
}

/** The entry of the elements that a field describes. */
export function getted(field: ElementField): TypeConfig {
  return entryOf(field.target);
}

/** The field that a member of a typed element belongs to; repeatable elements, which lie in `children`, have none. */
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
