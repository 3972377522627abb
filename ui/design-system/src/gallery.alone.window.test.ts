/*
 * Drives a gallery of the components with keys, clicks and drags, and checks the open layers, the
 * focus and the values that the gallery records. The gallery is opened before each test, and the
 * shared `window` variable, which the helpers read, is replaced by the result. Page state is read
 * by evaluating scripts given as strings, which use globals of the page such as `gallery`,
 * `layerStack` and `toastStore`. Most checks are polled, since the page reacts to input only after
 * a while.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { allowedLocales } from "@zorvy/i18n";
import type { DrivenWindow } from "@zorvy/main/testing";
import axe from "axe-core";
import { beforeEach, describe, expect, test } from "vitest";
import type { GalleryValues } from "./testing/GalleryState.ts";
import { openGallery } from "./testing/openGallery.ts";

let window: DrivenWindow;

const id = (testId: string) => `[data-testid="${testId}"]`;
/**
 * Evaluates the script again until the matcher passes or the time is up, so the script must have
 * no side effects.
 */
const poll = <T>(script: string) => expect.poll(() => window.evaluate<T>(script));
/**
 * The values travel as JSON, which omits properties that are `undefined`. A value can therefore be
 * replaced this way, but not cleared.
 */
const set = (values: Partial<GalleryValues>) => window.evaluate(`gallery.set(${JSON.stringify(values)})`);
/**
 * The selector is put between single quotes in the script, so it must not contain any itself. `id`
 * uses double quotes for this reason.
 */
const focus = (selector: string) => window.evaluate(`document.querySelector('${selector}').focus()`);

/**
 * A piece of script, not a value: it is inserted into other scripts and evaluated in the page.
 * Hidden elements aren't counted.
 */
const LAYERS = `[...document.querySelectorAll(".tessel-floating, .tessel-modal")].filter((e) => e.checkVisibility())`;
/**
 * The first attribute present wins, so an element with a role but no test id is reported by its
 * role, even if it has an id.
 */
const FOCUSED = `(({ dataset, id, role }) => dataset.testid ?? dataset.color ?? role ?? id)(document.activeElement)`;

/** Waits until this number of layers is open, and the focused element has this test id, colour, role or id. */
const expectState = (layers: number, focused: string) =>
  poll(`[${LAYERS}.length, ${FOCUSED}, layerStack.isEmpty]`).toEqual([layers, focused, !layers]);

/** Dispatches keys faster than the page is rendered, as on a slow computer. */
const pressAtOnce = (keys: string[]) =>
  window.evaluate(`(async () => {
    for (const key of ${JSON.stringify(keys)}) {
      document.activeElement.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
      await new Promise((resolve) => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = resolve;
        port2.postMessage(0);
      });
    }
  })()`);

/** Presses each key and checks the state after it. */
async function walk(...steps: [key: string, layers: number, focused: string][]) {
  // The state is awaited before the next key, so a wrong step fails where it happens and not at
  // the end.
  for (const [key, layers, focused] of steps) {
    await window.press(key);
    await expectState(layers, focused);
  }
}

