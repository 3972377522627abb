/*
 * Converts copied blocks to a fragment that can be pasted without access to the source document. A
 * writer walks through blocks, leaves and table cells, and takes a snapshot of each node. On the
 * way it collects what the snapshots refer to: looks, lists, styles, relationships and comment
 * threads. These shared tables are complete only when all blocks are converted, so they are put
 * into the result last. By default the snapshots show the content as if its revisions were
 * accepted; with keepsChanges they retain them.
 */
import { relationshipTypes } from "@zorvy/core-contracts";
import { plainCopy, sum } from "@zorvy/utils";
import {
  CommentRangeEndIdentity,
  CommentRangeIdentity,
  type DocumentNode,
  isDisplayedUnsupportedNode,
  isPositionMarker,
  isTextNodeBase,
  type ModelTreeNode,
  NotesNode,
  type Numbering,
  type ParagraphNode,
  peekOwnStyles,
  readNoteReference,
  type SectionNode,
  type Snapshot,
  type SnapshotOptions,
  type StyleClass,
  type StyleRecord,
  UnsupportedRunChildIdentity,
  UnsupportedTreeNode,
  valuesChangedByDiff,
} from "@zorvy/zizove";
import { hasOnlyDeletedText } from "../../comments/CommentRangeAnchors.ts";
import { storiesShownBy } from "../../headers/headerFooterParts.ts";
import { normalizeData, toData } from "../../instructions/snapshots.ts";
import { LEVEL_COUNT } from "../../lists/listDefinitions.ts";
import { resolveInRawData } from "../../tracking/rawChanges.ts";
import { areMarkersBalanced } from "../../typing/deleteRange.ts";
import {
  defaultLanguage,
  effectiveParagraphProperties,
  effectiveRunProperties,
  resolveStyle,
} from "../effectiveProperties.ts";
import { copySourceIdOf, ensureOwnProps, type Fragment, newParagraph, type ResolvedStyle } from "../Fragment.ts";
import {
  listRecordsOfNotes,
  nameStyleInShape,
  notesAndTextBoxesOf,
  relationshipIdsOf,
  removeUniqueData,
  renameRawStyles,
  renameStylesIn,
} from "../rawContent.ts";
import {
  type CopiedBlock,
  type CopiedCell,
  type CopiedLeaf,
  type CopiedParagraph,
  type CopiedTable,
  columnCountOf,
  copiedParagraphsOf,
  includesLastMark,
  isOnlyText,
  lacksColumns,
  wholeRowsOf,
} from "./copyContentOf.ts";

/**
 * The excluded keys hold revisions and styles. snapshotOf then adds the accepted values and the
 * displayed properties itself.
 */
const alone: SnapshotOptions = {
  withChildren: false,
  withChildrenInsideProps: true,
  withWaitingData: true,
  excludeKeys: new Set(["ins", "del", "change", "styles"]),
};

/** Returns copied content in the editor's own format. It contains the ids of images; the caller adds their data. */
export function toFragment(content: readonly CopiedBlock[], keepsChanges = false): Fragment {
  // The content must not be empty. Its first block determines the story, whose relationships are
  // used for all blocks.
  const story = content[0]!.node.closestRoot;
  return new FragmentWriter(story, story.root as DocumentNode, keepsChanges).write(content);
}

/**
 * Serves for a single copy, because its tables grow with each converted node and are handed over
 * without being reset.
 */
class FragmentWriter {
  readonly #looks: Snapshot[] = [];
  /**
   * Maps a key to an index in the looks. Keys are JSON strings for paragraphs and render styles
   * for text.
   */
  readonly #lookIndexes = new Map<unknown, number>();
  readonly #lists: Record<number, Snapshot> = {};
  readonly #styles: Record<string, ResolvedStyle> = {};
  readonly #styleDefinitions: Record<string, Snapshot> = {};
  readonly #relationships: Record<string, Snapshot> = {};
  readonly #threads: Record<string, Snapshot[]> = {};
  #halves: ReadonlySet<ModelTreeNode> = new Set();
  #first: ModelTreeNode | undefined;

