import { assert, VError } from "@zorvy/utils";
import {
  CursorDirection,
  isTextNodeBase,
  MapperCursor,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  Range,
  TextIdentity,
} from "@zorvy/zizove";
import { canHoldCaret, endOf, offsetOf, startOf } from "../positions/positions.ts";
import { caretRange } from "../positions/rangeBetween.ts";

/** The text of a story for tests, with "¶" for each paragraph mark, and "◻" for pictures and other objects. */
export class StoryText {
  readonly #places: ModelTreeNode[];

  constructor(story: ModelTreeNode) {
    this.#places = caretNodesIn(story);
  }

  get plain(): string {
    return this.#places.map(textOf).join("");
  }

  /** Returns the text with "|" for a caret, and "[" and "]" around other ranges. */
  showing(ranges: readonly Range[]): string {
    const signs = ranges.flatMap(({ from, to, isCaret, isCellRange }): [MapperCursor, string][] => {
      if (isCaret) return [[from, "|"]];
      return [
        [isCellRange ? endOf(to.node) : to, "]"],
        [isCellRange ? startOf(from.node) : from, "["],
      ];
    });
    const withSigns = (node: ModelTreeNode) =>
      signs
        .filter(([cursor]) => cursor.node === node)
        .reduce(
          (text, [cursor, sign]) => text.slice(0, offsetOf(cursor)) + sign + text.slice(offsetOf(cursor)),
          textOf(node),
        );
    return this.#places.map(withSigns).join("");
  }

  /** Finds the first occurrence of a pattern in the text: "tw|o", "one [two¶thr]ee". */
  find(pattern: string): Range {
    const plain = pattern.replace(/[[\]|]/g, "");
    const start = this.plain.indexOf(plain);
    assert(start >= 0, `The text doesn't have "${pattern}"`);
    if (pattern === plain) return this.rangeAt(start, start + plain.length);
    if (pattern.includes("|")) return this.rangeAt(start + pattern.indexOf("|"));
    return this.rangeAt(start + pattern.indexOf("["), start + pattern.indexOf("]") - 1);
  }

  /** Returns the range between two offsets in `plain`. */
  rangeAt(from: number, to = from): Range {
    const start = this.#cursorAt(from, CursorDirection.LEFT);
    return to === from ? caretRange(start) : new Range(start, this.#cursorAt(to - 1, CursorDirection.RIGHT));
  }

  #cursorAt(offset: number, direction: CursorDirection): MapperCursor {
    let index = offset;
    for (const node of this.#places) {
      if (index <= node.size) return new MapperCursor(node, index, direction);
      index -= node.size + 1;
    }
    throw new VError(`The text has no character ${offset}`);
  }
}

/** Returns all nodes in a story that the caret can be next to, in document order. */
export function caretNodesIn(story: ModelTreeNode): ModelTreeNode[] {
  const places: ModelTreeNode[] = [];
  let skipTo: ModelTreeNode | undefined;
  for (const node of nodesBetween(story.head!, story.tail!)) {
    if (node === skipTo) skipTo = undefined;
    if (skipTo || !ParagraphIdentity.is(node.parent) || !canHoldCaret(node)) continue;
    places.push(node);
    if (node.inlineNextSibling !== node.nextSibling) skipTo = node.inlineNextSibling;
  }
  return places;
}

function textOf(node: ModelTreeNode): string {
  if (TextIdentity.is(node) || ParagraphGlyphIdentity.is(node)) return node.value;
  return isTextNodeBase(node) ? ({ "\t": "\t", "\u0085": "↵", "\u0013": "‑" }[node.value] ?? "◻") : "◻";
}
