/*
 * Builds a workbook file by hand with three charts and a broken picture, opens it in a real window
 * and follows the first chart through its life: drawing, updating, moving, editing its title and
 * saving. Colours are counted on the canvases to see what was drawn, and the saved file is
 * unzipped to see what was written. It is one long test whose steps depend on each other: an open
 * title editor is often handed to the next step, and undo steps rely on the exact number of
 * changes before them.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { type WorkbookFixture, workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, unzipSync } from "fflate";
import { expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

/**
 * The width of a chart in pixels. Drawings are measured in EMU, 9525 to a pixel, so the third
 * chart starts at 2 * 400 * 9525 = 7620000.
 */
const WIDTH = 400;
const DRAWING = "xl/drawings/drawing1.xml";
/**
 * The name is <b>Sales once the XML is read, which shows whether markup in a name is displayed as
 * plain text. The pure red fill is what the test counts later.
 */
const series = (cells: string) => `<c:ser><c:idx val="0"/><c:order val="0"/><c:tx><c:v>&lt;b&gt;Sales</c:v></c:tx>
  <c:spPr><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></c:spPr>
  <c:val><c:numRef><c:f>${cells}</c:f></c:numRef></c:val></c:ser>`;

/**
 * Returns a workbook with one sheet that has charts side by side, with these contents of their plot areas, and a
 * damaged picture below them.
 */
function workbookWith(...charts: string[]): Promise<Uint8Array> {
  const anchors = charts.map(
    (
      _,
      at,
    ) => `<xdr:absoluteAnchor><xdr:pos x="${at * WIDTH * 9525}" y="400000"/><xdr:ext cx="${WIDTH * 9525}" cy="2857500"/>
      <xdr:graphicFrame><a:graphic><a:graphicData><c:chart r:id="rId${at + 1}"/></a:graphicData></a:graphic></xdr:graphicFrame>
      <xdr:clientData/></xdr:absoluteAnchor>`,
  );
  // The charts end at 400000 + 2857500 = 3257500, so the picture at 3500000 doesn't overlap them.
  const picture = `<xdr:absoluteAnchor><xdr:pos x="0" y="3500000"/><xdr:ext cx="2857500" cy="1400000"/>
    <xdr:pic><xdr:blipFill><a:blip r:embed="picture"/></xdr:blipFill></xdr:pic><xdr:clientData/></xdr:absoluteAnchor>`;
  // Each part names the part that refers to it and the id used there, which must match the r:id or
  // r:embed in that XML. Nine zero bytes aren't an image, which makes the picture a damaged one.
  const parts: WorkbookFixture["parts"] = {
    "xl/media/image1.png": { content: new Uint8Array(9), type: "image", from: DRAWING, id: "picture" },
    [DRAWING]: {
      content: `<xdr:wsDr>${anchors.join("")}${picture}</xdr:wsDr>`,
      type: "drawing",
      from: "xl/worksheets/sheet1.xml",
      id: "rId1",
    },
  };
  for (const [at, plotArea] of charts.entries()) {
    const title = "<c:title><c:tx><c:rich><a:p><a:r><a:t>Plan</a:t></a:r></a:p></c:rich></c:tx></c:title>";
    const content = `<c:chartSpace><c:chart>${title}<c:plotArea>${plotArea}</c:plotArea></c:chart></c:chartSpace>`;
    // The ids count from 1, like those in the anchors: the first chart is chart1.xml with rId1.
    parts[`xl/charts/chart${at + 1}.xml`] = { content, type: "chart", from: DRAWING, id: `rId${at + 1}` };
  }
  // A1 is 10 and B1 is 40. The charts hold no values of their own, so what they draw has to come
  // from these cells.
  const cells = `<sheetData><row r="1"><c><v>10</v></c><c><v>40</v></c></row></sheetData><drawing r:id="rId1"/>`;
  return workbookFile({ sheets: { Data: cells }, parts });
}

