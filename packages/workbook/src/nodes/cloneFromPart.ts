import { isRelationshipAttribute, visitRelationshipUsages } from "@zorvy/core-contracts";
import type { TypedElement } from "@zorvy/xsd-types";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { type AnyNode, nodeKindOf, nodePlanOf } from "./NodePlan.ts";
import { cloneFrom } from "./nodeFunctions.ts";

/** Separates the path of a part from the id of one of its relationships. Paths never contain this character. */
const OF = "#";

/**
 * Copies a node from a part with relationships for use in any other part. Relationship ids in the copy are prefixed
 * with the path of the original part, and resolved when the workbook is saved. `part` is `undefined` for a new part,
 * which has no relationships yet.
 */
export function cloneFromPart<Name extends NodeTypeName>(
  part: string | undefined,
  type: Name,
  node: PartNode<Name>,
): PartNode<Name> {
  const copy = cloneFrom(node);
  return part ? renameRelationships(type, copy, (id) => (id && !id.includes(OF) ? part + OF + id : id)) : copy;
}

/**
 * Replaces the prefixed relationship ids of copied nodes with ids that are valid in their part. `idOf` returns these.
 */
export function resolveCopiedRelationships<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  idOf: (part: string, id: string) => string,
): PartNode<Name> {
  return renameRelationships(type, node, (id) => {
    const at = id.indexOf(OF);
    return at < 0 ? id : idOf(id.slice(0, at), id.slice(at + 1));
  });
}

/** Replaces all relationship ids in a node, including those in unsupported content, but not in other parts. */
function renameRelationships<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  rename: (id: string) => string,
): PartNode<Name> {
  return renamed(type, node, rename) as PartNode<Name>;
}

function renamed(type: string, node: AnyNode, rename: (id: string) => string): AnyNode {
  const { attributes, fields } = nodePlanOf(type);
  const changes: AnyNode = {};
  for (const [member, name] of attributes) {
    if (typeof node[name] === "string" && isRelationshipAttribute(type, member)) changes[name] = rename(node[name]);
  }
  for (const field of fields.values()) {
    const held = node[field.name];
    if (held === undefined || field.shape === "value" || !field.kinds[0]!.element) continue;
    const within = (item: AnyNode) => renamed(nodeKindOf(field, item)!.type, item, rename);
    if (field.shape === "node") changes[field.name] = within(held);
    else {
      const items = held.map(within);
      if (items.some((item: AnyNode, at: number) => item !== held[at])) changes[field.name] = items;
    }
  }
  if (node.unsupported_ || node.source_) Object.assign(changes, renamedRaw(type, node, rename));
  return Object.keys(changes).some((name) => changes[name] !== node[name]) ? { ...node, ...changes } : node;
}

/** Returns the changes of a node's unsupported content. */
function renamedRaw(type: string, { unsupported_: raw, source_: source }: AnyNode, rename: (id: string) => string) {
  let isSame = true;
  const element: TypedElement = structuredClone({
    __type: type,
    ...raw?.attributes_,
    ...(raw?.children_ && { children: raw.children_ }),
    ...(source && { __source: source }),
  });
  visitRelationshipUsages(element, (id) => {
    const newId = rename(id);
    isSame &&= newId === id;
    return newId;
  });
  if (isSame) return undefined;
  const { __type, children: children_, __source: source_, ...attributes_ } = element;
  return {
    ...(raw && { unsupported_: { ...(children_ && { children_ }), ...(raw.attributes_ && { attributes_ }) } }),
    ...(source_ && { source_ }),
  };
}
