/*
 * Checks `paintCells` by what it draws rather than by comparing images. `paint` opens a small
 * workbook from XML, applies the changes of a test, and paints it into a `Recorder`, which notes
 * texts, filled boxes and links in the order in which they were painted. The tests then compare
 * these notes with exact pixel positions. Those positions depend on the locale and the font ruler,
 * which are set before the first test.
 */
import { type DrawingContext, fontRuler, type Picture } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { setLocale } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import { conditionFinder, InstructionContext, setCellValueWithType, setHyperlink } from "@zorvy/sheet-operations";
import { createDataValidation, testHost } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { columnOffsets, rowOffsets } from "../geometry/SheetGeometry.ts";
import { fitImageInCell } from "./paintCellPictures.ts";
import { paintCells } from "./paintCells.ts";

beforeAll(() => {
  setLocale("en");
  service.override(fontRuler, FileRuler);
});
afterAll(() => service.destroy());

/** Records what is painted, in whole pixels. */
class Recorder {
  /**
   * With a pixel size of 1, edges are snapped to whole pixels, and a grid line takes one pixel of
   * its cell.
   */
  readonly pixelSize = 1;
  readonly texts: { text: string; x: number; right: number; y: number; clip?: string }[] = [];
  readonly boxes: string[] = [];
  readonly links: string[] = [];
  fillStyle = "";
  /**
   * The last shape of the current path. Each new shape replaces the one before it, so `fill` and
   * `clip` refer to the latest only.
   */
  #box = "";
  /**
   * Mirrors the stack of canvas states; the last item is the clip in force. It starts with one
   * item, so that `clip` has a place to write to even before the first `save`.
   */
  #clips: (string | undefined)[] = [undefined];

  save() {
    // The saved state inherits the current clip, as on a real canvas.
    this.#clips.push(this.#clips.at(-1));
  }
  restore() {
    this.#clips.pop();
  }
  beginPath() {}
  rect(x: number, _y: number, width: number) {
    this.#box = `${x} to ${x + width}`;
  }
  roundRect(x: number, _y: number, width: number) {
    this.#box = `chip ${x} to ${x + width}`;
  }
  moveTo(x: number) {
    this.#box = `arrow at ${x}`;
  }
  lineTo() {}
  closePath() {}
  fill() {
    this.boxes.push(`${this.fillStyle} ${this.#box}`);
  }
  clip() {
    // Replaces the clip instead of intersecting it with the outer one, so nested clips are
    // reported as the innermost box.
    this.#clips[this.#clips.length - 1] = this.#box;
  }
  fillRect(...box: number[]) {
    // Written as colour, x, y, width and height, whereas shapes from a path are noted with their
    // horizontal extent only.
    this.boxes.push(`${this.fillStyle} ${box.map(Math.round).join(" ")}`);
  }
  addLink(x: number, _y: number, width: number, _height: number, address: string) {
    this.links.push(`${x} ${width} ${address}`);
  }
  drawText(text: string, x: number, y: number, width: number) {
    const clip = this.#clips.at(-1);
    // `clip` is left out if there is none, so that tests can tell unclipped text by the missing
    // property.
    this.texts.push({ text, x: Math.round(x), right: Math.round(x + width), y, ...(clip && { clip }) });
  }
}

/**
 * Cells refer to a format by its position in `cellXfs`, counted from 0. Formats 1 to 5 set an
 * alignment, 6 has a yellow fill with a thin right and a red bottom border, 7 to 9 are number
 * formats, and 10 has a font of size 40. New formats belong at the end, or the numbers used in the
 * tests shift.
 */
const styles = `<fonts><font><sz val="11"/><name val="Calibri"/></font>
  <font><sz val="40"/><name val="Calibri"/></font></fonts>
  <fills><fill/><fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills>
  <borders><border/><border><right style="thin"/><bottom style="medium"><color rgb="FFFF0000"/></bottom></border></borders>
  <cellXfs><xf/><xf><alignment horizontal="right"/></xf><xf><alignment horizontal="center"/></xf><xf><alignment wrapText="1"/></xf>
  <xf><alignment horizontal="fill"/></xf><xf><alignment horizontal="centerContinuous"/></xf><xf fillId="1" borderId="1"/>
  <xf numFmtId="44"/><xf numFmtId="4"/><xf numFmtId="49"/><xf fontId="1"/></cellXfs>`;
