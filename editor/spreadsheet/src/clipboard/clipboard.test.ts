// @vitest-environment happy-dom
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { setLocale } from "@zorvy/i18n";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { cellText, fromA1Text, type RangePath, rangeOf, ShiftAxis } from "@zorvy/ranges";
import {
  cellFormatAt,
  clearFilterConditions,
  deleteSheet,
  displayedTextAt,
  filterByCell,
  InstructionContext,
  orderAlignedRanges,
  pasteCells,
  validationAt,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { type CellNode, textOfRichText } from "@zorvy/workbook";
import { openWorkbook, type WorkbookFixture } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { CELL_LINE_BREAK } from "../cellEditor/RichTextInput.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { receiveRemoteEdit } from "../testing/receiveRemoteEdit.ts";
import { clipboardService } from "./ClipboardService.ts";
import { copiedRangeStore } from "./CopiedRangeStore.ts";
import { exportCells } from "./copy/exportCells.ts";
import { writeSdnum } from "./copy/writeSdnum.ts";
import { pasteOptionsStore } from "./PasteOptionsStore.ts";
import { PasteTarget } from "./paste/PasteTarget.ts";
import { readExternalContent } from "./paste/readExternalContent.ts";

/**
 * Turns an A1 reference into a path on the first sheet, with rows and columns counted from 0: "B2"
 * becomes [0, 1, 1, 1, 1]. Tests that delete the first sheet therefore read the one that takes its
 * place.
 */
const at = (text: string): RangePath => [0, ...fromA1Text(text)!];

/**
 * Loads a workbook whose one sheet is A. The `sheets` written here replace those of the fixture,
 * so tests that need a second sheet call commandManager.load themselves.
 */
async function open(sheet = "<sheetData/>", fixture: WorkbookFixture = {}): Promise<void> {
  commandManager.load(await openWorkbook({ ...fixture, sheets: { A: sheet } }));
  appStore.appLoadingState = AppLoadingState.Complete;
}

/**
 * Pastes straight through pasteCells at a given address, without the clipboard service or the
 * selection. Content that yields no table leaves the workbook unchanged.
 */
async function paste(content: Parameters<typeof readExternalContent>[0], where = "A1"): Promise<void> {
  const { table } = await readExternalContent(content);
  if (table) commandManager.change({}, (context) => pasteCells(context, at(where), table));
}

/** A number as a number, and text in quotes. */
function valueAt(address: string): unknown {
  const [sheet, row, col] = at(address);
  const { worksheet, sst } = commandManager.model;
  // An empty cell may have no node; the empty object then leaves all three parts undefined, and so
  // is the result.
  const { t, v, f }: CellNode = worksheet[sheet]!.sheetData.cell(row, col) ?? {};
  if (f) return `=${f.v_}`;
  // A shared string is stored as an index into the string table. The quotes tell the text "007"
  // from the number 7. Booleans and errors come back as their stored text, so TRUE is the string
  // "1" and not the number 1.
  return t === "s"
    ? `"${textOfRichText(sst.si.at(Number(v!.v_)))}"`
    : v && (t === "e" || t === "b" ? v.v_ : Number(v.v_));
}
const valuesIn = (...addresses: string[]) => addresses.map(valueAt);
/**
 * Lists each link as its range and its destination. A link to a place in the workbook has a
 * location and no target, which gives for example "E1:E2 B9".
 */
const linksOfSheet = () =>
  commandManager.model.worksheet[0]!.hyperlinks.hyperlink.map(
    ({ ref, target, location }) => `${ref} ${target ?? location}`,
  );
/**
 * cellFormatAt gets a path of sheet, row and column, so the last two numbers of the range are cut
 * off. The cast is needed because slice loses the tuple type.
 */
const formatAt = (address: string) => cellFormatAt(commandManager.model, at(address).slice(0, 3) as never);

// Returning the promise makes Vitest wait until the empty workbook is loaded. The override comes
// first, so that loading already uses the replaced ruler.
beforeEach(() => {
  service.override(fontRuler, FileRuler);
  return open();
});
afterEach(() => service.destroy());

describe("cells copied to other programs", () => {
  // The `s` of a cell is an index into cellXfs, counted from 0. Here 1 is the bold, blue font on
  // yellow with a red top border, 2 a number with two decimals, 3 a date, 4 a white fill with an
  // indent and rotation, and 5 just a right border.
  const styles = `<fonts><font/><font><b/><u val="double"/><sz val="14"/><name val="Body"/><color rgb="FF0000FF"/></font></fonts>
    <fills><fill/><fill/><fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill>
    <fill><patternFill patternType="solid"><fgColor rgb="FFFFFFFF"/></patternFill></fill></fills>
    <borders><border/><border><top style="medium"><color rgb="FFFF0000"/></top></border><border><right style="thin"/></border></borders>
    <cellXfs><xf/><xf fontId="1" fillId="2" borderId="1"><alignment horizontal="center" wrapText="1"/></xf><xf numFmtId="4"/><xf numFmtId="14"/>
    <xf fillId="3"><alignment horizontal="left" indent="2" textRotation="135" shrinkToFit="1"/></xf><xf borderId="2"/></cellXfs>`;
  // Each entry is a special case for the export: text that looks like a number, a line break,
  // characters that HTML and quoted text must escape, a vertical tab written as _x000B_, and rich
  // text in two runs. Cells refer to them by index, from 0 to 4.
  const strings = [
    "007",
    "раз\nдва",
    `<si><t>&lt;b&gt;"&amp;\t</t></si>`,
    "п_x000B_од",
    `<si><r><t>a</t></r><r><rPr><i/><sz val="10"/></rPr><t>b</t></r></si>`,
  ];
  const row = (number: number, ...cells: string[]) => `<row r="${number}">${cells.join("")}</row>`;
  // D2:E3 is merged, but the thin right border belongs to E3, a cell that the merge covers. It is
  // there to check that the formatting of covered cells is copied as well.
  const sheet = `<sheetData>${row(1, `<c s="2"><v>1234.5678</v></c>`, `<c s="3"><v>46096</v></c>`, `<c t="s"><v>0</v></c>`, `<c t="s" s="1"><v>1</v></c>`)}
    ${row(2, `<c t="b"><v>1</v></c>`, `<c t="e"><v>#DIV/0!</v></c>`, `<c t="s"><v>2</v></c>`, `<c t="s"><v>3</v></c>`)}
    ${row(3, `<c t="s" s="4"><v>4</v></c>`, `<c><f>A1*$B$1</f><v>9</v></c>`, `<c><f>Rate*2</f><v>8</v></c>`, "<c/>", `<c s="5"/>`)}</sheetData><mergeCells><mergeCell ref="D2:E3"/></mergeCells>`;

  it("are pasted unchanged into another workbook", async () => {
    await open(sheet, { styles, strings });
    const { plainText, html } = exportCells(commandManager.model, [at("A1:E3")]);
    // The plain text has the values as a Russian user sees them, with a no-break space between
    // thousands. Cells with a line break, a tab or a quote are quoted and their quotes doubled,
    // but a vertical tab needs no quotes. Empty cells keep their tabs, so each row has five
    // columns.
    expect(plainText).toBe(
      `1\u00a0234,57\t15.03.2026\t007\t"раз\nдва"\t\nИСТИНА\t#ДЕЛ/0!\t"<b>""&\t"\tп\vод\t\nab\t9\t8\t\t`,
    );
    // The HTML can be a promise. It is awaited here so that it is complete before the next call of
    // open replaces the workbook it comes from.
    const content = { plainText, html: await html };
    await open();
    // Pasting at B2 moves everything by one row and one column, so the source cell A1 is checked
    // at B2 and E3 at F4.
    await paste(content, "B2");
    expect(valuesIn("B2", "C2", "D2", "E2")).toEqual([1234.5678, 46096, `"007"`, `"раз\nдва"`]);
    expect(valuesIn("B3", "C3", "D3", "E3", "B4")).toEqual(["1", "#DIV/0!", `"<b>"&\t"`, `"п\vод"`, `"ab"`]);
    // The formula A1*$B$1 moves from B3 to C4, so its relative part becomes B2 while $B$1 stays.
    // Rate*2 depends on a name and arrives as its value, 8.
    expect([...valuesIn("C4", "D4"), formatAt("C4").formatCode]).toEqual(["=B2*$B$1", 8, "General"]);
    expect(formatAt("B4").alignment).toEqual({ horizontal: "left", indent: 2, textRotation: 135, shrinkToFit: true });
    expect([formatAt("B2").formatCode, formatAt("C2").numFmtId, formatAt("D2").formatCode]).toEqual([
      "#,##0.00",
      14,
      "General",
    ]);
    expect(formatAt("E2")).toMatchObject({
      font: { b: true, u: "double", sz: 14, name: "Body", color: { rgb: "FF0000FF" } },
      fill: { patternFill: { fgColor: { rgb: "FFFFFF00" } } },
      border: { top: { style: "medium", color: { rgb: "FFFF0000" } } },
      alignment: { horizontal: "center", wrapText: true },
    });
    expect(formatAt("B4").fill).toMatchObject({ patternFill: { fgColor: { rgb: "FFFFFFFF" } } });
    // The merged range moves with the cells, from D2:E3 to E3:F4.
    expect(commandManager.model.worksheet[0]!.mergeCells.mergeCell).toMatchObject([{ ref: "E3:F4" }]);
    expect(formatAt("F4").border).toMatchObject({ right: { style: "thin" } });
  });

  it("keep the formatting of the target cell if only text from within a cell was copied", async () => {
    await open(sheet, { styles, strings });
    const before = formatAt("D1");
    // D1 has style 1, so its fill, border and bold font must survive. The second round pastes over
    // the result of the first but is still compared with the format from before both; the italic
    // style is the one thing it adds.
    for (const [style, font] of [
      ["white-space:pre-wrap;", {}],
      ["font-style: italic", { i: true }],
    ] as const) {
      await paste({ plainText: "Итог", html: `<span data-zrv-cell-text style="${style}">Итог</span>` }, "D1");
      const { fill, border, alignment } = before;
      expect([valueAt("D1"), formatAt("D1")]).toMatchObject([
        `"Итог"`,
        { fill, border, alignment, font: { b: true, sz: 14, name: "Body", ...font } },
      ]);
    }
    // The line break inside the marked span must not start a new row: both words stay in D1.
    await paste({ plainText: "Итог\nгода", html: `<span data-zrv-cell-text>Итог${CELL_LINE_BREAK}года</span>` }, "D1");
    expect(valueAt("D1")).toBe(`"Итог\nгода"`);
  });

  it("have the colours of their number formats, which aren't pasted as font colours", async () => {
    const styles = `<numFmts><numFmt numFmtId="170" formatCode="0;[Red]-0"/></numFmts><cellXfs><xf/><xf numFmtId="170"/></cellXfs>`;
    await open(`<sheetData>${row(1, `<c s="1"><v>5</v></c>`, `<c s="1"><v>-5</v></c>`)}</sheetData>`, { styles });
    const content = exportCells(commandManager.model, [at("A1:B1")]);
    // Finds the tag directly before the text -5, provided that its attributes mention
    // format-color, and expects the red of the number format in it.
    expect(content.html!.match(/[^<>]*format-color[^<>]*>-5/g)).toEqual([expect.stringContaining("#ff0000")]);
    await open();
    await paste(content);
    // A1 holds 5, which the format doesn't colour. If B1 has the same font colour as A1, the red
    // of -5 was not turned into a font colour, and it comes from the pasted number format instead.
    expect([valueAt("B1"), formatAt("B1").formatCode, formatAt("B1").font.color]).toEqual([
      -5,
      "0;[Red]-0",
      formatAt("A1").font.color,
    ]);
  });

  it("contain all digits of a number that is only abbreviated on the sheet, unless its format abbreviates it", async () => {
    const styles = `<cellXfs><xf/><xf numFmtId="11"/></cellXfs>`;
    // The same number appears without a format and with the scientific format 11. The third cell
    // is text that merely looks like an abbreviated number, so it has to stay as it is.
    const cells = [`<c><v>4601234567890</v></c>`, `<c s="1"><v>4601234567890</v></c>`, `<c t="str"><v>1E+12</v></c>`];
    await open(`<sheetData>${row(1, ...cells)}</sheetData>`, { styles });
    const { plainText, html } = exportCells(commandManager.model, [at("A1:C1")]);
    expect(plainText).toBe("4601234567890\t4,60E+12\t1E+12");
    expect(html).toContain(">4601234567890<");
  });

  it("end with the last used cell for whole columns, and leave out filtered-out rows", async () => {
    const filter = `<autoFilter ref="A1:A3"><filterColumn colId="0"><filters><filter val="1"/></filters></filterColumn></autoFilter>`;
    // The rows hold 0, 1 and 2, and the second is hidden within the filtered range. The copy of
    // A:B is therefore "0\n2": no row for 1, no tab for the unused column B, and nothing after row
    // 3.
    const rows = ["", ` hidden="1"`, ""].map(
      (attribute, at) => `<row r="${at + 1}"${attribute}><c><v>${at}</v></c></row>`,
    );
    await open(`<sheetData>${rows.join("")}</sheetData>${filter}`);
    expect(exportCells(commandManager.model, [at("A:B")]).plainText).toBe("0\n2");
  });

  it("keep the widths of their columns, and include hidden columns", async () => {
    await open(`<cols><col min="1" max="1" width="30"/><col min="2" max="2" hidden="1"/></cols><sheetData/>`);
    const { html } = exportCells(commandManager.model, [at("A1:C1")]);
    // Column C has no width of its own, so it supplies the usual width. A, with 30, must be more
    // than three times as wide, and the hidden B must still have a width above 0.
    const [first, hidden, usual] = Array.from(html!.matchAll(/<col width=(\d+)>/g), ([, width]) => Number(width));
    expect([first! > 3 * usual!, hidden! > 0, usual! > 0]).toEqual([true, true, true]);
  });

  // Each row gives a format code, the expected sdnum and, if it matters, the text shown in the
  // cell. General needs that text: 92,45 gets no format, while 92,4567 gets 0.0000 so that its
  // four decimals stay visible. Quotes are expected as &quot; because the result is used in an
  // HTML attribute.
  it.each([
    ["h:mm", "1033;0;HH:mm"],
    ["[h]:mm", "1033;0;[HH]:mm:ss"],
    ["dd\\.mm\\.yyyy", "1033;1049;dd.mm.yyyy"],
    ['d mmmm yyyy" г."', "1033;1049;dd.mm.yyyy"],
    ["dd/mm/yyyy", "1033;2057;dd/mm/yyyy"],
    ["m/d/yy h:mm", "1033;1049;dd.mm.yyyy HH:mm"],
    ["0.0%", "1033;1049;0,00%"],
    ['#,##0.00\\ "₽"', "1033;1049;#\u00a0##0,00 ₽;-#\u00a0##0,00 ₽"],
    ["_-* #,##0\\ [$₽-419]_-;\\-* #,##0\\ [$₽-419]_-", "1033;1049;#\u00a0##0 ₽;-#\u00a0##0 ₽"],
    ["[$-409]#,##0.00", "1033;0;#,##0.00"],
    ["_-* #,##0.0_-;-* #,##0.0_-", "1033;0;#,##0.00"],
    ["00000", "1033;0;00000"],
    ['"№"0', "1033;0;&quot;№&quot;0"],
    ["#,##0.000", "1033;0;#,##0.000"],
    ['#,##0.00" руб."', "1033;0;#,##0.00&quot; руб.&quot;"],
    ["#,##0\\ [$TL-41F]", "1033;0;#,##0 [$TL-41F]"],
    ["General", "1033;", "92,45"],
    ["General", "1033;0;0.0000", "92,4567"],
  ])("have for %s the nearest number format that LibreOffice supports", (code, sdnum, shown = "") => {
    expect(writeSdnum(code, shown)).toBe(sdnum);
  });

  it.each([
    ["en-US", ["1033;1033;0%", "1033;1033;mm/dd/yyyy", "1033;1033;mm/dd/yyyy HH:mm:ss"]],
    ["en-GB", ["1033;1033;0%", "1033;2057;dd/mm/yyyy", "1033;2057;dd/mm/yyyy HH:mm"]],
    ["tr-TR", ["1033;1055;%0", "1033;1049;dd.mm.yyyy", "1033;1049;dd.mm.yyyy HH:mm"]],
  ])("have percentages and dates in the notation of a user of %s", (tag, sdnums) => {
    // Registered before the locale changes, so that Russian is restored even if the expectation
    // fails. The other tests expect Russian numbers and dates.
    onTestFinished(() => setLocale("ru"));
    setLocale(tag);
    expect(["0%", "mmm d, yyyy", "m/d/yyyy h:mm"].map((code) => writeSdnum(code))).toEqual(sdnums);
  });

  it("join ranges in the same columns or rows, and no others", async () => {
    await open(sheet, { styles, strings });
    // orderAlignedRanges returns undefined for ranges that can't be joined. That is passed on, so
    // the second expectation can tell a refusal from an empty text.
    const joined = (...texts: string[]) => {
      const paths = orderAlignedRanges(texts.map(at));
      return paths && exportCells(commandManager.model, paths).plainText;
    };
    // The order of the arguments doesn't count: C1:D1 comes first although C3:D3 was named first.
    // Ranges in the same rows are put side by side, and whole columns end with row 3, the last
    // used one.
    expect([joined("C3:D3", "C1:D1"), joined("A1:A2", "C1:C2"), joined("A:A", "C:C")]).toEqual([
      `007\t"раз\nдва"\n8\t`,
      `1\u00a0234,57\t007\nИСТИНА\t"<b>""&\t"`,
      `1\u00a0234,57\t007\nИСТИНА\t"<b>""&\t"\nab\t8`,
    ]);
    // A1:A2 and C1 have different rows, and A1:A2 and A2:A3 share the cell A2, so neither pair can
    // be joined.
    expect([joined("A1:A2", "C1"), joined("A1:A2", "A2:A3")]).toEqual([undefined, undefined]);
  });
});