  constructor(
    private readonly story: ModelTreeNode,
    private readonly document: DocumentNode,
    private readonly keepsChanges: boolean,
  ) {}

  write(content: readonly CopiedBlock[]): Fragment {
    const edges = copiedParagraphsOf(content).flatMap(({ leaves }) => leaves.map(({ node }) => node).filter(isRawEdge));
    // If the copy contains only one half of some pair, all raw markers are left out, not just the
    // unpaired ones. This has to be known before the first block is converted.
    if (!areMarkersBalanced(edges)) this.#halves = new Set(edges);
    this.#first = content[0]!.node;
    const blocks = content.map((block) => this.#block(block));
    const last = content.at(-1)!;
    const [isWhole, isText] = [includesLastMark(content), isOnlyText(content)];
    // If the last paragraph mark was copied, an empty paragraph is added and flagged as inline.
    // One whole paragraph thus gives two blocks: the copied one, which stays complete, and an
    // empty one to merge with the text at the target. For mere text, lists are dropped unless
    // notes or text boxes in it may need them.
    return {
      blocks: isWhole ? [...blocks, newParagraph()] : blocks,
      inlineLastParagraph: isWhole || isText,
      wholeRows: content.length === 1 && "rows" in last ? wholeRowsOf(last) : undefined,
      lists: isText && !blocks[0]!.children.flatMap(notesAndTextBoxesOf).length ? {} : this.#lists,
      images: {},
      source: {
        copySourceId: copySourceIdOf(this.document),
        language: defaultLanguage(this.document),
        story: this.story._id,
        ignorable: ignorablePrefixesOf(this.story),
        looks: this.#looks,
        styles: this.#styles,
        styleDefinitions: this.#styleDefinitions,
        relationships: this.#relationships,
        threads: this.#threads,
      },
    };
  }

  #block(block: CopiedBlock): Snapshot {
    return "rows" in block ? this.#table(block) : this.#paragraph(block);
  }

  /**
   * The mark is written as the tail, in the same form as a leaf, so it keeps its own look. Section
   * data is included only if the mark was copied and ends a section.
   */
  #paragraph({ node, leaves, hasMark }: CopiedParagraph): Snapshot {
    const { effectiveStyles: styles, effectiveGlyphNode: mark } = node;
    const { ind, ...look } = effectiveParagraphProperties(styles);
    const [numId, ilvl = 0] = [styles.numberingId, styles.numberingLevel];
    const list = styles.numberingStyle;
    if (list) this.#lists[numId!] ??= levelsOfList(list);
    // An indent that merely comes from the list is left out of the look, so that it keeps
    // following the list. If the paragraph and its list level both start at 48, ind is undefined;
    // if the paragraph starts at 60, its ind is stored.
    const hasIndentOfList = list && ind.start === list.getParagraphStyle("ind.start", ilvl);
    const pPr = { ...look, ind: hasIndentOfList ? undefined : ind, numPr: list && { numId, ilvl } };
    // Also called without a style class, so that the resolved defaults of unstyled paragraphs are
    // recorded.
    this.#noteStyle(styles.ownStyles.paragraphStyleClass);
    return {
      ...this.#snapshotOf(node, styles.ownStyles),
      look: this.#lookIndex(JSON.stringify(pPr), () => pPr),
      section: hasMark && mark.isSectionSplitter() ? this.#section(mark.parent!.parent as SectionNode) : undefined,
      tail: this.#leaf({ node: mark }),
      children: leaves.filter(({ node }) => !this.#staysBehind(node)).map((leaf) => this.#leaf(leaf)),
    };
  }

