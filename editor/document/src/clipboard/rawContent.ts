import { collectRelationshipIds, visitRelationshipUsages } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "@zorvy/zizove";
import { uniqueKeys } from "../instructions/snapshots.ts";
import { ensureOwnProps, isParagraph, withDescendants } from "./Fragment.ts";

/** Functions for the raw file data in snapshots. An element there is either typed or unparsed. */

/** Matches generated prefixes of namespaces, which are only valid in their own package. */
const packageName = /^unk\d+(:|$)/;

/** Returns the name of an element without its prefix. */
export function localNameOf(element: Snapshot | undefined, key = ""): string {
  return String(element?.__tag ?? element?.t_ ?? key).replace(/.*:/, "");
}

/** Visits all records in a value, parents first. For a record without a name, `tag` is the key of its owner. */
export function visitElements(value: unknown, visit: (element: Snapshot, tag: string) => void, key = ""): void {
  if (typeof value !== "object" || value === null) return;
  const isList = Array.isArray(value);
  if (!isList) visit(value, localNameOf(value, key));
  for (const [name, inner] of Object.entries(value)) visitElements(inner, visit, isList ? key : name);
}

/**
 * Visits the ids of the relationships that a picture or a raw node uses for its image, its effects or its link. Each id
 * is replaced by the visitor's result, if there is one.
 */
export function visitRelationships(leaf: Snapshot, visitor: (id: string) => string | void): void {
  if (!leaf.drawing && !leaf.usedRelationshipIds) return;
  const visit = (id: string) => visitor(id) ?? id;
  for (const node of [leaf, ...(leaf.figure ? withDescendants([leaf.figure]) : [])]) {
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

/** Whether a node refers to a footnote or endnote, directly or in its contents. */
export function refersToNote({ unsupported }: Snapshot): boolean {
  let isFound = false;
  visitElements(unsupported, (_, tag) => (isFound ||= /^(foot|end)noteReference$/.test(tag)));
  return isFound;
}

/** Removes picture effects that depend on missing data. */
export function removeBrokenEffects(leaf: Snapshot): void {
  const isBroken = (element: Snapshot) => {
    const ids = new Set<string>();
    if (element.t_) collectRelationshipIds(element as OOJSON, ids);
    else visitRelationshipUsages(element as TypedElement, (id) => void ids.add(id));
    return ids.has("");
  };
  visitElements([leaf.unsupported, leaf.drawing?.unsupported], (element) => {
    for (const [key, value] of Object.entries(element)) {
      if (Array.isArray(value))
        element[key] = value.filter((inner) => localNameOf(inner) !== "ext" || !isBroken(inner));
    }
  });
}

/** Returns the text box or note that belongs to a node. */
export function notesAndTextBoxesOf({ figure, ownNote }: Snapshot): Snapshot[] {
  return [figure, ownNote].filter(Boolean);
}

/** Returns the records by which the visible paragraphs of a text box or note refer to their lists. */
export function listRecordsOfNotes(leaf: Snapshot): Snapshot[] {
  return withDescendants(notesAndTextBoxesOf(leaf)).flatMap(({ styles }) => styles?.ownStyles?.pPr?.numPr ?? []);
}

/** Changes the list ids in a text box or note, both in its visible paragraphs and in its raw data. */
export function renumberListsInNotes(leaf: Snapshot, listFor: (numId: number) => number | undefined): void {
  for (const numPr of listRecordsOfNotes(leaf)) numPr.numId &&= listFor(numPr.numId) ?? 0;
  visitElements(leaf.figure && leaf.unsupported, (element, tag) => {
    for (const key of tag === "numId" ? ["val", "w:val"].filter((key) => key in element) : []) {
      const numId = listFor(Number(element[key])) ?? 0;
      element[key] = typeof element[key] === "string" ? String(numId) : numId;
    }
  });
}

/**
 * Changes the style ids in a node's raw data and in its text box or note. Removes a reference if `styleFor` returns
 * `undefined`.
 */
export function renameRawStyles(leaf: Snapshot, styleFor: (id: string) => string | undefined): void {
  const keeps = (inner: Snapshot | undefined, name: string) => {
    if (!/^(p|r|tbl)Style$/.test(localNameOf(inner, name))) return true;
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
  renameStylesIn(notesAndTextBoxesOf(leaf), styleFor);
}

/** Sets the style of all paragraphs in a shape that have none, both in its visible paragraphs and in its raw data. */
export function nameStyleInShape({ figure, unsupported }: Snapshot, styleId: string): void {
  for (const paragraph of withDescendants([figure]).filter(isParagraph))
    ensureOwnProps(paragraph, "pPr").styleId ??= styleId;
  visitElements(unsupported, (element) => {
    if (element.t_ !== "w:p" && !(element.__prefix === "w" && element.__tag === "p")) return;
    const properties = firstChild(element, "pPr");
    firstChild(properties, "pStyle")["w:val"] ??= styleId;
  });
}

/** Returns the child that must be the first one. Creates it if it's missing. */
function firstChild(element: Snapshot, tag: string): Snapshot {
  const children: Snapshot[] = (element[element.t_ ? "c_" : "children"] ??= []);
  const present = children.find((child) => localNameOf(child) === tag);
  if (present) return present;
  const added = element.t_ ? { t_: `w:${tag}` } : { __type: element.__type, __tag: tag, __prefix: "w" };
  children.unshift(added);
  return added;
}

/** Changes the style ids of nodes and their descendants. */
export function renameStylesIn(nodes: readonly Snapshot[], styleFor: (id: string) => string | undefined): void {
  for (const node of withDescendants(nodes)) {
    renameRawStyles(node, styleFor);
    for (const { styles } of [node, node.tail ?? {}]) {
      for (const group of Object.values<Snapshot>(styles?.ownStyles ?? {}))
        if (group?.styleId) group.styleId = styleFor(group.styleId);
    }
  }
}

/** Removes data that only one element of a file can have. */
export function removeUniqueData({ unsupported = {} }: Snapshot): void {
  for (const key of Object.keys(unsupported)) if (uniqueKeys.includes(key.replace(/.*:/, ""))) delete unsupported[key];
}

/** Whether a prefix, or a name with one, has the same meaning in every file. */
export function isPortable(name: string | undefined): boolean {
  return !packageName.test(name ?? "");
}

/** Removes elements and attributes whose names are only valid in their own file. */
export function removeUnportableData(raw: unknown): void {
  visitElements(raw, (element) => {
    for (const [key, value] of Object.entries(element)) {
      if (!isPortable(key)) delete element[key];
      else if (Array.isArray(value)) element[key] = value.filter((inner) => isPortable(inner?.__tag ?? inner?.t_));
    }
  });
}
