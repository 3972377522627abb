import { type DocumentNode, ParagraphIdentity, type Snapshot, type StyleKind, TableIdentity } from "@zorvy/zizove";

/**
 * Content on its way into a document, as plain data: a copy of a selection, or what is made of HTML or of a text. It
 * can be pasted any number of times.
 */
export interface Fragment {
  /**
   * Snapshots of paragraphs and tables, without tracked changes but for `withChanges`. The last is a paragraph whose
   * mark doesn't belong to the fragment, so it is empty where the content ends with a mark. Beside its members a node
   * may have a `look`, which is an index into `looks`, and a paragraph the pages of the `section` that it ends.
   */
  readonly blocks: readonly Snapshot[];
  /** The last paragraph is only some text, which brings no formatting of a paragraph with it. */
  readonly inlineLastParagraph: boolean;
  /**
   * It has whole paragraphs, though maybe not the last mark: nothing says that of web pages, and no copy has the one
   * that ends a text. Beside other text they stay paragraphs, and an empty one gives way to them.
   */
  readonly staysApart?: boolean;
  /** The levels of lists, by the ids that the paragraphs name. */
  readonly lists: Readonly<Record<number, Snapshot>>;
  /** Web or data addresses of images: by their ids in `source`, or else by the `embed` of their pictures. */
  readonly images: Readonly<Record<string, string>>;
  /**
   * It is a table with all columns of the one that it comes from, and so many of its rows: these can go between others.
   */
  readonly wholeRows?: "some" | "all";
  /** The same with its tracked changes, if it was cut out: pasted into its own document, it still has them. */
  readonly withChanges?: Fragment;
  /** Something of the original isn't in it. */
  readonly isIncomplete?: boolean;
  /** Nothing unless it is a copy from a document. */
  readonly source?: FragmentSource;
}

/** What the nodes of a fragment refer to in the document that they were copied from. */
export interface FragmentSource {
  /** Names the document for as long as it is open. */
  readonly copySourceId: string;
  /** Of the text that names none itself. */
  readonly language?: string | undefined;
  /** The id of the body, the header or the footer. */
  readonly story: string;
  /** The prefixes of the namespaces in its raw content that a reader may pass over. */
  readonly ignorable: readonly string[];
  /** The formatting that paragraphs and runs show in, wherever it comes from. */
  readonly looks: readonly Snapshot[];
  /** The styles of paragraphs and characters by their ids; "" is that of a paragraph that names none. */
  readonly styles: Readonly<Record<string, ResolvedStyle>>;
  /**
   * The styles that come along, and those that they build on: of tables, and of what no look is noted for, as in text
   * boxes and comments.
   */
  readonly styleDefinitions: Readonly<Record<string, Snapshot>>;
  readonly relationships: Readonly<Record<string, Snapshot>>;
  /** A comment and its answers, by the id of the first. */
  readonly threads: Readonly<Record<string, readonly Snapshot[]>>;
}

/** All that a style makes of plain text, with the document's defaults and its theme. */
export interface ResolvedStyle {
  readonly name: string | undefined;
  readonly type: StyleKind | undefined;
  readonly pPr: Snapshot;
  readonly rPr: Snapshot;
  /** The list that it puts paragraphs into. */
  readonly numPr?: { readonly numId: number; readonly ilvl: number };
}

const sourceIds = new WeakMap<DocumentNode, string>();

/** Tells a document from all others, and from itself in another window. */
export function copySourceIdOf(document: DocumentNode): string {
  if (!sourceIds.has(document)) sourceIds.set(document, crypto.randomUUID());
  return sourceIds.get(document)!;
}

export const isParagraph = (node: Snapshot | undefined) => node?._typeName === ParagraphIdentity._typeName;
export const isTable = (node: Snapshot | undefined) => node?._typeName === TableIdentity._typeName;

/** Some nodes and all below them, in the order of the text. */
export function nodesIn(nodes: readonly Snapshot[], found: Snapshot[] = []): Snapshot[] {
  for (const node of nodes) {
    found.push(node);
    if (node.children) nodesIn(node.children, found);
  }
  return found;
}

/** One group of a node's own formatting, to be changed. It is made where the node has none. */
export function ownProps(node: Snapshot, group: "pPr" | "rPr" | "tblPr" | "trPr" | "tcPr"): Snapshot {
  return (((node.styles ??= {}).ownStyles ??= {})[group] ??= {});
}

export function newParagraph(children: Snapshot[] = []): Snapshot {
  return { _typeName: ParagraphIdentity._typeName, children };
}

/** The table that is all of a fragment. */
export function onlyTableOf({ blocks }: Fragment): Snapshot | undefined {
  return blocks.length === 2 && isTable(blocks[0]) && !blocks[1]!.children?.length ? blocks[0] : undefined;
}