  /** Only its own document can use the headers and footers of a section. */
  #section(section: SectionNode): Snapshot {
    // The beginning of the section is missing only if the first copied block is a direct child of
    // this section with other content before it. Then titlePg is false, since the title page isn't
    // part of the copy.
    const isWhole = this.#first!.parent !== section || this.#first!.prevSibling === section.head;
    const { fmt, chapStyle, chapSep } = section.getPgNumType() ?? {};
    const beginning = { titlePg: isWhole && section.getTitlePg(), pgNumType: { fmt, chapStyle, chapSep } };
    return { ...pageSetupOf(section), atHome: { stories: storiesShownBy(section), beginning } };
  }

  #staysBehind(node: ModelTreeNode): boolean {
    // The end of a comment range is judged by its start, so both are kept or both stay behind.
    const range = CommentRangeEndIdentity.is(node) ? node.start : node;
    // Comments on text marked as deleted stay with that text, which isn't copied.
    if (CommentRangeIdentity.is(range) && !this.keepsChanges && hasOnlyDeletedText(range)) return true;
    // Position markers are always left out, the raw markers only if write found them unbalanced.
    return this.#halves.has(node) || (node instanceof UnsupportedTreeNode && isPositionMarker(node));
  }

  #leaf({ node, text }: CopiedLeaf): Snapshot {
    const ownStyles = ownStylesOf(node);
    const data = this.#snapshotOf(node, ownStyles);
    // A text in the leaf, such as a filled-in page number, has priority over the value of the
    // node. An empty text counts too, hence the comparison with undefined.
    if (text !== undefined) data.value = text;
    const reference = readNoteReference(node);
    if (isTextNodeBase(node) || (reference && UnsupportedRunChildIdentity.is(node))) {
      // Nodes with the same render style share one look, so their properties are computed only
      // once.
      data.look = this.#lookIndex(node.renderStyle, () => effectiveRunProperties(node.styles));
    }
    if (ownStyles?.charStyleClass) this.#noteStyle(ownStyles.charStyleClass);
    if (CommentRangeIdentity.is(node) && node.hasComment) {
      const { comment } = node;
      // Ids of answers that no longer lead to a comment are skipped.
      const answers = [...comment.answerComments].flatMap((id) => this.document.comments.getComment(id) ?? []);
      this.#threads[comment._id] = [comment, ...answers].map((entry) => toData(entry));
      renameStylesIn(this.#threads[comment._id]!, this.#noteNamed);
    }
    if (reference) {
      // The text of a note is stored outside the paragraph, so a copy of it travels with its
      // reference. It is attached before the steps below, which search the data for styles, lists
      // and relationships.
      data.ownNote = { _typeName: NotesNode._typeName, children: [reference.note.copyDisplayed({ withLinks: true })] };
    }
    const plain = this.document.styles.getDefault("paragraph");
    if (data.figure && plain) nameStyleInShape(data, plain.styleId);
    // The callback returns each id unchanged: the call serves to find the styles that raw data
    // mentions, not to rename them. Figures also need the resolved look of these styles.
    renameRawStyles(data, (id) => {
      if (data.figure) this.#noteStyle(this.document.styles.getById(id));
      return this.#noteNamed(id);
    });
    for (const { numId } of listRecordsOfNotes(data)) {
      const list = this.document.numbering.getNumById(numId);
      if (list) this.#lists[numId] ??= levelsOfList(list);
    }
    const rels = this.story.currentRels!;
    // Ids without a relationship in this story are ignored. Content is kept for images alone,
    // since other targets are described by their type and address.
    for (const id of relationshipIdsOf(data)) {
      const { type, target, targetMode, content } = rels.get(id) ?? {};
      const isImage = type === relationshipTypes.image || type === relationshipTypes.hdphoto;
      if (type) {
        const image = isImage && content ? toData(content) : undefined;
        this.#relationships[id] = { type, target, targetMode, content: image };
      }
    }
    return data;
  }

  /**
   * A table copied with only some of its columns needs a new grid, width and row offsets. The
   * others keep theirs, apart from the original grid, which is kept only together with the
   * changes.
   */
  #table(copied: CopiedTable): Snapshot {
    const { node, columns, rows } = copied;
    const table = this.#snapshotOf(node);
    // The selected columns may extend beyond the table, so the right one is limited to the last
    // column.
    const [left, right] = [columns[0], Math.min(columns[1], columnCountOf(node) - 1)];
    if (!this.keepsChanges || lacksColumns(copied)) delete table.orignialGrid;
    if (lacksColumns(copied)) {
      // With the grid 100, 200, 300 and the columns 1 to 2, the new grid is 200, 300 and the width
      // is 500.
      table.grid = node.grid?.slice(left, right + 1);
      ensureOwnProps(table, "tblPr").tblW = table.grid && { w: sum(table.grid), type: "dxa" };
    }
    this.#noteDefinition(ownStylesOf(node)?.tableStyleClass);
    table.children = rows.map(({ node, cells }) => {
      const row = this.#snapshotOf(node);
      if (lacksColumns(copied)) {
        // Offsets count from the copied columns, not from the table's edge. If columns 1 to 4 are
        // copied and a row has cells only in 2 and 3, both gridBefore and gridAfter are 1. A
        // distance of 0 becomes undefined. The old widths are cleared because they belong to the
        // old offsets.
        const gridBefore = cells[0]!.place.gridColumn - left || undefined;
        const gridAfter = right - cells.at(-1)!.place.gridColumn || undefined;
        Object.assign(ensureOwnProps(row, "trPr"), { gridBefore, gridAfter, wBefore: undefined, wAfter: undefined });
      }
      return { ...row, children: cells.map((cell) => this.#cell(cell)) };
    });
    return table;
  }

  #cell({ place, colSpan, rowSpan, blocks }: CopiedCell): Snapshot {
    // A span of 0 means that a merged cell covers this position. Such a position has its own node,
    // while other cells use the visible one.
    const node = colSpan && rowSpan ? place.visibleNode : place.positionNode;
    const children = blocks.map((block) => this.#block(block));
    // A cell must end with a paragraph in the document format, so one is added to a cell that is
    // empty or ends with a table.
    if (!blocks.length || "rows" in blocks.at(-1)!) children.push(newParagraph());
    // Spans are reduced to 0 or 1: a cell over three columns gets 1, and the covered positions,
    // which are written as cells too, keep 0.
    return {
      ...this.#snapshotOf(node),
      colSpan: Math.min(colSpan, 1),
      rowSpan: Math.min(rowSpan, 1),
      children,
    };
  }

  #snapshotOf(node: ModelTreeNode, ownStyles?: StyleRecord): Snapshot {
    return this.keepsChanges ? withChanges(node) : snapshotOf(node, ownStyles);
  }

  #lookIndex(key: unknown, find: () => Snapshot): number {
    // push returns the new length, so the first look gets the index 0 and the third one 2.
    if (!this.#lookIndexes.has(key)) this.#lookIndexes.set(key, this.#looks.push(find()) - 1);
    return this.#lookIndexes.get(key)!;
  }

  #noteStyle(style: StyleClass | undefined): void {
    // Stores the resolved properties of a style, in contrast to #noteDefinition, which stores its
    // raw data. A list that the style refers to is collected as well, because paragraphs get it
    // without mentioning it themselves.
    const { numPr } = (this.#styles[style?.styleId ?? ""] ??= resolveStyle(this.document, style));
    if (numPr) this.#lists[numPr.numId] ??= levelsOfList(this.document.numbering.getNumById(numPr.numId)!);
  }

  /** Adds a style and its base styles to the definitions. */
  #noteDefinition(style: StyleClass | undefined): void {
    // Known styles end the recursion. As the entry is made before the base style is visited, even
    // styles based on each other in a circle come to an end.
    if (!style || style.styleId in this.#styleDefinitions) return;
    this.#styleDefinitions[style.styleId] = toData(style);
    this.#noteDefinition(style.basedOnStyle);
  }

  /**
   * An arrow function, because it is passed as a callback and must keep its this.
   */
  readonly #noteNamed = (id: string): string => {
    this.#noteDefinition(this.document.styles.getById(id));
    return id;
  };
}

