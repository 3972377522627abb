/*
 * Drives a table of 3 by 3 cells in an application window with pointer and key events. All but the
 * last test then save the document and check its XML. Each test gets a new window, but the
 * application is shared. `at` is measured once per window and doesn't follow later changes to the
 * table, so coordinates must allow for earlier steps.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { DrivenApplication, type DrivenWindow, type Point } from "./testing/index.ts";
import { makeTableDocument } from "./testing/makeDocument.ts";

const handle = (name: string, type = "") => `[data-handle="${name}"]${type && `[data-type="${type}"]`}`;

describe.skipIf(findWindowProblem())("a table in a window", () => {
  let application: DrivenApplication;
  let window: DrivenWindow;
  let files = 0;
  /** A point in the grid, with columns of 150 pixels and rows of 40 pixels. */
  let at: (column: number, row: number) => Point;

  beforeEach(async () => {
    application = await DrivenApplication.start();
    // Flags only apply to windows that are opened later, so this must come before the file is
    // opened.
    application.setFlags(FeatureFlagKey.TABLE_ROW_AND_COLUMNS_DND);
    window = await application.openFile(`table${++files}.docx`, makeTableDocument(3, 3));
    await window.resize(2000, 900);
    await window.press("Mod+Digit0");
    // Measured after the resize, which can move the page. at(1.5, 2.5) is 325 pixels right of the
    // canvas's corner and 200 below it, in the middle of B3. Whole numbers lie on borders.
    const { x, y } = await window.find("canvas");
    at = (column, row) => ({ x: x + 100 + column * 150, y: y + 100 + row * 40 });
    await window.find('[data-mark="tableColumn1"]');
  });

  afterEach(() => window.close());

  /** Returns the saved body, with the texts of the first table by rows and its column widths in pixels. */
  async function saved() {
    const path = join(application.folder, `saved${++files}.docx`);
    unwrap(await application.saveAs(window, path), (reason) => new Error(reason));
    const xml = strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!);
    // An empty cell becomes a dot, so that it still counts. The first cell of the first row also
    // takes in any text before the table, because the XML is split only at the ends of rows.
    const textsOf = (row: string) =>
      row
        .split("</w:tc>")
        .slice(0, -1)
        .map((cell) => cell.replace(/<.*?>/gs, "").trim() || ".");
    const rows = xml
      .split("</w:tr>")
      .slice(0, -1)
      .map((row) => textsOf(row).join(" "));
    // At 96 pixels per inch, a pixel is 15 twips: 1350 twips are 90 pixels.
    return {
      xml,
      rows,
      widths: [...xml.matchAll(/gridCol w:w="(\d+)"/g)].map(([, twips]) => Math.round(Number(twips) / 15)),
    };
  }

  async function clickHandle(place: Point, name: string, type: string): Promise<void> {
    await window.hover(place);
    await window.click(handle(name, type));
  }

  // Equal heights mean a sideways drag, which moves a column border. Waiting for the handle
  // ensures that the press doesn't land in a cell.
  async function dragBorder(from: Point, to: Point, beforeRelease?: () => Promise<void>): Promise<void> {
    await window.hover(from);
    await window.find(handle("border", from.y === to.y ? "column" : "row"));
    await window.drag(from, to, { beforeRelease });
  }

  test("gets rows and columns with Tab and its handles, and is merged and formatted from the menus", async () => {
    // From B3, the first Tab goes to C3, and the second one adds a row for the new text.
    await window.click(at(1.5, 2.5));
    await window.hover(at(1.6, 2.5));
    await window.find(handle("anchor"));
    await window.type("\t\tnew");
    await window.waitFor(`!document.querySelector('${handle("anchor")}')`);
    await clickHandle(at(0.5, 0.8), "insert", "row");
    await clickHandle(at(1.2, 0.5), "insert", "column");
    await clickHandle(at(0.5, 0.3), "select", "row");
    await window.choose("rowsAndColumns", "mergeCells");
    await window.choose("cellAlignment", "cellAlignment.bottom");
    await window.choose("cellBorders", "cellBorders.bottom");
    // Hits the empty row that was inserted below the first one, so four of five rows remain.
    await window.rightClick(at(0.5, 1.9));
    await window.choose("tableDelete", "deleteRows");
    const { rows, xml } = await saved();
    expect(rows).toEqual(["A1B1C1", "A2 . B2 C2", "A3 . B3 C3", "new . . ."]);
    expect(xml).toMatch(/<w:gridSpan w:val="4"\/><w:tcBorders><w:bottom .*<w:vAlign w:val="bottom"/);
  });

  test("keeps dragged borders at their new positions, on the page and on the ruler", async () => {
    // Moves the first border from 150 to 90 pixels, which leaves 210 for the second column. Escape
    // cancels the next drag, and the ruler mark widens the third column by 30 to 180.
    await dragBorder(at(1, 1.5), at(0.6, 1.5));
    await dragBorder(at(0.6, 0.5), at(1.5, 0.5), () => window.press("Escape"));
    const mark = await window.find('[data-mark="tableColumn3"]');
    await window.drag('[data-mark="tableColumn3"]', { x: mark.x + mark.width / 2 + 30, y: mark.y }, { holding: "Alt" });
    await dragBorder(at(1.5, 1), at(1.5, 1.5));
    await window.click(at(2.5, 3.4));
    await window.hover(at(0.3, 1.5));
    // A click without a drag must move the caret from the last row to the first, where the x is
    // expected.
    await window.click(handle("border", "row"));
    await window.type("x");
    const { widths, xml, rows } = await saved();
    expect(rows.map((row) => row.includes("x"))).toEqual([true, false, false]);
    expect(widths).toEqual([90, 210, 180]);
    expect(xml.match(/trHeight[^>]*val="\d+"/g)!.map((found) => /\d+/.exec(found)![0])).toEqual(["900", "600", "600"]);
  });

  test("leaves clicks on the line directly above it to that line, and still has handles to select its columns", async () => {
    const bar = handle("select", "column");
    await window.click(at(0, 0.5));
    await window.press("Enter");
    // Enter at the start of A1 has put a line above the table, which is now lower than `at`
    // assumes.
    await window.hover(at(1.5, 1));
    const { x, y } = await window.find(bar);
    await window.click({ x: x + 20, y: y - 2 });
    await window.type("above");
    await clickHandle(at(1.5, 1), "select", "column");
    // Without a drag, this click must reach the line too, so that the typing continues there.
    await window.click(handle("move", "column"));
    await window.type("!");
    await clickHandle(at(1.5, 1), "select", "column");
    await window.press("Delete");
    const { xml, rows } = await saved();
    expect(xml.split("<w:tbl>")[0]).toContain("above!");
    expect(rows.map((row) => row.split(" ").slice(-2).join(" "))).toEqual([". C1", ". C2", ". C3"]);
  });

  test("has rows and columns that can be dragged if that is switched on", async () => {
    await clickHandle(at(0.5, 0.5), "select", "row");
    // The drop just below the second border puts the first row between the other two.
    await window.drag(handle("move", "row"), at(0, 2.1), {});
    await clickHandle(at(2.9, 0.5), "select", "column");
    await window.drag(handle("move", "column"), at(0.1, 0));
    expect((await saved()).rows).toEqual(["C2 A2 B2", "C1 A1 B1", "C3 A3 B3"]);
  });

  test("is deleted, and another one is inserted from the size grid with the keyboard", async () => {
    await window.choose("rowsAndColumns", "deleteTable");
    await window.choose("insertTable");
    await window.waitFor(`document.activeElement.matches(".zrv-size-grid")`);
    // Two steps right and one down from a single cell give three columns and two rows.
    await window.press("ArrowRight", "ArrowRight", "ArrowDown", "Enter");
    expect((await saved()).rows).toEqual([". . .", ". . ."]);
  });

  test("is inserted with the keyboard from a menu, even if the size grid must be loaded first", async () => {
    await window.choose("table");
    await window.waitFor(`!!document.activeElement.closest('[role="menu"]')`);
    await window.press("ArrowDown", "Enter");
    await window.waitFor(`document.activeElement.matches(".zrv-size-grid")`);
  });
});
