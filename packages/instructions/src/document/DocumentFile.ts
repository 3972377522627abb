import { isPlainObject } from "@zorvy/utils";

/** Either child indexes starting from the body, or field names and indexes starting from the file. */
export type DocumentPath = readonly (string | number)[];

/** An element as plain data: its kind ("p", "t", "wp_anchor"), its children or text, and its other fields. */
export interface DocumentNode {
  t_?: string;
  c_?: DocumentNode[];
  v_?: string;
  [field: string]: any;
}

/** A text document as instructions of a session see it. They modify it in place. */
export interface DocumentFile {
  readonly info: { readonly type: "document" };
  readonly document: { readonly body: DocumentNode };
  sections: Record<string, { readonly id: string; c_: SecuredPiece[] }>;
}

/** A range of content that is hidden from some editors. */
export interface SecuredPiece {
  /** Set if the content is hidden from this editor, who only has the placeholder. */
  readonly t_?: "placeholderPiece";
  readonly s: DocumentPath;
  readonly e: DocumentPath;
  readonly ph: Placeholder;
}

/** Replaces hidden content, and has the same height. */
export interface Placeholder extends DocumentNode {
  /** The number of elements in the body that it replaces. 1 by default. */
  span?: number;
  content: { readonly phlHeights: readonly number[]; readonly objects: Readonly<Record<string, FloatingDrawing>> };
}

export interface FloatingDrawing {
  readonly type: "shape" | "picture";
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotate: number;
  readonly relativeHeight: number;
}

export function isBodyPath(path: DocumentPath): boolean {
  return typeof path[0] === "number";
}

/**
 * Returns the value at a path. Paths can come from other users, so only own properties of nodes and arrays are
 * followed.
 */
export function findElementByPath(file: DocumentFile, path: DocumentPath): any {
  return path.length ? follow(isBodyPath(path) ? file.document.body : file, path) : undefined;
}

/** Returns the array that the last step of a path is an index of: the children of a node, or one of its fields. */
export function containingList(file: DocumentFile, path: DocumentPath): DocumentNode[] | undefined {
  const parent = follow(isBodyPath(path) ? file.document.body : file, path.slice(0, -1));
  const list = Array.isArray(parent) ? parent : parent?.c_;
  return Array.isArray(list) ? list : undefined;
}

export function nextSiblingPath(path: DocumentPath): DocumentPath {
  return path.with(-1, Number(path.at(-1)) + 1);
}

function follow(root: unknown, path: DocumentPath): any {
  return path.reduce((node: any, step) => {
    const holder = isPlainObject(node) && typeof step === "number" ? node.c_ : node;
    return typeof holder === "object" && holder !== null && Object.hasOwn(holder, step) ? holder[step] : undefined;
  }, root);
}
