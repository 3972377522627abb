/*
 * Checks that formats, typed values, sizes and row moves of two users combine, and that one can
 * undo and redo his part without losing the other's. An operation is run on a model to get its
 * instruction bundle, a `SharingUser` takes that bundle with `edit`, and `sendTo` passes on what
 * he has done. Who knows of what at a given moment follows from the order of these calls, so
 * moving a `sendTo` makes a different test. Results are read back per cell or row and compared
 * between the users.
 */
import { SheetOp } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import {
  applyBorders,
  cellFormatAt,
  type InstructionContext,
  moveLines,
  setAlignment,
  setColumnWidth,
  setFill,
  setFont,
  setNumberFormat,
  setRowHeight,
  setRowsColumnsVisibility,
  writeCellText,
} from "@zorvy/sheet-operations";
import { at, edit, findFaults, mapCells, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import { columnAt, type SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharingUser } from "../testing/SharingUser.ts";

type Operation = (context: InstructionContext, range: readonly RangePath[]) => unknown;

const LINE = { style: "thin", color: { rgb: "FF000000" } };
const bold: Operation = (context, range) => setFont(context, range, { b: true });
const percent: Operation = (context, range) => setNumberFormat(context, range, "0%");
/**
 * Ignores the range and fills B1:B3, which lies within A1:B3, A:B and 1:3 alike, so a font given
 * to the range meets the typed cells.
 */
const type: Operation = (context) =>
  ["15.03.2026", "25%", "1500 ₽"].forEach((text, row) => void writeCellText(context, [0, row, 1], text));

/** What each cell holds and looks like. */
const look = (model: SpreadsheetModel) =>
  mapCells("A1:C4", (cell) => {
    // A1:C4 reaches one row and one column past A1:B3, so a format that spills out of the range
    // shows up as well.
    const { font, fill, border, alignment, formatCode } = cellFormatAt(model, cell);
    const { sheetData } = model.worksheet[0]!;
    // A column without an entry or a custom width gives no number below, so a default width
    // doesn't count as a difference.
    const column = columnAt(model.worksheet[0]!, cell[2]);
    return JSON.stringify([
      sheetData.numberAt(cell[1], cell[2]),
      formatCode,
      [font.b, font.i, font.color?.rgb],
      fill.patternFill?.fgColor?.rgb,
      [border.top?.style, border.left?.style],
      [alignment.horizontal, alignment.wrapText],
      column?.customWidth && column.width,
    ]);
  });

/**
 * The two operations of a pair set different properties wherever they meet, so both can hold at
 * once. That is why the expected look can be computed in one order and still has to fit whichever
 * user sends first.
 */
const CASES: readonly (readonly [string, Operation, Operation])[] = [
  ["typed values and a font", type, bold],
  ["a number format and a font", percent, bold],
  ["two changes of a font", bold, (context, range) => setFont(context, range, { color: { rgb: "FFFF0000" } })],
  [
    "two borders",
    (context, range) => applyBorders(context, range, { top: LINE, innerHorizontal: LINE }),
    (context, range) => applyBorders(context, range, { left: LINE, innerVertical: LINE }),
  ],
  [
    "two alignments",
    (context, range) => setAlignment(context, range, { horizontal: "center" }),
    (context, range) => setAlignment(context, range, { wrapText: true }),
  ],
  ["a width and a font", (context) => setColumnWidth(context, 0, [0, 1], 20), bold],
  [
    "formats of a row and a column",
    (context) => percent(context, [at("2:2")]),
    (context) => bold(context, [at("C:C")]),
  ],
  ["a fill and a number format", (context, range) => setFill(context, range, { rgb: "FFFF0000" }), percent],
];

test.each(["A1:B3", "A:B", "1:3"].flatMap((range) => CASES.map((pair) => [range, ...pair] as const)))(
  "%s gets %s of two users, and keeps that of one when the other takes back his",
  async (range, _, ...pair) => {
    const operations = pair.map((operate) => (context: InstructionContext) => operate(context, [at(range)]));
    const styles = `<fonts><font><sz val="10"/><name val="Arimo"/></font></fonts>
    <fills><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>
    <borders><border/></borders><cellXfs><xf/><xf numFmtId="2" applyNumberFormat="1"/></cellXfs>`;
    const empty = await openSheet("", { styles });
    // Style 1 sits on cells A1 and B1, on row 3 and on column A, so the operations meet existing
    // formats of cells, a row and a column, while the empty sheet has none.
    const styled = await openSheet(`<row><c s="1"><v>7</v></c><c s="1"/></row><row r="3" s="1" customFormat="1"/>`, {
      styles,
      before: `<cols><col min="1" max="1" width="9" style="1"/></cols>`,
    });
    for (const start of [empty, styled]) {
      // Both bundles are built from `start` rather than from each other's result, because neither
      // user knows of the other's edit when he makes his own.
      const bundles = operations.map((operate) => runOperation(start, operate)!.cmd.bundle);
      const alone = operations.map((operate) => look(runOperation(start, operate)!.model));
      const both = look(runOperation(runOperation(start, operations[0]!)!.model, operations[1]!)!.model);
      for (const first of [0, 1]) {
        for (const undone of [0, 1]) {
          const users = [new SharingUser(start), new SharingUser(start)] as const;
          const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
          const expectBoth = (expected: unknown) => {
            for (const { model } of users) expect(look(model)).toEqual(expected);
            // Cells could look alike although the two style sheets list their formats differently,
            // so these are compared too.
            expect(users[0].model.styleSheet).toEqual(users[1].model.styleSheet);
          };
          users.forEach((user, at) => user.edit(bundles[at]!));
          send(first);
          send(1 - first);
          expectBoth(both);
          // Only one part may go: with `undone` 0, the sheet has to look like `alone[1]`, the
          // second operation run by itself on `start`.
          users[undone]!.replay("undo");
          send(undone);
          expectBoth(alone[1 - undone]);
          users[undone]!.replay("redo");
          send(undone);
          expectBoth(both);
        }
      }
    }
  },
);

test.each(["B:B", "2:2"])(
  "%s leaves no format in an empty cell that another user writes again before it is taken back",
  async (range) => {
    const start = await openSheet("");
    const users = [new SharingUser(start), new SharingUser(start)] as const;
    // B2 gets a cell without a value, and it lies in both column B and row 2. The redo below
    // writes it again before user 0 has heard of the bold font, so undoing that font has to leave
    // the cell plain as well.
    const rows = { row: [{ r: 2, c: [{ r: "B2" }] }] };
    users[0].edit([{ t: SheetOp.UpdateCells, path: at("B2"), rows, sparse: true }]);
    users[0].replay("undo");
    users[0].sendTo([users[1]]);
    users[1].edit(runOperation(start, (context) => bold(context, [at(range)]))!.cmd.bundle);
    users[0].replay("redo");
    users[1].sendTo([users[0]]);
    users[1].replay("undo");
    users[0].sendTo([users[1]]);
    users[1].sendTo([users[0]]);
    for (const { model } of users) {
      expect(look(model)).toEqual(look(start));
      expect([...findFaults(model)]).toEqual([]);
    }
  },
);

/**
 * F6 lies outside both 1:2 and A:B, so typing here doesn't touch the cells whose font is checked.
 */
const typing: Operation = (context) => writeCellText(context, [0, 5, 5], "5");
const italic: Operation = (context, range) => setFont(context, range, { i: true });

test.each([
  ["1:2", "typing", typing, false],
  ["A:B", "typing", typing, false],
  ["1:2", "undo of a font", italic, true],
  ["A:B", "undo of a font", italic, true],
] as const)(
  "%s get their font back when it is redone before others' %s is known",
  async (range, _, others, isUndone) => {
    const model = await openSheet("");
    const [own, other] = [new SharingUser(model), new SharingUser(model)];
    const run = (user: SharingUser, operate: Operation) =>
      user.edit(runOperation(user.model, (context) => operate(context, [at(range)]))!.cmd.bundle);
    // Both users have to know the italic font before it is undone. Its undo stays unsent until
    // `own` has redone the bold one, so that redo still works on a model with italics, and these
    // must be gone in the end.
    if (isUndone) {
      run(other, others);
      other.sendTo([own]);
    }
    run(own, bold);
    own.replay("undo");
    if (isUndone) other.replay("undo");
    else run(other, others);
    own.sendTo([other]);
    own.replay("redo");
    other.sendTo([own]);
    const { font } = cellFormatAt(own.model, [0, 1, 1]);
    expect([font.b, font.i]).toEqual([true, undefined]);
  },
);

// The expected text shows C1, where column C and row 1 cross, after the edits, two undos and two
// redos. In `bi bi b bi bi`, undoing B1:C2 leaves the italics of the line, and undoing the line
// leaves bold alone. In the last case the other user's `i: false` came after the line, so redoing
// the line changes nothing and italics return only with B1:C2.
test.each([
  ["C:C", "just before", "1:1", { b: true }, "bi bi b bi bi"],
  ["C:C", "before", "1:1", { b: true }, "bi bi b bi bi"],
  ["1:1", "just before", "C:C", { b: true }, "bi bi b bi bi"],
  ["1:1", "before", "C:C", { b: true }, "bi bi b bi bi"],
  ["C:C", "before", "C:C", { i: false }, "i - - - i"],
] as const)(
  "a cell is italic with its neighbours, as %s was made %s another user gives %s the font %j",
  async (line, time, others, font, expected) => {
    const start = await openSheet("");
    const [own, other] = [new SharingUser(start), new SharingUser(start)];
    const edit = (user: SharingUser, range: string, font: Parameters<typeof setFont>[2]) =>
      user.edit(runOperation(user.model, (context) => setFont(context, [at(range)], font))!.cmd.bundle);
    edit(own, line, { i: true });
    // With "before", the line's italics have reached the other user when he sets his font; with
    // "just before", he doesn't know of them yet.
    if (time === "before") own.sendTo([other]);
    edit(other, others, font);
    edit(own, "B1:C2", { i: true });
    other.sendTo([own]);
    // The first round replays nothing and merely sends the edits, so the text begins with the
    // state before any undo.
    const fonts = ([undefined, "undo", "undo", "redo", "redo"] as const).map((way) => {
      if (way) own.replay(way);
      own.sendTo([other]);
      const [seen, theirs] = [own, other].map(({ model }) => {
        const { b, i } = cellFormatAt(model, [0, 0, 2]).font;
        return `${b ? "b" : ""}${i ? "i" : ""}` || "-";
      });
      expect(theirs).toBe(seen);
      return seen;
    });
    expect(fonts.join(" ")).toBe(expected);
  },
);

test("a row takes along the font that it gets while another user moves it, also in empty cells", async () => {
  const [line, range] = ["2:2", "2:3"];
  const start = edit(await openSheet("<row/><row><c/><c><v>7</v></c></row>"), (context) =>
    italic(context, [at(range)]),
  );
  const fontsIn = (model: SpreadsheetModel) =>
    [1, 2, 3].map((at) => {
      // Column 8 is I, past the two cells of the markup, so the font is read where the row has no
      // cell of its own.
      const { b, i } = cellFormatAt(model, [0, at, 8]).font;
      return `${b ? "b" : ""}${i ? "i" : ""}` || "-";
    });
  for (const first of [0, 1]) {
    const users = [new SharingUser(start), new SharingUser(start)] as const;
    const edits: Operation[] = [bold, (context) => moveLines(context, at(line), 4)];
    for (const [index, operate] of edits.entries())
      users[index]!.edit(runOperation(start, (context) => operate(context, [at(range)]))!.cmd.bundle);
    // Both edits are sent, then user 0 undoes and redoes the font, user 1 undoes the move and user
    // 0 undoes the font again. Rows 2 and 3 start italic and row 4 plain. The move makes row 2 the
    // fourth and pulls the others up, hence `bi - bi`; undoing it gives `bi bi -`. The first state
    // is dropped because the users still differ after a single send.
    const seen = [first, 1 - first, 0, 0, 1, 0].map((user, step) => {
      if (step > 1) users[user]!.replay(step === 3 ? "redo" : "undo");
      users[user]!.sendTo([users[1 - user]!]);
      if (step) expect(fontsIn(users[0].model)).toEqual(fontsIn(users[1].model));
      return fontsIn(users[0].model).join(" ");
    });
    expect(seen.slice(1)).toEqual(["bi - bi", "i - i", "bi - bi", "bi bi -", "i i -"]);
  }
});

test.each<[string, Operation]>([
  ["a font", bold],
  ["a height", (context) => setRowHeight(context, 0, [3, 3], 40)],
  ["it hidden", (context) => setRowsColumnsVisibility(context, 0, "rows", [3, 3], true)],
])(
  "a row keeps %s that a user gives it once he has moved it, though another one has moved it first",
  async (_, give) => {
    const start = await openSheet("<row><c><v>1</v></c></row><row><c><v>2</v></c></row>");
    const [own, other] = [new SharingUser(start), new SharingUser(start)];
    const run = (user: SharingUser, operation: Operation) =>
      user.edit(runOperation(user.model, (context) => operation(context, [at("4:4")]))!.cmd.bundle);
    // Row 1 becomes row 4, which is index 3. Both users make this move without knowing of each
    // other, so `own` has something refused once the other's arrives, but what he gave the row
    // must outlast that.
    for (const user of [own, other]) run(user, (context) => moveLines(context, at("1:1"), 4));
    run(own, give);
    const given = own.model.worksheet[0]!.sheetData.rowProperties(3);
    other.sendTo([own]);
    expect(own.isRefused).toBe(true);
    // Without this check the next one would also pass if the row had no properties before and
    // after.
    expect(given).toBeDefined();
    expect(own.model.worksheet[0]!.sheetData.rowProperties(3)).toEqual(given);
  },
);
