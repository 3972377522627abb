import type { FocusedText } from "@zorvy/design-system/core";
import { observable } from "@zorvy/signals";
import { type ModelTreeNode, ParagraphGlyphIdentity } from "@zorvy/zizove";
import { type StableCursor, stableCursors } from "../instructions/StableCursors.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, endOf, startOf, toCaret } from "../places/places.ts";
import { comparePlaces } from "../places/rangeBetween.ts";
import { wordRange } from "../selection/words.ts";
import { lastNonBlankCharacter } from "./CommentRangeAnchors.ts";
import type { CommentedText } from "./commentCommands.ts";

let made = 0;

/** A comment that is being written. It is no part of the document yet, but stays with its text while that is edited. */
export class CommentDraft {
  readonly key = `draft-${++made}`;
  readonly #ends: readonly [StableCursor, StableCursor];
  @observable.ref accessor #moves = 0;

  /** `selection` is what the user has selected in its words, if he has begun them in another field. */
  constructor(
    { from, to }: CommentedText,
    readonly selection?: FocusedText["selection"],
  ) {
    const keep = (cursor: CommentedText["from"]) => stableCursors.keep(cursor, () => this.#moves++);
    this.#ends = [keep(from), keep(to)];
  }

  /** Where nothing is left of the text, the place where it stood. */
  get about(): CommentedText {
    void this.#moves;
    const [from, to] = [toCaret(this.#ends[0].cursor), toCaret(this.#ends[1].cursor)];
    return { from, to: comparePlaces(from, to) < 0 ? to : from };
  }

  get node(): ModelTreeNode {
    return this.about.from.node;
  }

  release(): void {
    for (const end of this.#ends) stableCursors.release(end);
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
