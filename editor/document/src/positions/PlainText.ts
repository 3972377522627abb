import { languageOfText } from "@zorvy/i18n";
import type { CharacterRange } from "@zorvy/mapper";
import { countLeading } from "@zorvy/utils";
import {
  BreakIdentity,
  CursorDirection,
  type CursorLike,
  compareNodes,
  type DocumentNode,
  displayedTree,
  isCoveredCell,
  isHeaderFooterNode,
  isTextNodeBase,
  MapperCursor,
  type ModelTreeNode,
  NoBreakHyphenIdentity,
  Ordering,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  Range,
  readNoteReference,
  type SectionNode,
  SoftHyphenIdentity,
  TabNode,
  TextIdentity,
  takeTimestamp,
  UnsupportedRunChildIdentity,
} from "@zorvy/zizove";
import { canHoldCaret, offsetOf } from "./positions.ts";

/** Represents a picture, an equation or another object in plain text. Users can't type this character. */
export const OBJECT_CHARACTER = "\0";

interface Part {
  readonly node: ModelTreeNode;
  readonly start: number;
  readonly end: number;
  /** Whether hidden or deleted content precedes this part. */
  readonly isAfterGap: boolean;
}

const known = new WeakMap<ParagraphNode, PlainText>();

/** The visible text of a paragraph, across its runs, with conversions between offsets and cursors. */
export class PlainText {
  readonly text: string = "";
  /** The notes and text boxes that are anchored in the paragraph. */
  readonly notesAndTextBoxes: ModelTreeNode[] = [];
  readonly #parts: Part[] = [];
  readonly #readAt = takeTimestamp();
  readonly #tree = displayedTree();
  readonly #mark: ModelTreeNode;
  readonly #document: DocumentNode;

  /** Returns the same object as long as the paragraph is unchanged, so that it can be the key of a cache. */
  static of(paragraph: ParagraphNode): PlainText {
    let text = known.get(paragraph);
    if (!text?.isCurrent) known.set(paragraph, (text = new PlainText(paragraph)));
    return text;
  }

  private constructor(readonly paragraph: ParagraphNode) {
    this.#mark = paragraph.effectiveGlyphNode;
    this.#document = paragraph.root as DocumentNode;
    let isAfterGap = false;
    for (let node = paragraph.effectiveFirstChild; node; node = node.effectiveInlineNextSibling) {
      if (ParagraphGlyphIdentity.is(node)) break;
      const isShown = !node.del && !(isTextNodeBase(node) && node.vanish);
      if (isShown) this.#addAside(node);
      if (!isShown || !canHoldCaret(node)) {
        isAfterGap = true;
        continue;
      }
      const start = this.text.length;
      this.text += charactersOf(node);
      this.#parts.push({ node, start, end: this.text.length, isAfterGap });
      isAfterGap = false;
    }
  }

