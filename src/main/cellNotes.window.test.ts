/*
 * Checks comments, links and hover cards by driving a real window with keys and pointer positions,
 * then reading the page, the stored cells and the recorded errors. The tests share one workbook
 * and build on each other in order: the comment left in A1 by the first is read again by the link
 * test and is the first entry of the sidebar's list. The last test ends with an unsent comment
 * still open, so a test added after it would start in that state.
 */
import { system } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

const card = `[data-testid="hover-card"]`;
const editor = `[data-testid="link-editor"]`;
const panel = `[data-testid="comments-panel"]`;
const popup = `[data-testid="comment-popup"]`;

describe.skipIf(findWindowProblem())("comments, links and cards of cells in a real window", () => {
  let application: DrivenApplication;
  let window: DrivenWorkbook;

  beforeAll(async () => {
    application = await DrivenApplication.start();
    const bytes = await workbookFile({ sheets: { A: "<sheetData/>" } });
    window = await DrivenWorkbook.of(await application.openFile("a.xlsx", bytes));
  });

  test("letters typed directly after the shortcut go into the comment, and afterwards into the cells", async () => {
    // Both calls start together, so letters may come before the comment's field has the focus.
    // None of them may be lost or end up in A1.
    await Promise.all([window.press("Mod+Alt+KeyM"), window.type("Проверить сумму")]);
    await window.waitFor(`document.activeElement.value === "Проверить сумму"`);
    await window.press("Mod+Enter");
    await window.type("5\n");
    await expect.poll(async () => (await window.cell("A1"))?.v?.v_).toBe("5");
    expect(await window.textOf(popup)).toBe(undefined);

    // Entering 5 moved the selection down to A2, and the second comment belongs to A1 again.
    await window.press("ArrowUp", "Mod+Alt+KeyM");
    await window.type("Готово");
    await window.press("Mod+Enter");
    await window.waitFor(`document.querySelector('${popup}')?.innerText.includes("Готово")`);
    await window.press("Escape");
    await expect.poll(() => window.textOf(popup)).toBe(undefined);
  });

  test("a link is created with the keyboard, and opened, changed and removed with its card", async () => {
    // The replacement records the address and resolves at once, so no browser opens during the
    // test.
    const opened = vi.spyOn(system, "openExternal").mockResolvedValue();
    // Registered before the first check, so the real function comes back even when a check fails.
    onTestFinished(() => opened.mockRestore());
    await window.press("Mod+Home", "ArrowDown", "ArrowDown");
    await Promise.all([window.press("Mod+KeyK"), window.type("example.com\n")]);
    await expect.poll(async () => window.textOf(".zrv-formula-input")).toBe("https://example.com");
    await window.press("ArrowDown");
    // The selection has moved on to A4, while y 170 lies on A3, the cell with the link. The card
    // therefore depends on the pointer and not on the selection.
    await window.hover({ x: 60, y: 170 });
    await window.find(card);
    await window.click(`${card} [data-action="linkOpen"]`);
    await expect.poll(() => opened.mock.calls).toEqual([["https://example.com/"]]);
    const hoverLink = async () => {
      // The pointer first leaves the cell, because resting on it wouldn't count as entering it
      // again.
      await window.hover({ x: 60, y: 220 });
      await window.hover({ x: 60, y: 170 });
    };
    await hoverLink();
    await window.click(`${card} [data-action="linkEdit"]`);
    await window.find(editor);
    await window.press("Mod+KeyA");
    await window.type("C7\n");
    await expect.poll(async () => window.textOf(".zrv-formula-input")).toBe("C7");
    await hoverLink();
    await window.click(`${card} [data-action="linkOpen"]`);
    // A link to a cell selects its target instead of opening something outside, so the name box
    // shows C7.
    await expect.poll(() => window.evaluate(`document.querySelector(".zrv-name-box").value`)).toBe("C7");
    await hoverLink();
    await window.click(`${card} [data-action="linkRemove"]`);
    await hoverLink();
    // With the link gone, the pointer goes on to A1, whose card shows the comment from the first
    // test.
    await window.hover({ x: 60, y: 136 });
    await window.waitFor(`document.querySelector('${card}')?.innerText.includes("Готово")`);
  });

  test("a card closes for a menu, and a click on its text selects the cell below it, which receives the next typed text", async () => {
    await window.press("Mod+Home", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowDown");
    await window.type("=1/0\n");
    const hoverError = async () => {
      await window.hover({ x: 60, y: 300 });
      await window.hover({ x: 60, y: 210 });
      await window.find(card);
    };
    await hoverError();
    await window.press("Shift+F10");
    await window.find("[role=menu]");
    await expect.poll(() => window.textOf(card)).toBe(undefined);
    await window.press("Escape");
    await hoverError();
    await window.click(`${card} .zrv-cell-error`);
    await expect.poll(() => window.textOf(card)).toBe(undefined);
    await window.type("7");
    await expect.poll(() => window.textOf(".zrv-cell-editor[data-editing]")).toBe("7");
    // The text that is clicked lies on the card, over the cells near A5. Which of them is
    // underneath depends on the card's layout, so a small range of addresses is accepted.
    expect(await window.evaluate(`document.querySelector(".zrv-name-box").value`)).toMatch(/^[A-C][67]$/);
    await window.press("Escape");
  });

  test("the sidebar lists the comments of all sheets and selects their cells", async () => {
    await window.press("Mod+Home", "ArrowRight", "Mod+Alt+KeyM");
    await window.type("Второй\n\nс абзацем");
    // The doubled backslashes leave \n for the script in the page, which turns it into a line
    // break.
    await window.waitFor(`document.activeElement.value === "Второй\\n\\nс абзацем"`);
    // ArrowDown leaves B1, so that finding B1 selected later proves that the click in the list did
    // it.
    await window.press("Mod+Enter", "ArrowDown");
    await window.choose("showComments");
    // A1's comment comes first and B1's second.
    await window.find(`${panel} li:nth-child(2)`);
    await window.click(`${panel} li:nth-child(2) .tessel-comment-text`);
    await expect.poll(() => window.evaluate(`document.querySelector(".zrv-name-box").value`)).toBe("B1");
    await window.click(`${panel} li:nth-child(2) [data-testid="comment-resolve"]`);
    await window.find(`${panel} li:nth-child(2) [data-resolved="true"]`);
  });

  test("the window doesn't close while a comment isn't sent, and shows that comment", async () => {
    await window.press("Mod+Home", "ArrowDown", "Mod+Alt+KeyM");
    await window.type("Не отправлено");
    await window.waitFor(`document.activeElement.value === "Не отправлено"`);
    // A click elsewhere hides the popup but keeps the unsent text.
    await window.click({ x: 300, y: 300 });
    await expect.poll(() => window.textOf(popup)).toBe(undefined);
    window.window.close();
    // Taking the errors out with splice also empties the list, so this expected one doesn't stay
    // in it.
    await expect.poll(() => application.errors.splice(0).join()).toContain("Комментарий не отправлен");
    await window.waitFor(`document.activeElement.value === "Не отправлено"`);
    // Clicking at 300, 300 had moved the selection away, so A2 shows that the refused closing went
    // back to the comment's cell.
    expect(await window.evaluate(`document.querySelector(".zrv-name-box").value`)).toBe("A2");
  });
});
