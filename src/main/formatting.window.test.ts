/*
 * Drives the editor in a real window and checks that formatting reaches the page, the toolbar, the
 * ruler and the saved file. One application serves the whole suite, while each test opens its own
 * document through openNew, which stores the window in a shared variable that the helpers use. So
 * a test has to open a document before it calls a helper, and closes the window at its end. Looks
 * are compared as checksums of canvas pixels, control states as a list of strings. Both are polled
 * where the editor may still be painting.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, type DrivenWindow, makeDocument } from "./testing/index.ts";

const byId = (testId: string) => `[data-testid="${testId}"]`;
const markOf = (key: string) => `[data-mark="${key}"]`;
const fail = (reason: string) => new Error(reason);

/** A checksum of all pixels of the first page. */
const pagePixels = `{
  const canvas = document.querySelector(".zrv-page canvas");
  const { data } = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height / 3);
  new Uint32Array(data.buffer).reduce((sum, pixel) => (Math.imul(sum, 31) + pixel) | 0, 0);
}`;

/** The state of the toolbar and the ruler. */
const controls = `JSON.stringify([
  ...[...document.querySelectorAll(".zrv-toolbar [aria-pressed]:not([aria-pressed=false])")].map(
    ({ dataset, ariaPressed }) => dataset.action + (ariaPressed === "mixed" ? "?" : ""),
  ),
  ...["font", "font-size", "style"].map((id) => {
    const { value, textContent } = document.querySelector('[data-testid="' + id + '"]');
    return value || textContent;
  }),
])`;

