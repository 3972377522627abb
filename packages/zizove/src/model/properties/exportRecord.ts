import { get, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { ModelNode } from "../../common/ModelNode.ts";
import { memberTraits } from "../../common/members.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { BorderStyle } from "./BorderStyle.ts";
import type { Color } from "./Color.ts";
import type { ShadingStyle } from "./ShadingStyle.ts";

const colorMembers = new Set(["color", "fill"]);

/**
 * Creates the element for a record of properties: the attributes of its type, and everything in `unsupported`. Values
 * in `__implied` were missing in the file, and are omitted again if they haven't changed.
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

/** Adds default values to a record, and stores them in `__implied`: see `exportRecord`. */
export function addImpliedValues(record: Snapshot = {}, values: Snapshot): Snapshot {
  const __implied: Snapshot = {};
  for (const name in values) if (record[name] === undefined) __implied[name] = values[name];
  return { ...__implied, ...record, unsupported: { ...record.unsupported, __implied } };
}

/** Creates the element for a colour. Its attribute has another name than the member of the model. */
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

/** Files store colours without a leading "#". */
function toFileColor(color: string): string {
  return color.startsWith("#") ? color.slice(1, 7).toUpperCase() : color;
}
