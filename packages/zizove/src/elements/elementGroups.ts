import { get, type TypeConfig, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../common/SnapshotOptions.ts";
import { simplify, unsimplify } from "./simplify.ts";

interface GroupedElement {
  name: string;
  tag: string;
  entry: TypeConfig;
}

/** The elements that represent one property each, with the names of these properties. */
export interface GroupTable {
  readonly fields: readonly GroupedElement[];
  readonly byTag: ReadonlyMap<string, GroupedElement>;
}

/**
 * Declares which element contains which property, by type and tag: `groupTable({ sz: "w:CT_HpsMeasure sz" })`. The
 * types are looked up on first use, because displaying a document doesn't need them.
 */
export function groupTable(elements: Record<string, `${TypeName} ${string}`>): GroupTable {
  let fields: GroupTable["fields"] | undefined;
  let byTag: GroupTable["byTag"] | undefined;
  return {
    get fields() {
      return (fields ??= Object.entries(elements).map(([name, element]) => {
        const [type, tag] = element.split(" ") as [TypeName, string];
        return { name, tag, entry: get(type) };
      }));
    },
    get byTag() {
      return (byTag ??= new Map(this.fields.map((field) => [field.tag, field])));
    },
  };
}

/** Converts a list of elements to a record of properties. Elements that aren't in the table are kept in `children`. */
export function groupBySingle(elements: readonly TypedElement[], { byTag }: GroupTable): Snapshot {
  const record: Snapshot = {};
  for (const element of elements) {
    const field = byTag.get(element.__tag!);
    // If several elements set the same property, the last one applies.
    if (field?.entry.__type === element.__type) record[field!.name] = simplify(element, field!.entry);
    else (record.children ??= []).push(element);
  }
  return record;
}

/** Converts a record back to elements, in the order of the table, followed by `children`. */
export function ungroupBySingle(record: Snapshot, { fields }: GroupTable): TypedElement[] {
  const elements: TypedElement[] = [];
  for (const { name, tag, entry } of fields) {
    const value = record[name];
    if (value !== undefined && value !== null) elements.push(unsimplify(value, entry, tag));
  }
  if (record.children) elements.push(...record.children);
  return elements;
}
