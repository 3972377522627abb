/*
 * Edits the nodes of a document in place and hands back the instructions that reverse each edit.
 * Splits and unions are counterparts: the rollback of one is the other, followed by field updates
 * where a union has dropped fields that differ. Insertion and deletion pair up in the same way,
 * while text changes are reversed by text changes. The helpers at the end resolve paths and throw
 * if one leads nowhere or to the wrong kind of element, so the operations can rely on what they
 * get.
 */
import { isEqual, isPlainObject, VError } from "@zorvy/utils";
import { conversionError, FORBIDDEN_FIELDS, isIndexBelow, mergeError, notFoundError } from "../execution/elements.ts";
import {
  containingList,
  type DocumentFile,
  type DocumentNode,
  type DocumentPath,
  findElementByPath,
  nextSiblingPath,
} from "./DocumentFile.ts";
import type { DocumentInstruction, InstructionOf, TextChange } from "./DocumentInstruction.ts";

// Each of these functions validates everything before it changes anything, and returns its rollback.

export function updateElement(file: DocumentFile, instruction: InstructionOf<"ue">): DocumentInstruction[] {
  const { path, prop, v, merge } = instruction;
  const holder = findElementByPath(file, path);
  // In a list, just an existing index can be updated, whereas an object also accepts new fields.
  const isField = Array.isArray(holder)
    ? isIndexBelow(prop, holder.length)
    : isPlainObject(holder) && !FORBIDDEN_FIELDS.includes(`${prop}`);
  if (!isField) throw notFoundError(path);
  if (merge && !isPlainObject(v)) throw mergeError(instruction);
  // Taking the entry out moves the later ones up, where `delete` would leave a hole in the list.
  if (v === undefined && Array.isArray(holder)) return deleteElement(file, [...path, Number(prop)]);
  const old = Object.hasOwn(holder, prop) ? holder[prop] : undefined;
  if (v === undefined) delete holder[prop];
  else holder[prop] = structuredClone(merge ? { ...old, ...(v as object) } : v);
  // The merge is shallow, but the rollback has the complete old value: merging `{ ind: 1 }` into
  // `{ jc: "right" }` is undone by setting `{ jc: "right" }` again, which also drops `ind`. If
  // there was no old value, `v` is absent and undoing removes the field.
  return [{ t: "ue", path, prop, ...(old !== undefined && { v: old }) }];
}

export function insertElement(file: DocumentFile, path: DocumentPath, content: unknown): DocumentInstruction[] {
  const list = containingList(file, path);
  if (!list) throw new VError("Path {path} parent not found", { additional: { path } });
  // A string is parsed as JSON. An object is copied, so that later edits of the tree don't reach
  // into the instruction that brought it.
  const element = typeof content === "string" ? JSON.parse(content) : structuredClone(content);
  if (!isPlainObject(element)) throw conversionError(content);
  // The index may equal the length, which appends the element.
  if (!isIndexBelow(path.at(-1), list.length + 1)) throw new VError("Add new element failed");
  list.splice(Number(path.at(-1)), 0, element);
  return [{ t: "de", path }];
}

export function deleteElement(file: DocumentFile, path: DocumentPath): DocumentInstruction[] {
  const list = containingList(file, path);
  if (!list || !isIndexBelow(path.at(-1), list.length)) throw notFoundError(path);
  // Contains the removed element itself, which `insertElement` copies when it is put back.
  return [{ t: "ie", path, content: list.splice(Number(path.at(-1)), 1)[0] }];
}

/** The position of each change refers to the text after the previous change. */
export function changeText(
  file: DocumentFile,
  path: DocumentPath,
  changes: readonly TextChange[],
): DocumentInstruction[] {
  const node = textAt(file, path);
  const back: TextChange[] = [];
  let text = node.v_ ?? "";
  for (const { p, length, text: inserted } of changes) {
    // Both limits refer to the text as changed so far. In "ab", position 1 allows a length of 0 or
    // 1.
    if (!isIndexBelow(p, text.length + 1) || !isIndexBelow(length, text.length - p + 1)) {
      throw new VError("Text by path {path} has no such position", { additional: { path } });
    }
    // Collected back to front, as the last change must be undone first. Inserting "x" at 1 into
    // "ab" gives "axb", and is reversed by removing 1 character at 1.
    back.unshift({ p, length: inserted.length, text: text.slice(p, p + length) });
    text = text.slice(0, p) + inserted + text.slice(p + length);
  }
  // Written after all changes have passed, so a bad one leaves the node as it was.
  node.v_ = text;
  return [{ t: "delta", path, changes: back }];
}

