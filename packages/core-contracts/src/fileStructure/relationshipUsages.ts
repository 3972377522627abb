import { type OOJSON, withChildren } from "@zorvy/ooxml-transformer";
import { get, type TypedElement, type TypeName } from "@zorvy/xsd-types";

/** Called with the relationship id of a reference. Returns the new id, or `undefined` to keep it. */
export type UsageVisitor = (id: string) => string | undefined | void;

type Ids = Pick<ReadonlySet<string>, "has">;

const anyId: Ids = { has: () => true };

/**
 * Visits all references to relationships, or only those with certain ids, in an element and its descendants. Anything
 * that copies elements to another part needs this to copy their relationships, because models don't contain most
 * references.
 */
export function visitRelationshipUsages(element: TypedElement, visitor: UsageVisitor, ids = anyId): void {
  const { __source: source, children } = element;
  // `__source` contains alternative versions of the same content, so equal ids in all its branches are one reference.
  const visit = source ? oncePerId(visitor) : visitor;
  for (const member in element) {
    const value = element[member];
    if (typeof value === "string") {
      if (ids.has(value) && isRelationshipAttribute(element.__type, member)) element[member] = visit(value) ?? value;
    } else if (typeof value === "object" && value !== null && !Array.isArray(value) && member !== "__source") {
      visitRelationshipUsages(value as TypedElement, visit, ids);
    }
  }
  if (children) for (const child of children) visitRelationshipUsages(child, visit, ids);
  if (source) element.__source = visitedSource(source, ids, visit);
}

/** Returns the raw element with the ids from the visitor, or the same element if they are unchanged. */
function visitedSource(source: OOJSON, ids: Ids, visit: UsageVisitor): OOJSON {
  let copy: OOJSON | undefined;
  for (const name in source) {
    const value = source[name];
    if (typeof value !== "string" || !ids.has(value) || !isQualifiedRelationshipAttribute(name)) continue;
    const id = visit(value) ?? value;
    if (id !== value) (copy ??= { ...source })[name] = id;
  }
  return withChildren(copy ?? source, (child) => visitedSource(child, ids, visit));
}

/** Adds all relationship ids that a raw element and its descendants use. */
export function collectRelationshipIds(element: OOJSON, ids: Set<string>): void {
  for (const name in element) if (isQualifiedRelationshipAttribute(name)) ids.add(String(element[name]));
  if (element.c_) for (const child of element.c_) collectRelationshipIds(child, ids);
}

/** Returns the raw content with the ids from the visitor, which is called once for each id in a run. */
export function withOwnRelationships(element: OOJSON, ids: Ids, visitor: UsageVisitor): OOJSON {
  return withChildren(element, (child) =>
    element.t_ === "w:r" ? visitedSource(child, ids, oncePerId(visitor)) : withOwnRelationships(child, ids, visitor),
  );
}

function oncePerId(visitor: UsageVisitor): UsageVisitor {
  const answers = new Map<string, string>();
  return (id) => {
    if (!answers.has(id)) answers.set(id, visitor(id) ?? id);
    return answers.get(id);
  };
}

const relationshipAttributes = /^(id|embed|link|pict|dm|lo|qs|cs|blip|href|relid)$/;

/** Whether a member of a typed element is a relationship id. */
export function isRelationshipAttribute(type: string | undefined, member: string): boolean {
  const field = type?.includes(":") ? get(type as TypeName).attributes.get(member) : undefined;
  if (field) return isQualifiedRelationshipAttribute(`${field.prefix}:${field.name}`);
  return isQualifiedRelationshipAttribute(member) || (!type && relationshipAttributes.test(member));
}

function isQualifiedRelationshipAttribute(name: string): boolean {
  return name.startsWith("r:") || name === "o:relid";
}