/**
 * The value goes into the XML as it is, so characters such as `<` or `&` would have to be escaped
 * by the caller.
 */
const text = (place: string, value: string, style = 0) => `<c r="${place}" s="${style}" t="str"><v>${value}</v></c>`;
const number = (place: string, value: number, style = 0) => `<c r="${place}" s="${style}"><v>${value}</v></c>`;

interface Settings {
  /**
   * Index of the first visible column, where 0 is column A.
   */
  readonly first?: number;
  /**
   * XML in front of the sheet data, such as column definitions. `after` is for what follows it,
   * such as merged cells, filters and data validations.
   */
  readonly before?: string;
  readonly after?: string;
  readonly isPaper?: boolean;
  readonly editedCell?: readonly [row: number, col: number];
  readonly pictureOf?: (name: string) => Picture | undefined;
  /**
   * Edits the opened workbook before it is painted.
   */
  change?(context: InstructionContext): void;
}

/**
 * Paints cells of row 2, in columns of 64 and rows of 20 pixels. The view begins at column B unless `first` says
 * otherwise.
 */
async function paint(
  cells: string,
  { first = 1, before = "", after = "", isPaper = false, editedCell, pictureOf, change }: Settings = {},
): Promise<Recorder> {
  // The default width of 9.140625 characters, at 7 pixels for each digit, comes to the 64 pixels
  // on which the expected positions are based.
  const opened = await openWorkbook({
    styles,
    sheets: {
      A: `<sheetFormatPr defaultColWidth="9.140625"/>${before}<sheetData><row r="2">${cells}</row></sheetData>${after}`,
    },
  });
  const context = new InstructionContext(opened, testHost);
  change?.(context);
  // Without changes to finish, the workbook is painted as it was opened.
  const { model } = context.finish() ?? { model: opened };
  const worksheet = model.worksheet[0]!;
  const units = { digitWidth: 7, rowHeight: 20 };
  const geometry = {
    cs: columnOffsets(worksheet, units, 0),
    rs: rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, units),
  };
  const recorder = new Recorder();
  // The range includes both ends: rows 1 to 4 and, by default, columns B to G. Column B then
  // begins at 0, C at 64, D at 128 and E at 192.
  paintCells(recorder as unknown as DrawingContext, {
    model,
    sheet: 0,
    geometry,
    origin: { x: 64 * first, y: 19 },
    range: [0, first, 3, 6],
    showsGridLines: true,
    isPaper,
    editedCell,
    // Takes the first quoted string of a formula as its link, which is enough for the literal
    // addresses in these tests.
    findLink: (formula) => /"(.*?)"/.exec(formula)?.[1],
    pictureOf,
    conditionAt: conditionFinder(model, 0, () => null),
  });
  return recorder;
}

/**
 * It is 103 pixels wide with the ruler used here, so it doesn't fit in a column of 64 pixels but
 * ends within the next one.
 */
const LONG = "a text that is long";

const list = (viewType: string, sqref = "B2", attributes = "") =>
  `<dataValidations><dataValidation type="list" xmlns:qix="https://lumoko.com/schemas/document/model" qix:viewType="${viewType}" sqref="${sqref}" ${attributes}><formula1>"a"</formula1></dataValidation></dataValidations>`;

