import { runToEnd, stopCounter, type Task, VError } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { type AnyNode, kindOf, type NodeField, type NodeKind, type NodePlan, planOf, SHEET_DATA } from "./NodePlan.ts";
import { escapeAttribute, escapeText, hasEscapes, hasOuterSpace } from "./xstring.ts";

/**
 * Gets each node of a type with `parts` or `held` fields, with its element, to write what they hold and set the ids.
 */
export type LinkWriter = (type: NodeTypeName, node: AnyNode, element: TypedElement) => void;

/** Makes the typed element of a node, under a tag such as "s:worksheet". The cells of a sheet are left out. */
export function fromModel<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  tag: string,
  follow?: LinkWriter,
): TypedElement {
  return runToEnd(fromModelDeferred(type, node, tag, follow));
}

/** Does with pauses what `fromModel` does. The items of a long list come to `follow` last, but in their order. */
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
  // The list grows while it is walked.
  for (const { node, kind, element } of writing.postponed) {
    Object.assign(element, writeNode(node, kind.type, kind.element!, writing));
    if (counter.incStopCounter()) yield;
  }
  return root;
}

/** So many items are a few milliseconds' work. */
const LONG_LIST = 200;

interface Writing {
  readonly follow: LinkWriter | undefined;
  /** The items of long lists, whose elements are in their places but still empty. */
  readonly postponed: { node: AnyNode; kind: NodeKind; element: TypedElement }[];
}

interface Tag {
  readonly prefix: string;
  readonly name: string;
}

function writeNode(node: AnyNode, type: string, { prefix, name }: Tag, writing: Writing): TypedElement {
  const plan = planOf(type);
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
  // The id by which a note knows its thread is of a namespace that older programs lack.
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

/** Nothing for an element that the file is better off without. */
function writeItem(
  item: any,
  field: NodeField,
  parent: NodePlan,
  writing: Writing,
  mayWait: boolean,
): TypedElement | undefined {
  const kind = kindOf(field, item);
  if (!kind) throw refusalOf(item, field, parent);
  const plan = planOf(kind.type);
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

/** What the items of a list are called, where they are no records. */
const ITEMS: Readonly<Record<string, string>> = {
  "s:CT_SharedItems": "shared items child",
  "s:CT_GroupItems": "group items child",
};

/** An item is of no kind that its list can have. */
function refusalOf(item: AnyNode, { name }: NodeField, { entry }: NodePlan): VError {
  const { t_: typeName } = item;
  if (name !== "colorTransforms") {
    const kind = ITEMS[entry.__type] ?? "record";
    return new VError(`fromModel: Unknown ${kind} type: {typeName}`, { additional: { typeName } });
  }
  console.error("Unsupported color modifier", item);
  return new VError('Unsupported color modifier "{colorModifier}"', { additional: { colorModifier: typeName } });
}

/** Children keep the order of the file as far as it goes. Those that have come since then follow. */
function inOrder(lists: ReadonlyMap<string, readonly TypedElement[]>, order: readonly string[] = []): TypedElement[] {
  const pending = new Map([...lists].map(([name, list]) => [name, list.values()]));
  const ordered = order.map((name) => pending.get(name)?.next().value).filter((child) => !!child);
  return [...ordered, ...[...pending.values()].flatMap((rest) => [...rest])];
}

/** Other programs skip what is the program's own only where the element says that they may. */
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
