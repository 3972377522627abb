import { action, event, observable, service } from "@zorvy/signals";
import {
  type CursorLike,
  findAncestor,
  type MapperCursor,
  type ModelTreeNode,
  Range,
  type Snapshot,
} from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { type StableCursor, stableCursors } from "../instructions/StableCursors.ts";
import { FollowedRanges, isPicture } from "./FollowedRanges.ts";
import { startOf } from "./places.ts";
import { caretRange, rangeBetween } from "./rangeBetween.ts";

/** A caret, a stretch of text, a rectangle of cells with one range for each row, or one picture or shape. */
export type SelectionKind = "caret" | "text" | "cells" | "picture";

/**
 * What the user has selected in the document. It holds cursors of the model, and these stay with their characters whatever
 * is edited, by whom. A command that wants the selection elsewhere says so; nothing else about it is a change.
 */
export class EditorSelection {
  /** The formatting of what is typed next, where it is not that of the text at the caret. A move forgets it. */
  @observable.ref accessor typingProps: Snapshot | undefined;
  /** Where the next text goes, if the document still lacks that place: the selection then waits elsewhere. A move forgets it. */
  @observable.ref accessor awaited: Range | undefined;
  /** The selection was set, by the user or a command. It doesn't tell when the selection only follows an edit. */
  readonly onSet = event<void>();
  /** The selection leaves what `emptied` names. It is told before `onSet`. */
  readonly onLeave = event<readonly ModelTreeNode[]>();
  /** The starts of pairs around the caret from which all text was deleted: the next one may take its place. A move forgets them. */
  emptied: readonly ModelTreeNode[] = [];

  #typingPlace: StableCursor | undefined;
  #deletedFrom: StableCursor | undefined;
  readonly #followed = new FollowedRanges(() => [caretRange(startOf(fileStore.document!))]);

  /** In the order of the document. There is one at least; ask only when there is a document. */
  get ranges(): readonly Range[] {
    return this.#followed.ranges;
  }

  /** What the controls show the formatting of. */
  get described(): readonly Range[] {
    return this.awaited ? [this.awaited] : this.ranges;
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

  /**
   * Where exactly the next text goes, if the caret alone doesn't say it: that can't tell whether it stands in a link or a control,
   * or beside that. A move forgets it.
   */
  get typingPlace(): CursorLike | undefined {
    return this.#typingPlace?.cursor;
  }

  set typingPlace(place: CursorLike | undefined) {
    this.#typingPlace = keepInstead(this.#typingPlace, place);
  }

  /** Where the user has begun to delete, if that has led the caret here. A move forgets it. */
  get deletedFrom(): CursorLike | undefined {
    return this.#deletedFrom?.cursor;
  }

  set deletedFrom(place: CursorLike | undefined) {
    this.#deletedFrom = keepInstead(this.#deletedFrom, place);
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
    const { emptied } = this;
    this.follow(selection instanceof Range ? [selection] : selection);
    this.typingProps = undefined;
    this.typingPlace = undefined;
    this.deletedFrom = undefined;
    this.awaited = undefined;
    this.emptied = [];
    if (emptied.length) this.onLeave.fire(emptied);
    this.onSet.fire();
  }

  /** The selection has come to lie elsewhere, and nobody has moved it. */
  @action follow(ranges: readonly Range[]): void {
    this.#followed.follow(ranges);
  }

  /** Looks again at where the cursors stand: what shows of the document may have changed. */
  refresh(): void {
    this.#followed.refresh();
  }

  /** The range of the selection that a cursor stands in. */
  findIntersection(cursor: CursorLike): Range | undefined {
    return this.ranges.find((range) => covers(range, cursor));
  }
}

export const editorSelection = service(EditorSelection);

function keepInstead(known: StableCursor | undefined, place: CursorLike | undefined): StableCursor | undefined {
  if (known) stableCursors.release(known);
  return place && stableCursors.keep(place);
}

function covers(range: Range, cursor: CursorLike): boolean {
  if (!range.isCellRange) return range.isIntersects(cursor);
  return range.isIntersects(cursor) || findAncestor(cursor.node, (above) => above === range.to.node) !== undefined;
}
