import { isVisibleDefinedName } from "@zorvy/sheet-operations";
import { type DefinedNameNode, memoizeByObject } from "@zorvy/workbook";

export interface ListedName {
  readonly node: DefinedNameNode;
  /** Its place in the file, which it keeps when it is renamed. */
  readonly key: string;
}

/** The names that users have given, in the order of the file. */
export const listNames = memoizeByObject((names: readonly DefinedNameNode[]): readonly ListedName[] =>
  names.flatMap((node, index) => (isVisibleDefinedName(node) ? [{ node, key: `${index}` }] : [])),
);
