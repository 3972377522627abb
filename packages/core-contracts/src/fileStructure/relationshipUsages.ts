import { type OOJSON, withChildren } from "@zorvy/ooxml-transformer";
import { get, type TypedElement, type TypeName } from "@zorvy/xsd-types";

/** Told of an id at one place; returns the id that stands there from now on, or nothing to leave it. */
export type UsageVisitor = (id: string) => string | undefined | void;

type Ids = Pick<ReadonlySet<string>, "has">;

const anyId: Ids = { has: () => true };

/**
 * Finds where an element, or anything in it, names a relationship, or one of the given ones. Whatever is copied into
 * another part takes its relationships along by this, since much of what names them has no place in a model.
 */
export function visitRelationshipUsages(element: TypedElement, visitor: UsageVisitor, ids = anyId): void {
  const { __source: source, children } = element;
  // What an element stands for in the file shows the same pictures once more: all branches are one place.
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

/** The raw element with the ids that the visitor returns: itself when they are the same. */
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

/** Adds every relationship id that a raw element names, itself or in what it holds. */
export function collectRelationshipIds(element: OOJSON, ids: Set<string>): void {
  for (const name in element) if (isQualifiedRelationshipAttribute(name)) ids.add(String(element[name]));
  if (element.c_) for (const child of element.c_) collectRelationshipIds(child, ids);
}

/**
 * The raw content with other ids where the visitor returns some. It is asked once about each drawing or object that
 * names an id.
 */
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

/** Whether a member of a typed element holds the id of a relationship. */
export function isRelationshipAttribute(type: string | undefined, member: string): boolean {
  const field = type?.includes(":") ? get(type as TypeName).attributes.get(member) : undefined;
  if (field) return isQualifiedRelationshipAttribute(`${field.prefix}:${field.name}`);
  return isQualifiedRelationshipAttribute(member) || (!type && relationshipAttributes.test(member));
}

function isQualifiedRelationshipAttribute(name: string): boolean {
  return name.startsWith("r:") || name === "o:relid";
}
