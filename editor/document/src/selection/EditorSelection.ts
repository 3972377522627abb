import { action, event, LazyAtom, observable, service, untracked } from "@zorvy/signals";
import {
  CursorDirection,
  type CursorLike,
  comparePositions,
  type DocumentNode,
  findAncestor,
  type MapperCursor,
  type ModelTreeNode,
  Ordering,
  ParagraphGlyphIdentity,
  PictureKind,
  Range,
  RangeMode,
  type Snapshot,
  TableCellIdentity,
  UnsupportedRunChildIdentity,
} from "@zorvy/zizove";
import { type StableCursor, stableCursors } from "../editing/instructions/StableCursors.ts";
import { fileStore } from "../FileStore.ts";
import {
  behind,
  characterAfter,
  characterBefore,
  isAtStartOfParagraph,
  markBefore,
  offsetOf,
  paragraphOf,
  startOf,
  takesPlace,
  toCaret,
} from "./places.ts";

/** A caret, a stretch of text, a rectangle of cells with one range for each row, or one picture or shape. */
export type SelectionKind = "caret" | "text" | "cells" | "picture";

interface KeptRange {
  readonly from: StableCursor;
  readonly to: StableCursor;
  readonly mode: RangeMode;
}

/**
 * What the user has selected in the document. It holds cursors of the model, and these stay with their characters whatever
 * is edited, by whom. A command that wants the selection elsewhere says so; nothing else about it is a change.
 */
export class EditorSelection {
  /** The formatting of what is typed next, where it is not that of the text at the caret. A move forgets it. */
  @observable.ref accessor typingProps: Snapshot | undefined;
  /** Somebody has set the selection. It doesn't tell when the selection only follows an edit. */
  readonly onSet = event<void>();

  readonly #atom = new LazyAtom("EditorSelection");
  #kept: readonly KeptRange[] = [];
  #ranges: readonly Range[] | undefined;

  /** In the order of the document. There is one at least; ask only when there is a document. */
  get ranges(): readonly Range[] {
    this.#atom.reportObserved();
    return (this.#ranges ??= untracked(() => this.#findRanges()));
  }

  get first(): Range {
    return this.ranges[0]!;
  }

  get last(): Range {
    return this.ranges.at(-1)!;
  }

  get kind(): SelectionKind {
    const { first } = this;
    if (first.isCellRange) return "cells";
    if (first.isCaret) return "caret";
    return first.from.node === first.to.node && isPicture(first.from.node) ? "picture" : "text";
  }

  /** Nothing while something is selected. */
  get caret(): MapperCursor | undefined {
    return this.kind === "caret" ? this.first.from : undefined;
  }

  /** Puts the caret at the nearest place where it can stand. */
  setCaret(cursor: CursorLike): void {
    this.select(caretRange(cursor));
  }

  /** Selects from one place to another, whichever comes first. */
  selectBetween(anchor: CursorLike, head: CursorLike): void {
    this.select(rangeBetween(anchor, head));
  }

  @action select(selection: Range | readonly Range[]): void {
    this.follow(selection instanceof Range ? [selection] : selection);
    this.typingProps = undefined;
    this.onSet.fire();
  }

  /** The selection has come to lie elsewhere, and nobody has moved it. */
  @action follow(ranges: readonly Range[]): void {
    this.#keep(ranges);
    this.refresh();
  }

  /** Looks again at where the cursors stand: what shows of the document may have changed. */
  refresh(): void {
    this.#ranges = undefined;
    this.#atom.reportChanged();
  }

  /** The range of the selection that a cursor stands in. */
  findIntersection(cursor: CursorLike): Range | undefined {
    return this.ranges.find((range) => covers(range, cursor));
  }

  #keep(ranges: readonly Range[]): void {
    for (const { from, to } of this.#kept) for (const end of [from, to]) stableCursors.release(end);
    const keep = (cursor: CursorLike) => stableCursors.keep(cursor, () => this.refresh());
    this.#kept = ranges.map(({ from, to, mode }) => ({ from: keep(from), to: keep(to), mode }));
  }

  #findRanges(): readonly Range[] {
    const document = fileStore.document!;
    const alive = this.#kept.filter(({ from, to }) => isIn(document, from) && isIn(document, to));
    const ranges = alive.map(toRange);
    // Of cells that are gone, no rectangle is left.
    if (ranges.length > 1 && !ranges.every((range) => range.isCellRange)) return [caretRange(ranges[0]!.from)];
    return ranges.length ? ranges : [caretRange(startOf(document))];
  }
}

export const editorSelection = service(EditorSelection);

export function caretRange(cursor: CursorLike): Range {
  const caret = toCaret(cursor);
  return Range.fromAligned(caret, caret);
}

/** The characters between two places of one story; a caret at the head where there are none. */
export function rangeBetween(anchor: CursorLike, head: CursorLike): Range {
  const isBackward = comparePlaces(anchor, head) === Ordering.GT;
  const [start, end] = isBackward ? [head, anchor] : [anchor, head];
  const from = characterAfter(toCaret(start)).from;
  const to = lastSelected(end);
  if (!to || comparePositions(from, to) === Ordering.GT) return caretRange(head);
  return new Range(from, to, isBackward ? RangeMode.RTL : RangeMode.LTR);
}

/** Orders two cursors by the place that they stand at, whichever side they lean to. */
export function comparePlaces(a: CursorLike, b: CursorLike): Ordering {
  if (a.node === b.node) return Math.sign(offsetOf(a) - offsetOf(b)) as Ordering;
  return comparePositions({ node: a.node, index: 0 }, { node: b.node, index: 0 });
}

/** The right side of the character before a place. Before a paragraph that is the mark of the one above. */
function lastSelected(end: CursorLike): CursorLike | undefined {
  if (ParagraphGlyphIdentity.is(end.node) && end.direction === CursorDirection.RIGHT) return end;
  const caret = toCaret(end);
  const mark = isAtStartOfParagraph(caret) ? markBefore(paragraphOf(caret)) : undefined;
  return mark ? behind(mark) : characterBefore(caret)?.to;
}

function toRange({ from: { cursor: from }, to: { cursor: to }, mode }: KeptRange): Range {
  if (mode === RangeMode.MonoLeft || mode === RangeMode.MonoRight) return caretRange(from);
  if (TableCellIdentity.is(from.node) && TableCellIdentity.is(to.node)) return new Range(from, to, mode);
  const isWhole = from.direction !== CursorDirection.RIGHT && to.direction === CursorDirection.RIGHT;
  // A floating picture takes no place, and is selected all the same.
  if (isWhole && from.node === to.node && !takesPlace(from.node) && isPicture(from.node)) return new Range(from, to);
  if (comparePlaces(from, to) !== Ordering.LT) return caretRange(from);
  return mode === RangeMode.RTL ? rangeBetween(to, from) : rangeBetween(from, to);
}

function isPicture(node: ModelTreeNode): boolean {
  return PictureKind.is(node) || (UnsupportedRunChildIdentity.is(node) && node.figure !== undefined);
}

function isIn(document: DocumentNode, { cursor: { node } }: StableCursor): boolean {
  return !node.destroyed && node.hasRoot && node.root === document;
}

function covers(range: Range, cursor: CursorLike): boolean {
  if (!range.isCellRange) return range.isIntersects(cursor);
  return range.isIntersects(cursor) || findAncestor(cursor.node, (above) => above === range.to.node) !== undefined;
}