describe("content copied from other programs", () => {
  it("keeps its exact values from the table of an office program", async () => {
    const html = `<html><head><meta name="generator" content="LibreOffice 7.4.7.2 (Linux)"/>
      <style>body,td { font-family:"Sans"; font-size:x-small } comment { display:none; }</style></head><body>
      <table cellspacing="0" border="0"><colgroup span="5" width="89"></colgroup>
      <tr>
        <td style="border-top: 1px solid #ff0000" height="18" align="right" bgcolor="#FFFF00" sdval="1234.5678" sdnum="1033;0;#,##0.00">1,234.57</td>
        <td align="right" sdval="46096" sdnum="1033;0;NNNN&quot;&quot;DD.MM.YYYY NN">Sunday, 15.03.2026 Sun</td>
        <td align="left" sdnum="1033;0;@">007</td>
        <td align="left">00123</td>
        <td align="right" sdval="0,125" sdnum="1049;0;#&nbsp;##0,0%">12,5%</td>
      </tr>
      <tr>
        <td height="34" align="left"><b><font size=4 color="#0000FF">Привет &lt;мир&gt;</font></b></td>
        <td align="left">раз<br>два</td>
        <td colspan=2 align="left">merged  two</td>
      </tr>
      <tr><td align="left"><br></td><td><a class="comment-indicator"></a><comment>no</comment>1</td></tr></table></body></html>`;
    await paste({ html, plainText: "" });
    // The sdval attribute wins over the shown text, so A1 is 1234.5678 and not 1234.57. Cells
    // without it stay text here, even 00123 and the 1 in B3, where the text of the comment is
    // dropped. A cell with just a line break is empty.
    expect(valuesIn("A1", "B1", "C1", "D1", "A2", "B2", "C2", "A3", "B3")).toEqual([
      1234.5678,
      46096,
      `"007"`,
      `"00123"`,
      `"Привет <мир>"`,
      `"раз\nдва"`,
      `"merged  two"`,
      undefined,
      `"1"`,
    ]);
    expect(displayedTextAt(commandManager.model, [0, 0, 1], "ru")).toBe("воскресенье, 15.03.2026 Вс");
    // Both attributes follow the notation of the language in sdnum: the value 0,125 is read with a
    // decimal comma, and the format is converted to #,##0.0%.
    expect([valueAt("E1"), formatAt("E1").formatCode]).toEqual([0.125, "#,##0.0%"]);
    expect(formatAt("A1")).toMatchObject({
      border: { top: { style: "thin" } },
      fill: { patternFill: {} },
      alignment: {},
    });
    expect(formatAt("A2").font).toMatchObject({ b: true, sz: 14, color: { rgb: "FF0000FF" } });
    // The cell wraps because its text has a line break. Its align="left" is not taken over.
    expect(formatAt("B2").alignment).toEqual({ wrapText: true });
  });

  // The separators in the format follow the language that its first number names, so a comma is
  // the decimal sign in the first row and separates thousands in the last. The time is a fraction
  // of a day: 0.0087 × 86,400 is 751.68 seconds, shown as 12:31,68.
  it.each([
    ["1055;0;#.##0,00&quot; kg.&quot;", 1234.5, "1 234,50 kg."],
    ["1055;0;0,###", 2.5, "2,5"],
    ["1055;0;MM:SS,00", 0.0087, "12:31,68"],
    ["1041;0;#,##0.0", 1234.5, "1 234,5"],
  ])("is shown in the number format %s of another language", async (sdnum, value, shown) => {
    await paste({ html: `<table><tr><td sdval="${value}" sdnum="${sdnum}">x</td></tr></table>`, plainText: "" });
    // Russian separates thousands with a no-break space. It is replaced so that the expected texts
    // can be written with a usual one.
    expect(displayedTextAt(commandManager.model, [0, 0, 0], "ru").replace("\u00a0", " ")).toBe(shown);
  });

  // Each row has a title, the HTML, the addresses to read and their values in the same order. Many
  // end tags are left out, which the HTML parser accepts. A cell covered by a span stays
  // undefined, as A2 does in the last row.
  it.each<[string, string, string, unknown[]]>([
    [
      "two tables with text between them",
      `<p>Раз</p><table><tr><td>1<td>2,5</table>и<table><tr><td>3%</table>`,
      "A1 A2 B2 A3 A4",
      [`"Раз"`, 1, 2.5, `"и"`, 0.03],
    ],
    ["lists", `<table><tr><td><ol><li>a<li>b</ol><ul><li>c</ul></table>`, "A1", [`"\t1. a\n\t2. b\n\t• c"`]],
    [
      "lists with letters, or that continue others",
      `<ol start="4"><li>a<ol type="a" start="2"><li>b<li>c</ol><li>d</ol><table></table>`,
      "A1 A2 A3 A4",
      [`"\t4. a"`, `"\tb. b"`, `"\tc. c"`, `"\t5. d"`],
    ],
    [
      "lists whose items are paragraphs",
      `<ol><li>\n<p>a</p><p>b</p><li><li><p>c</p></ol><table></table>`,
      "A1 A2 A3 A4",
      [`"\t1. a"`, `"b"`, `"\t2. "`, `"\t3. c"`],
    ],
    [
      "clauses with the numbers in their text",
      `<ol><li data-zrv-label="2.">a<ol><li data-zrv-label="2.1.">b</ol></ol><table></table>`,
      "A1 A2",
      [`"\t2. a"`, `"\t2.1. b"`],
    ],
    [
      "a table of a word processor",
      `<meta name="generator" content="LibreOffice 7.4.7.2 (Linux)"><table><tr><td><p>\n1 234,50</p><td><p>15%</p></table>`,
      "A1 B1",
      [1234.5, 0.15],
    ],
    [
      "amounts with a currency symbol in another font, but not numbers with a footnote mark",
      `<table><tr><td>1 234,50 <small>₽</small><td><i>₺</i>5<td>12<sup>1</sup><td>1 <b>шт</b></table>`,
      "A1 B1 C1 D1",
      [1234.5, 5, `"121"`, `"1 шт"`],
    ],
    [
      "several lines of one cell",
      `a<br style="mso-data-placement:same-cell;">b<br>c<table></table>`,
      "A1 A2",
      [`"a\nb"`, `"c"`],
    ],
    [
      "styles of an office program",
      `<style>.x{mso-number-format:"\\@"}</style><table><tr><td class=x>007</table>`,
      "A1",
      [`"007"`],
    ],
    [
      "scripts and files",
      `<table><tr><td><script>alert(1)</script><img src="file:///etc/passwd" onerror="alert(1)">a</table>`,
      "A1",
      [`"a"`],
    ],
    ["excessive spans", `<table><tr><td colspan=1000000000 rowspan=1000000000>a<tr><td>b</table>`, "A1", [`"a"`]],
    [
      "cells around one that spans rows",
      `<table><tr><td rowspan=2>a<td>b<tr><td>c</table>`,
      "A1 B1 A2 B2",
      [`"a"`, `"b"`, undefined, `"c"`],
    ],
  ])("can be %s", async (_, html, addresses, values) => {
    // The plain text differs from the HTML, so a paste that fell back to it would show up as "x".
    await paste({ html, plainText: "x" });
    expect(valuesIn(...addresses.split(" "))).toEqual(values);
  });

  it("replaces the links of the cells with its own, except dangerous ones", async () => {
    const site = "https://example.com/?a=1&b=2";
    // The existing link covers A1:E2, but the pasted table covers just A1:D2. The link must
    // therefore shrink to E1:E2 instead of disappearing.
    await open(`<sheetData/><hyperlinks><hyperlink ref="A1:E2" location="B9"/></hyperlinks>`);
    const html = `<table><tr><td><a href="${site.replace("&", "&amp;")}">site</a>
      <td>see <a href="https://example.com/1"> </a><a href="https://example.com/2">2</a> or <a href="mailto:a@example.com">a</a>
      <td sdval="5"><a href="https://example.com/5">5</a>
      <td><a href="javascript:alert(1)">a</a><a href="file:///etc/passwd">b</a><a href="#c">c</a>
      <tr><td><a href="https://example.com/3"></a></table>`;
    await paste({ html, plainText: "x" });
    // In B1 the first link has blank text and is passed over, and the next one wins over the mail
    // link after it. D1 gets none, as script, file and fragment links are dropped, and neither
    // does A2, whose link has no text.
    const links = ["A1 https://example.com/?a=1&b=2", "B1 https://example.com/2", "C1 https://example.com/5"];
    expect(linksOfSheet()).toEqual(["E1:E2 B9", ...links]);
    expect([formatAt("A1").font.u, formatAt("D1").font.u]).toEqual(["single", undefined]);

    // Copies the pasted cells and pastes them into an empty workbook, so the links found there can
    // come only from the exported HTML.
    const copied = await exportCells(commandManager.model, [at("A1:D1")]).html;
    await open();
    await paste({ html: copied, plainText: "x" });
    expect(linksOfSheet()).toEqual(links);
    await paste({ plainText: "x" });
    // Plain text in A1 removes the link of that cell and its underline. The links of B1 and C1
    // stay, hence the slice.
    expect([linksOfSheet(), formatAt("A1").font.u]).toEqual([links.slice(1), undefined]);
  });

  it("can be plain text with quoted cells, or with literal quotes", async () => {
    await paste({ plainText: `1,5\t"a\n""b"""\t=A1*2\n'c\t15.03.2026\n` });
    expect(formatAt("B1").alignment).toEqual({ wrapText: true });
    // The quoted cell keeps its line break and has its doubled quotes reduced to single ones. The
    // line break at the end of the text adds no row, so A3 stays empty.
    expect(valuesIn("A1", "B1", "C1", "A2", "B2", "A3")).toEqual([1.5, `"a\n"b""`, "=A1*2", `"'c"`, 46096, undefined]);
    // The HTML has no table, so the plain text is used. Its first cell starts with a quote but
    // goes on after the closing one, so the quotes are taken literally.
    await paste({ plainText: `"a" b\tc\nd`, html: "<b>x</b>" });
    expect(valuesIn("A1", "B1", "A2")).toEqual([`""a" b"`, `"c"`, `"d"`]);
  });
  it("is pasted as a picture, unless the picture is only another format of a table", async () => {
    const image = new Blob(["x"], { type: "image/png" });
    const img = `<img src="https://example.com/a.png">`;
    // Content that is read without a table counts as a picture here.
    const isPicture = async (content: Parameters<typeof readExternalContent>[0]) =>
      !(await readExternalContent(content)).table;
    // An image next to blank text is still a picture. As soon as there is real text or a table,
    // the cells win and the image is ignored.
    expect([
      await isPicture({ image }),
      await isPicture({ image, html: img, plainText: " " }),
      await isPicture({ image, html: `<p>a ${img}</p>`, plainText: "a" }),
      await isPicture({ image, html: `<table><tr><td>1</table>`, plainText: "1" }),
    ]).toEqual([true, true, false, false]);
  });
});

