import { get, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { ModelNode } from "../../common/ModelNode.ts";
import { memberTraits } from "../../common/members.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { BorderStyle } from "./BorderStyle.ts";
import type { Color } from "./Color.ts";
import type { ShadingStyle } from "./ShadingStyle.ts";

const colorMembers = new Set(["color", "fill"]);

/**
 * Makes the element of a record of properties: the attributes that its type has, and what the model had no member for.
 * A note `__implied` has values that the file left out, and still does while they are the same.
 */
export function exportRecord(record: ModelNode | Snapshot, type: TypeName, tag: string): TypedElement {
  const entry = get(type);
  const implied = record.unsupported?.__implied;
  const element: TypedElement = { ...record.unsupported, __type: type, __tag: tag };
  const traits = memberTraits(record.constructor);
  for (const name of entry.attributes.keys()) {
    const peek = traits[name]?.peek;
    const value = peek ? peek(record) : (record as Snapshot)[name];
    if (value !== undefined && value !== implied?.[name])
      element[name] = colorMembers.has(name) ? toFileColor(value) : value;
  }
  return element;
}

/** Completes a record with what goes without saying, and notes what that was: see `exportRecord`. */
export function withImplied(record: Snapshot = {}, values: Snapshot): Snapshot {
  const __implied: Snapshot = {};
  for (const name in values) if (record[name] === undefined) __implied[name] = values[name];
  return { ...__implied, ...record, unsupported: { ...record.unsupported, __implied } };
}

/** Makes the element of a colour, which files call by another name than the model. */
export function exportColor(color: Color | Snapshot, tag = "color"): TypedElement {
  const element = exportRecord(color, "w:CT_Color", tag);
  if (color.color !== undefined) element.val = toFileColor(color.color);
  return element;
}

export function exportBorder(border: BorderStyle | Snapshot, tag: string): TypedElement {
  const element = exportRecord(border, "w:CT_Border", tag);
  element.val ??= "single";
  return element;
}

export function exportShading(shading: ShadingStyle | Snapshot, tag = "shd"): TypedElement {
  const element = exportRecord(shading, "w:CT_Shd", tag);
  element.val ??= "clear";
  return element;
}

/** Files write colours without the sign in front that the program knows them by. */
function toFileColor(color: string): string {
  return color.startsWith("#") ? color.slice(1, 7).toUpperCase() : color;
}
