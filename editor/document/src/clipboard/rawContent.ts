import { collectRelationshipIds, visitRelationshipUsages } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "@zorvy/zizove";
import { unrepeatable } from "../instructions/snapshots.ts";
import { isParagraph, nodesIn, ownProps } from "./Fragment.ts";

/**
 * Looks into what snapshots keep of a file as it came. An element there is a typed one, or one that nothing has read.
 */

/** A package numbers the namespaces that have no fixed prefix, and in another one the numbers mean nothing. */
const packageName = /^unk\d+(:|$)/;

/** The name of an element without its prefix. */
export function tagOf(element: Snapshot | undefined, key = ""): string {
  return String(element?.__tag ?? element?.t_ ?? key).replace(/.*:/, "");
}

/** Shows all records within a value, each before those in it. One without a name is called as its owner calls it. */
export function visitElements(value: unknown, visit: (element: Snapshot, tag: string) => void, key = ""): void {
  if (typeof value !== "object" || value === null) return;
  const isList = Array.isArray(value);
  if (!isList) visit(value, tagOf(value, key));
  for (const [name, inner] of Object.entries(value)) visitElements(inner, visit, isList ? key : name);
}

/**
 * Visits the relationships that a picture or a raw node names: of its image, of effects on that, of where a click
 * leads. The ids that the visitor returns take their places.
 */
export function visitRelationships(leaf: Snapshot, visitor: (id: string) => string | void): void {
  if (!leaf.drawing && !leaf.usedRelationshipIds) return;
  const visit = (id: string) => visitor(id) ?? id;
  for (const node of [leaf, ...(leaf.figure ? nodesIn([leaf.figure]) : [])]) {
    for (const key of ["embed", "link"]) if (node[key]) node[key] = visit(node[key]);
    for (const raw of [node.unsupported, node.drawing?.unsupported]) if (raw) visitRelationshipUsages(raw, visit);
  }
  if (leaf.usedRelationshipIds) leaf.usedRelationshipIds = leaf.usedRelationshipIds.map(visit);
}

export function relationshipIdsOf(leaf: Snapshot): string[] {
  const ids = new Set<string>();
  visitRelationships(leaf, (id) => void ids.add(id));
  return [...ids].filter(Boolean);
}

/** Whether a leaf is a reference to a footnote or an endnote, or has one. */
export function refersToNote({ unsupported }: Snapshot): boolean {
  let isFound = false;
  visitElements(unsupported, (_, tag) => (isFound ||= /^(foot|end)noteReference$/.test(tag)));
  return isFound;
}

/** Leaves out the layers of a picture that were made of something which isn't here. */
export function dropBrokenExtensions(leaf: Snapshot): void {
  const isBroken = (element: Snapshot) => {
    const ids = new Set<string>();
    if (element.t_) collectRelationshipIds(element as OOJSON, ids);
    else visitRelationshipUsages(element as TypedElement, (id) => void ids.add(id));
    return ids.has("");
  };
  visitElements([leaf.unsupported, leaf.drawing?.unsupported], (element) => {
    for (const [key, value] of Object.entries(element)) {
      if (Array.isArray(value)) element[key] = value.filter((inner) => tagOf(inner) !== "ext" || !isBroken(inner));
    }
  });
}

/** The text box or the note that shows with a leaf. */
export function asidesOf({ figure, ownNote }: Snapshot): Snapshot[] {
  return [figure, ownNote].filter(Boolean);
}

/** The records by which the paragraphs of a text box or a note name their lists, as far as they show. */
export function listsAside(leaf: Snapshot): Snapshot[] {
  return nodesIn(asidesOf(leaf)).flatMap(({ styles }) => styles?.ownStyles?.pPr?.numPr ?? []);
}

/** Lets the paragraphs of a text box or a note name other lists, both where they show and where they are saved. */
export function renumberAsides(leaf: Snapshot, listFor: (numId: number) => number | undefined): void {
  for (const numPr of listsAside(leaf)) numPr.numId &&= listFor(numPr.numId) ?? 0;
  visitElements(leaf.figure && leaf.unsupported, (element, tag) => {
    for (const key of tag === "numId" ? ["val", "w:val"].filter((key) => key in element) : []) {
      const numId = listFor(Number(element[key])) ?? 0;
      element[key] = typeof element[key] === "string" ? String(numId) : numId;
    }
  });
}

/**
 * Lets what a leaf keeps raw, and the text box or the note that it shows, name other styles. A name for which
 * `styleFor` has nothing is taken out.
 */
export function renameRawStyles(leaf: Snapshot, styleFor: (id: string) => string | undefined): void {
  const keeps = (inner: Snapshot | undefined, name: string) => {
    if (!/^(p|r|tbl)Style$/.test(tagOf(inner, name))) return true;
    const key = "w:val" in inner! ? "w:val" : "val";
    inner![key] = styleFor(inner![key]);
    return inner![key] !== undefined;
  };
  visitElements(leaf.unsupported, (element) => {
    for (const [key, value] of Object.entries(element)) {
      if (Array.isArray(value)) element[key] = value.filter((inner) => keeps(inner, key));
      else if (!keeps(value, key)) delete element[key];
    }
  });
  renameStylesIn(asidesOf(leaf), styleFor);
}

/** Lets the paragraphs of a shape that name no style name this one, both where they show and where they are saved. */
export function nameStyleInShape({ figure, unsupported }: Snapshot, styleId: string): void {
  for (const paragraph of nodesIn([figure]).filter(isParagraph)) ownProps(paragraph, "pPr").styleId ??= styleId;
  visitElements(unsupported, (element) => {
    if (element.t_ !== "w:p" && !(element.__prefix === "w" && element.__tag === "p")) return;
    const properties = firstChild(element, "pPr");
    firstChild(properties, "pStyle")["w:val"] ??= styleId;
  });
}

/** The child that comes first wherever it is present. It is made where it isn't. */
function firstChild(element: Snapshot, tag: string): Snapshot {
  const children: Snapshot[] = (element[element.t_ ? "c_" : "children"] ??= []);
  const present = children.find((child) => tagOf(child) === tag);
  if (present) return present;
  const added = element.t_ ? { t_: `w:${tag}` } : { __type: element.__type, __tag: tag, __prefix: "w" };
  children.unshift(added);
  return added;
}

/** Lets some nodes and all below them name other styles. */
export function renameStylesIn(nodes: readonly Snapshot[], styleFor: (id: string) => string | undefined): void {
  for (const node of nodesIn(nodes)) {
    renameRawStyles(node, styleFor);
    for (const { styles } of [node, node.tail ?? {}]) {
      for (const group of Object.values<Snapshot>(styles?.ownStyles ?? {}))
        if (group?.styleId) group.styleId = styleFor(group.styleId);
    }
  }
}

/** Takes from a node what a file says of one element and of no other. */
export function dropUnrepeatable({ unsupported = {} }: Snapshot): void {
  for (const key of Object.keys(unsupported))
    if (unrepeatable.includes(key.replace(/.*:/, ""))) delete unsupported[key];
}

/** Whether a prefix, or a name with one, means the same in every file. */
export function isPortable(name: string | undefined): boolean {
  return !packageName.test(name ?? "");
}

/** Takes out the elements and attributes whose names mean something only in their own file. */
export function dropUnportable(raw: unknown): void {
  visitElements(raw, (element) => {
    for (const [key, value] of Object.entries(element)) {
      if (!isPortable(key)) delete element[key];
      else if (Array.isArray(value)) element[key] = value.filter((inner) => isPortable(inner?.__tag ?? inner?.t_));
    }
  });
}