it.each<[boolean, string, EditInstruction]>([
  [true, "write next to it", { t: SheetOp.UpdateCells, path: at("C5"), rows: [] }],
  [false, "write into it", { t: SheetOp.UpdateCells, path: at("A1"), rows: [] }],
  [false, "move cells", { t: SheetOp.InsertCells, path: at("1:1"), md: ShiftAxis.Y }],
])("whether a paste can be repeated in another way is %j after other users %s", (isOffered, _, theirs) => {
  // The store takes the pasted range from the current selection, not from this argument. The cases
  // rely on A1 being selected after loading: a write to C5 leaves the offer alone, and one to A1
  // ends it. Inserting a row ends it because cells move.
  pasteOptionsStore.remember({ mode: "full", modes: ["full", "values"], sheetId: 1, repeat: async () => true });
  receiveRemoteEdit(theirs);
  expect(!!pasteOptionsStore.lastPaste).toBe(isOffered);
});

it("a paste fills all selected ranges in one undo step", async () => {
  await open(`<sheetData><row r="4"><c r="A4"><v>5</v></c></row></sheetData>`);
  // The selection has a gap at A3, which must stay empty. The active range is the second one, so
  // filling A1:A2 as well shows that the paste isn't limited to the active range.
  selectionStore.updateSelections({ ranges: [rangeOf(at("A1:A2")), rangeOf(at("A4"))], active: 1, activeCell: [3, 0] });
  const { table } = await readExternalContent({ plainText: "7" });
  await new PasteTarget().paste((context, selection) => pasteCells(context, selection, table!));
  expect(valuesIn("A1", "A2", "A3", "A4")).toEqual([7, 7, undefined, 7]);
  commandManager.undo();
  // A single undo clears A1 and brings back the 5 in A4, so both ranges were filled in the same
  // step.
  expect(valuesIn("A1", "A4")).toEqual([undefined, 5]);
});