describe("text", () => {
  // Expected values are the left and right end of the text, then its clip if it has one. Text
  // starts 2 pixels inside its cell: from B2 it goes from 2 to 2 + 103 = 105, and from A2, one
  // column further left, from -62 to 41. A clip of one cell ends at 63, because the last pixel
  // belongs to the grid line.
  it.each([
    ["continues in empty cells", text("B2", LONG), "2 to 105"],
    ["stops at the next text", text("B2", LONG) + text("C2", "b"), "2 to 105 in 0 to 63"],
    ["continues into the view from the left", text("A2", LONG), "-62 to 41"],
    ["continues into the view if it is a number in the text format", number("A2", 12345678901, 9), "-62 to 20"],
    ["stays in its cell if it is a truth value", '<c r="B2" s="10" t="b"><v>1</v></c>', "-26 to 89 in 0 to 63"],
    ["continues to the left if it is aligned right", text("D2", LONG, 1), "86 to 189"],
    [
      "continues on both sides if it is centred, up to the next text",
      text("C2", LONG, 2) + text("B2", "b"),
      "44 to 147 in 64 to 191",
    ],
    ["is centred across empty cells", `${text("B2", "mid", 5)}<c r="C2" s="5"/><c r="D2" s="5"/>`, "84 to 107"],
  ])("that is too wide %s", async (_, cells, expected) => {
    const { texts } = await paint(cells);
    // The neighbours that block the overflow have a single character, so this finds the text under
    // test.
    const found = texts.find(({ text }) => text.length > 1)!;
    expect(`${found.x} to ${found.right}${found.clip ? ` in ${found.clip}` : ""}`).toBe(expected);
  });

  // Cut text keeps its full width, so the positions are the same in all four cases and only the
  // clip tells whether the text stays in its cell.
  it.each([
    ["in the header row of a filter", { after: '<autoFilter ref="B2:B9"/>' }, "2 to 105 in 0 to 63"],
    ["if the cell has a data validation", { after: list("none", "B2") }, "2 to 105 in 0 to 63"],
    ["before a cell with the button of a drop-down list", { after: list("arrow", "C2") }, "2 to 105 in 0 to 63"],
    ["except on paper, where lists have no buttons", { after: list("arrow", "C2"), isPaper: true }, "2 to 105"],
  ])("that is too wide stays in its cell %s", async (_, settings, expected) => {
    const [found] = (await paint(text("B2", LONG), settings)).texts;
    expect(`${found!.x} to ${found!.right}${found!.clip ? ` in ${found!.clip}` : ""}`).toBe(expected);
  });

  it.each([
    ["in the view", 1],
    ["outside the view", 0],
  ])("that is being edited %s isn't painted in the next cells", async (_, col) => {
    const cells = text(`${"AB"[col]}2`, LONG);
    // Proves that the text is visible when nothing is edited, even from column A, where only its
    // overflow reaches the view. Otherwise the empty result below would mean little.
    expect((await paint(cells)).texts.length).toBe(1);
    expect((await paint(cells, { editedCell: [1, col] })).texts).toEqual([]);
  });

  it("is wrapped into lines, repeated to fill its cell, and hidden if a merged cell covers it", async () => {
    const read = async (...cells: Parameters<typeof paint>) => (await paint(...cells)).texts.map(({ text }) => text);
    expect(await read(text("B2", "one two three", 3))).toEqual(["one two", "three"]);
    expect(await read(text("B2", "ab-", 4))).toEqual(["ab-", "ab-", "ab-"]);
    // The merged range shows its first cell, A1, which is empty here, so no text at all is
    // painted.
    const merged = { after: '<mergeCells><mergeCell ref="A1:C2"/></mergeCells>' };
    expect(await read(text("B2", "covered"), merged)).toEqual([]);
  });
});

it("numbers that don't fit are shown as ####, and the currency symbol of an accounting format is at the left edge", async () => {
  // Four cells give five texts, because the accounting format in D2 paints its symbol and its
  // number separately. C2 has no number format, so its digits are rounded to fit instead of being
  // replaced by ####.
  const { texts } = await paint(
    number("B2", 1234567.891, 8) + number("C2", 1 / 3) + number("D2", 12.5, 7) + number("E2", 12345678, 8),
  );
  // The right ends are 2 pixels before the grid line: 61 in column B, 125 in C and 253 in E.
  // Positions that don't matter here are left open.
  expect(texts.map(({ text, x, right }) => [text, x, right])).toEqual([
    ["########", expect.any(Number), 61],
    ["0.333333", expect.any(Number), 125],
    ["$", expect.any(Number), expect.any(Number)],
    ["12.50", expect.any(Number), expect.any(Number)],
    ["########", expect.any(Number), 253],
  ]);
});

