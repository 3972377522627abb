import { isPlainObject } from "@zorvy/utils";
import { cloneFrom, createFromObject, type NodeRecord, type PartNode, valueAt } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type IndexedItems, ListIndex } from "./ListIndex.ts";

/** The font of a workbook without fonts. */
export const FALLBACK_FONT = { name: "Arimo", sz: 10 };

/**
 * Lists whose items are shared and referred to by index. `first` contains the items that other programs expect at the
 * start.
 */
const lists = {
  si: { type: "s:CT_Rst", path: ["sst", "si"], first: [] },
  font: { type: "s:CT_Font", path: ["styleSheet", "fonts", "font"], first: [FALLBACK_FONT] },
  fill: {
    type: "s:CT_Fill",
    path: ["styleSheet", "fills", "fill"],
    first: [{ patternFill: { patternType: "none" } }, { patternFill: { patternType: "gray125" } }],
  },
  border: { type: "s:CT_Border", path: ["styleSheet", "borders", "border"], first: [{}] },
  xf: { type: "s:CT_Xf", path: ["styleSheet", "cellXfs", "xf"], first: [{}] },
  dxf: { type: "s:CT_Dxf", path: ["styleSheet", "dxfs", "dxf"], first: [] },
} as const;

type ListName = keyof typeof lists;
type Item<Name extends ListName> =
  NodeRecord<PartNode<(typeof lists)[Name]["type"]>> | (Name extends "si" ? string : never);

/** By the `info` of a workbook, which all its states share. */
const indexes = new WeakMap<object, { [Name in ListName]?: ListIndex<unknown> }>();

/**
 * Returns the index of a shared string, font, fill, border, cell format or differential format. Appends it unless the
 * list contains an equivalent one. If there are several, `current` is preferred.
 */
export function findOrAdd<Name extends ListName>(
  context: InstructionContext,
  name: Name,
  item: Item<Name>,
  current?: number,
): number {
  const { type, path, first } = lists[name];
  const read = () => valueAt(context.model, path) as IndexedItems<unknown>;
  for (const reserved of first.slice(read().length)) context.append(path, reserved);

  const node = typeof item === "string" ? item : createFromObject(type, item as never);
  const [list, key] = [read(), keyOf(node)];
  if (current !== undefined && current < list.length && keyOf(list.at(current)) === key) return current;
  return indexOf(context, name).find(list, key) ?? context.append(path, toNewItem(node));
}

/** Whether two strings or parts of a format are equivalent, even if their files write them differently. */
export function areEquivalentItems(first: unknown, second: unknown): boolean {
  return keyOf(first) === keyOf(second);
}

function indexOf({ model: { info } }: InstructionContext, name: ListName): ListIndex<unknown> {
  if (!indexes.has(info)) indexes.set(info, {});
  return (indexes.get(info)![name] ??= new ListIndex(keyOf));
}

function toNewItem(node: string | object): unknown {
  if (typeof node === "string") return node;
  const { order_, source_, unsupported_, ...item } = cloneFrom(node) as PartNode<"s:CT_Xf">;
  // Removes a duplicate element of a font, which would apply when the first one is removed.
  const children = unsupported_?.children_?.filter(({ __prefix }) => __prefix !== "s");
  return children?.length ? { ...item, unsupported_: { children_: children } } : item;
}

/** Returns the key of an item: a string itself, or text that begins with a noncharacter for a node. */
function keyOf(item: unknown): string {
  return typeof item === "string" ? item : `\uffff${spell(item)}`;
}

/** Returns an empty string for an empty value. */
function spell(value: unknown): string {
  if (Array.isArray(value)) return value.map((item) => `[${spell(item)}]`).join("");
  if (!isPlainObject(value)) return JSON.stringify(value) ?? "";
  let text = "";
  for (const name of Object.keys(value).sort()) {
    const field = isDefaultValue(name, value[name]) ? "" : spell(value[name]);
    if (field) text += `${name}(${field})`;
  }
  return text;
}

/** Whether a field only describes how the element was written, or contains the default value. */
function isDefaultValue(name: string, value: unknown): boolean {
  if (/^(_id|order_|spelledOut_|source_|Ignorable|xml:space)$/.test(name)) return true;
  return value === true ? name.startsWith("apply") : value === 0 && /^(numFmt|font|fill|border|xf)Id$/.test(name);
}