it.each<[string, typeof SheetOp.InsertCells | typeof SheetOp.DeleteCells, unknown[]]>([
  ["moves with its cell when another user moves the cell", SheetOp.InsertCells, [undefined, 7, 0]],
  ["is cancelled when another user deletes its cell", SheetOp.DeleteCells, [5, undefined, 1]],
])("a paste that waits for the clipboard %s", async (_, t, after) => {
  // The target is A3, and 5 is in A4. If row 3 is inserted, the target moves to A4 and the 5 to
  // A5, which gives [undefined, 7, 0]. If row 3 is deleted, the 5 moves up to A3, nothing is
  // pasted and the loss is reported once: [5, undefined, 1].
  await open(`<sheetData><row r="4"><c r="A4"><v>5</v></c></row></sheetData>`);
  selectionStore.selectCell([2, 0]);
  const target = new PasteTarget();
  // Following starts before the other user's edit and ends after the paste, so that the edit in
  // between can move or cancel the target.
  const stopFollowing = target.follow();
  let lostCount = 0;
  remoteEdits.targetLost(() => lostCount++);
  receiveRemoteEdit({ t, path: at("3:3"), md: ShiftAxis.Y });
  const { table } = await readExternalContent({ plainText: "7" });
  await target.paste((context, selection) => pasteCells(context, selection, table!));
  stopFollowing();
  expect([...valuesIn("A3", "A4"), lostCount]).toEqual(after);
});

