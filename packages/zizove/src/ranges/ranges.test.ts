/*
 * Checks how ranges are aligned, tested for contained positions, compared and iterated. The tests
 * share one small document with two text nodes in a paragraph and only read it, so their order
 * doesn't matter.
 */
import { describe, expect, it } from "vitest";
import { DocumentNode } from "../model/document/DocumentNode.ts";
import { TextNode } from "../model/inline/TextNode.ts";
import { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { SectionNode } from "../model/sections/SectionNode.ts";
import { CursorDirection } from "./MapperCursor.ts";
import { compareRanges, Range, RangeMode } from "./Range.ts";
import { RangeSet } from "./RangeSet.ts";

const { LEFT, NO, RIGHT } = CursorDirection;
const first = TextNode.new({ value: "a \t!" });
const second = TextNode.new({ value: "ы~\u00A0" });
const paragraph = new ParagraphNode().append(first).append(second);
// Puts both text nodes under one root with `first` before `second`; `isIntersects` and
// `compareRanges` need a common root to compare positions.
new DocumentNode().append(new SectionNode().append(paragraph));

describe("a range", () => {
  const cursor = (node: TextNode, index: number, direction: CursorDirection = NO) => ({ node, index, direction });

  // In the second case neither cursor has a direction, so `fromAligned` compares the positions:
  // `arrangeCursors` gives the later anchor RIGHT and the head LEFT, and the repeated call then
  // returns RTL.
  it.each([
    ["forwards", cursor(first, 0), cursor(second, 1), RangeMode.LTR],
    ["backwards", cursor(second, 1), cursor(first, 0), RangeMode.RTL],
    ["backwards if the direction of the head says so", cursor(second, 1), cursor(first, 0, LEFT), RangeMode.RTL],
    ["as a caret", cursor(first, 1, RIGHT), cursor(first, 1, RIGHT), RangeMode.MonoRight],
    ["as a caret without a direction", cursor(first, 1), cursor(first, 1), RangeMode.MonoLeft],
  ])("is aligned %s", (_, anchor, head, mode) => {
    const range = Range.fromAligned(anchor, head);
    const isCaret = mode === RangeMode.MonoLeft || mode === RangeMode.MonoRight;
    // `isRtl` is also expected for carets, as their first end strictly equals the head.
    expect([range.mode, range.isCaret, range.isRtl]).toEqual([mode, isCaret, mode === RangeMode.RTL || isCaret]);
    expect([range.anchor.isEqual(anchor), range.head.isEqual(head)]).toEqual([true, true]);
    expect([range.isMono, range.isTextRange, range.isEdge(range.head)]).toEqual([isCaret, true, true]);
    expect(range.normalize().mode).toBe(isCaret ? mode : RangeMode.LTR);
  });

  it("contains the positions between its ends", () => {
    const range = new Range(cursor(first, 1), cursor(second, 1));
    const inside = [cursor(first, 0), cursor(first, 1), cursor(second, 1), cursor(second, 2)].map((place) =>
      range.isIntersects(place),
    );
    expect(inside).toEqual([false, true, true, false]);
    // `isZero` ignores the direction: the default mode gives these ends LEFT and RIGHT, yet they
    // are the same position.
    expect([range.isZero, new Range(cursor(first, 1), cursor(first, 1)).isZero]).toEqual([false, true]);
  });
});

// The expected numbers are the relation, the order of the starts and the order of the ends. For
// [0, 3] and [1, 3], the first start is earlier (-1) and the ends are equal (0), which makes
// `Around`, 2.
it.each([
  ["separate from it", [0, 0], [2, 3], [-2, -1, -1]],
  ["overlapping its start", [0, 2], [1, 3], [-1, -1, -1]],
  ["equal to it", [1, 2], [1, 2], [0, 0, 0]],
  ["overlapping its end", [1, 3], [0, 2], [1, 1, 1]],
  ["around it", [0, 3], [1, 3], [2, -1, 0]],
  ["around its end", [1, 3], [1, 2], [2, 0, 1]],
  ["inside it", [1, 2], [1, 3], [3, 0, -1]],
] as const)("compareRanges recognises a range %s", (_, a, b, expected) => {
  const [one, other] = [a, b].map(([from, to]) => new Range({ node: first, index: from }, { node: first, index: to }));
  expect(Object.values(compareRanges(one!, other!))).toEqual(expected);
});

it("forEach visits several ranges from the last to the first", () => {
  const set = new RangeSet([first, second].map(Range.fromNode)).add(Range.fromNode(first));
  const seen: number[] = [];
  set.forEach((_, index) => seen.push(index));
  // The entries are evaluated from left to right, and `dropLast` changes the set itself, so `last`
  // is already `second`.
  expect([seen, set.dropLast().size, set.last?.from.node]).toEqual([[2, 1, 0], 2, second]);
});