  /** Whether the paragraph is unchanged. If it has changed, the offsets are wrong. */
  get isCurrent(): boolean {
    const { paragraph } = this;
    if (paragraph.destroyed || this.#mark.destroyed || this.#tree !== displayedTree()) return false;
    // Styles can hide text, and revisions can display several paragraphs as one.
    if (this.#document.styles.changedAt > this.#readAt) return false;
    for (let node: ModelTreeNode | undefined = paragraph; node; node = node.nextSibling) {
      if (node.changedAt > this.#readAt) return false;
      if (node === this.#mark.parent) return true;
    }
    return false;
  }

  /** The language of the Latin text, or `undefined` if it is unknown. */
  get language(): string | undefined {
    const first = this.#parts.find(({ node }) => TextIdentity.is(node))?.node;
    return languageOfText("Latn", TextIdentity.is(first) ? first.lang : undefined);
  }

  /** Returns the offset of a cursor in `text`. */
  offsetOf(cursor: CursorLike): number {
    const part = this.#parts[countLeading(this.#parts, ({ node }) => compareNodes(node, cursor.node) === Ordering.LT)];
    if (!part) return this.text.length;
    return part.node === cursor.node ? Math.min(part.start + offsetOf(cursor), part.end) : part.start;
  }

  /** Returns the range from the first to the last character between two offsets. */
  rangeOf(start: number, end: number): Range {
    const ranges = this.nodeRangesOf(start, end);
    return rangeOver(ranges[0]!, ranges.at(-1)!);
  }

  /** Like `rangeOf`, but split where hidden or deleted content is. Deleting these ranges deletes visible text only. */
  rangesOf(start: number, end: number): Range[] {
    const pieces: CharacterRange[][] = [];
    for (const part of this.#partsOf(start, end)) {
      if (part.isAfterGap || !pieces.length) pieces.push([]);
      pieces.at(-1)!.push(stretchOf(part, start, end));
    }
    return pieces.map((piece) => rangeOver(piece[0]!, piece.at(-1)!));
  }

  /** Returns the part of each node that is between two offsets. */
  nodeRangesOf(start: number, end: number): CharacterRange[] {
    return this.#partsOf(start, end).map((part) => stretchOf(part, start, end));
  }

  #partsOf(start: number, end: number): Part[] {
    const parts = this.#parts;
    return parts.slice(
      countLeading(parts, (part) => part.end <= start),
      countLeading(parts, (part) => part.start < end),
    );
  }

  #addAside(node: ModelTreeNode): void {
    const aside = UnsupportedRunChildIdentity.is(node) && (node.figure ?? readNoteReference(node)?.note);
    if (aside) this.notesAndTextBoxes.push(aside);
  }
}

/**
 * Yields the paragraphs of the body, then those of the headers and footers in use. Don't edit the document during the
 * iteration.
 */
export function* plainTextsOfDocument(document: DocumentNode): Generator<PlainText> {
  const used = new Set([...document.sections].flatMap((section) => edgesOf(section, document)));
  const edges = document.traversableRoots.filter((root) => isHeaderFooterNode(root) && used.has(root));
  for (const story of [document, ...edges]) yield* plainTextsIn(story);
}

/** Yields the visible paragraphs of a story, a note or a text box, including those in tables. */
export function* plainTextsIn(container: ModelTreeNode): Generator<PlainText> {
  for (let node = container.effectiveFirstChild; node; node = node.effectiveNextSibling) {
    if (ParagraphIdentity.is(node)) yield PlainText.of(node);
    else if (!node.isLeaf && !isCoveredCell(node)) yield* plainTextsIn(node);
  }
}

function edgesOf(section: SectionNode, { settings }: DocumentNode): (ModelTreeNode | undefined)[] {
  return [
    section.defaultHeader,
    section.defaultFooter,
    ...(section.getTitlePg() ? [section.firstPageHeader, section.firstPageFooter] : []),
    ...(settings.evenAndOddHeaders ? [section.evenPageHeader, section.evenPageFooter] : []),
  ];
}

function charactersOf(node: ModelTreeNode): string {
  if (TextIdentity.is(node)) return node.value;
  if (SoftHyphenIdentity.is(node)) return "";
  if (NoBreakHyphenIdentity.is(node)) return "-";
  if (node instanceof TabNode) return "\t";
  return BreakIdentity.is(node) ? "\n" : OBJECT_CHARACTER;
}

function stretchOf(part: Part, start: number, end: number): CharacterRange {
  const { node } = part;
  if (!TextIdentity.is(node)) return { node, start: 0, end: 1 };
  return { node, start: Math.max(start, part.start) - part.start, end: Math.min(end, part.end) - part.start };
}

function rangeOver(first: CharacterRange, last: CharacterRange): Range {
  return new Range(
    new MapperCursor(first.node, first.start, CursorDirection.LEFT),
    new MapperCursor(last.node, last.end - 1, CursorDirection.RIGHT),
  );
}
