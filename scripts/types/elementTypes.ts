/*
 * Turns the schema tables into the source text of one TypeScript interface, with one line for each
 * name from `typeNames()`. A line collects its members in a fixed order: attributes, properties,
 * content and then children, or it becomes `Empty` if there are none. `elementType` names the
 * types that a field's target can have, and `valueType` those of plain values. The last two
 * imports bind no names and are there for their effects alone.
 */
import { typeOfKind } from "../../packages/xsd-types/src/codec/valueKinds.ts";
import { typeNames } from "../../packages/xsd-types/src/types/declarations.ts";
import { AnyKey, type ElementField, type ValueType } from "../../packages/xsd-types/src/types/TypeConfig.ts";
import { get } from "../../packages/xsd-types/src/types/table.ts";
import "../../packages/xsd-types/src/spreadsheet.ts";
import "../../packages/xsd-types/src/text.ts";

const HEADER = `// biome-ignore-all format: one line for each type keeps this file small
// Written by "npm run types" from the schema tables: change those, not this file.
import type { Empty, Typed as T, Text, UnknownElement } from "./TypedElement.ts";

/**
 * The members of the elements of each type, without those that every element has. \`Typed<"w:CT_P">\` is the type of a
 * whole element.
 */
export interface ElementTypes {
`;

/** Returns the text of `ElementTypes.ts`. */
export function elementTypes(): string {
  /** The first type with certain child elements. Later types with the same ones refer to it. */
  const owners = new Map<string, string>();
  const lines = typeNames().map((name) => {
    const { attributes, properties, children, content } = get(name);
    const members = [
      ...[...attributes.values()].map((field) => `${memberName(field.key)}?: ${valueType(field)}`),
      ...[...properties.values()]
        .filter((field) => field.key !== AnyKey)
        .map((field) => `${memberName(field.key)}?: ${elementType([field])}`),
    ];
    if (content) members.push(`content?: ${valueType(content)}`);
    if (children.size) {
      const list = `(${elementType(children.values(), "UnknownElement")})[]`;
      // The first type with a list writes it in full, so a later reference leads straight to the
      // written list. A list of up to 80 characters is repeated, as a reference would save little.
      const owner = owners.get(list);
      if (!owner) owners.set(list, name);
      members.push(`children: ${owner && list.length > 80 ? `ElementTypes["${owner}"]["children"]` : list}`);
    }
    return `  "${name}": ${members.length ? `{ ${members.join("; ")} }` : "Empty"};\n`;
  });
  return `${HEADER}${lines.join("")}}\n`;
}

/** Returns the type of an element in one of the fields, or of one of the `others`. */
function elementType(fields: Iterable<ElementField>, ...others: string[]): string {
  // Sets drop duplicates. For the targets "w:CT_P" and "w:CT_R" among children, the result is
  // `UnknownElement | T<"w:CT_P" | "w:CT_R">`.
  const types = new Set(others);
  const names = new Set<string>();
  for (const { target } of fields) {
    if (target.startsWith("=")) types.add(`Text<${valueType(get(target).content!)}>`);
    else if (target.includes(":")) names.add(`"${target}"`);
    else types.add("UnknownElement");
  }
  if (names.size) types.add(`T<${[...names].join(" | ")}>`);
  return [...types].join(" | ");
}

export function valueType({ kinds, list }: ValueType): string {
  const types = new Set(kinds.map(typeOfKind));
  const union = [...types].join(" | ");
  // A union needs parentheses before `[]`: `string | number[]` would be one string or an array of
  // numbers. Several kinds can share one type, so the size is that of the set.
  return list ? (types.size > 1 ? `(${union})[]` : `${union}[]`) : union;
}

export function memberName(key: string): string {
  return /^\w+$/.test(key) ? key : `"${key}"`;
}
