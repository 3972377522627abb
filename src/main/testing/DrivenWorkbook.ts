import { TestApiRequest } from "@zorvy/constants";
import type { Collaborator } from "@zorvy/grid";
import type { EditInstruction } from "@zorvy/instructions";
import { fromA1Text } from "@zorvy/ranges";
import type { CellNode } from "@zorvy/workbook";
import { DrivenEditor } from "./DrivenEditor.ts";
import type { Box, Point } from "./DrivenWindow.ts";

/**
 * The window of a workbook, with the page's test API switched on. Cells go by their addresses, on the first sheet
 * unless an index names another.
 *
 *     const window = await DrivenWorkbook.of(await application.create("XLS"));
 *     await window.setNumber("B2", 42);
 *     await window.press("Mod+KeyZ");
 *     expect(await window.cell("B2")).toBeUndefined();
 */
export class DrivenWorkbook extends DrivenEditor {
  /** Makes one edit of the user's. Returns whether it has succeeded. */
  apply(...instructions: EditInstruction[]): Promise<boolean> {
    return this.ask(TestApiRequest.WorkbookCommand, { method: "applyInstructions", parameters: [instructions] });
  }

  async setNumber(address: string, value: number, sheet = 0): Promise<boolean> {
    // Loading it takes long, and most tests with windows never need it.
    const { SheetOp } = await import("@zorvy/instructions");
    const range = fromA1Text(address)!;
    const rows = [{ r: range[0] + 1, c: [{ r: address, v: { v_: `${value}` } }] }];
    return this.apply({ t: SheetOp.UpdateCells, path: [sheet, ...range], rows });
  }

  cell(address: string, sheet = 0): Promise<CellNode | undefined> {
    return this.ask(TestApiRequest.WorkbookGetCell, [sheet, ...fromA1Text(address)!.slice(0, 2)]);
  }

  /** The middle of a cell of the active sheet. */
  async placeOf(address: string): Promise<Point> {
    const { x, y, width, height } = await this.#find(address);
    return { x: x + width / 2, y: y + height / 2 };
  }

  /** The lower right corner of a cell, where a selection has its handle. */
  async cornerOf(address: string): Promise<Point> {
    const { x, y, width, height } = await this.#find(address);
    return { x: x + width, y: y + height };
  }

  /** What a cell of the active sheet shows. */
  async shownText(address: string): Promise<string> {
    return (await this.#find(address)).text;
  }

  /** A number for each part of the workbook, which is another one when the part says something else. */
  describe(): Promise<Record<string, number>> {
    return this.ask(TestApiRequest.WorkbookDescribe);
  }

  #find(address: string): Promise<Box & { text: string }> {
    return this.ask(TestApiRequest.WorkbookFindCell, fromA1Text(address)!.slice(0, 2));
  }

  /** Says which other users have the workbook open, in place of those before. */
  setCollaborators(...users: Collaborator[]): Promise<void> {
    return this.ask(TestApiRequest.WorkbookSetCollaborators, users);
  }

  /** The names on the tabs of the sheets. That of the active one is in brackets. */
  sheetNames(): Promise<string[]> {
    return this.evaluate(`[...document.querySelectorAll(".zrv-sheet-tabs [role=tab]")].map(({ ariaSelected, textContent }) =>
      ariaSelected === "true" ? "[" + textContent + "]" : textContent)`);
  }

  /** Goes to a sheet by the place of its tab, and waits until it is painted. */
  async showSheet(index: number): Promise<void> {
    await this.click(`.zrv-sheet-tabs [role=tab]:nth-child(${index + 1})`);
    await this.evaluate("new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))");
  }

  /** Asks for a PDF of all sheets in the dialog that is open. */
  async confirmPdf(): Promise<void> {
    await this.click("[data-testid=all_sheets]");
    await this.click("[data-testid=print-save-pdf]:enabled");
  }
}
