import { isPlainObject } from "@zorvy/utils";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { type AnyNode, type NodeField, nodeKindOf, nodePlanOf, SHEET_DATA } from "./NodePlan.ts";

/**
 * Returns a deep copy without ids, to be used next to the original. As nodes are immutable, `{ ...node }` is enough for
 * all other purposes.
 */
export function cloneFrom<Node>(node: Node, override: Partial<Node> = {}): Node {
  const copy = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(copy);
    if (!isPlainObject(value)) return value;
    return Object.fromEntries(
      Object.entries(value).flatMap(([name, held]) => (name === "_id" ? [] : [[name, copy(held)]])),
    );
  };
  return { ...(copy(node) as Node), ...override };
}

/** Whether a node is equivalent to a missing element. */
export function isEmpty<Name extends NodeTypeName>(type: Name, node: PartNode<Name>): boolean {
  const { fields } = nodePlanOf(type);
  return Object.entries(node as AnyNode).every(([name, value]) => {
    const field = fields.get(name);
    if (field?.shape === "list") return !value.length;
    if (field?.isAlways && field.shape === "node") return isEmpty(field.kinds[0]!.type as NodeTypeName, value);
    return name === "unsupported_" ? !value.children_?.length : !value || /^(count|id|_id|part_|order_)$/.test(name);
  });
}

/** The collections that the server's format omits while they are empty. */
const LEFT_OUT = /^(cols|mergeCells|cellStyles|dataValidations)$/;

/**
 * Converts a node to the format of the session server: each node has its `t_` and a correct `count`, and fields
 * that only exist in the model are omitted.
 */
export function toBEFormat<Name extends NodeTypeName>(type: Name, node: PartNode<Name>, kind: string): AnyNode {
  const { fields, counted } = nodePlanOf(type);
  const source: AnyNode = type === (SHEET_DATA as string) ? (node as AnyNode).toJSON() : node;
  const record: AnyNode = { t_: kind };
  const convert = (field: NodeField, item: any) => {
    const { type, name } = nodeKindOf(field, item)!;
    return toBEFormat(type as NodeTypeName, typeof item === "string" ? { t: { v_: item } } : item, name);
  };
  for (const [name, value] of Object.entries(source)) {
    const field = fields.get(name);
    if (name.endsWith("_") && name !== "v_") continue;
    if (!field || field.shape === "value") record[name] = value;
    else if (field.shape === "list") record[name] = Array.from(value, (item) => convert(field, item));
    else if (!LEFT_OUT.test(name) || !isEmpty(field.kinds[0]!.type as NodeTypeName, value)) {
      record[name] = convert(field, value);
    }
  }
  if (counted) record.count = source[counted].length;
  return record;
}
