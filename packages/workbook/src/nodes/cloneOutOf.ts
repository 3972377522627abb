import { isRelationshipAttribute, visitRelationshipUsages } from "@zorvy/core-contracts";
import type { TypedElement } from "@zorvy/xsd-types";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { type AnyNode, kindOf, planOf } from "./NodePlan.ts";
import { cloneFrom } from "./nodeFunctions.ts";

/** Stands between the path of a part and one of its relationships' ids. No path has it. */
const OF = "#";

/**
 * Copies something out of a part with relationships, for any other part: wherever the copy names one, it says whose
 * that is. Saving gives the part that it has come to a relationship to the same thing. A new part has no path, and no
 * relationships.
 */
export function cloneOutOf<Name extends NodeTypeName>(
  part: string | undefined,
  type: Name,
  node: PartNode<Name>,
): PartNode<Name> {
  const copy = cloneFrom(node);
  return part ? renameRelationships(type, copy, (id) => (id && !id.includes(OF) ? part + OF + id : id)) : copy;
}

/** Gives what has been copied into a part the ids that `idOf` finds there for those of another part. */
export function settleCopies<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  idOf: (part: string, id: string) => string,
): PartNode<Name> {
  return renameRelationships(type, node, (id) => {
    const at = id.indexOf(OF);
    return at < 0 ? id : idOf(id.slice(0, at), id.slice(at + 1));
  });
}

/** Gives a node other ids wherever it names a relationship, also in what has no field. It doesn't enter other parts. */
function renameRelationships<Name extends NodeTypeName>(
  type: Name,
  node: PartNode<Name>,
  rename: (id: string) => string,
): PartNode<Name> {
  return renamed(type, node, rename) as PartNode<Name>;
}

function renamed(type: string, node: AnyNode, rename: (id: string) => string): AnyNode {
  const { attributes, fields } = planOf(type);
  const changes: AnyNode = {};
  for (const [member, name] of attributes) {
    if (typeof node[name] === "string" && isRelationshipAttribute(type, member)) changes[name] = rename(node[name]);
  }
  for (const field of fields.values()) {
    const held = node[field.name];
    if (held === undefined || field.shape === "value" || !field.kinds[0]!.element) continue;
    const within = (item: AnyNode) => renamed(kindOf(field, item)!.type, item, rename);
    if (field.shape === "node") changes[field.name] = within(held);
    else {
      const items = held.map(within);
      if (items.some((item: AnyNode, at: number) => item !== held[at])) changes[field.name] = items;
    }
  }
  if (node.unsupported_ || node.source_) Object.assign(changes, renamedRaw(type, node, rename));
  return Object.keys(changes).some((name) => changes[name] !== node[name]) ? { ...node, ...changes } : node;
}

/** The changes of what a node keeps as the file had it. */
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
