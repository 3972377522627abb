import { walkStrings } from "@zorvy/utils";
import type { Snapshot } from "@zorvy/zizove";
import { unrepeatable } from "../instructions/snapshots.ts";
import { nodesIn } from "./Fragment.ts";

/** Looks into what snapshots keep of a file as it came. An element there is a typed one, or one that nothing has read. */

const relationshipKey = /^(r:\w+|o:relid|embed|link|id)$/;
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

/** The relationships that a picture or a raw node refers to: of its image, and of where a click on it leads. */
export function relationshipIdsOf(leaf: Snapshot, exists: (id: string) => unknown): string[] {
  const ids = new Set<string>(leaf.usedRelationshipIds);
  if (leaf.drawing) walkStrings(leaf, (text, _, path) => void (relationshipKey.test(path.at(-1)!) && ids.add(text)));
  return [...ids].filter(exists);
}

export function renameRelationship(leaf: Snapshot, id: string, newId: string): void {
  walkStrings(leaf, (text, replace, path) => {
    if (text === id && (relationshipKey.test(path.at(-1)!) || path[0] === "usedRelationshipIds")) replace(newId);
  });
}

/** The records by which the paragraphs of a text box name their lists, as far as they show. */
export function listsInFigure({ figure }: Snapshot): Snapshot[] {
  return figure ? nodesIn([figure]).flatMap(({ styles }) => styles?.ownStyles?.pPr?.numPr ?? []) : [];
}

/** Lets the paragraphs of a text box name other lists, both where they show and where they are saved. */
export function renumberFigure(leaf: Snapshot, listFor: (numId: number) => number | undefined): void {
  for (const numPr of listsInFigure(leaf)) numPr.numId &&= listFor(numPr.numId) ?? 0;
  visitElements(leaf.figure && leaf.unsupported, (element, tag) => {
    for (const key of tag === "numId" ? ["val", "w:val"].filter((key) => key in element) : []) {
      const numId = listFor(Number(element[key])) ?? 0;
      element[key] = typeof element[key] === "string" ? String(numId) : numId;
    }
  });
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
