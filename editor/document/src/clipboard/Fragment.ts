import { type DocumentNode, ParagraphIdentity, type Snapshot, type StyleKind, TableIdentity } from "@zorvy/zizove";

/**
 * Content to be inserted into a document, as plain data: a copy of a selection, or converted HTML or text. It can be
 * pasted repeatedly.
 */
export interface Fragment {
  /**
   * Snapshots of paragraphs and tables, without revisions except in `withChanges`. The mark of the last paragraph isn't
   * part of the fragment, so that paragraph is empty if the content ends with a mark. In addition to its data, a node
   * can have a `look`, which is an index into `looks`, and a paragraph the page setup of the `section` that it ends.
   */
  readonly blocks: readonly Snapshot[];
  /** Whether the last paragraph is only text, without paragraph formatting. */
  readonly inlineLastParagraph: boolean;
  /**
   * Whether the content consists of whole paragraphs, even if the last mark is missing: web pages don't define that,
   * and the last mark of a document is never copied. Such paragraphs aren't joined with other text, and replace an
   * empty paragraph.
   */
  readonly staysApart?: boolean;
  /** The levels of lists, by the ids that the paragraphs refer to. */
  readonly lists: Readonly<Record<number, Snapshot>>;
  /** Web or data URLs of images: by their ids in `source`, or otherwise by the `embed` of their pictures. */
  readonly images: Readonly<Record<string, string>>;
  /**
   * Set if the content is a table with all columns of the original, and some or all of its rows: these can be inserted
   * between other rows.
   */
  readonly wholeRows?: "some" | "all";
  /** The same content with its revisions if it was cut. Used for pasting it into the same document. */
  readonly withChanges?: Fragment;
  /** Whether part of the original content is missing. */
  readonly isIncomplete?: boolean;
  /** `undefined` unless the content was copied from a document. */
  readonly source?: FragmentSource;
}

/** The data of the original document that the nodes refer to. */
export interface FragmentSource {
  /** Identifies the document while it is open. */
  readonly copySourceId: string;
  /** The language of text that doesn't define one. */
  readonly language?: string | undefined;
  /** The id of the body, header or footer. */
  readonly story: string;
  /** The namespace prefixes in raw content that other applications may ignore. */
  readonly ignorable: readonly string[];
  /** The displayed formatting of paragraphs and runs, including that of styles. */
  readonly looks: readonly Snapshot[];
  /** The paragraph and character styles by their ids; "" is the style of paragraphs without a style id. */
  readonly styles: Readonly<Record<string, ResolvedStyle>>;
  /**
   * The styles to copy, with their base styles: those of tables, and of text without a `look`, such as in text boxes
   * and comments.
   */
  readonly styleDefinitions: Readonly<Record<string, Snapshot>>;
  readonly relationships: Readonly<Record<string, Snapshot>>;
  /** Each comment thread, by the id of its first comment. */
  readonly threads: Readonly<Record<string, readonly Snapshot[]>>;
}

/** The complete formatting that a style results in, including the document's defaults and theme. */
export interface ResolvedStyle {
  readonly name: string | undefined;
  readonly type: StyleKind | undefined;
  readonly pPr: Snapshot;
  readonly rPr: Snapshot;
  /** The list that the style's paragraphs belong to. */
  readonly numPr?: { readonly numId: number; readonly ilvl: number };
}

const sourceIds = new WeakMap<DocumentNode, string>();

/** Returns an id that is the same for all windows with the document. */
export function copySourceIdOf(document: DocumentNode): string {
  if (!sourceIds.has(document)) sourceIds.set(document, crypto.randomUUID());
  return sourceIds.get(document)!;
}

export const isParagraph = (node: Snapshot | undefined) => node?._typeName === ParagraphIdentity._typeName;
export const isTable = (node: Snapshot | undefined) => node?._typeName === TableIdentity._typeName;

/** Returns nodes with all their descendants, in document order. */
export function withDescendants(nodes: readonly Snapshot[], found: Snapshot[] = []): Snapshot[] {
  for (const node of nodes) {
    found.push(node);
    if (node.children) withDescendants(node.children, found);
  }
  return found;
}

/** Returns a group of a node's direct formatting for changing it. Creates the group if it's missing. */
export function ensureOwnProps(node: Snapshot, group: "pPr" | "rPr" | "tblPr" | "trPr" | "tcPr"): Snapshot {
  return (((node.styles ??= {}).ownStyles ??= {})[group] ??= {});
}

export function newParagraph(children: Snapshot[] = []): Snapshot {
  return { _typeName: ParagraphIdentity._typeName, children };
}

/** Returns the table if a fragment contains nothing else. */
export function onlyTableOf({ blocks }: Fragment): Snapshot | undefined {
  return blocks.length === 2 && isTable(blocks[0]) && !blocks[1]!.children?.length ? blocks[0] : undefined;
}
