/*
 * Checks caret moves, word and cell selection and clicks against a real editor opened from small
 * pieces of markup. A test writes a selection as text, with `|` for a caret and `[` and `]` around
 * selected ranges, runs one of the selection functions and compares `editor.text`, which uses the
 * same notation and shows paragraph ends as `¶`. The selection lives in shared services such as
 * `editorSelection`, so `openEditor` has to finish before a test reads or sets it, and a step
 * starts from what the step before left behind.
 */
import { CursorDirection, MapperCursor, type ModelTreeNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorBefore } from "../positions/positions.ts";
import { openEditor } from "../testing/index.ts";
import { sketchedTable } from "../testing/sketchedTables.ts";
import { bookmark, equation, link, p, run, table } from "../testing/xml.ts";
import { extendSelectionBy, moveCaret, selectAll } from "./keyboard/moveSelection.ts";
import {
  byCharacter,
  byLine,
  byParagraph,
  byWord,
  type CaretMove,
  type StepDirection,
} from "./keyboard/moveTargets.ts";
import { normalizeSelection } from "./normalizeSelection.ts";
import type { HitTarget } from "./pointer/HitTarget.ts";
import { textSelectionTool } from "./pointer/textSelectionTool.ts";
import { selectionFocusStore } from "./SelectionFocusStore.ts";
import { wordAtCaret, wordRange } from "./words.ts";

it.each([
  ["a paragraph without its mark", p("one") + p("two"), "o|ne", "[one]¶two¶"],
  ["the text of a cell", table(["one", "two"]) + p(), "o|ne", "[one]¶two¶¶"],
  ["nothing in an empty paragraph", p() + p("two"), "|¶", "|¶two¶"],
])("a triple click selects %s", async (_, body, position, expected) => {
  const editor = (await openEditor(body)).select(position);
  const originalEvent = { button: 0, detail: 3 } as MouseEvent;
  // The caret passed here is the one that `select(position)` has just set, so the editor must be
  // prepared first. `detail: 3` is the browser's click count, and `button: 0` the main button.
  textSelectionTool.press!({ originalEvent, textCursor: editorSelection.caret } as HitTarget);
  expect(editor.text).toBe(expected);
});

/** Changes text like an edit of another user, without setting the selection. */
function write({ _id }: ModelTreeNode, text: string): void {
  commandManager.amend({ bundle: [[TreeOp.InsertText, _id, 0, text]] }, (instruction) => instruction);
  editorSelection.refresh();
}

it("the selection's focus keeps its side and horizontal position during edits, until it is moved", async () => {
  await openEditor(p("one two"));
  const { node } = editorSelection.first.from;
  const focus = new MapperCursor(node, 4, CursorDirection.LEFT);
  selectionFocusStore.select({ anchor: cursorBefore(node), focusPointer: focus, preservedX: 12 });
  write(node, "x");
  const { focusPointer, preservedX } = selectionFocusStore.ends;
  // One character inserted at offset 0 shifts the index from 4 to 5, while the direction and the
  // preserved 12 stay as they were.
  expect([focusPointer.index, focusPointer.direction, preservedX]).toEqual([5, CursorDirection.LEFT, 12]);
  editorSelection.setCaret(focus);
  expect(selectionFocusStore.ends.preservedX).toBeUndefined();
});

it("a selection still begins in the same cell after another user has written in the table", async () => {
  const editor = await openEditor(table(["a", "b"], ["c", "d"]) + p("e"));
  const [other, anchor, focusPointer] = ["|b", "|c", "|e"].map(
    (position) => editor.select(position) && editorSelection.caret!,
  );
  // The three carets were read one at a time because a later `select` replaces the selection. The
  // range now runs from c to e, and the other user writes in b, just before the anchor's cell.
  selectionFocusStore.select({ anchor: anchor!, focusPointer: focusPointer! });
  write(other!.node, "x");
  extendSelectionBy(byCharacter, -1);
  expect(editor.text).toBe("a¶xb¶[c¶d]¶e¶");
});

describe("moving the caret", () => {
  it.each<[string, CaretMove, string, string]>([
    [
      "by characters",
      byCharacter,
      p(run("e\u0301") + bookmark(run("👨‍👩‍👧")) + run("x", "<w:vanish/>") + equation + link("b")) +
        table(["c", "d"]) +
        p(),
      "|e\u0301|👨‍👩‍👧|◻|b|¶|c|¶|d|¶|¶",
    ],
    ["by words", byWord, p(run("don't  сто") + run("роны, 2а…", "<w:b/>")) + p("b"), "|don't  |стороны|, |2а|…|¶|b|¶"],
  ])("stops at the same positions %s in both directions", async (_, move, body, stops) => {
    const editor = await openEditor(body);
    // Turns the stops into offsets in the text without the marker. The first part is the empty
    // string before the leading `|` and is dropped. For words, the parts have lengths 7, 7, 2, 2,
    // 1, 1, 1 and 1, which gives 0, 7, 14, 16, 18, 19, 20 and 21.
    const expected = stops
      .split("|")
      .slice(1)
      .map((_, index, parts) => parts.slice(0, index).join("").length);
    const walk = (step: StepDirection) =>
      expected.map(() => {
        // Read before the move, so the first offset is the starting position and the last move is
        // an attempt to go beyond the final stop.
        const offset = editor.text.indexOf("|");
        moveCaret(move, step);
        return offset;
      });
    // The order matters: the backward walk starts where this one ends, so it also proves that the
    // extra move at the end left the caret in place.
    expect(walk(1)).toEqual(expected);
    expect(walk(-1)).toEqual(expected.toReversed());
  });

  // By characters, a selection collapses to its edge in the direction of the step without a
  // further move. After a whole table, that edge is the start of the next paragraph, but after a
  // single cell the caret stays before the cell's mark.
  it.each<[string, CaretMove, StepDirection, string]>([
    ["o[ne¶t]wo", byCharacter, -1, "o|ne¶two¶"],
    ["o[ne¶]two", byCharacter, 1, "one¶|two¶"],
    ["t|wo", byParagraph, -1, "one¶|two¶"],
    ["|two", byParagraph, -1, "|one¶two¶"],
    ["t|wo", byParagraph, 1, "one¶two|¶"],
    ["[a¶b¶]", byCharacter, 1, "a¶b¶|one¶two¶"],
    ["[b¶]", byCharacter, 1, "a¶b|¶one¶two¶"],
  ])("continues from %s", async (from, move, step, text) => {
    // Only the rows that mention b get a table in front, which is why their expected text starts
    // with `a¶b`.
    const body = from.includes("b") ? table(["a", "b"]) : "";
    const editor = (await openEditor(body + p("one") + p("two"))).select(from);
    moveCaret(move, step);
    expect(editor.text).toBe(text);
  });
});