/** Returns the namespace prefixes in a story's part that other applications may ignore. */
export function ignorablePrefixesOf(story: ModelTreeNode): string[] {
  const listed: string | undefined = story.isRoot
    ? (story as DocumentNode).Ignorable
    : story.unsupported["mc:Ignorable"];
  // The prefixes are in one string, separated by spaces. Without the attribute the list is empty.
  return listed?.split(" ") ?? [];
}

/** Returns the page setup of a section. */
export function pageSetupOf(section: SectionNode): Snapshot {
  const [pgSz, pgMar, cols] = [section.getPgSz(), section.getPgMar(), section.getCols()].map((record) => record.data());
  const pgBorders = section.getPgBorders()?.data();
  // Printer settings are in a separate part of the package, and the other excluded data is specific to this element.
  const { printerSettings, __isImplied, __lastParagraph, rsidR, rsidRPr, rsidDel, rsidSect, ...unsupported } =
    section.unsupported;
  const { lineNumbers } = section;
  const pages = { type: section.getType(), pgSz, pgMar, cols, pgBorders, lineNumbers, unsupported };
  return normalizeData({ ...pages, vAlign: section.getVAlign() }) as Snapshot;
}

/** Returns the data of a node without its children, as it would be after accepting its revisions. */
function snapshotOf(node: ModelTreeNode, ownStyles = ownStylesOf(node)): Snapshot {
  // A copy, because changes to the fragment must not affect the document.
  const { head, tail, ...data } = plainCopy(node.snap(alone)!);
  // Values that a tracked change gives to the node replace those in the snapshot.
  if (node.change) Object.assign(data, valuesChangedByDiff(node, node.change.diff));
  for (const group of ownStyles ? (["rPr", "pPr", "tblPr", "trPr", "tcPr"] as const) : []) {
    // The displayed properties are laid over the raw ones, after resolving the revisions recorded
    // within them. Nodes without own styles skip this.
    const shown = ownStyles!.displayed(group)?.snap({ withTypeName: false });
    if (shown) Object.assign(ensureOwnProps(data, group), resolveInRawData(shown, "accept"));
  }
  if (data.unsupported) data.unsupported = resolveInRawData(data.unsupported, "accept");
  removeUniqueData(data);
  return data;
}