/**
 * `from` is an address before the other changes and `to` one after them, because each is selected
 * at that time.
 */
interface PasteOptions {
  readonly from: string;
  readonly to: string;
  readonly isCut: boolean;
}

/** Copies or cuts cells, and pastes them after other changes to the workbook. */
async function pasteAfter(steps: readonly EditInstruction[], { from, to, isCut }: PasteOptions): Promise<void> {
  const forms: Record<string, string> = {};
  const setData = (type: string, text: string) => void (forms[type] = text);
  // Stands in for the browser's copy command: it sends a copy event whose clipboardData collects
  // the texts in `forms`. The `|| true` reports success even if a listener cancels the event, as
  // dispatchEvent then returns false.
  document.execCommand = () =>
    window.dispatchEvent(Object.assign(new Event("copy"), { clipboardData: { setData } })) || true;
  service.instantiate(copiedRangeStore);
  selectionStore.updateSelection(fromA1Text(from)!);
  await clipboardService.copy({ isCut });
  // The changes are made between copying and pasting, one command each, so the copied range has to
  // be followed through every one of them.
  for (const step of steps) commandManager.processCommand({ bundle: [step] });
  selectionStore.updateSelection(fromA1Text(to)!);
  // The clipboard offers nothing but the HTML written by the copy, so the paste can't fall back to
  // plain text.
  const item = { types: ["text/html"], getType: async () => new Blob([forms["text/html"]!]) };
  vi.stubGlobal("navigator", { clipboard: { read: async () => [item] } });
  onTestFinished(() => void vi.unstubAllGlobals());
  await clipboardService.paste();
}