test.skipIf(findWindowProblem())(
  "charts are updated with their cells, show their values and can be moved, their titles can be edited, and damaged charts and pictures don't affect the sheet",
  async () => {
    const application = await DrivenApplication.start();
    const path = join(application.folder, "графики.xlsx");
    const columns = (cells: string) => `<c:barChart><c:barDir val="col"/>${series(cells)}</c:barChart>`;
    // The first chart is sound, the second refers to cells that no longer exist, and the third is
    // of a 3-D kind.
    writeFileSync(
      path,
      await workbookWith(
        columns("Data!$A$1:$B$1"),
        columns("Data!#REF!"),
        `<c:bar3DChart>${series("Data!$A$1")}</c:bar3DChart>`,
      ),
    );
    const window = await DrivenWorkbook.of(unwrap(await application.open(path)));
    /** Returns how many pixels of each chart have a colour. */
    const count = (red: number, green: number) =>
      window.evaluate<number[]>(`[...document.querySelectorAll(".zrv-drawing canvas")].map((canvas) => {
      const { data } = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height);
      return data.reduce((sum, value, at) => sum + (at % 4 === 0 && value === ${red} && data[at + 1] === ${green}), 0);
    })`);
    // There is one canvas for each drawing, the picture included, and red may appear in the first
    // alone.
    await expect.poll(() => count(255, 0)).toEqual([expect.any(Number), 0, 0, 0]);
    const [before] = await count(255, 0);
    expect([before! > 1000, (await count(128, 128))[2]! > 0]).toEqual([true, true]);
    const notes = `[...document.querySelectorAll(".zrv-drawing")].map(({ dataset }) => !!dataset.note)`;
    // The third chart is the one that carries a note for the user.
    expect(await window.evaluate(notes)).toEqual([false, false, true, false]);

    const countDrawings = () => window.evaluate(`document.querySelectorAll(".zrv-drawing").length`);
    // The button on the damaged picture removes it, and undo brings it back.
    await window.click(".zrv-picture-sign button");
    await expect.poll(countDrawings).toBe(3);
    await window.press("Mod+KeyZ");
    await expect.poll(countDrawings).toBe(4);

    await window.click(".zrv-drawing:first-child canvas");
    await expect.poll(() => window.evaluate("document.querySelector('.zrv-name-box').value")).toBe("Диаграмма");
    await window.press("Escape");

    await window.setNumber("A1", 40);
    // The columns grow from 10 and 40 to 40 and 40. On an unchanged scale from zero, the red area
    // grows by 80 / 50 = 1.6, and 1.4 leaves room for gaps and edges.
    await expect.poll(async () => (await count(255, 0))[0]! / before!).toBeGreaterThan(1.4);
    const { x, y, width, height } = await window.find(".zrv-drawing:first-child canvas");
    await window.hover({ x: x + width * 0.3, y: y + height * 0.7 });
    // The category 1, the series name and the value 40 follow each other, with <b> shown as text.
    await expect.poll(() => window.textOf(".zrv-chart-tooltip")).toBe("1<b>Sales40");

    const end = { x: x + width * 0.5 + 50, y: y + height * 0.95 + 30 };
    // The drag starts near the lower edge, away from the title and the columns.
    await window.drag({ x: x + width * 0.5, y: y + height * 0.95 }, end);
    const placeOf = async () => {
      const { x, y } = await window.find(".zrv-drawing:first-child canvas");
      return [Math.round(x), Math.round(y)];
    };
    await expect.poll(placeOf).toEqual([Math.round(x + 50), Math.round(y + 30)]);
    await window.press("Mod+KeyZ");
    await expect.poll(placeOf).toEqual([Math.round(x), Math.round(y)]);

    await window.press("Mod+KeyB");
    // The chart is selected, so the shortcut for bold must not reach the cell.
    expect((await window.cell("A1"))?.s ?? 0).toBe(0);
    // While a chart is selected, typed text doesn't go into a cell.
    await window.type("7");
    await window.compose("か");
    await window.insertText("か");
    await window.press("Enter");
    expect([await window.displayedText("A1"), await window.displayedText("A2")]).toEqual(["40", ""]);
    const editTitle = async () => {
      // Opens the title for editing and returns its text. The editor stays open with the text
      // selected, so callers can type a new title at once or press Escape.
      await window.doubleClick({ x: x + width / 2, y: y + 20 });
      await expect.poll(() => window.evaluate("document.activeElement.tagName")).toBe("TEXTAREA");
      return window.evaluate("document.activeElement.value");
    };
    expect(await editTitle()).toBe("Plan");
    await window.type("Facts");
    await window.press("Enter");
    expect(await editTitle()).toBe("Facts");
    await window.type("Nothing");
    // Escape drops the text without adding a change that can be undone, which the two undo steps
    // below depend on.
    await window.press("Escape");
    // Text that is typed over a selected title replaces it.
    await window.click({ x: x + width / 2, y: y + 20 });
    await expect.poll(() => window.evaluate("!!document.querySelector('.zrv-chart-title')")).toBe(true);
    // A real dead key sends this event before its composition starts, and the driver's composition
    // is preceded by it here.
    await window.evaluate(
      `document.activeElement.dispatchEvent(new KeyboardEvent("keydown", { key: "Dead", bubbles: true }))`,
    );
    await window.compose("´");
    await window.insertText("Goals");
    await window.press("Enter");
    expect(await editTitle()).toBe("Goals");
    await window.press("Escape", "Mod+KeyZ");
    // The saved changes were Plan to Facts and Facts to Goals, so two undo steps lead back to
    // Plan.
    await window.press("Mod+KeyZ");
    expect(await editTitle()).toBe("Plan");

    // A title is also saved when the user leaves the chart by an action that doesn't move the focus by itself.
    const leave = {
      // The cell is declared further down, which works because this function isn't called before
      // the loop.
      menu: () => window.rightClick(cell),
      "new sheet": () => window.click(".zrv-sheet-button"),
      // The workbook begins with one sheet. The second tab exists because the entry before this
      // one adds it, so the order of the entries matters.
      tab: () => window.click(".zrv-sheet-tabs [role=tab]:nth-child(2)"),
    };
    const cell = await window.centerOf("A1");
    for (const [way, act] of Object.entries(leave)) {
      // The editor is still open from the last call of editTitle, so the text replaces the title.
      await window.type(way);
      await act();
      // Escape closes the menu if there is one. The title must have been saved by then, or it
      // would be lost here.
      await window.press("Escape");
      await window.showSheet(0);
      expect(await editTitle()).toBe(way);
    }
    // The saved file contains a title or a sheet name that is still being typed.
    const saved = (part: string) => strFromU8(unzipSync(readFileSync(path))[part]!);
    await window.type("Saved");
    // Saving has to include the title although Enter wasn't pressed.
    await window.press("Mod+KeyS");
    await expect.poll(() => saved("xl/charts/chart1.xml")).toContain(">Saved<");
    // Programs that don't calculate read the values from the file.
    expect(saved("xl/charts/chart1.xml").match(/(?<=<c:v>)\d+/g)).toEqual(["40", "40"]);
    await window.doubleClick(".zrv-sheet-tabs [role=tab]");
    await window.type("Typed");
    await window.press("Mod+KeyS");
    // The quotes make sure that this is the whole sheet name in its attribute.
    await expect.poll(() => saved("xl/workbook.xml")).toContain('"Typed"');
    await window.close();
  },
);