/** Returns the data of a node without its children, including its revisions. */
function withChanges(node: ModelTreeNode): Snapshot {
  // No keys are excluded here, so insertions, deletions and property changes stay in the data.
  const { head, tail, ...data } = node.snap({ withChildren: false, withChildrenInsideProps: true })!;
  removeUniqueData(data);
  return data;
}

function ownStylesOf(node: ModelTreeNode): StyleRecord | undefined {
  // The cast is only for access to the styles. Tables and other nodes are passed too, and the
  // check before it makes the result undefined if they have no own styles.
  return peekOwnStyles(node) && (node as ParagraphNode).styles.ownStyles;
}

/** Returns the displayed levels of a list, without references to styles. */
function levelsOfList(own: Numbering): Snapshot {
  // The levels may come from a linked list style, but the overrides are those of the list itself.
  const list = own.linkedNumberingStyle ?? own;
  const levels: Snapshot = {};
  for (let ilvl = 0; ilvl < LEVEL_COUNT; ilvl++) {
    const records = [list.abstractNum?.getNumberingLevel(ilvl), own.getLvlOverride(ilvl)].flatMap((level) =>
      level ? toData(level) : [],
    );
    // Later records win, so an override replaces single properties of its level and leaves the
    // rest. Levels without any record are omitted.
    const { styleId, lvlPicBulletId, keepsCounting, ...level } = Object.assign({}, ...records);
    if (records.length) levels[ilvl] = level;
  }
  return levels;
}

/** Whether a node is invisible raw data, such as a marker of a content control. */
function isRawEdge(node: ModelTreeNode): boolean {
  // Objects that are displayed, position markers and figures don't count, because losing them
  // would change what the reader sees or is decided in #staysBehind.
  return (
    node instanceof UnsupportedTreeNode &&
    !isDisplayedUnsupportedNode(node) &&
    !isPositionMarker(node) &&
    !("figure" in node && node.figure)
  );
}