it("an invalid formula is shown as typed and aligned left, and other errors are centred", async () => {
  const cells = '<c r="B2" t="e"><v>=СУММ(A1;1,5))</v></c><c r="E2" t="e"><v>#N/A</v></c>';
  setLocale("ru");
  // The locale is restored even if painting fails, so that later tests still run in English.
  const { texts } = await paint(cells).finally(() => setLocale("en"));
  expect(texts.map(({ text, x }) => [text, x])).toEqual([
    ["=СУММ(A1;1,5))", 2],
    ["#Н/Д", 208],
  ]);
});

it("cells with links to web addresses are links in printed documents", async () => {
  const formula = `<c r="E2"><f>HYPERLINK("https://example.com","b")</f></c><c r="F2"><f>HYPERLINK("#A1")</f></c>`;
  const { links } = await paint(text("B2", "a") + formula, {
    isPaper: true,
    // Links are set for B2:C2 and for D2. D2 has only a location within the workbook, so it is
    // missing from the result, as is F2 with its "#A1".
    change(context) {
      setHyperlink(context, [0, 1, 1, 1, 2], { target: "https://example.org/", location: "here" });
      setHyperlink(context, [0, 1, 3, 1, 3], { location: "A!A1" });
    },
  });
  // Each entry has the x position, the width and the address. A link over two cells is added once
  // for each cell.
  expect(links).toEqual([
    "0 64 https://example.org/#here",
    "64 64 https://example.org/#here",
    "192 64 https://example.com",
  ]);
});

it("fills are painted over grid lines, and borders over both", async () => {
  const { boxes } = await paint(number("C2", 1, 6));
  const at = (box: string) => boxes.indexOf(box);
  // In the order in which they must be painted: the fill, the bottom border and the right border
  // of C2. The fill starts at 63, one pixel before the cell, to cover the grid line there.
  const places = [at("#FFFF00 63 19 65 21"), at("#FF0000 62 38 66 2"), at("#000000 127 19 1 21")];
  expect([...places].sort((a, b) => a - b)).toEqual([...places]);
  // A box that wasn't painted has index -1, which could still pass the check of the order. The
  // message lists the last boxes to show what was painted instead.
  expect(places, boxes.slice(-8).join("\n")).not.toContain(-1);
});

it("overflowing text interrupts the border of a whole column, but not that of a single cell", async () => {
  const bordersWith = async (cells: string) => {
    // Gives the whole of column C format 6. Its right border is the only black one, so the black
    // boxes are the pieces of that border.
    const { boxes } = await paint(cells, { before: '<cols><col min="3" max="3" width="9.140625" style="6"/></cols>' });
    return boxes.filter((box) => box.startsWith("#000000")).length;
  };
  // The short text stays in column B, so this counts the pieces of an uninterrupted border.
  const whole = await bordersWith(text("B2", "b"));
  // The doubled text is about 206 pixels wide and runs across column C. The gap splits the border,
  // which gives more pieces.
  expect(await bordersWith(text("B2", LONG + LONG))).toBeGreaterThan(whole);
  expect(await bordersWith(`${text("B2", LONG + LONG)}<c r="C2" s="6"/>`)).toBe(whole);
});

it("values from lists have the colours of their list, on a chip or in the whole cell", async () => {
  // The colour is listed for "Yes" while the cells contain "yes", so this also covers matching
  // without regard to case.
  const list = { type: "list", sheetIndex: 0, value: '"yes,no"', colors: new Map([["Yes", "#204080"]]) };
  const { texts, boxes } = await paint(text("B2", "yes") + text("C2", LONG) + text("E2", "yes") + text("G2", "yes"), {
    after: '<mergeCells><mergeCell ref="G2:H2"/></mergeCells>',
    change(context) {
      // The first list is shown as chips, the second colours whole cells. C2 has a text that isn't
      // in the list, so its chip gets the default grey.
      createDataValidation(context, { ...list, seqRef: ["B2:C2"], viewType: "chip" });
      createDataValidation(context, { ...list, seqRef: ["E2", "G2"] });
    },
  });
  expect(boxes).toEqual(
    expect.arrayContaining(["#204080 chip 2 to 61", "#E9EBEC chip 66 to 125", "#204080 191 19 65 21"]),
  );
  // Text on a chip begins 7 pixels inside the chip, 2 + 7 = 9, and in a coloured cell 2 pixels
  // inside the cell, 192 + 2 = 194. Only the long text needs a clip.
  expect(texts.map(({ x, clip }) => [x, clip])).toEqual([
    [9, undefined],
    [73, "66 to 125"],
    [194, undefined],
    [322, undefined],
  ]);
  // One is the chip of B2 and the other the background of E2; G2 is merged and adds none.
  expect(
    boxes.filter((box) => box.startsWith("#204080")),
    "merged cells have no list colour",
  ).toHaveLength(2);
});

