/*
 * Drives document windows through reviewing: tracked edits, comments, accepting, rejecting and
 * previews. The helpers build small documents from raw WordprocessingML, and `open` writes one to
 * disk, opens it with the review panel showing and returns the window with functions to poll its
 * cards and to save it. The tests share one application, but each opened document has its own
 * numbered file and window. In the expected texts, | is the caret, square brackets enclose the
 * selection and ¶ ends a paragraph.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { DrivenApplication, DrivenDocument, makeDocument, packBody } from "./testing/index.ts";

/**
 * The tag is a parameter because deleted text must be in `w:delText` instead of `w:t`.
 */
const run = (text: string, tag = "t") => `<w:r><w:${tag} xml:space="preserve">${text}</w:${tag}></w:r>`;
const by = 'w:author="Борис" w:date="2026-05-01T10:00:00Z"';
/**
 * A paragraph with an insertion directly followed by a deletion, which the panel shows as one
 * replacement. For example, 1 gives "пункт 1: ", the inserted "новое1" and the deleted "старое1",
 * with the card "Заменено: старое1 / на: новое1".
 */
const changed = (index: number) =>
  `<w:p>${run(`пункт ${index}: `)}<w:ins ${by}>${run(`новое${index}`)}</w:ins><w:del ${by}>${run(`старое${index}`, "delText")}</w:del></w:p>`;
const id = (name: string) => `[data-testid="${name}"]`;
const CURRENT = '[data-card][aria-current="true"]';

/** The lines of each rendered card, without authors and dates. */
const CARDS = `[...document.querySelectorAll("[data-card]")].map((card) =>
  [...card.querySelectorAll("p, blockquote, .tessel-badge")].map((line) => line.textContent).join(" / "))`;

