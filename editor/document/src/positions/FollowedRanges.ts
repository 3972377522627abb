import { LazyAtom, untracked } from "@zorvy/signals";
import {
  CursorDirection,
  type CursorLike,
  type DocumentNode,
  type ModelTreeNode,
  Ordering,
  PictureKind,
  Range,
  RangeMode,
  TableCellIdentity,
  UnsupportedRunChildIdentity,
} from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { type StableCursor, stableCursors } from "../instructions/StableCursors.ts";
import { canHoldCaret } from "./positions.ts";
import { caretRange, compareCursors, rangeBetween } from "./rangeBetween.ts";

interface KeptRange {
  readonly from: StableCursor;
  readonly to: StableCursor;
  readonly mode: RangeMode;
}

/**
 * The ranges that one user has selected. They stay with their characters during all edits, including those of other
 * users.
 */
export class FollowedRanges {
  readonly #getOthers: () => readonly Range[];
  readonly #atom = new LazyAtom("FollowedRanges");
  #kept: readonly KeptRange[] = [];
  #ranges: readonly Range[] | undefined;

  /** `getOthers` returns the new selection if all ranges were deleted. */
  constructor(getOthers: () => readonly Range[] = () => []) {
    this.#getOthers = getOthers;
  }

  /** In document order. */
  get ranges(): readonly Range[] {
    this.#atom.reportObserved();
    // If a stored position is hidden, `#ranges` contains the nearest visible one, whose node may have been deleted
    // since.
    if (this.#ranges?.some(({ from, to }) => from.node.destroyed || to.node.destroyed)) this.#ranges = undefined;
    return (this.#ranges ??= untracked(() => this.#find(fileStore.document!)));
  }

  /** Replaces the tracked ranges. With an empty array, no nodes of the document are retained. */
  follow(ranges: readonly Range[]): void {
    this.#keep(ranges);
    this.refresh();
  }

  /** Recomputes the ranges after a change of what is displayed, such as hidden revisions. */
  refresh(): void {
    this.#ranges = undefined;
    this.#atom.reportChanged();
  }

  #keep(ranges: readonly Range[]): void {
    for (const { from, to } of this.#kept) for (const end of [from, to]) stableCursors.release(end);
    const keep = (cursor: CursorLike) => stableCursors.keep(cursor, () => this.refresh());
    this.#kept = ranges.map(({ from, to, mode }) => ({ from: keep(from), to: keep(to), mode }));
  }

  #find(document: DocumentNode): readonly Range[] {
    const alive = this.#kept.filter(
      ({ from, to }) => isCursorInDocument(document, from) && isCursorInDocument(document, to),
    );
    const ranges = alive.map(toRange);
    // If some of the selected cells were deleted, the others may not be a rectangle.
    if (ranges.length > 1 && !ranges.every((range) => range.isCellRange)) return [caretRange(ranges[0]!.from)];
    if (ranges.length) return ranges;
    const others = this.#getOthers();
    this.#keep(others);
    return others;
  }
}

function toRange({ from: { cursor: from }, to: { cursor: to }, mode }: KeptRange): Range {
  if (mode === RangeMode.MonoLeft || mode === RangeMode.MonoRight) return caretRange(from);
  if (TableCellIdentity.is(from.node) && TableCellIdentity.is(to.node)) return new Range(from, to, mode);
  const isWhole = from.direction !== CursorDirection.RIGHT && to.direction === CursorDirection.RIGHT;
  // The caret skips floating pictures, but they can be selected.
  if (isWhole && from.node === to.node && !canHoldCaret(from.node) && isPicture(from.node)) return new Range(from, to);
  if (compareCursors(from, to) !== Ordering.LT) return caretRange(from);
  return mode === RangeMode.RTL ? rangeBetween(to, from) : rangeBetween(from, to);
}

export function isPicture(node: ModelTreeNode): boolean {
  return PictureKind.is(node) || (UnsupportedRunChildIdentity.is(node) && node.figure !== undefined);
}

/** Whether a cursor is still in the document, and not in deleted content. */
export function isCursorInDocument(document: DocumentNode, { cursor: { node } }: StableCursor): boolean {
  return !node.destroyed && node.hasRoot && node.root === document;
}