describe.skipIf(findWindowProblem())("components in a real window", () => {
  beforeEach(async () => {
    window = await openGallery();
  });

  // Escape must close one layer at a time, from 2 to 1 to 0, and the focus must go back to the
  // control that opened the closed layer.
  test("Escape closes a select, then its dialog, and the focus ends where it began", async () => {
    await focus(id("open-dialog"));
    await walk(["Enter", 1, "name"], ["Tab", 1, "indent"], ["Tab", 1, "dialog-style"], ["ArrowDown", 2, "normal"]);
    await walk(["Escape", 1, "dialog-style"], ["Enter", 2, "normal"], ["ArrowDown", 2, "h1"]);
    await walk(["Enter", 1, "dialog-style"], ["Escape", 0, "open-dialog"], ["Enter", 1, "name"], ["Tab", 1, "indent"]);
    // Opens the dialog while it is already open: the focus returns to the first field, there is
    // still one layer, and the opener isn't forgotten.
    await window.evaluate("openDialog()");
    await expectState(1, "name");
    await walk(["Escape", 0, "open-dialog"]);
    // The row chosen with Enter is kept, although the dialog was left with Escape.
    await poll("gallery.values.style").toBe("h1");
  });

  test("neither Tab nor a click leaves a dialog", async () => {
    await window.click(id("open-dialog"));
    await expectState(1, "name");
    for (const key of [...Array(9).fill("Tab"), ...Array(9).fill("Shift+Tab")]) {
      await window.press(key);
      // Polled, because the focus moves on from behind the last control only with the next frame.
      await poll(`!!document.activeElement.closest(".tessel-modal")`).toBe(true);
    }
    // Aims at a button behind the dialog. The empty list of commands below proves that the click
    // didn't reach it.
    await window.click(id("toolbar-open"));
    await expectState(1, "name");
    await poll("[gallery.commands, layerStack.hasModal]").toEqual([[], true]);
  });

  test("Enter submits a form with the number just typed, unless that is invalid", async () => {
    await window.click(id("open-dialog"));
    await expectState(1, "name");
    // The tab moves from the name to the number, and the line break submits. The form stays open,
    // since 12 exceeds the maximum.
    await window.type("Итог\t12\n");
    expect(await window.textOf(".tessel-modal [role=alert]")).toBe("At most 10");
    await window.press("Mod+KeyA");
    await window.type("x\t");
    await window.press("Shift+Tab", "ArrowUp");
    // One step of 0.25 above 1.25, so neither the rejected 12 nor the unreadable "x" has become
    // the number to step from.
    await poll("document.activeElement.value").toBe("1.5");
    await window.click(".tessel-stepper button:last-child");
    await poll("document.activeElement.value").toBe("1.25");
    await window.press("Mod+KeyA");
    // The line break follows the text directly, so the form has to take over the number without a
    // blur in between. The comma and the unit are accepted.
    await window.type("2,5 cm\n");
    await poll("gallery.commands").toEqual(["apply Итог 2.5"]);
  });

  test("with two popovers, Escape closes the newer one, even if the older one has the focus", async () => {
    // The popovers are opened one after the other, so that it is certain which one is newer.
    await set({ popovers: ["first"] });
    await window.find(id("first"));
    await set({ popovers: ["first", "second"] });
    await window.find(id("second"));
    // Moves the focus into the older popover, so that the order of opening and the place of the
    // focus disagree.
    await window.click(`${id("first")} button`);
    await window.press("Escape");
    await poll("gallery.values.popovers").toEqual(["first"]);
    expect(await window.hasFocus(id("first"))).toBe(true);
    await walk(["Escape", 0, "document"]);
  });

  test("a box next to an element is placed at the first side with enough space, and its tail points to the element", async () => {
    // The window is 1100 x 700 px, the element 20 x 20, the box 200 x 80, and half of its tail 8.
    const cases: [pin: Required<GalleryValues>["tip"], place: string, x: number, y: number, tail: number][] = [
      [{ x: 500, y: 300, placement: "bottom" }, "bottom", 410, 332, 92],
      [{ x: 500, y: 640, placement: "bottom" }, "bottom", 410, 612, 92],
      [{ x: 500, y: 640, placement: ["bottom", "top"] }, "top", 410, 548, 92],
      [{ x: 1060, y: 300, placement: ["right", "left"] }, "left", 848, 270, 32],
      [{ x: 500, y: 300 }, "top-start", 500, 208, 4],
      [{ x: 1060, y: 40 }, "bottom-end", 880, 72, 180],
      [{ x: 1, y: 300, placement: "bottom" }, "bottom", 8, 332, 4],
    ];
    // The first box is centred at 500 + 10 - 100 = 410 and starts at 300 + 20 + 12 = 332, with a
    // gap of 12. The second would start at 672 and end at 752, so it is moved up to 612, which
    // leaves a margin of 8 at the window's edge. Given "top" as an alternative, it goes to 640 -
    // 12 - 80 = 548 instead.
    for (const [tip, place, x, y, tail] of cases) {
      await set({ tip });
      await expect.poll(() => window.find(`.tip[data-popper-placement="${place}"]`)).toMatchObject({ x, y });
      // The tail is at 100 - 8 = 92 in a centred box, and stays at least 4 from the corners: the
      // last case would give 11 - 8 - 8 = -5, and becomes 4. For the box on the left, `offsetLeft`
      // is 0, so the vertical offset of 40 - 8 = 32 is read.
      await poll(`(({ offsetLeft, offsetTop }) => offsetLeft || offsetTop)(document.querySelector(".tip > i"))`).toBe(
        tail,
      );
    }
  });

  test("a box next to an element doesn't take the focus, and closes on Escape and on a press elsewhere", async () => {
    const tip = { x: 500, y: 300 };
    await set({ tip });
    // A click into the box, followed by typing: the letter must still arrive in the document.
    await window.click(".tip");
    await window.type("a");
    // The element that the box points to doesn't count as elsewhere, so the box stays.
    await window.click("#pin");
    await poll("[document.querySelector('#document').value, !!gallery.values.tip]").toEqual(["a", true]);
    await window.click(id("open-dialog"));
    await poll("gallery.values.tip").toBeUndefined();
    await expectState(1, "name");
    // Shown while the dialog is open, the box takes the first Escape and the dialog only the
    // second.
    await set({ tip });
    await window.find(".tip");
    await walk(["Escape", 1, "name"], ["Escape", 0, "open-dialog"]);
    await poll("gallery.values.tip").toBeUndefined();
  });

  test("a popover at the caret follows it, doesn't interrupt typing, and stays open while its own menu is used", async () => {
    // The second round moves the caret by 40 px while the popover is open. Its top is 200 + 16 + 4
    // = 220, which is 4 below the caret.
    for (const x of [300, 340]) {
      await set({ caret: { x, y: 200, height: 16 } });
      await expect.poll(() => window.find(id("at-caret"))).toMatchObject({ x, y: 220 });
      await window.type("a");
    }
    await poll("document.activeElement.value").toBe("aa");
    await window.click(id("caret-menu"));
    await window.click(id("open"));
    // Only the menu has closed. The popover is the remaining layer, and the focus is on the button
    // of its menu.
    await expectState(1, "caret-menu");
    await walk(["Escape", 0, "document"]);
  });

  test("a picker in a dialog keeps the focus and accepts its text on blur", async () => {
    await window.click(id("open-dialog"));
    await window.click(id("dialog-size"));
    await window.click(`[data-key="14"]`);
    await expectState(1, "dialog-size");
    // The list opens as a second layer, but the focus stays in the text field. Escape closes the
    // list and leaves the dialog open.
    await walk(["ArrowDown", 2, "dialog-size"], ["Escape", 1, "dialog-size"]);
    await window.press("Mod+KeyA");
    // No Enter here: leaving the field with Tab is what applies the 13.
    await window.type("13\t");
    await poll("[gallery.values.size, document.activeElement.type]").toEqual([13, "radio"]);
  });

  test("the keyboard navigates the menu bar, and a command runs with the focus in the document", async () => {
    // The contents of a menu must not be built before it is opened.
    expect(await window.evaluate("gallery.menuBuilds")).toBe(0);
    await focus(id("file-menu"));
    // A disabled row can be reached with the arrow keys, but Enter on it neither runs a command
    // nor closes the menu.
    await walk(["ArrowDown", 1, "open"], ["ArrowDown", 1, "save"], ["Enter", 1, "save"]);
    // The open menu has to pick up the change, so that the same row works with the next Enter.
    await set({ canSave: true });
    await walk(["Enter", 0, "document"]);
    await poll("gallery.commands").toEqual(["save in document"]);

    await focus(id("file-menu"));
    await walk(["Enter", 1, "open"], ["End", 1, "dialog"], ["ArrowUp", 1, "color"], ["ArrowUp", 1, "mode"]);
    // In a submenu, Escape goes back to its parent row and doesn't close the whole menu.
    await walk(["ArrowRight", 2, "edit"], ["Escape", 1, "mode"], ["ArrowDown", 1, "color"]);
    // In the palette, ArrowLeft first moves between colours. Only from the edge does it return to
    // the parent row.
    await walk(["ArrowRight", 2, "#C62D25"], ["ArrowLeft", 2, "#851B32"], ["ArrowLeft", 1, "color"]);
    // On a row without a submenu, ArrowRight goes on to the next menu of the bar. Escape then
    // returns the focus to the button of that menu, not to the first one.
    await window.press("Home", "ArrowRight");
    await window.find(id("h1"));
    await walk(["Escape", 0, "view-menu"], ["Enter", 1, "normal"], ["Tab", 0, "document"]);

    // The key that has chosen a row has no effect in the dialog that it has opened, or in the document.
    await focus(id("file-menu"));
    await walk(["Space", 1, "open"], ["End", 1, "dialog"], ["Enter", 1, "name"], ["Escape", 0, "document"]);
    // Still only the "save" command from above, so Enter hasn't submitted the dialog, and no space
    // or line break was typed into the document.
    await poll("[gallery.commands.length, document.activeElement.value]").toEqual([1, ""]);

    // A menu that opens under a resting pointer can still be used with the keyboard.
    for (const row of ["mode", "export"]) {
      await focus(id("file-menu"));
      // Opens the menu only to measure where the row will be, so that the pointer can be placed
      // there in advance.
      await walk(["ArrowDown", 1, "open"]);
      const { x, y } = await window.evaluate<DOMRect>(
        `document.querySelector('${id(row)}').getBoundingClientRect().toJSON()`,
      );
      const place = { x: Math.round(x) + 20, y: Math.round(y) + 10 };
      await walk(["Escape", 0, "file-menu"]);
      await window.hover(place);
      await focus(id("view-menu"));
      await window.press("ArrowDown");
      // ArrowLeft switches from the view menu to the file menu, which appears under the pointer.
      // Its first row must be active, not the one under the pointer.
      await walk(["ArrowLeft", 1, "open"]);
      // Simulates an event that browsers send at some point without a movement.
      await window.hover(place);
      // ArrowDown continues from the first row, so the repeated hover at the same place hasn't
      // moved the active row.
      await walk(["ArrowDown", 1, "save"], ["Escape", 0, "file-menu"]);
    }
  });

  test("a menu handles every key, even those before it is rendered", async () => {
    const cases: [keys: string[], layers: number, focused: string][] = [
      [["ArrowDown", "ArrowDown", "ArrowDown"], 1, "saveAs"],
      [["ArrowDown", "End", "ArrowUp", "ArrowUp", "ArrowRight", "ArrowDown"], 2, "view"],
    ];
    for (const [keys, layers, focused] of cases) {
      await focus(id("file-menu"));
      // The first ArrowDown opens the menu, and the others must not be lost: three of them end on
      // the third row. In the second case, End and two ArrowUp lead to the "mode" row, ArrowRight
      // opens its submenu and ArrowDown goes to its second row.
      await pressAtOnce(keys);
      await expectState(layers, focused);
      // One Escape for each open layer.
      await window.press(...Array<string>(layers).fill("Escape"));
      await expectState(0, "file-menu");
    }
  });

  test("buttons, menus, panels and a dialog leave the focus in the document when they are used with the pointer", async () => {
    const ways = [
      ["toolbar-bold"],
      ["toolbar-disabled"],
      ["dropdown", "open"],
      ["dropdown", "dropdown"],
      ["file-menu", "mode", "view"],
      ["style", "h2"],
      ["list-options", "h1"],
      ["text-color-options", "no-color"],
      ["text-color-options", "text-color-options"],
      ["app-mode", "app-mode-view"],
      ["file-menu", "dialog", "apply"],
    ];
    for (const way of ways) {
      // Naming the same control twice, as for "dropdown", opens its popup and closes it again with
      // the second click.
      for (const testId of way) await window.click(id(testId));
      await expectState(0, "document");
    }
    // A click elsewhere closes each of them and moves the focus there.
    for (const testId of ["text-color-options", "file-menu", "style", "font"]) {
      await window.click(id(testId));
      await window.find(".tessel-floating");
      await window.click(id("note"));
      await expectState(0, "note");
      // Puts the focus back into the document, where the next round has to start.
      await window.click("#document");
    }
    await window.click(id("file-menu"));
    await window.find(id("open"));
    // While one menu of the bar is open, hovering over another button is enough to switch to its
    // menu.
    await window.hover(id("view-menu"));
    await window.find(id("h1"));
    // The menu was opened with the pointer, so Escape returns the focus to the document and not to
    // a button of the bar, as it does after opening by keyboard.
    await walk(["Escape", 0, "document"]);
    await window.click(id("file-menu"));
    await window.find(id("open"));
    await window.press("ArrowRight");
    await window.find(id("h1"));
    await walk(["Escape", 0, "document"]);
    // The name in the dialog is empty, hence the two spaces after "apply". The commands from the
    // menus ran when the focus was already back in the document.
    await poll("gallery.commands").toEqual(["open in document", "view in document", "apply  1.25"]);
    await poll("gallery.values").toMatchObject({ isBold: true, style: "h2", mode: "view" });
    await poll("gallery.values.color").toBeUndefined();
  });

  test("a context menu handles the keys and closes on a click elsewhere", async () => {
    await window.rightClick("#document");
    // The menu itself has the focus at first, and no row is active until ArrowDown.
    await expectState(1, "menu");
    await walk(["ArrowDown", 1, "open"], ["Escape", 0, "document"]);
    await window.rightClick("#document");
    // Goes through one submenu and then on to another, which must replace it before the colour can
    // be clicked.
    await window.hover(id("mode"));
    await window.hover(id("edit"));
    await window.hover(id("color"));
    await window.click(`[data-color="#0000FF"]`);
    await expectState(0, "document");
    await poll("gallery.values.color").toBe("#0000FF");
    await window.rightClick("#document");
    await window.find(id("open"));
    await window.click(id("toolbar-open"));
    await expectState(0, "document");
  });

  test("a toolbar is one tab stop, and its arrow keys move through fields and skip disabled controls", async () => {
    await focus(id("app-mode"));
    await walk(["Tab", 0, "toolbar-open"], ["ArrowRight", 0, "toolbar-bold"]);
    // The tooltip appears on keyboard focus, too. Its text is the label directly followed by the
    // shortcut.
    await expect.poll(() => window.textOf("[role=tooltip]")).toBe("BoldCtrl+B");
    await walk(["ArrowRight", 0, "font"], ["ArrowRight", 0, "size"], ["ArrowRight", 0, "style"]);
    await walk(["ArrowRight", 0, "text-color"], ["ArrowRight", 0, "text-color-options"], ["Enter", 1, "no-color"]);
    // Inside the popup, Tab goes round in a circle and the palette is a single stop, entered at
    // its selected colour or left as a whole.
    await walk(["Tab", 1, "#C62D25"], ["Tab", 1, "mix-color"], ["Tab", 1, "no-color"], ["Shift+Tab", 1, "mix-color"]);
    await walk(["Escape", 0, "text-color-options"], ["Shift+Tab", 0, "app-mode"]);
    // Tab returns to the control of the toolbar that was used last, not to the first one.
    // ArrowLeft on the first control wraps around to the last.
    await walk(["Tab", 0, "text-color-options"], ["Home", 0, "toolbar-open"], ["ArrowLeft", 0, "zoom"]);
  });

  test("pickers accept typed text and return the focus to the document", async () => {
    const cases: [picker: string, typed: string, values: Partial<GalleryValues>][] = [
      ["font", "акад\n", { font: "Академия" }],
      ["font", "Unheard of\n", { font: "Unheard of" }],
      ["size", "10,4\n", { size: 10.5 }],
      ["zoom", "900%\n", { zoom: 2 }],
    ];
    for (const [picker, typed, values] of cases) {
      await window.click(id(picker));
      // The period is typed right after the line break and must land in the document. The four
      // rounds thus leave "....".
      await window.type(`${typed}.`);
      // A partial name is completed to a known font, and an unknown one is taken as typed. 10.4
      // becomes 10.5, and 900% is limited to 2, which is 200%.
      await poll("gallery.values").toMatchObject(values);
    }
    await poll("document.activeElement.value").toBe("....");

    await window.click(id("font"));
    await window.wheel("[role=listbox]", { y: 100_000 });
    await window.click(`[data-key="Font 299"]`);
    await poll("gallery.values.font").toBe("Font 299");

    await window.click(id("size"));
    await window.type("big\n");
    // Text that isn't a number keeps the focus in the field, which is marked as invalid until
    // Escape abandons it.
    await poll("document.activeElement.ariaInvalid").toBe("true");
    await walk(["Escape", 0, "document"]);
    await window.click(id("size"));
    await window.click(`[data-key="24"]`);
    await window.click(id("size"));
    await window.press("ArrowDown", "Enter");
    // The list opens at the current size of 24, so one ArrowDown leads to 28.
    await poll("gallery.values.size").toBe(28);
    // From an unusual size, the arrow keys continue with the nearest usual one.
    await window.click(id("size"));
    await window.type("17\n");
    await window.click(id("size"));
    await window.press("ArrowDown", "Enter");
    await poll("gallery.values.size").toBe(18);

    await window.click(id("text-color-options"));
    await window.click(id("mix-color"));
    // The field starts with a colour already filled in. Typing before that could mix the two
    // texts.
    await window.waitFor(`document.activeElement.value === "#C62D25"`);
    // The "#" may be left out, and lower case is accepted. The stored value has both normalized.
    await window.type("12ab9f\n");
    await expectState(0, "document");
    await poll("gallery.values.color").toBe("#12AB9F");
    await window.click(id("text-color-options"));
    await window.find(`[data-color="#12AB9F"][aria-pressed=true]`);
  });

  test("a multi-select stays open while rows are chosen", async () => {
    // The second click on "h1" removes it again. No click reopens the list in between.
    for (const testId of ["statistics", "h1", "h3", "h2", "h1"]) await window.click(id(testId));
    await walk(["Escape", 0, "statistics"]);
    // The labels follow the order of the list, although "h3" was chosen before "h2".
    expect(await window.textOf(id("statistics"))).toBe("Heading 2, Heading 3");
  });

  test("cards can be reordered with the pointer and the keyboard", async () => {
    await set({ tab: "marks", cards: ["a", "b", "c", "d"] });
    const cards = () => poll(`gallery.values.cards.join("")`);
    // Counts from 1 as CSS does, while the test ids of the cards count from 0.
    const grip = (place: number) => `.tessel-sortable-list > li:nth-child(${place}) > button`;
    // The dragged card takes the place of the target: "a" goes from the first to the third place,
    // which turns "abcd" into "bcad".
    await window.drag(id("card-0"), id("card-2"));
    await cards().toBe("bcad");
    await window.drag(grip(4), grip(1));
    await cards().toBe("dbca");
    expect(await window.hasFocus("#document")).toBe(true);
    // Escape before the release cancels the drag, and so does a change of the cards in the next
    // step. The result is exactly the list that was set, "dba".
    await window.drag(id("card-3"), id("card-0"), { beforeRelease: () => window.press("Escape") });
    await window.drag(id("card-3"), id("card-0"), { beforeRelease: () => set({ cards: ["d", "b", "a"] }) });
    await cards().toBe("dba");
    // Releasing a dragged card must not count as a click on it.
    await poll("gallery.commands").toEqual([]);

    await window.click(grip(1));
    // At either end, a further key has no effect. From "dba", the order becomes "bda", "bad" and,
    // with the last ArrowUp, "bda" again.
    await window.press("ArrowUp", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowUp");
    await cards().toBe("bda");
    // The focus has moved along with the card.
    await poll("document.activeElement.ariaLabel").toBe("Move: d");
    await window.click(id("card-0"));
    await poll("gallery.commands.length").toBe(1);
    // With a single card there is nothing to reorder, so it has no handle.
    await set({ cards: ["a"] });
    await poll(`!!document.querySelector("${grip(1)}")`).toBe(false);
  });

  test("a toast replaces another one with its id, and closes after its time or by its button", async () => {
    const texts = `[...document.querySelectorAll('${id("toast")} .tessel-alert-title')].map((e) => e.textContent.trim())`;
    await window.evaluate(`
      toastStore.create({ id: "a", feedback: "info", title: "Old", timeout: 1 });
      toastStore.create({ feedback: "success", title: "Brief", timeout: 50 });
      toastStore.create({ id: "a", feedback: "danger", title: "New" });
      showToast();`);
    // "New" has taken over the place of "Old", and the time of 1 ms given to "Old" doesn't close
    // it. "Brief" has run out.
    await poll(texts).toEqual(["New", "The file is write-protected"]);
    await window.click(`${id("toast")} .tessel-alert-body button`);
    await poll(`[${texts}, gallery.commands]`).toEqual([["New"], ["saveAs in document"]]);
    await window.evaluate(
      `toastStore.create({ feedback: "info", title: "Lasting", timeout: 50, isPersistent: true });`,
    );
    // A fixed wait, because the check is that nothing happens: a persistent toast outlasts its 50
    // ms.
    await window.evaluate("new Promise((resolve) => setTimeout(resolve, 200))");
    await poll(texts).toEqual(["New", "Lasting"]);
    // A click in the document only folds the persistent toast away. It isn't removed, as unfolding
    // below brings it back.
    await window.click("#document");
    await poll(texts).toEqual(["New"]);
    await window.evaluate("toastStore.setFolded(false)");
    await poll(texts).toEqual(["New", "Lasting"]);
  });

  test.each(allowedLocales)(
    "in %s and the smallest window, popups are completely visible and accessible",
    async (locale) => {
      const scenes: Record<string, () => Promise<unknown>> = {
        corners: () => set({ popovers: ["first", "second"], tab: "marks" }),
        "context menu": async () => {
          // The last pixel of a window of 700 x 400, so the menu and its submenu have no space on
          // their usual sides.
          await set({ menuPoint: { x: 699, y: 399 } });
          await window.click(id("color"));
          await window.find(id("mix-color"));
        },
        modes: () => window.click(id("app-mode")),
        "fonts, in the colours of a spreadsheet": async () => {
          await window.evaluate(
            `document.documentElement.dataset.appType = "spreadsheet"; gallery.set({ isBold: true })`,
          );
          await window.click(id("font"));
        },
        dialog: async () => {
          // A name far wider than the field, to show whether long text makes the dialog overflow.
          await set({ name: "Ж".repeat(200) });
          await window.click(id("open-dialog"));
          await window.click(id("dialog-style"));
          await window.find(id("h3"));
        },
      };
      // The script returns a list of descriptions, so a failure names the element. It first waits
      // for the animations, because positions and contrast are wrong while they run. "tessel-turn"
      // is left out of this wait, and `allSettled` tolerates cancelled animations.
      const faults = `(async () => {
      await Promise.allSettled(document.getAnimations().filter((a) => a.animationName !== "tessel-turn").map((a) => a.finished));
      const sticksOut = (layer) => {
        const { left, top, right, bottom } = layer.getBoundingClientRect();
        return left < 0 || top < 0 || right > innerWidth || bottom > innerHeight || layer.scrollWidth > layer.clientWidth;
      };
      const labels = ${LAYERS}.flatMap((layer) => [...layer.querySelectorAll(".tessel-line")]);
      // The guards around a pop-up only pass the focus on, which the check can't know.
      const { violations } = await axe.run({ exclude: "[data-base-ui-focus-guard]" }, { resultTypes: ["violations"] });
      return [
        ...${LAYERS}.filter(sticksOut).map((layer) => "outside: " + layer.className),
        ...labels.filter((label) => label.scrollWidth > label.clientWidth).map((label) => "cut: " + label.textContent),
        ...violations
          .filter(({ impact }) => impact === "serious" || impact === "critical")
          .flatMap(({ id, nodes }) => nodes.map(({ html }) => id + ": " + html)),
      ];
    })()`;

      // Replaces the window of `beforeEach` by one with this locale and size.
      window = await openGallery(locale, 700, 400);
      // The checker is injected as source text, since the script runs in the page and can't use
      // the import of the test.
      await window.evaluate(`${axe.source}; showToast()`);
      for (const [name, show] of Object.entries(scenes)) {
        await show();
        await window.find(".tessel-floating");
        // A soft check records the failure and goes on, so one run reports the faults of all
        // scenes of a locale.
        expect.soft(await window.evaluate(faults), name).toEqual([]);
        // A scene leaves up to two layers open. The next one must start with none, or its faults
        // would be mixed with old ones.
        await window.press("Escape", "Escape");
        await poll("layerStack.isEmpty").toBe(true);
      }
    },
  );
});