describe("selecting", () => {
  it.each([
    ["o|ne", "[one] two, x¶", "one"],
    ["one| ", "[one] two, x¶", "one"],
    [" |two", "one [two], x¶", undefined],
    ["x|¶", "one two, [x]¶", "x"],
  ])('finds the word at "%s"', async (position, selected, word) => {
    const editor = (await openEditor(p("one two, x"))).select(position);
    // Must run before the selection changes, because it reads the caret. It looks only at the
    // character before it, so at ` |two` it finds a space and returns `undefined`, while
    // `wordRange` prefers the letters on the other side.
    expect(wordAtCaret()?.word).toBe(word);
    editorSelection.select(wordRange(editorSelection.caret!));
    expect(editor.text).toBe(selected);
  });

  // A separator joins the number only between two digits. The comma after it and the dot after 5
  // are followed by a space, so they stay outside.
  it.each(["245,00", "1\u00a0245,00", "31.12.2026"])("treats %s as one word", async (number) => {
    const editor = (await openEditor(p(`от ${number}, 5. a`))).select(`${number.slice(0, 3)}|`);
    editorSelection.select(wordRange(editorSelection.caret!));
    expect(editor.text).toBe(`от [${number}], 5. a¶`);
  });

  // Within one cell the selection stays exact. Between cells it covers a rectangle, so ee to cc
  // leaves out dd. From outside, the whole table is taken, and between two tables only a caret at
  // the head remains.
  it.each([
    ["c|c", "cc|", "aa¶bb¶c[c]¶dd¶ee¶ff¶gg¶¶"],
    ["e|e", "c|c", "aa¶bb¶[cc]¶dd¶[ee]¶ff¶gg¶¶"],
    ["a|a", "c|c", "a[a¶bb¶cc¶dd¶ee¶]ff¶gg¶¶"],
    ["f|f", "d|d", "aa¶[bb¶cc¶dd¶ee¶f]f¶gg¶¶"],
    ["g|g", "d|d", "aa¶bb¶cc¶d|d¶ee¶ff¶gg¶¶"],
  ])('selects whole cells and tables from "%s" to "%s"', async (anchor, head, text) => {
    const editor = await openEditor(p("aa") + table(["bb", "cc"], ["dd", "ee"]) + p("ff") + table(["gg"]) + p());
    const [from, to] = [anchor, head].map((position) => editor.select(position) && editorSelection.caret!);
    editorSelection.select(normalizeSelection(from!, to!));
    expect(editor.text).toBe(text);
  });

  it.each([
    ["all of the table", table(["a"], ["one"]), "a¶o[ne]¶y¶", "[a¶one¶]y¶"],
    ["other cells", table(["a"], ["one"], ["b"]), "a¶o[ne]¶b¶y¶", "a¶[one]¶[b]¶y¶"],
  ])("selects the rest of a cell by paragraphs before it selects %s", async (_, body, ...expected) => {
    const editor = (await openEditor(body + p("y"))).select("o|ne");
    for (const text of expected) {
      extendSelectionBy(byParagraph, 1);
      expect(editor.text).toBe(text);
    }
  });

  it("extends and shrinks the selection by keys, across a whole table at once and between cells cell by cell", async () => {
    const editor = await openEditor(p("x") + sketchedTable("a b < / c d e") + p("y"));
    const extend = (move: CaretMove, step: StepDirection) => {
      extendSelectionBy(move, step);
      // Without the marks, a step that only adds a `¶` gives the same string as the step before.
      return editor.text.replaceAll("¶", "");
    };
    editor.select("|x");
    expect(([1, 1, 1, 1, -1, -1, -1, -1] as const).map((step) => extend(byCharacter, step))).toEqual([
      "[x]abcdey",
      "[x]abcdey",
      "[xabcde]y",
      "[xabcdey]",
      "[xabcde]y",
      "[xabcde]y",
      "[x]abcdey",
      "|xabcdey",
    ]);
    editor.select("c|");
    // Going up from d reaches b and takes in e as well, with one range per row. A second line up
    // changes nothing.
    expect([extend(byCharacter, 1), extend(byLine, -1), extend(byLine, -1), extend(byCharacter, -1)]).toEqual([
      "xab[cd]ey",
      "x[ab][cde]y",
      "x[ab][cde]y",
      "x[a]b[c]dey",
    ]);
    selectAll();
    expect(editor.text).toMatch(/^\[x.*y¶\]$/);
  });
});
