import { get, type TypeConfig, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../common/SnapshotOptions.ts";
import { simplify, unsimplify } from "./simplify.ts";

interface GroupedElement {
  name: string;
  tag: string;
  entry: TypeConfig;
}

/** Names for those elements of a list that stand for a property each. */
export interface GroupTable {
  readonly fields: readonly GroupedElement[];
  readonly byTag: ReadonlyMap<string, GroupedElement>;
}

/**
 * Declares which element holds which property, by type and tag: `groupTable({ sz: "w:CT_HpsMeasure sz" })`. The types
 * are looked up at the first use, for a page shows its document without them.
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

/** Makes a record of a list of elements; those that the table doesn't name stay elements, under `children`. */
export function groupBySingle(elements: readonly TypedElement[], { byTag }: GroupTable): Snapshot {
  const record: Snapshot = {};
  for (const element of elements) {
    const field = byTag.get(element.__tag!);
    // Of several elements for one property the last one holds.
    if (field?.entry.__type === element.__type) record[field!.name] = simplify(element, field!.entry);
    else (record.children ??= []).push(element);
  }
  return record;
}

/** Makes the list of elements again, in the order of the table and with those under `children` at the end. */
export function ungroupBySingle(record: Snapshot, { fields }: GroupTable): TypedElement[] {
  const elements: TypedElement[] = [];
  for (const { name, tag, entry } of fields) {
    const value = record[name];
    if (value !== undefined && value !== null) elements.push(unsimplify(value, entry, tag));
  }
  if (record.children) elements.push(...record.children);
  return elements;
}
