import { action, event, observable, service } from "@zorvy/signals";
import {
  type CursorLike,
  findAncestor,
  type MapperCursor,
  type ModelTreeNode,
  Range,
  type RunProps,
} from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { type StableCursor, stableCursors } from "../instructions/StableCursors.ts";
import { FollowedRanges, isCursorInDocument, isPicture } from "./FollowedRanges.ts";
import { startOf } from "./positions.ts";
import { caretRange, rangeBetween } from "./rangeBetween.ts";

/** A caret, a range of text, a rectangle of cells with one range for each row, or a single picture or shape. */
export type SelectionKind = "caret" | "text" | "cells" | "picture";

/** State of the caret that its position alone can't express. It applies to the next character typed. */
export interface TypingState {
  /** The character formatting to type with, if it differs from that of the text at the caret. */
  readonly runProps?: RunProps | undefined;
  /**
   * The exact position. A caret position is ambiguous at the edge of a link or a content control: it may be inside or
   * outside.
   */
  readonly position?: CursorLike | undefined;
  /** The intended selection if the document can't hold it yet. Until then, the actual selection is elsewhere. */
  readonly pendingRange?: Range | undefined;
  /** The start markers around the caret whose text was all deleted. Text typed next is inserted between the markers. */
  readonly emptiedMarkers?: readonly ModelTreeNode[];
}

/**
 * The selection of the user. Its cursors stay with their characters during all edits, including those of other users.
 * Only a command or the user changes it otherwise.
 */
export class EditorSelection {
  /** Fires when the user or a command sets the selection, but not when an edit moves it. */
  readonly onSet = event<void>();
  /** Fires before `onSet` if the selection leaves markers whose text was all deleted. */
  readonly onLeave = event<readonly ModelTreeNode[]>();

  @observable.ref accessor #next: TypingState = {};
  #place: StableCursor | undefined;
  readonly #followed = new FollowedRanges(() => [caretRange(startOf(fileStore.document!))]);

  /** In document order, and never empty. Requires an open document. */
  get ranges(): readonly Range[] {
    return this.#followed.ranges;
  }

  /** The ranges whose formatting the toolbar and panels show. */
  get formattedRanges(): readonly Range[] {
    return this.#next.pendingRange ? [this.#next.pendingRange] : this.ranges;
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

  /** `undefined` while anything is selected. */
  get caret(): MapperCursor | undefined {
    return this.kind === "caret" ? this.first.from : undefined;
  }

  /**
   * Reset whenever the selection is set. Its `position` moves with the text around it, like the selection, and is
   * `undefined` once its header or footer is deleted.
   */
  get typingState(): TypingState {
    const isThere = this.#place && isCursorInDocument(fileStore.document!, this.#place);
    return { ...this.#next, position: isThere ? this.#place!.cursor : undefined };
  }

  set typingState(next: TypingState) {
    if (this.#place) stableCursors.release(this.#place);
    this.#place = next.position && stableCursors.keep(next.position);
    this.#next = next;
  }

  /** Sets the caret to the nearest valid position. */
  setCaret(cursor: CursorLike, next?: TypingState): void {
    this.select(caretRange(cursor), next);
  }

  /** Selects from `anchor` to `head`, in either order. */
  selectBetween(anchor: CursorLike, head: CursorLike): void {
    this.select(rangeBetween(anchor, head));
  }

  @action select(selection: Range | readonly Range[], next: TypingState = {}): void {
    const { emptiedMarkers: emptied = [] } = this.#next;
    this.follow(selection instanceof Range ? [selection] : selection);
    this.typingState = next;
    if (emptied.length) this.onLeave.fire(emptied);
    this.onSet.fire();
  }

  /** Updates the ranges after an edit has moved them. Doesn't fire `onSet`. */
  @action follow(ranges: readonly Range[]): void {
    this.#followed.follow(ranges);
  }

  /** Recomputes the ranges after a change of what is displayed, such as hidden revisions. */
  refresh(): void {
    this.#followed.refresh();
  }

  /** Returns the selected range that contains `cursor`. */
  findIntersection(cursor: CursorLike): Range | undefined {
    return this.ranges.find((range) => containsCursor(range, cursor));
  }
}

export const editorSelection = service(EditorSelection);

function containsCursor(range: Range, cursor: CursorLike): boolean {
  if (!range.isCellRange) return range.isIntersects(cursor);
  return range.isIntersects(cursor) || findAncestor(cursor.node, (above) => above === range.to.node) !== undefined;
}
