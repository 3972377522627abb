/*
 * Drives a real window to check that typed letters reach a cell's comment while it is being
 * written, and the cells once it is sent. The suite opens one workbook with an empty sheet. Its
 * test stays on A1, where it enters a value and then returns for a second comment.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

const popup = `[data-testid="comment-popup"]`;

describe.skipIf(whyNoWindows())("what hangs on cells, in a real window", () => {
  let application: DrivenApplication;
  let window: DrivenWorkbook;

  beforeAll(async () => {
    application = await DrivenApplication.start();
    const path = join(application.folder, "a.xlsx");
    writeFileSync(path, await workbookFile({ sheets: { A: "<sheetData/>" } }));
    window = await DrivenWorkbook.of(unwrap(await application.open(path)));
  });

  test("letters right after the shortcut go into the comment, and afterwards into the cells", async () => {
    // The text doesn't wait for the shortcut to finish, so its first letters can arrive before the
    // comment's field is ready.
    await Promise.all([window.press("Mod+Alt+KeyM"), window.type("Проверить сумму")]);
    await window.waitFor(`document.activeElement.value === "Проверить сумму"`);
    await window.press("Mod+Enter");
    await window.type("5\n");
    await expect.poll(async () => (await window.cell("A1"))?.v?.v_).toBe("5");
    expect(await window.textOf(popup)).toBe(undefined);

    // The newline after 5 moved the selection to A2, so ArrowUp returns to A1.
    await window.press("ArrowUp", "Mod+Alt+KeyM");
    await window.type("Готово");
    await window.press("Mod+Enter");
    await window.waitFor(`document.querySelector('${popup}')?.innerText.includes("Готово")`);
    await window.press("Escape");
    await expect.poll(() => window.textOf(popup)).toBe(undefined);
  });
});
