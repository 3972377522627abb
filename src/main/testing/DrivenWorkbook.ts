import { TestApiRequest } from "@zorvy/constants";
import type { Collaborator } from "@zorvy/grid";
import type { EditInstruction } from "@zorvy/instructions";
import { fromA1Text } from "@zorvy/ranges";
import type { CellNode } from "@zorvy/workbook";
import { DrivenEditor } from "./DrivenEditor.ts";
import type { Box, Point } from "./DrivenWindow.ts";

/**
 * The window of a workbook with the renderer's test API. Cells are given by their addresses. They are on the first
 * sheet unless another index is given.
 *
 *     const window = await DrivenWorkbook.of(await application.create("XLS"));
 *     await window.setNumber("B2", 42);
 *     await window.press("Mod+KeyZ");
 *     expect(await window.cell("B2")).toBeUndefined();
 */
export class DrivenWorkbook extends DrivenEditor {
  /** Applies instructions as one edit by the user. Returns whether it has succeeded. */
  apply(...instructions: EditInstruction[]): Promise<boolean> {
    return this.ask(TestApiRequest.WorkbookCommand, { method: "applyInstructions", parameters: [instructions] });
  }

  async setNumber(address: string, value: number, sheet = 0): Promise<boolean> {
    // Loaded on demand, because it takes long and most window tests don't need it.
    const { SheetOp } = await import("@zorvy/instructions");
    const range = fromA1Text(address)!;
    const rows = [{ r: range[0] + 1, c: [{ r: address, v: { v_: `${value}` } }] }];
    return this.apply({ t: SheetOp.UpdateCells, path: [sheet, ...range], rows });
  }

  cell(address: string, sheet = 0): Promise<CellNode | undefined> {
    return this.ask(TestApiRequest.WorkbookGetCell, [sheet, ...fromA1Text(address)!.slice(0, 2)]);
  }

  /** Returns the middle of a cell on the active sheet. */
  async centerOf(address: string): Promise<Point> {
    const { x, y, width, height } = await this.#find(address);
    return { x: x + width / 2, y: y + height / 2 };
  }

  /** Returns the lower right corner of a cell, where a selection has its handle. */
  async cornerOf(address: string): Promise<Point> {
    const { x, y, width, height } = await this.#find(address);
    return { x: x + width, y: y + height };
  }

  /** Returns the displayed text of a cell on the active sheet. */
  async displayedText(address: string): Promise<string> {
    return (await this.#find(address)).text;
  }

  /** Returns a checksum for each part of the workbook. */
  describe(): Promise<Record<string, number>> {
    return this.ask(TestApiRequest.WorkbookDescribe);
  }

  #find(address: string): Promise<Box & { text: string }> {
    return this.ask(TestApiRequest.WorkbookFindCell, fromA1Text(address)!.slice(0, 2));
  }

  /** Sets the other users who have the workbook open. */
  setCollaborators(...users: Collaborator[]): Promise<void> {
    return this.ask(TestApiRequest.WorkbookSetCollaborators, users);
  }

  /** Returns the names on the sheet tabs. The name of the active sheet is in brackets. */
  sheetNames(): Promise<string[]> {
    return this.evaluate(`[...document.querySelectorAll(".zrv-sheet-tabs [role=tab]")].map(({ ariaSelected, textContent }) =>
      ariaSelected === "true" ? "[" + textContent + "]" : textContent)`);
  }

  /** Selects a sheet by the index of its tab, and waits until it has been painted. */
  async showSheet(index: number): Promise<void> {
    await this.click(`.zrv-sheet-tabs [role=tab]:nth-child(${index + 1})`);
    await this.evaluate("new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))");
  }

  /** Exports a PDF of all sheets from the open dialog. */
  async confirmPdf(): Promise<void> {
    await this.click("[data-testid=all_sheets]");
    await this.click("[data-testid=print-save-pdf]:enabled");
  }
}
