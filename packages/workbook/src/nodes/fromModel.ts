import { runToEnd, stopCounter, type Task, VError } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import {
  type AnyNode,
  type NodeField,
  type NodeKind,
  type NodePlan,
  nodeKindOf,
  nodePlanOf,
  SHEET_DATA,
} from "./NodePlan.ts";
import { escapeAttribute, escapeText, hasEscapes, hasOuterSpace } from "./xstring.ts";

/**
 * Called for each node of a type with `parts` or `held` fields, and its element, to write these fields and set the
 * relationship ids.
 */
export type LinkWriter = (type: NodeTypeName, node: AnyNode, element: TypedElement) => void;

/** Converts a node to a typed element with a tag such as "s:worksheet". The cells of a sheet are omitted. */
export function fromModel<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  tag: string,
  follow?: LinkWriter,
): TypedElement {
  return runToEnd(fromModelDeferred(type, node, tag, follow));
}

/** Like `fromModel`, but with pauses. Items of long arrays are passed to `follow` last, but in order. */
export function* fromModelDeferred<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  tag: string,
  follow?: LinkWriter,
): Task<TypedElement> {
  const colon = tag.indexOf(":");
  const writing: Writing = { follow, postponed: [] };
  const root = writeNode(node, type, { prefix: tag.slice(0, Math.max(colon, 0)), name: tag.slice(colon + 1) }, writing);
  const counter = stopCounter(LONG_LIST);
  // Items are added during the iteration.
  for (const { node, kind, element } of writing.postponed) {
    Object.assign(element, writeNode(node, kind.type, kind.element!, writing));
    if (counter.incStopCounter()) yield;
  }
  return root;
}

/** Items that are converted within a few milliseconds. */
const LONG_LIST = 200;

interface Writing {
  readonly follow: LinkWriter | undefined;
  /** Items of long arrays, whose elements have already been inserted, but are still empty. */
  readonly postponed: { node: AnyNode; kind: NodeKind; element: TypedElement }[];
}

interface Tag {
  readonly prefix: string;
  readonly name: string;
}

function writeNode(node: AnyNode, type: string, { prefix, name }: Tag, writing: Writing): TypedElement {
  const plan = nodePlanOf(type);
  const element: TypedElement = { __type: plan.entry.__type, __tag: name, __prefix: prefix };
  if (type === SHEET_DATA) return element;
  const isEscaped = hasEscapes(prefix);
  Object.assign(element, node.unsupported_?.attributes_);
  for (const [member, field] of plan.attributes) {
    const value = node[field];
    if (value !== undefined) element[member] = isEscaped && typeof value === "string" ? escapeAttribute(value) : value;
  }
  const count = plan.counted && node[plan.counted].length;
  if (plan.counted && (count || "count" in element)) element.count = count;
  const { v_: text, source_: source } = node;
  if (text !== undefined) element.content = isEscaped && typeof text === "string" ? escapeText(text) : text;
  if (prefix === "s" && name === "t" && hasOuterSpace(text)) element["xml:space"] = "preserve";
  if (source) element.__source = source;
  writeChildren(node, plan, element, writing);
  declareOwnNamespace(element, plan);
  // The id that links a note to its thread is in a namespace that older programs don't support.
  if (type === "s:CT_Comments" && node.commentList.comment.some(({ uid }: AnyNode) => uid))
    declareIgnorable(element, plan, "xr");
  if (plan.line.parts || plan.line.held) writing.follow?.(type as NodeTypeName, node, element);
  return element;
}

function writeChildren(node: AnyNode, plan: NodePlan, element: TypedElement, writing: Writing): void {
  const repeatable = new Map<string, readonly TypedElement[]>();
  for (const field of plan.fields.values()) {
    const held = node[field.name];
    const { element: place } = field.kinds[0]!;
    if (held === undefined || !place) continue;
    const items: unknown[] = field.shape === "list" ? [...held] : [held];
    const written = items
      .map((item) => writeItem(item, field, plan, writing, items.length > LONG_LIST))
      .filter((child) => !!child);
    if (place.prefix === "s" && held === plan.line.values?.[field.name] && !node.spelledOut_?.includes(field.name)) {
      delete written[0]!.val;
    }
    if (place.repeatable) repeatable.set(field.name, written);
    else if (written[0]) element[place.key] = written[0];
  }
  repeatable.set("unsupported_", node.unsupported_?.children_ ?? []);
  const children = inOrder(repeatable, node.order_);
  if (children.length) element.children = children;
}

/** Returns `undefined` for an element that should be omitted. */
function writeItem(
  item: any,
  field: NodeField,
  parent: NodePlan,
  writing: Writing,
  mayWait: boolean,
): TypedElement | undefined {
  const kind = nodeKindOf(field, item);
  if (!kind) throw refusalOf(item, field, parent);
  const plan = nodePlanOf(kind.type);
  const node = field.shape === "value" ? { val: item } : typeof item === "string" ? { t: { v_: item } } : item;
  if (mayWait && !plan.needsItems) {
    const element = {};
    writing.postponed.push({ node, kind, element });
    return element;
  }
  const element = writeNode(node, kind.type, kind.element!, writing);
  if (kind.element!.required) return element;
  const members = Object.keys(element).filter((member) => !/^__(type|tag|prefix)$/.test(member));
  const lacksItems =
    plan.needsItems && !element.children && !members.some((member) => plan.entry.properties.has(member));
  return lacksItems || (field.isAlways && !members.length) ? undefined : element;
}

/** How error messages name the items of some arrays. "record" by default. */
const ITEMS: Readonly<Record<string, string>> = {
  "s:CT_SharedItems": "shared items child",
  "s:CT_GroupItems": "group items child",
};

/** Returns the error for an item whose kind is invalid in its array. */
function refusalOf(item: AnyNode, { name }: NodeField, { entry }: NodePlan): VError {
  const { t_: typeName } = item;
  if (name !== "colorTransforms") {
    const kind = ITEMS[entry.__type] ?? "record";
    return new VError(`fromModel: Unknown ${kind} type: {typeName}`, { additional: { typeName } });
  }
  console.error("Unsupported color modifier", item);
  return new VError('Unsupported color modifier "{colorModifier}"', { additional: { colorModifier: typeName } });
}

/** Sorts children in the order of the file, as far as that is known. New ones follow. */
function inOrder(lists: ReadonlyMap<string, readonly TypedElement[]>, order: readonly string[] = []): TypedElement[] {
  const pending = new Map([...lists].map(([name, list]) => [name, list.values()]));
  const ordered = order.map((name) => pending.get(name)?.next().value).filter((child) => !!child);
  return [...ordered, ...[...pending.values()].flatMap((rest) => [...rest])];
}

/** Other programs only ignore this program's own elements and attributes if they are declared as ignorable. */
function declareOwnNamespace(element: TypedElement, plan: NodePlan): void {
  const { entry } = plan;
  const isOwn = (member: string) => (entry.attributes.get(member) ?? entry.properties.get(member))?.prefix === "qix";
  const hasOwn =
    Object.keys(element).some((member) => member !== "_id" && isOwn(member)) ||
    element.children?.some(({ __prefix, __type }) => __prefix === "qix" && __type?.startsWith("qix:"));
  if (hasOwn) declareIgnorable(element, plan, "qix");
}

function declareIgnorable(element: TypedElement, { entry }: NodePlan, prefix: string): void {
  const member = entry.attributes.has("Ignorable") ? "Ignorable" : "mc:Ignorable";
  element[member] = [...new Set([prefix, ...String(element[member] ?? prefix).split(" ")])].join(" ");
}