// The whole suite is skipped when findWindowProblem reports a reason why windows can't be used
// here.
describe.skipIf(findWindowProblem())("formatting in a window", () => {
  let application: DrivenApplication;
  let window: DrivenWindow;

  // The script is a block that ends in an expression, so its value is the checksum. Only equality
  // matters, the number itself has no meaning.
  const pixels = () => window.evaluate<number>(pagePixels);
  const shown = async (): Promise<string[]> => JSON.parse(await window.evaluate(controls));
  // Selecting the old value first makes the typed text replace it, and the line break confirms the
  // input.
  const enter = async (testId: string, text: string) => {
    await window.click(byId(testId));
    await window.press("Mod+KeyA");
    await window.type(`${text}\n`);
  };
  // The distances count from the centre of the mark. For a mark at x 100 with a width of 10, a
  // distance of 60 drops it at 165.
  const dragBy = async (key: string, x: number, y = 0) => {
    const box = await window.find(markOf(key));
    await window.drag(markOf(key), { x: box.x + box.width / 2 + x, y: box.y + box.height / 2 + y });
  };
  // The position counts from the left edge of the scale, not of the window, and lies 6 pixels
  // below its top.
  const clickRuler = async (x: number) => {
    const box = await window.find('[data-axis="horizontal"] .zrv-ruler-scale');
    await window.click({ x: box.x + x, y: box.y + 6 });
  };

  // The fixed size keeps the layout equal between two openings, so that checksums from before and
  // after a save can be compared. Waiting for the ruler and the font control ensures that the
  // helpers find their targets.
  async function open(path: string): Promise<void> {
    window = unwrap(await application.open(path), fail);
    await window.resize(1800, 900);
    await window.find(markOf("firstLine"));
    await window.find(byId("font"));
  }

  // The first paragraph has 227 characters, and the second is a single word. Tests that need a
  // mixed selection format the first and leave the second as it is.
  async function openNew(name: string): Promise<string> {
    const path = join(application.folder, `${name}.docx`);
    writeFileSync(path, makeDocument(["Стороны договорились о нижеследующем. ".repeat(6).trim(), "Итого"]));
    await open(path);
    return path;
  }

  beforeAll(async () => {
    application = await DrivenApplication.start();
    application.setFlags(FeatureFlagKey.HOTKEYS_HELP);
  });

  test("every control changes the page, is undone in one step, and its change is saved", async () => {
    const path = await openNew("всё");
    await window.press("Mod+End", "Home");
    // Both paragraphs get a tab character, because moving a tab stop changes no pixels in a text
    // without tabs.
    await window.type("1\t");
    await window.press("Mod+Home");
    await window.type("2\t");
    await window.press("Mod+KeyA");
    // The order matters, since every step is redone and the next one builds on it: tabStopMoved
    // needs the stop from tabStop, and wholeList needs the list from numbers.
    const steps: Record<string, () => Promise<unknown>> = {
      style: () => window.click(byId("style")).then(() => window.choose("applyStyle.Heading3")),
      font: () => enter("font", "Tinos"),
      size: () => enter("font-size", "12,5"),
      bold: () => window.press("Mod+KeyB"),
      italic: () => window.choose("italic"),
      underline: () => window.choose("format", "text", "underline"),
      strike: () => window.choose("strike"),
      superscript: () => window.choose("superscript"),
      subscript: () => window.choose("subscript"),
      colour: () => window.click(byId("text-color")),
      shading: () => window.click(byId("fill-options")).then(() => window.click("[data-color]:nth-child(14)")),
      letterSpacing: () => window.choose("letterSpacing", "setFontStyle.spacing.4"),
      tabStop: () => clickRuler(250),
      tabStopMoved: () => dragBy("tab0", 60),
      alignment: () => window.press("Mod+KeyJ"),
      lineSpacing: () => window.choose("lineSpacing", "setParagraphSettings.lineSpacing.2"),
      indent: () => window.choose("increaseIndent"),
      bullets: () => window.choose("bulletList"),
      numbers: () => window.click(byId("numberedLists-options")).then(() => window.choose("applyList.parenthesis")),
      wholeList: () => window.press("Tab"),
      rulerEnd: () => dragBy("indentEnd", -150),
      rulerFirstLine: () => dragBy("firstLine", -40),
      // The dialog changes two settings, the background and the spacing, yet a single undo has to
      // revert both.
      dialog: async () => {
        await window.choose("format", "openParagraphDialog");
        await window.click(byId("background"));
        await window.click("[data-color]:nth-child(25)");
        await enter("spacingAfter", "30");
      },
    };
    for (const [name, step] of Object.entries(steps)) {
      // A font that finishes loading after the checksum was taken would repaint the page and look
      // like an effect of the step.
      await window.evaluate("document.fonts.ready.then(() => new Promise(requestAnimationFrame))");
      const before = await pixels();
      await step();
      await expect.poll(pixels, { message: name }).not.toBe(before);
      // The undo shortcut below is meant for the document, so the focus must have left the menu,
      // input or dialog first.
      await expect.poll(() => window.hasFocus("#editor-text-input"), { message: `focus after ${name}` }).toBe(true);
      await window.press("Mod+KeyZ");
      // Comparing with the exact earlier checksum shows that one undo is enough. A step that left
      // two entries in the history would fail here.
      await expect.poll(pixels, { message: `undo of ${name}` }).toBe(before);
      await window.press("Mod+KeyY");
      await expect.poll(pixels, { message: `redo of ${name}` }).not.toBe(before);
    }
    const state = await shown();
    // Superscript and the bullet list are absent because the later subscript and numbered list
    // have replaced them.
    expect(state).toEqual([
      ...["bold", "italic", "underline", "strike", "subscript", "alignJustify", "numberedList"],
      ...["Tinos", "12,5", "Заголовок 3"],
    ]);

    const look = await pixels();
    unwrap(await application.saveAs(window, path), fail);
    // The file stores spacing in twentieths of a point, so the 30 points from the dialog become
    // 600.
    expect(strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!)).toContain('w:after="600"');
    await window.close();
    await open(path);
    await expect.poll(pixels).toBe(look);
    expect(await shown()).toEqual(state);
    await window.close();
  });

  test("a mixed selection is shown as mixed, and formatting chosen at a caret applies to typed text", async () => {
    await openNew("смесь");
    // With only a caret there is no text to change, so bold has to be remembered until the next
    // characters are typed.
    await window.press("Mod+KeyB", "Mod+KeyE");
    await enter("font-size", "20");
    await window.type("Да");
    await expect.poll(shown).toEqual(["bold", "alignCenter", "Arimo", "20", "Обычный"]);
    await window.press("Mod+KeyA");
    // The question mark stands for a pressed state of "mixed". No alignment is listed and the size
    // is empty, because the two paragraphs differ in both.
    await expect.poll(shown).toEqual(["bold?", "Arimo", "", "Обычный"]);
    await window.press("Mod+Space");
    await expect.poll(shown).toEqual(["alignLeft", "Arimo", "11", "Обычный"]);

    await window.press("Mod+Home", "Mod+KeyE");
    // Only the first paragraph was centred, so the last one can show the new alignment only
    // through the style they share.
    await window.choose("format", "styles", "updateStyle");
    await window.press("Mod+End");
    await expect.poll(shown).toContain("alignCenter");
    await window.close();
  });

  test("the ruler follows the keys, removes a tab stop and can be hidden, and the shortcuts are listed", async () => {
    await openNew("линейка");
    const { x } = await window.find(markOf("indentStart"));
    await window.press("ArrowDown", "Home", "Tab");
    await expect.poll(async () => (await window.find(markOf("indentStart"))).x).toBe(x + 48);

    await clickRuler(300);
    // Dragging the mark 60 pixels down, with no sideways movement, takes it off the ruler and
    // removes the stop.
    await dragBy("tab0", 0, 60);
    await window.waitFor(`!document.querySelector('${markOf("tab0")}')`);
    await window.choose("view", "showRulers");
    await window.waitFor(`!document.querySelector(".zrv-ruler")`);
    await window.choose("view", "showRulers");

    await window.press("Mod+Slash");
    await expect.poll(() => window.textOf(byId("shortcuts"))).toContain("ПолужирныйCtrl+B");
    await window.close();
  });

  test("a document in view mode can't be changed", async () => {
    await openNew("чтение");
    await window.press("Mod+KeyA");
    await window.choose("view", "setMode.View");
    const before = await pixels();
    await window.press("Mod+KeyB", "Mod+KeyE", "Tab", "Enter");
    await dragBy("indentStart", 80);
    await clickRuler(300);
    const enabled = `[...document.querySelectorAll(".zrv-toolbar :is(button, input):enabled")].map((control) => control.dataset.action)`;
    expect(await window.evaluate(enabled)).not.toContain("bold");
    // A checksum taken right after the keys could miss a late repaint. Showing the hidden
    // characters forces a new picture, and after hiding them the page must equal the one from
    // before all the attempts.
    await window.choose("view", "showNonPrintable");
    await expect.poll(pixels).not.toBe(before);
    await window.choose("view", "showNonPrintable");
    await expect.poll(pixels).toBe(before);
    await window.close();
  });
});
