/*
 * Turns a tree of typed elements into nodes, guided by a plan for each type. `readNode` sorts the
 * members of an element into fields and hands its children to `fill`, which calls `readNode` again
 * for those that are nodes themselves. A child that has no slot, or that `fill` rejects, is kept
 * unconverted under `unsupported_`. `order_` and `spelledOut_` record what the other fields can't
 * express.
 */
import { isPlainObject, VError } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import { CellStore } from "../cells/CellStore.ts";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { addMissingFields, toPlainText } from "./createFromObject.ts";
import { type AnyNode, type ChildSlot, type NodePlan, nodePlanOf, SHEET_DATA, wordListIncludes } from "./NodePlan.ts";
import { hasEscapes, unescapeText } from "./xstring.ts";

/** Called for each node of a type with `parts` or `held` fields while it is being created, to set these fields. */
export type LinkReader = (type: NodeTypeName, node: AnyNode) => void;

/**
 * Converts a typed element to a node. Everything in the element is preserved, and nothing is added that `fromModel`
 * would write.
 */
export function toModel<Name extends NodeTypeName>(type: Name, element: TypedElement, follow?: LinkReader) {
  return readNode(element, type, follow) as PartNode<Name>;
}

function readNode(element: TypedElement, type: string, follow: LinkReader | undefined): AnyNode {
  const plan = nodePlanOf(type);
  const node: AnyNode = {};
  // Decided by the element's own prefix: "_x0041_" in an attribute becomes "A" under the prefix
  // "s", but stays as it is under "a".
  const isEscaped = hasEscapes(element.__prefix ?? "");
  const decode = (value: unknown) => (isEscaped && typeof value === "string" ? unescapeText(value) : value);
  /** Returns the name of the field that the child was stored in. */
  const take = (child: TypedElement): string => {
    const slot = plan.slots.get(`${child.__prefix}:${child.__tag}`);
    if (slot && fill(node, plan, slot, child, follow)) return slot.field.name;
    ((node.unsupported_ ??= {}).children_ ??= []).push(child);
    return "unsupported_";
  };

  for (const member in element) {
    const value = element[member];
    if (member === "__source") node.source_ = value;
    else if (member === "content") node.v_ = decode(value);
    else if (member === "children" || member.startsWith("__")) continue;
    else if (isPlainObject(value)) take(value);
    else if (plan.attributes.has(member)) node[plan.attributes.get(member)!] = decode(value);
    else ((node.unsupported_ ??= {}).attributes_ ??= {})[member] = value;
  }
  const order = element.children?.map(take);
  if (order && !isInOrder(order, plan)) node.order_ = order;
  // The rows go into a store instead of a plain node, so neither `follow` nor `addMissingFields`
  // runs for this type.
  if (type === SHEET_DATA) return CellStore.fromRows(node.row ?? []);

  // Nested nodes have already been through this step, and the fields set here exist before the
  // missing ones are added.
  if (plan.line.parts || plan.line.held) follow?.(type as NodeTypeName, node);
  return addMissingFields(node, plan);
}

/** Returns whether the field could store the complete child. */
function fill(node: AnyNode, { line }: NodePlan, { field, kind }: ChildSlot, child: TypedElement, follow?: LinkReader) {
  const { name, shape, isMixed } = field;
  if (shape === "value") {
    const value = child.val ?? line.values![kind.element.name];
    const saysMore = Object.keys(child).some((member) => !/^(val|__type|__tag|__prefix)$/.test(member));
    // Must reject before assigning anything, because the caller then keeps the whole child
    // elsewhere. A second child for the same field ends up there too.
    if (value === null || saysMore || name in node) return false;
    node[name] = typeof value === "string" ? unescapeText(value) : value;
    // A missing `val` gives the same field value as a written default, so the name is noted to
    // tell them apart.
    if (child.val === line.values![name] && child.__prefix === "s") (node.spelledOut_ ??= []).push(name);
  } else if (shape === "list") {
    // Fails the whole conversion instead of falling back to `unsupported_`.
    if (name === "colorTransforms" && child.__type !== kind.type) {
      throw new VError('Unsupported color modifier "{colorType}" with tag "{colorTag}"', {
        additional: { colorType: child.__type, colorTag: child.__tag },
      });
    }
    const item = readNode(child, kind.type, follow);
    if (isMixed) item.t_ = kind.name;
    (node[name] ??= []).push(name === line.texts ? toPlainText(item) : item);
  } else if (!(name in node)) node[name] = readNode(child, kind.type, follow);
  else if (wordListIncludes(name, line.joined)) node[name] = join(node[name], child, kind.type);
  else return false;
  return true;
}

/**
 * Merges a repeated child into the first one. Relies on the list being the first field in the
 * type's plan; only the items of `second` are taken over.
 */
function join(first: AnyNode, second: TypedElement, type: string): AnyNode {
  const [list] = nodePlanOf(type).fields.keys();
  const items = [...first[list!], ...readNode(second, type, undefined)[list!]];
  return addMissingFields({ ...first, [list!]: items }, nodePlanOf(type));
}

/**
 * Repeats are fine: with fields a and b, [a, a, b] passes, but [a, b, a] fails because index 1 is
 * followed by 0. Unsupported children count as last, so one before a known field also fails.
 */
function isInOrder(order: readonly string[], plan: NodePlan): boolean {
  if (order.every((name) => name === order[0])) return true;
  const names = [...plan.fields.keys(), "unsupported_"];
  return order.every((name, at) => at === 0 || names.indexOf(order[at - 1]!) <= names.indexOf(name));
}
