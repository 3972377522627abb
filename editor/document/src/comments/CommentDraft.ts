import { type ModelTreeNode, ParagraphGlyphIdentity } from "@zorvy/zizove";
import type { PreservedRange } from "../editing/PreservedRange.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorBefore, endOf, startOf } from "../positions/positions.ts";
import { wordRange } from "../selection/words.ts";
import { lastNonBlankCharacter } from "./CommentRangeAnchors.ts";
import type { CommentedText } from "./commentCommands.ts";

let made = 0;

/**
 * A comment that is being written. It isn't in the document yet, but its position is updated when the text around it is
 * edited.
 */
export class CommentDraft {
  readonly key = `draft-${++made}`;
  readonly #place: PreservedRange;

  /**
   * `firstKey` is the key of the input field that the text was begun in, if that no longer exists. The draft releases
   * `position`.
   */
  constructor(
    position: PreservedRange,
    readonly firstKey?: string,
  ) {
    this.#place = position;
  }

  /** The text that the comment is about or, if that was deleted, its position. */
  get about(): CommentedText {
    return this.#place;
  }

  /** Whether the text that the comment is about was deleted. Undo can restore it. */
  get hasLostText(): boolean {
    return this.#place.isGone;
  }

  get node(): ModelTreeNode {
    return this.about.from.node;
  }

  release(): void {
    this.#place.release();
  }
}

/** Returns the text that a new comment is about: the selection, or the word at the caret. */
export function findCommentTarget(): CommentedText {
  const { caret, first, last, kind } = editorSelection;
  // Files only support comments in the body.
  const story = first.from.node.closestRoot;
  if (!story.isRoot) return { from: startOf(story.root), to: startOf(story.root) };
  if (kind === "cells") return { from: startOf(first.from.node), to: endOf(last.to.node) };
  if (!caret)
    return { from: first.from, to: ParagraphGlyphIdentity.is(first.to.node) ? cursorBefore(first.to.node) : first.to };
  const character = lastNonBlankCharacter(caret);
  if (!character) return { from: caret, to: caret };
  const { from, to } = wordRange(character.from);
  return { from, to };
}
