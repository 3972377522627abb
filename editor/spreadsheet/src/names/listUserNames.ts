import { isVisibleDefinedName } from "@zorvy/sheet-operations";
import { type DefinedNameNode, memoizeByObject } from "@zorvy/workbook";

export interface ListedName {
  readonly node: DefinedNameNode;
  /** The index in the file, which stays the same when the name is changed. */
  readonly key: string;
}

/** Returns the names that the user has defined, in the order of the file. */
export const listUserNames = memoizeByObject((names: readonly DefinedNameNode[]): readonly ListedName[] =>
  names.flatMap((node, index) => (isVisibleDefinedName(node) ? [{ node, key: `${index}` }] : [])),
);
