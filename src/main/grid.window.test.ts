/*
 * Checks in a real window what the grid paints and how it answers the pointer. One workbook with
 * four sheets is built from raw XML and opened once, and the tests share its window and choose
 * sheets by index: 0 has frozen panes, 1 and 2 have only the last possible cell, 3 has hidden rows
 * and columns. Expectations read the page itself, such as the ranges of the panes or the pixels of
 * the canvases. The first test relies on its sheet being shown after opening, still at its
 * starting position.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

const cell = (address: string, text: string) => `<c r="${address}" t="inlineStr"><is><t>${text}</t></is></c>`;

/**
 * Returns a sheet with texts that overlap neighbouring cells, and merged cells across every position where painting may
 * start.
 */
function busySheet(): string {
  const rows = Array.from({ length: 300 }, (_, row) => {
    const cells = ["A", "C", "F", "I", "L", "P"].map((column) => cell(column + (row + 1), `Длинный текст ${row * 31}`));
    // Rows 4, 11, 18 and so on have a height of their own, so a row's position can't be had by
    // multiplying its number.
    return `<row r="${row + 1}"${row % 7 === 3 ? ' ht="31" customHeight="1"' : ""}>${cells.join("")}</row>`;
  });
  // Gives C6:G8, C11:G13 and so on up to C301:G303, so three rows of every five are merged and two
  // aren't.
  const merges = Array.from({ length: 60 }, (_, at) => `<mergeCell ref="C${at * 5 + 6}:G${at * 5 + 8}"/>`);
  return `<sheetViews><sheetView workbookViewId="0" zoomScale="110"><pane xSplit="2" ySplit="3" topLeftCell="C4"
    activePane="bottomRight" state="frozen"/><selection pane="bottomRight" activeCell="D9" sqref="D9"/></sheetView></sheetViews>
    <sheetData>${rows.join("")}</sheetData><mergeCells>${merges.join("")}</mergeCells>`;
}

const lastCellAt = (zoom: number) =>
  `<sheetViews><sheetView workbookViewId="0" zoomScale="${zoom}"/></sheetViews><sheetData><row r="1048576">${cell("XFD1048576", "конец")}</row></sheetData>`;

/**
 * The hidden columns C:D and rows 5:6 are two separate runs, which is why the test expects two
 * markers and not four.
 */
const hidden = `<cols><col min="3" max="4" width="9" hidden="1"/></cols><sheetData>
  <row r="5" hidden="1"/><row r="6" hidden="1"/><row r="9">${cell("A9", "девять")}</row></sheetData>`;

/** The visible part of all canvases. */
const PICTURE = `[...document.querySelectorAll(".zrv-pane canvas, .zrv-grid > canvas")]
  .filter((canvas) => canvas.checkVisibility({ visibilityProperty: true }))
  .map((canvas) => {
    const { width, height } = (canvas.closest(".zrv-pane") ?? canvas).getBoundingClientRect();
    const seen = Object.assign(document.createElement("canvas"), { width, height });
    seen.getContext("2d").drawImage(canvas, 0, 0);
    return seen.toDataURL();
  })`;
/**
 * The callback of the first frame runs before that frame is painted, so only the second one shows
 * that it has been.
 */
const FRAME = "new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))";

describe.skipIf(findWindowProblem())("the grid of a workbook", () => {
  let window: DrivenWorkbook;
  const middle = { x: 500, y: 400 };
  const ranges = () =>
    window.evaluate<string[]>(`[...document.querySelectorAll(".zrv-pane")].map(({ dataset }) => dataset.range)`);

  beforeAll(async () => {
    const application = await DrivenApplication.start();
    const path = join(application.folder, "сетка.xlsx");
    writeFileSync(
      path,
      await workbookFile({
        sheets: { Много: busySheet(), Половина: lastCellAt(50), Вдвое: lastCellAt(200), Скрыто: hidden },
      }),
    );
    window = await DrivenWorkbook.of(unwrap(await application.open(path)));
    await window.resize(1100, 700);
  });

  test("a scrolled sheet looks as if it had been painted from scratch, in all four panes", async () => {
    // The turns add up to 142 to the right and 283 down, with steps back on both axes. This brings
    // column E and a row from 10 to 19 to the corner of the fourth pane.
    for (const delta of [
      { y: 37 },
      { y: 211 },
      { x: 53 },
      { x: 120, y: 90 },
      { y: -61 },
      { x: -31, y: -17 },
      { y: 23 },
    ]) {
      await window.wheel(middle, delta);
      // Each turn is painted before the next one, or several could be merged into one repaint.
      await window.evaluate(FRAME);
    }
    const [corner, top, left, rest] = await ranges();
    // The top pane scrolls only sideways and the left one only down, so their changing letters or
    // digits are removed before the comparison.
    expect([corner, top!.replace(/[A-Z]+/g, ""), left!.replace(/\d+/g, "")]).toEqual(["A1:B3", "1:3", "A:B"]);
    expect(rest).toMatch(/^E1\d:/);
    const scrolled = await window.evaluate<string[]>(PICTURE);
    // The detour over another sheet makes the grid paint this one anew at the same position.
    await window.showSheet(1);
    await window.showSheet(0);
    const painted = await window.evaluate<string[]>(PICTURE);
    // Comparing flags makes a failure show which picture differs instead of printing whole images.
    expect(painted.map((picture, index) => picture === scrolled[index])).toEqual(painted.map(() => true));
  });

  test.each([
    [50, 1],
    [200, 2],
  ])("the scroll bars reach the last cell at a zoom of %d %%", async (_, sheet) => {
    await window.showSheet(sheet);
    for (const [axis, side] of [
      ["x", "right"],
      ["y", "bottom"],
    ] as const) {
      const end = await window.find(`.zrv-scroll-bar[data-axis=${axis}]`);
      const target = side === "right" ? { x: end.x + end.width, y: end.y } : { x: end.x, y: end.y + end.height };
      await window.drag(`.zrv-scroll-bar[data-axis=${axis}] > div`, target);
    }
    expect((await ranges())[0]).toMatch(/:XFD1048576$/);
  });

  test("hidden rows and columns have markers that show them again", async () => {
    await window.showSheet(3);
    const markers = () => window.evaluate<number>(`document.querySelectorAll(".zrv-hidden-marker").length`);
    await expect.poll(markers).toBe(2);
    await window.hover(".zrv-hidden-marker[data-kind=rows]");
    await window.click(".zrv-hidden-marker[data-kind=rows] button");
    await expect.poll(markers).toBe(1);
    // The next test uses this sheet too, and rows that stay shown would move the cells below them.
    await window.press("Mod+KeyZ");
    await expect.poll(markers).toBe(2);
  });

  test("another user's selection has a frame, and a label when the pointer is over it", async () => {
    await window.showSheet(3);
    const before = await window.evaluate<string[]>(PICTURE);
    const path = { path: [3, 8, 0], selection: [3, 8, 0, 12, 3], timestamp: 1 } as const;
    await window.setCollaborators({ id: "2", name: "Мария", color: "#8e44ad", path, isEditing: true });
    await window.evaluate(FRAME);
    expect(await window.evaluate<string[]>(PICTURE)).not.toEqual(before);
    const pane = await window.find(".zrv-pane");
    await window.hover({ x: pane.x + 3, y: pane.y + 144 });
    await window.find(".zrv-collaborator");
    expect(await window.textOf(".zrv-collaborator")).toBe("Марияредактирует");
    await window.hover({ x: pane.x + 60, y: pane.y + 144 });
    await expect.poll(() => window.textOf(".zrv-collaborator")).toBeUndefined();
  });
});