/**
 * An address with digits, such as 5:5, shifts cells along the rows. Whole columns such as C:E have
 * no digits and shift along the other axis.
 */
const remove = (range: string): EditInstruction => ({
  t: SheetOp.DeleteCells,
  path: at(range),
  md: /\d/.test(range) ? ShiftAxis.Y : ShiftAxis.X,
});
const overwrite: EditInstruction = { t: SheetOp.UpdateCells, path: at("A5:D5"), rows: [] };
/**
 * Index 1 is the second sheet, B, so a pasted reference to B!$A$1 must read Total!$A$1.
 */
const rename = {
  t: SheetOp.UpdateElement,
  path: ["workbook", "sheets", "sheet", 1],
  prop: "name",
  v: "Total",
} as const;

// Copied formulas move 15 rows, from row 5 to 20, so C4 becomes C19, while $B$9 becomes $B$8 once
// row 5 is gone. Cut formulas keep C4, but A5 becomes A20 because that cell moves along. Where the
// named cells were deleted, the values 7 and 8 are pasted instead.
it.each<[string, "copied" | "cut", readonly EditInstruction[], readonly unknown[]]>([
  ["delete their row", "copied", [remove("5:5")], ["=A20/$B$8", "=C19+B$8", "=B!$A$1"]],
  ["delete their columns", "copied", [remove("C:E")], ["=A20/$B$9", "=C19+B$9", "=B!$A$1"]],
  ["delete what they name, too", "copied", [remove("5:9")], [7, 8, "=B!$A$1"]],
  ["write over them and move others", "copied", [overwrite, remove("2:2")], ["=A20/$B$8", "=C19+B$8", "=B!$A$1"]],
  ["delete their row and rename a sheet", "copied", [remove("5:5"), rename], ["=A20/$B$8", "=C19+B$8", "=Total!$A$1"]],
  ["delete their sheet", "copied", [{ t: SheetOp.DeleteWorksheet, path: [0] }], ["=A20/$B$9", "=C19+B$9", "=B!$A$1"]],
  ["delete their row", "cut", [remove("5:5")], ["=A20/$B$8", "=C4+B$8", "=B!$A$1"]],
  ["delete their row and another one", "cut", [remove("5:5"), remove("2:2")], ["=A20/$B$7", "=C3+B$7", "=B!$A$1"]],
  ["delete their sheet", "cut", [{ t: SheetOp.DeleteWorksheet, path: [0] }], [7, 8, "=B!$A$1"]],
])(
  "formulas keep their references, and validations are pasted with them, if other users %s before pasting cells that were %s",
  async (_, way, theirs, pasted) => {
    // The stored values 7, 8 and 9 are not the results of the formulas. They show where a value
    // was pasted in place of a formula.
    const cells = ["A5/$B$9", "C4+B$9", "B!$A$1"].map((text, index) => `<c><f>${text}</f><v>${index + 7}</v></c>`);
    const sheet = `<sheetData><row r="5"><c r="A5"><v>1</v></c>${cells.join("")}</row><row r="9"><c r="B9"><v>2</v></c></row></sheetData>
      <dataValidations><dataValidation type="whole" sqref="B5:D5"><formula1>1</formula1></dataValidation></dataValidations>`;
    commandManager.load(await openWorkbook({ sheets: { A: sheet, B: "<sheetData/>" } }));
    await pasteAfter(theirs, { from: "A5:D5", to: "A20", isCut: way === "cut" });
    // After the deletion of sheet A, B has index 0, so the same addresses then read the cells
    // pasted there.
    expect(valuesIn("B20", "C20", "D20")).toEqual(pasted);
    const isValidated = () => !!validationAt(commandManager.model, [0, 19, 1]);
    expect(isValidated()).toBe(true);
    // One undo must remove the formulas together with their validation.
    commandManager.undo();
    expect([isValidated(), ...valuesIn("B20", "C20", "D20")]).toEqual([false, undefined, undefined, undefined]);
  },
);

