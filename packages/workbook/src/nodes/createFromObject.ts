import { isPlainObject } from "@zorvy/utils";
import { CellStore } from "../cells/CellStore.ts";
import { InvalidValueError } from "../model/InvalidValueError.ts";
import type { NodeRecord, NodeTypeName, PartNode } from "../model/PartNode.ts";
import { StringList } from "../model/StringList.ts";
import { type AnyNode, type NodeField, type NodePlan, nodeKindOf, nodePlanOf, SHEET_DATA } from "./NodePlan.ts";

const NO_ITEMS: readonly never[] = Object.freeze([]);

/** Creates a node from the given fields, and adds the defaults for its type and for all nested nodes. */
export function createFromObject<Name extends NodeTypeName>(
  type: Name,
  record: NoInfer<NodeRecord<PartNode<Name>>> = {} as never,
): PartNode<Name> {
  return toNode(record, type, true) as PartNode<Name>;
}

/**
 * Converts a value, which can come from another user, for a field: to its node, its array or, with `asItem`, to an item
 * of its array. A node that was taken from the model isn't changed and gets no defaults. Throws if the value is
 * invalid.
 */
export function toFieldValue(value: unknown, field: NodeField, asItem = false, isNew = false): unknown {
  if (field.shape === "value") return toPlainValue(value, nodePlanOf(field.kinds[0]!.type), "val");
  if (value instanceof StringList) return value;
  if (field.shape === "list" && !asItem) {
    if (!Array.isArray(value))
      throw new InvalidValueError("{name} has to be a list", { additional: { name: field.name } });
    return value.map((item) => toFieldValue(item, field, true, isNew));
  }
  const isText = field.name === nodePlanOf("s:CT_Sst").line.texts;
  if (isText && typeof value === "string") return value;
  const kind = typeof value === "object" && value !== null && nodeKindOf(field, value);
  if (!kind) throw new InvalidValueError("No such node can stand in {name}", { additional: { name: field.name } });
  const node = toNode(value, kind.type, isNew);
  if (!field.isMixed) delete node.t_;
  return isText ? toPlainText(node) : node;
}

function toNode(given: AnyNode, type: string, isNew: boolean): AnyNode {
  if (type === SHEET_DATA && given instanceof CellStore) return given;
  if (!isPlainObject(given))
    throw new InvalidValueError("A node of {type} has to be a record", { additional: { type } });
  const plan = nodePlanOf(type);
  const record = isNew ? { ...plan.line.defaults, ...given } : given;
  const node: AnyNode = {};
  for (const name in record) {
    const value = record[name];
    const field = plan.fields.get(name);
    if (value === undefined || value === null) continue;
    if (field) node[name] = toFieldValue(value, field, false, isNew);
    else if (plan.plain.has(name)) node[name] = toPlainValue(value, plan, name);
  }
  return type === SHEET_DATA ? CellStore.fromRows(node.row ?? []) : addMissingFields(node, plan);
}

/** Throws if a value is invalid for a field that doesn't contain nodes. */
export function toPlainValue(value: unknown, { plain, entry }: NodePlan, name: string): unknown {
  if (plain.get(name)!(value)) return value;
  throw new InvalidValueError("{name} of {type} can't hold this", { additional: { name, type: entry.__type } });
}

/** Adds the fields that all nodes of a type have to a new node. */
export function addMissingFields(node: AnyNode, plan: NodePlan): AnyNode {
  const { texts } = plan.line;
  if (texts && !(node[texts] instanceof StringList)) node[texts] = StringList.of(node[texts] ?? []);
  for (const { name, shape, isAlways, kinds } of plan.fields.values()) {
    if (shape === "list") node[name] ??= NO_ITEMS;
    else if (isAlways) node[name] ??= shape === "value" ? plan.line.values![name] : toNode({}, kinds[0]!.type, false);
  }
  for (const name in plan.line.assumes) {
    const assumed = plan.line.assumes[name]!;
    node[name] = typeof assumed === "object" ? { ...assumed, ...node[name] } : (node[name] ?? assumed);
  }
  if (plan.hasText) node.v_ ??= "";
  if (plan.entry.__type === "s:CT_Cols") node.col = node.col.toSorted((a: AnyNode, b: AnyNode) => a.min - b.min);
  return node;
}

/** Returns the text of a shared string that has nothing else, otherwise its node. */
export function toPlainText(item: AnyNode): string | AnyNode {
  const { t, r, rPh, ...rest } = item;
  return t && !t.unsupported_ && !r.length && !rPh.length && !Object.keys(rest).length ? t.v_ : item;
}
