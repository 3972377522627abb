import {
  type CursorLike,
  type MapperCursor,
  ParagraphGlyphIdentity,
  type Range,
  SoftHyphenIdentity,
  TextIdentity,
} from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import {
  type Character,
  characterAfter,
  characterBefore,
  nextPosition,
  previousPosition,
  toCaretPosition,
} from "../positions/positions.ts";
import { rangeBetween } from "../positions/rangeBetween.ts";

/**
 * A word is a sequence of characters of the same kind. Objects that aren't text, such as tabs and pictures, are a word
 * each.
 */
type Kind = "letters" | "signs" | "spaces" | "single";

const LETTER = /^[\p{L}\p{N}\p{M}_\u00ad]/u;
/** Characters that join letters, as in "don’t", and characters that join digits, as in "1 245,00" and "31.12.2026". */
const BETWEEN_LETTERS = /^['’]$/;
const BETWEEN_DIGITS = /^[.,:\u00a0\u202f]$/;

/**
 * Returns the word at a position. If two are adjacent, prefers the one that consists of letters, then the one on the
 * side of the cursor's affinity.
 */
export function wordRange(cursor: CursorLike): Range {
  const caret = toCaretPosition(cursor);
  const [left, right] = [characterBefore(caret), characterAfter(caret)];
  const sides = left && (caret.isEqualStrict(left.to) || isParagraphMark(right)) ? [left, right] : [right, left];
  const character = sides.find((side) => side && kindOf(side) === "letters") ?? sides[0]!;
  if (isParagraphMark(character)) return rangeBetween(caret, caret);
  return rangeBetween(lastOfWord(character, "left").from, lastOfWord(character, "right").to);
}

/** Returns the word that contains the caret or ends there. */
export function wordAtCaret(): { word: string; range: Range } | undefined {
  const left = editorSelection.caret && characterBefore(editorSelection.caret);
  if (!left || kindOf(left) === "spaces" || kindOf(left) === "single") return undefined;
  const run = [...runFrom(lastOfWord(left, "left"), "right")];
  return { word: run.map(characterTextOf).join(""), range: rangeBetween(run[0]!.from, run.at(-1)!.to) };
}

/** Returns the target of a move by a word: the start of the next or previous word, or the edge of the paragraph. */
export function wordMoveTarget(cursor: CursorLike, side: "left" | "right"): MapperCursor | undefined {
  const first = side === "left" ? characterBefore(cursor) : characterAfter(cursor);
  if (!first || isParagraphMark(first)) return side === "left" ? previousPosition(cursor) : nextPosition(cursor);
  const last = lastOfWord(first, side);
  const next = neighbourOf(last, side);
  if (side === "left") return toCaretPosition((next && kindOf(last) === "spaces" ? lastOfWord(next, side) : last).from);
  return characterAfter((next && kindOf(next) === "spaces" ? lastOfWord(next, side) : last).to).from;
}

function lastOfWord(start: Character, side: "left" | "right"): Character {
  return [...runFrom(start, side)].at(-1)!;
}

function* runFrom(start: Character, side: "left" | "right"): Generator<Character> {
  const kind = kindOf(start);
  yield start;
  if (kind === "single") return;
  for (let next = neighbourOf(start, side); next && kindOf(next) === kind; next = neighbourOf(next, side)) yield next;
}

function neighbourOf({ from, to }: Character, side: "left" | "right"): Character | undefined {
  return side === "left" ? characterBefore(from) : characterAfter(to);
}

function kindOf(character: Character): Kind {
  const text = characterTextOf(character);
  if (!text) return "single";
  if (LETTER.test(text)) return "letters";
  const isBetween = (sign: RegExp, kind: RegExp) =>
    sign.test(text) &&
    (["left", "right"] as const).every((side) => kind.test(characterTextOf(neighbourOf(character, side))));
  if (isBetween(BETWEEN_LETTERS, LETTER) || isBetween(BETWEEN_DIGITS, /^\d/)) return "letters";
  return /^\s/.test(text) ? "spaces" : "signs";
}

/** Returns an empty string for objects that aren't text. */
export function characterTextOf(character: Character | undefined): string {
  const node = character?.from.node;
  if (SoftHyphenIdentity.is(node)) return "\u00ad";
  return TextIdentity.is(node) ? node.value.slice(character!.from.index, character!.to.index + 1) : "";
}

function isParagraphMark({ from }: Character): boolean {
  return ParagraphGlyphIdentity.is(from.node);
}