export function runSplitText(file: DocumentFile, path: DocumentPath, position: number): DocumentInstruction[] {
  const node = textAt(file, path);
  const siblings = siblingsOf(file, path, "Text parent not found or invalid");
  // A negative position counts as 0, and one beyond the end makes the second text empty.
  const [text, at] = [node.v_ ?? "", Math.max(0, position)];
  siblings.splice(Number(path.at(-1)) + 1, 0, { ...structuredClone(node), v_: text.slice(at) });
  node.v_ = text.slice(0, at);
  return [{ t: "unt", path, oldTextLength: text.length }];
}

export function runUnionText(file: DocumentFile, path: DocumentPath): DocumentInstruction[] {
  const node = textAt(file, path);
  const text = node.v_ ?? "";
  const next = takeNext(file, path, "Text parent not found or invalid");
  node.v_ = text + (next.v_ ?? "");
  // The split comes first, because the field updates address the element it creates. Uniting "ab"
  // and "c" is reversed by a split at 2.
  return [{ t: "spt", path, p: text.length }, ...restoreFields(node, next, nextSiblingPath(path))];
}

/**
 * Moves the child at the path and all following ones to a copy of their parent. The copy is empty if the path is after
 * the last child.
 */
export function runSplitElement(file: DocumentFile, path: DocumentPath): DocumentInstruction[] {
  const parentPath = path.slice(0, -1);
  const parent: DocumentNode | undefined = findElementByPath(file, parentPath);
  // The index may equal the number of children. If the parent has no list of children, the bound
  // is 0 and no index passes.
  if (!isIndexBelow(path.at(-1), (parent?.c_?.length ?? -1) + 1)) {
    // Throws first if the path leads nowhere, so the messages below are about elements that exist
    // but can't be split off.
    elementAt(file, path);
    throw new VError(parent?.c_ ? "Attempt to split property" : "Parent not found or invalid");
  }
  const siblings = siblingsOf(file, parentPath, "Parent of parent not found or invalid");
  // `children` is the parent's own array, so the `splice` below shortens the parent and fills the
  // copy in one step.
  const { c_: children = [], ...fields } = parent!;
  const childrenCount = children.length;
  siblings.splice(Number(parentPath.at(-1)) + 1, 0, {
    ...structuredClone(fields),
    c_: children.splice(Number(path.at(-1))),
  });
  return [{ t: "une", path: parentPath, childrenCount }];
}

export function runUnionElements(file: DocumentFile, path: DocumentPath): DocumentInstruction[] {
  const node = elementAt(file, path);
  const next = takeNext(file, path, "Element parent not found or invalid");
  // The old length is where the rollback splits again: for an element at [0] with 3 children, the
  // path is [0, 3].
  const children = node.c_ ?? [];
  node.c_ = [...children, ...(next.c_ ?? [])];
  return [{ t: "spe", path: [...path, children.length] }, ...restoreFields(node, next, nextSiblingPath(path))];
}

/** Restores the second element's own fields, because the split gives it those of the first. */
function restoreFields(first: DocumentNode, second: DocumentNode, path: DocumentPath): DocumentInstruction[] {
  // `c_` and `v_` are left out because the split divides them itself. A field that just the first
  // element has gives an update without `v`, which removes it from the restored one.
  return Object.keys({ ...first, ...second })
    .filter((prop) => prop !== "c_" && prop !== "v_" && !isEqual(first[prop], second[prop]))
    .map((prop) => ({ t: "ue", path, prop, ...(second[prop] !== undefined && { v: second[prop] }) }));
}

function takeNext(file: DocumentFile, path: DocumentPath, withoutParent: string): DocumentNode {
  const siblings = siblingsOf(file, path, withoutParent);
  const index = Number(path.at(-1));
  const [{ t_: expected }, next] = [siblings[index]!, siblings[index + 1]];
  if (!next) throw new VError("Next element to union not found");
  // The next element is taken out only if the kinds agree; two elements without a kind match as
  // well.
  if (next.t_ === expected) return siblings.splice(index + 1, 1)[0]!;
  throw new VError("Next element type expected to be {expected} but was {actual}", {
    additional: { expected, actual: next.t_ },
  });
}

function siblingsOf(file: DocumentFile, path: DocumentPath, message: string): DocumentNode[] {
  const siblings = containingList(file, path);
  // The path must name an existing entry, while `insertElement` also accepts the place after the
  // last one.
  if (!siblings || !isIndexBelow(path.at(-1), siblings.length)) throw new VError(message);
  return siblings;
}

function elementAt(file: DocumentFile, path: DocumentPath): DocumentNode {
  const node = findElementByPath(file, path);
  if (!isPlainObject(node)) throw new VError("Target element not found: {path}", { additional: { path } });
  return node;
}

/**
 * Checks the kind but not `v_`, which can be missing; callers then use an empty text.
 */
function textAt(file: DocumentFile, path: DocumentPath): DocumentNode {
  const node = elementAt(file, path);
  if (node.t_ === "t") return node;
  throw new VError("Target element type expected to be t (text) but was {type}", { additional: { type: node.t_ } });
}
