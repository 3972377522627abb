import { type ModelTreeNode, ParagraphGlyphIdentity } from "@zorvy/zizove";
import type { KeptPlace } from "../editing/KeptPlace.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, endOf, startOf } from "../places/places.ts";
import { wordRange } from "../selection/words.ts";
import { lastNonBlankCharacter } from "./CommentRangeAnchors.ts";
import type { CommentedText } from "./commentCommands.ts";

let made = 0;

/** A comment that is being written. It is no part of the document yet, but stays with its text while that is edited. */
export class CommentDraft {
  readonly key = `draft-${++made}`;
  readonly #place: KeptPlace;

  /**
   * `firstKey` is the key that the text had in another field, which is gone. The draft releases the place in the end.
   */
  constructor(
    place: KeptPlace,
    readonly firstKey?: string,
  ) {
    this.#place = place;
  }

  /** Where nothing is left of the text, the place where it stood. */
  get about(): CommentedText {
    return this.#place;
  }

  /** The text that it is about was deleted. Undo may bring it back. */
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

/** What a new comment would be about: the selection, or the word at the caret. */
export function textToComment(): CommentedText {
  const { caret, first, last, kind } = editorSelection;
  // Files have comments only in the body.
  const story = first.from.node.closestRoot;
  if (!story.isRoot) return { from: startOf(story.root), to: startOf(story.root) };
  if (kind === "cells") return { from: startOf(first.from.node), to: endOf(last.to.node) };
  if (!caret)
    return { from: first.from, to: ParagraphGlyphIdentity.is(first.to.node) ? before(first.to.node) : first.to };
  const character = lastNonBlankCharacter(caret);
  if (!character) return { from: caret, to: caret };
  const { from, to } = wordRange(character.from);
  return { from, to };
}