/**
 * Filters the table by the value of A2, which is 7. Rows 2 and 4 stay visible, and row 3 with 11
 * is hidden.
 */
const filterTable = (context: InstructionContext) => filterByCell(context, { sheet: 0, tableIndex: 0 }, [0, 1, 0]);
const showAll = (context: InstructionContext) => clearFilterConditions(context, { sheet: 0, tableIndex: 0 });
const removeSheet = (context: InstructionContext) => deleteSheet(context, 0);

type Operation = (context: InstructionContext) => unknown;

// Copying while the filter is on takes the two visible cells, so E22 stays empty and the text ends
// with a comma. Cutting takes the hidden 11 along. What other users do afterwards must not change
// either number.
it.each<[string, "copied" | "cut", Operation | undefined, Operation, string]>([
  ["filter them", "copied", undefined, filterTable, "7,11,7"],
  ["show what a filter of a table hid", "copied", filterTable, showAll, "7,7,"],
  ["delete their filtered sheet", "copied", filterTable, removeSheet, "7,7,"],
  ["delete their filtered sheet", "cut", filterTable, removeSheet, "7,11,7"],
])(
  "the number of pasted cells stays the same when other users %s after the cells were %s",
  async (_, way, own, theirs, pasted) => {
    const content = `<table id="1" displayName="Costs" ref="A1:B4"><autoFilter ref="A1:B4"/><tableColumns><tableColumn id="1" name="a"/>
    <tableColumn id="2" name="b"/></tableColumns></table>`;
    const rows = [0, 7, 11, 7].map((value) => `<row><c><v>${value}</v></c></row>`).join("");
    const sheets = { A: `<sheetData>${rows}</sheetData><tableParts><tablePart r:id="rId1"/></tableParts>`, B: "" };
    const parts = {
      "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" },
    } as const;
    commandManager.load(await openWorkbook({ sheets, parts }));
    if (own) commandManager.change({}, own);
    // Created after the user's own filter, so that the other operation starts from that state. It
    // serves to collect the instructions, which pasteAfter then runs between copying and pasting.
    const context = new InstructionContext(commandManager.model, sheetContext);
    theirs(context);
    await pasteAfter(context.finish()!.cmd.bundle, { from: "A2:A4", to: "E20", isCut: way === "cut" });
    expect(valuesIn("E20", "E21", "E22").join()).toBe(pasted);
  },
);