it.each([
  ["center", "center", "0 25 100 50"],
  [undefined, "bottom", "0 50 100 50"],
  ["right", "top", "0 0 100 50"],
])("a picture is aligned in its cell: %s and %s", (align, valign, expected) => {
  // The picture is scaled by half to 100 × 50, which fills the width. The horizontal alignment
  // therefore has no effect, and the 50 pixels left over in height are divided by the vertical
  // one.
  const cell = { x: 0, y: 0, width: 100, height: 100 };
  const { x, y, width, height } = fitImageInCell({ width: 200, height: 100 }, cell, align, valign);
  expect([x, y, width, height].join(" ")).toBe(expected);
});

// The last value is the left end of the arrow, or undefined if no button may appear. A button
// takes space from the value, so it is left out where the value would then be rounded or cut.
it.each<[string, Settings, string, number | undefined]>([
  ["a text", { after: list("arrow") }, text("B2", "yes"), 52],
  ["a text on a chip", { after: list("chip") }, text("B2", "yes"), 47],
  ["no value", { after: list("arrow") }, "", 52],
  ["an empty text", { after: list("arrow") }, text("B2", ""), 52],
  ["an empty chip", { after: list("chip") }, "", 47],
  ["a number that would be rounded", { after: list("arrow") }, number("B2", 1 / 3), undefined],
  ["a text that would be cut", { after: list("arrow") }, text("B2", "nine lett"), undefined],
  ["a list that hides it", { after: list("text", "B2", 'showDropDown="1"') }, text("B2", "yes"), undefined],
  ["a list of another program", { after: list("") }, text("B2", "yes"), undefined],
  ["paper", { after: list("arrow"), isPaper: true }, text("B2", "yes"), undefined],
])("the button of a drop-down list is placed, or left out, for %s", async (_, settings, cells, place) => {
  const { boxes } = await paint(cells, settings);
  // Boxes that aren't arrows give an empty array, which `flatMap` drops.
  const arrows = boxes.flatMap((box) => /arrow at (.*)/.exec(box)?.[1] ?? []);
  expect(arrows).toEqual(place === undefined ? [] : [`${place}`]);
});

/**
 * Puts a picture into the cell at a path of sheet, row and column, all counted from 0.
 */
function setPicture(context: InstructionContext, cell: CellPath): void {
  const content = { t_: "asset", index: 0, hash: "a", size: 1 } as const;
  const picture = { content, contentType: "image/png", contentExtension: "png" };
  setCellValueWithType(context, cell, { picture, name: "a" });
}

// No picture at all stands for one that is still loading. An object without content stands for one
// whose loading has failed.
it.each([
  ["is still loading has a grey box", undefined, true],
  ["can't be loaded has no box", { content: undefined, fetchSource: () => Promise.resolve(undefined) }, false],
])("a picture in a cell that %s", async (_, picture, isGrey) => {
  const { boxes } = await paint("", {
    pictureOf: () => picture,
    change: (context) => setPicture(context, [0, 1, 1]),
  });
  expect(boxes.some((box) => box.startsWith("#e9ebee"))).toBe(isGrey);
});

it("the error value of a cell with a picture isn't painted if the cell is to the left of the visible area", async () => {
  // Format 10 has a very large font, so the error value of A2 would reach into the view if it were
  // painted.
  const { texts } = await paint('<c r="A2" s="10"/>', { change: (context) => setPicture(context, [0, 1, 0]) });
  expect(texts).toEqual([]);
});
