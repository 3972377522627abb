import { type DefinedNameNode, derived } from "@zorvy/workbook";

export interface ListedName {
  readonly node: DefinedNameNode;
  /** Its place in the file, which it keeps when it is renamed. */
  readonly key: string;
}

/** Names that programs keep for themselves, as for the area to print. */
const OWN_NAME = /^_xl/i;

/** The names that users have given, in the order of the file. */
export const listNames = derived((names: readonly DefinedNameNode[]): readonly ListedName[] =>
  names.flatMap((node, index) => (node.hidden || OWN_NAME.test(node.name ?? "") ? [] : [{ node, key: `${index}` }])),
);