/**
 * Reuses the path and axis of a deletion, so "A1:C1" pushes those three columns down from row 1.
 */
const insert = (range: string) => ({ ...remove(range), t: SheetOp.InsertCells }) as EditInstruction;
const write = (range: string, ...rows: number[][]): EditInstruction => {
  const [, top, left] = at(range);
  const cell = (value: number, index: number) => ({ r: cellText(top, left + index), v: { v_: `${value}` } });
  return {
    t: SheetOp.UpdateCells,
    path: at(range),
    rows: rows.map((row, index) => ({ r: top + index + 1, c: row.map(cell) })),
  };
};
it("cut cells are moved with their current contents, even if the user has edited them after cutting", async () => {
  const row = (first: number) => `<row>${[1, 2, 3].map((col) => `<c><v>${first + col}</v></c>`).join("")}</row>`;
  await open(`<sheetData>${row(10)}${row(20)}${row(30)}</sheetData>`);
  await pasteAfter([write("B2", [601])], { from: "A2:C2", to: "E20", isCut: true });
  expect([valuesIn("E20", "F20", "G20"), valuesIn("A1", "A2", "A3")]).toEqual([
    [21, 22, 23],
    [11, 21, 31],
  ]);
});

// Inserting at A1:C1 moves all three filled cells of row 2 to row 3. Inserting at F1 moves empty
// cells, and inserting at A1 moves 21 away from 22 and 23. In each case the pasted row must still
// have all three.
it.each<[string, EditInstruction, string]>([
  ["moves with its cells", insert("A1:C1"), "21,22,23"],
  ["is still the same row after another user has moved empty cells", insert("F1"), "21,22,23"],
  ["is pasted unchanged after another user has moved some of its cells", insert("A1"), "21,22,23"],
])("a whole row that has been copied or cut %s", async (_, theirs, pasted) => {
  const row = (first: number) => `<row>${[1, 2, 3].map((col) => `<c><v>${first + col}</v></c>`).join("")}</row>`;
  // Both ways run in one test, so the workbook is loaded again for each; otherwise the second
  // round would start from the result of the first.
  for (const isCut of [false, true]) {
    await open(`<sheetData>${row(10)}${row(20)}${row(30)}</sheetData>`);
    await pasteAfter([theirs], { from: "2:2", to: "20:20", isCut });
    expect(valuesIn("A20", "B20", "C20").join()).toBe(pasted);
  }
});
