import { isPlainObject } from "@zorvy/utils";

/** Child indexes from the body on, or fields and indexes from the file. */
export type DocumentPath = readonly (string | number)[];

/** An element as plain data: its kind ("p", "t", "wp_anchor"), its children or its text, and its other fields. */
export interface DocumentNode {
  t_?: string;
  c_?: DocumentNode[];
  v_?: string;
  [field: string]: any;
}

/** A text document as the instructions of a session see it. They change it in place. */
export interface DocumentFile {
  readonly info: { readonly type: "document" };
  readonly document: { readonly body: DocumentNode };
  sections: Record<string, { readonly id: string; c_: SecuredPiece[] }>;
}

/** A stretch of content that some editors must not see. */
export interface SecuredPiece {
  /** This editor is one of them, and has only the placeholder. */
  readonly t_?: "placeholderPiece";
  readonly s: DocumentPath;
  readonly e: DocumentPath;
  readonly ph: Placeholder;
}

/** What stands for hidden content, as high as that is. */
export interface Placeholder extends DocumentNode {
  /** How many elements of the body it stands for, if not one. */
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

export function isRelative(path: DocumentPath): boolean {
  return typeof path[0] === "number";
}

/**
 * What stands at a path. A path may come from outside, so it leads only through what nodes and lists have themselves.
 */
export function findElementByPath(file: DocumentFile, path: DocumentPath): any {
  return path.length ? follow(isRelative(path) ? file.document.body : file, path) : undefined;
}

/** The list that the last step of a path is an index into: a node's children, or one of its fields. */
export function listAround(file: DocumentFile, path: DocumentPath): DocumentNode[] | undefined {
  const parent = follow(isRelative(path) ? file.document.body : file, path.slice(0, -1));
  const list = Array.isArray(parent) ? parent : parent?.c_;
  return Array.isArray(list) ? list : undefined;
}

export function nextSibling(path: DocumentPath): DocumentPath {
  return path.with(-1, Number(path.at(-1)) + 1);
}

function follow(root: unknown, path: DocumentPath): any {
  return path.reduce((node: any, step) => {
    const holder = isPlainObject(node) && typeof step === "number" ? node.c_ : node;
    return typeof holder === "object" && holder !== null && Object.hasOwn(holder, step) ? holder[step] : undefined;
  }, root);
}