describe.skipIf(findWindowProblem())("reviewing in a window", () => {
  let application: DrivenApplication;
  let files = 0;

  // Writes the bytes to a new file, so a test can pass the result of `save` to get a second window
  // on a copy while the first stays open.
  async function open(file: Uint8Array) {
    const path = join(application.folder, `${++files}.docx`);
    writeFileSync(path, file);
    const window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
    // Registered before the following steps, so the window is also closed if one of them fails.
    onTestFinished(() => window.close());
    await window.resize(1300, 1200);
    await window.choose("review", "showReviewPanel");
    // Polls, because the panel can render its cards some time after the action that changes them.
    const cards = () => expect.poll(() => window.evaluate<string[]>(CARDS));
    // Waits for the saved state before it reads the file, and returns the bytes from the disk, not
    // the content of the window.
    const save = async () => {
      await window.press("Mod+KeyS");
      await window.find(`${id("save-state")}[data-state="saved"]`);
      return readFileSync(path);
    };
    return { window, cards, save };
  }

  beforeAll(async () => {
    application = await DrivenApplication.start();
  });

  test("each tracked edit creates one card with its text, and deleting one's own insertion removes it completely", async () => {
    const texts = [
      "раз",
      "лишнее слово",
      "срок тридцать дней",
      "верх",
      "низ",
      "важно",
      "Сначала это. Потом то. Всё",
      "сайт",
      "список:",
      "",
      "конец",
    ];
    const { window, cards, save } = await open(makeDocument(texts));
    const at = async (pattern: string, ...keys: string[]) => {
      await window.select(pattern);
      await window.press(...keys);
    };
    // The new document has no tracked changes, so tracking must be on before the first edit.
    // Otherwise that edit would get no card.
    await at("раз|", "Mod+Shift+KeyE");
    await window.find(`${id("tracking-state")}[aria-pressed="true"]`);
    await window.type(" два");
    // Six presses remove the six letters of "лишнее" and leave the space, so the card must join
    // them to one deletion without the space.
    await at("лишнее| ", ...Array<string>(6).fill("Backspace"));
    // Typing over a selection must give one replacement card, not a deletion and an insertion.
    await at("[тридцать]");
    await window.type("десять");
    // Delete at the end of "верх" removes the paragraph mark before "низ", which the card calls
    // "абзац".
    await at("верх|", "Delete");
    await at("[важно]", "Mod+KeyB");
    await at("[Сначала это. ]");
    // The drag starts inside the selection, so it moves the selected sentence instead of selecting
    // other text. The drop point is directly before "Всё".
    await window.drag(await window.pointAt("Снач|ала"), await window.pointAt("|Всё"));
    await expect.poll(() => window.text()).toContain("[Сначала это. ]Всё");
    await at("[сайт]", "Mod+KeyK");
    await window.find(id("link-editor"));
    await window.type("example.com\n");
    // The caret goes into the empty paragraph after "список:", where the list is pasted.
    await at("список:¶|");
    // Writes HTML to the clipboard from within the page, so that the paste has a real list to
    // convert.
    await window.evaluate(`navigator.clipboard.write([new ClipboardItem({
      "text/html": new Blob(["<ul><li>яблоки<li>груши</ul>"], { type: "text/html" }) })])`);
    await window.press("Mod+KeyV");
    // The cards follow the order of the text. The last one is matched only by its start.
    const expected = [
      "Добавлено: два",
      "Удалено: лишнее",
      "Заменено: тридцать / на: десять",
      "Удалено: абзац",
      "Формат: полужирный",
      "Перемещено: Сначала это.",
      "Добавлена ссылка: сайт",
      expect.stringMatching(/^Добавлено: яблоки груши/),
    ];
    await cards().toEqual(expected);

    const again = await open(await save());
    await again.cards().toEqual(expected);
    // In a reopened file, the author of the insertion can be another user with the same name.
    await at("[ два]", "Delete");
    // These are the cards of the first window, where the insertion is still one's own. Its card
    // disappears and the others stay.
    await cards().toEqual(expected.slice(1));
    // Nothing of the deleted insertion may remain in the paragraph, not even as text marked as
    // deleted.
    expect(await window.text()).toMatch(/^раз\|¶/);
  });

  test("a comment on two paragraphs is written, answered, edited, resolved, saved, deleted and restored", async () => {
    const { window, cards, save } = await open(makeDocument(["первый пункт", "второй пункт", "прочее"]));
    // The selection crosses a paragraph mark, which the quote on the card shows as a space: "пункт
    // второй".
    await window.select("первый [пункт¶второй]");
    await window.press("Mod+Alt+KeyM");
    await window.find("[data-card=draft] textarea:focus");
    await window.type("Зачем");
    // Clicking in the text takes the focus from the draft, which must keep its unsent text.
    await window.clickAt("про|чее");
    // Enter moves the focus back to the text field, and doesn't insert a line break there.
    await window.evaluate(`document.querySelector("[data-card=draft]").focus()`);
    await window.press("Enter");
    await window.find("[data-card=draft] textarea:focus");
    // The finished thread has "Зачем?", so this also proves that the draft kept its text and that
    // Enter added no line break.
    await window.type("?");
    await window.press("Mod+Enter");
    await window.find("[data-layer=comments]");
    await window.click(`${CURRENT} textarea`);
    await window.type("Так надо");
    await window.click(id("comment-send"));
    await window.click(id("comment-menu"));
    await window.click(id("comment-edit"));
    await window.find("[data-purpose=save] textarea:focus");
    // Escape must leave the editing without an effect, so the second attempt starts from the
    // unchanged text.
    await window.press("Escape");
    await expect.poll(() => window.textOf("[data-purpose=save]")).toBeUndefined();
    await window.click(id("comment-menu"));
    await window.click(id("comment-edit"));
    await window.find("[data-purpose=save] textarea:focus");
    // The text is added at the end of the existing one: "Так надо" becomes "Так надо юристам".
    await window.type(" юристам");
    await window.press("Mod+Enter");
    await window.click(id("comment-resolve"));
    const thread = ["Решено / пункт второй / Зачем? / Так надо юристам"];
    await cards().toEqual(thread);

    const again = await open(await save());
    await again.cards().toEqual(thread);
    // The thread has two comments, so the selector picks the first. Deleting that one removes the
    // whole card with the answer.
    await again.window.click(`.tessel-comment:first-child ${id("comment-menu")}`);
    await again.window.click(id("comment-delete"));
    await again.cards().toEqual([]);
    // One undo must bring back the comment, its answer and the resolved state.
    await again.window.press("Mod+KeyZ");
    await again.cards().toEqual(thread);
  });

  test("a window doesn't close while a comment isn't sent, also after a save, and shows that comment", async () => {
    const { window, save } = await open(packBody(changed(1)));
    await window.clickAt("новое1");
    await window.click(`${CURRENT} textarea`);
    await window.type("Не согласны");
    // The panel is already showing, so choosing the command again hides it together with the
    // unsent comment.
    await window.choose("review", "showReviewPanel");
    await window.clickAt("пункт");
    // This edit gives the save something to write, while the comment remains unsent.
    await window.type("а");
    await save();
    await window.waitFor(`document.body.innerText.includes("без комментария")`);
    // Closing the window and quitting the application must both be refused.
    for (const leave of [() => window.window.close(), () => app.quit()]) {
      leave();
      // The list of errors is shared by the application. Emptying it here makes the second round
      // wait for its own message.
      await expect.poll(() => application.errors.splice(0).join()).toContain("Комментарий не отправлен");
      // The refusal must also bring the comment back into view, with its text intact.
      await window.waitFor(`document.querySelector('${CURRENT} textarea')?.value === "Не согласны"`);
    }
    await window.click(id("comment-send"));
    await save();
    window.window.close();
    await expect.poll(() => window.window.isDestroyed()).toBe(true);
  });

  test("one button accepts change after change, even if a table adds tools to the toolbar", async () => {
    // The second change is in a table cell, so accepting the first one moves the caret into a
    // table.
    const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr><w:tc>${changed(2)}</w:tc></w:tr></w:tbl>`;
    const { window } = await open(packBody(changed(1) + table + changed(3)));
    await window.resize(1600, 900);
    await window.clickAt("ново|е1");
    // The position is measured once and used for all three clicks. If the table tools moved the
    // button, the second or third click would miss it.
    const { x, y, width, height } = await window.find("[role=toolbar] [data-action=acceptChange]");
    // After each click, the old text is gone and the caret is before the next change. After the
    // last one, it stays at the change just accepted.
    for (const text of ["1: новое1¶пункт 2: |новое2", "2: новое2¶пункт 3: |новое3", "3: |новое3¶"]) {
      await window.click({ x: x + width / 2, y: y + height / 2 });
      await expect.poll(() => window.text()).toContain(text);
    }
  });

  test("Enter on the cards accepts one after another, and never changes the text", async () => {
    const { window, cards } = await open(
      packBody([1, 2, 3].map((index) => `<w:p>${run(`${index}: `)}<w:ins ${by}>${run("да")}</w:ins></w:p>`).join("")),
    );
    await cards().toHaveLength(3);
    // The focus is set once. From here on, each Enter depends on where the previous one left the
    // focus.
    await window.evaluate(`document.querySelector("[data-action=acceptCard]").focus()`);
    for (const left of [2, 1, 0]) {
      await window.press("Enter");
      await cards().toHaveLength(left);
      // The focus must go to the next card's button, and to the sidebar after the last card. In
      // the text, a further Enter would insert a paragraph.
      expect(await window.hasFocus(left ? "[data-action=acceptCard]" : ".zrv-sidebar")).toBe(true);
    }
    expect(await window.text()).toBe("|1: да¶2: да¶3: да¶");
  });

  test("in a long list, of which only a part is rendered, cards scroll to their text and the caret scrolls to its card", async () => {
    const { window } = await open(packBody(Array.from({ length: 300 }, (_, index) => changed(index)).join("")));
    await window.clickAt("новое200");
    await expect.poll(() => window.textOf(CURRENT)).toContain("новое200");
    await window.waitFor(
      `{ const { top, bottom } = document.querySelector('${CURRENT}').getBoundingClientRect(); top > 100 && bottom < innerHeight }`,
    );
    // The document has 300 changes, so fewer than 30 cards show that the list renders just a part
    // of them.
    expect((await window.evaluate<string[]>(CARDS)).length).toBeLessThan(30);
    // Positions in the list start at 1 and the changes at 0, so position 199 is the change with
    // the number 198.
    await window.click(`li[aria-posinset="199"] p`);
    expect(await window.text()).toContain("198: |новое198");
    await window.find("[data-layer=current-change]");
    // Goes on from 198 to 199, which is then rejected and keeps its old text.
    await window.choose("review", "nextChange");
    await window.click(`${CURRENT} [data-action=rejectCard]`);
    await window.rightClick(await window.pointAt("новое198"));
    await window.click("[role=menu] [data-action=acceptChange]");
    // The caret mark is removed first, as its position doesn't matter here: 198 was accepted and
    // 199 rejected.
    expect((await window.text()).replace("|", "")).toContain("198: новое198¶пункт 199: старое199¶");
    await window.clickAt("новое299");
    await window.click(`${CURRENT} [data-action=acceptCard]`);
    // 198, 199 and 299 are decided, which leaves 297 of 300. An insertion with its deletion counts
    // as one.
    await expect.poll(() => window.textOf(id("review-counts"))).toBe("297 исправлений");
    await window.choose("review", "acceptAllChanges");
    await window.find(".tessel-empty-panel");
  });

  test("the visible text stays in view when a preview hides pages above it", async () => {
    // Everything in this long paragraph is inserted, so the preview of the original hides it and
    // the text below moves up by pages.
    const inserted = `<w:p><w:ins ${by}>${run("вставка ".repeat(2000))}</w:ins></w:p>`;
    const { window } = await open(
      packBody(inserted + changed(1).repeat(60) + changed(2).repeat(60) + changed(3).repeat(200)),
    );
    // The point is in a paragraph "пункт 2" with 30 more of them before the first "пункт 3", so a
    // small shift still hits a "пункт 2".
    const point = await window.pointAt(
      `старое2¶пунк|т 2: новое2старое2¶${"пункт 2: новое2старое2¶".repeat(30)}пункт 3`,
    );
    await window.choose("review", "revisionDisplay", "revisionDisplay.original");
    await window.text();
    // Clicks the same place in the window as before the switch, to find out which text is there
    // now.
    await window.click(point);
    // There must be a 2 on both sides of the caret with no 1 or 3 between, so the caret is still
    // among the paragraphs "пункт 2".
    expect(await window.text()).toMatch(/2[^13]*\|[^13]*2/);
  });

  test("previews can't be edited and are saved with all changes, and accepting changes nothing if it fails", async () => {
    const { window, cards, save } = await open(packBody(changed(1) + changed(2)));
    await window.clickAt("новое2");
    await window.click(`${CURRENT} textarea`);
    await window.type("Нет");
    await window.press("Mod+Enter");
    // Each preview shows one side of a change: "новое1" in the final text and "старое1" in the
    // original.
    for (const [mode, text] of [
      ["final", "новое1¶"],
      ["original", "старое1¶"],
    ]) {
      await window.choose("review", "revisionDisplay", `revisionDisplay.${mode}`);
      await cards().toEqual([]);
      await window.select("[пункт 1]");
      await window.type("ж\n");
      // Covers deleting, indenting, formatting, undo, tracking and commenting. None of them may
      // have an effect in a preview.
      await window.press("Backspace", "Delete", "Tab", "Mod+KeyB", "Mod+KeyZ", "Mod+Shift+KeyE", "Mod+Alt+KeyM");
      expect(await window.text()).toContain(`[пункт 1]: ${text}`);
      await window.click("[data-menu=review]");
      await window.find("[data-action=acceptAllChanges][aria-disabled=true]");
      await window.press("Escape");
    }
    const xml = strFromU8(unzipSync(await save())["word/document.xml"]!);
    // Both changes are still in the file although a preview was showing, and there is no `w:b`
    // from the bold shortcut. The word boundary keeps `w:body` from matching.
    expect(xml.match(/<w:(ins|del|b)\b/g)).toEqual(["<w:ins", "<w:del", "<w:ins", "<w:del"]);

    await window.choose("review", "revisionDisplay", "revisionDisplay.all_markup");
    // Resolving a comment uses the time, after all changes have already been accepted.
    await window.evaluate(`{
      const { toISOString } = Date.prototype;
      Date.prototype.toISOString = () => { Date.prototype.toISOString = toISOString; throw new Error("No clock"); };
    }`);
    // The replaced `toISOString` restores itself before it throws, so just one call fails, and
    // later ones work again.
    await window.choose("review", "acceptAllChanges");
    await window.waitFor(`document.body.innerText.includes("Документ остался прежним")`);
    // Both changes are back, and the comment "Нет" is still unresolved.
    await cards().toEqual(["Заменено: старое1 / на: новое1", "Заменено: старое2 / на: новое2 / Нет"]);
    // A failed command must not leave the document marked as changed either.
    await window.find(`${id("save-state")}[data-state="saved"]`);
  });
});
