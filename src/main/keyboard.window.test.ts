/*
 * Walks through an editor and checks that whatever opens takes the keyboard focus and gives it
 * back when it closes. Walk runs the enabled actions, then presses the buttons that open
 * something, and both ways go through #open, #close and #expectKeyboard. Elements that are there
 * before a step are marked in the page, and only unmarked ones count as opened. Problems with the
 * focus are collected in faults instead of thrown, so one run reports all of them, and the tests
 * expect that list to be empty.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { TestApiRequest } from "@zorvy/constants";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { beforeAll, describe, expect, onTestFinished, test } from "vitest";
import {
  addPicture,
  DrivenApplication,
  DrivenDocument,
  DrivenWorkbook,
  drawPicture,
  packBody,
} from "./testing/index.ts";

/** Everything that opens over a document or next to it has one of these roles, for screen readers. */
const PLACES = "[role=dialog], [role=alertdialog], [role=menu], [role=listbox], aside, search";
/** These actions leave the window, open a file dialog of the system, or move the focus to another region. */
const LEADING_ELSEWHERE =
  /^(newFile|openFile|openMain|save|saveAs|closeWindow|signIn|reloadAccount|exportPdf|print|saveSupportReport)$|PictureFromFile$|^Insert(Cell)?Picture$|Region$|^focusMenuBar$/;

/** The elements that weren't open before. A list inside a pop-up belongs to it. */
const opened = `[...document.querySelectorAll("${PLACES}")].filter((place) =>
  !("known" in place.dataset) && place.checkVisibility() && !place.parentElement.closest("${PLACES}"))`;
const focused = `document.activeElement.outerHTML.slice(0, 150)`;

/** Checks that everything that opens in an editor takes the focus when the user opens it, and returns it afterwards. */
class Walk {
  /**
   * Names of the actions and buttons that opened something. The tests look up some of them, since
   * a walk that opens nothing would have no faults either.
   */
  readonly places = new Set<string>();
  readonly faults: string[] = [];
  /**
   * Kept between calls of runActions, so a second place in the document only adds the actions that
   * weren't enabled at the first.
   */
  readonly #known = new Set<string>();

  constructor(readonly window: DrivenDocument | DrivenWorkbook) {}

  /** Runs all enabled actions that haven't been run before, each starting in the document. */
  async runActions(): Promise<void> {
    const { window } = this;
    const actions = () => window.ask<string[]>(TestApiRequest.ListActions);
    const run = (name: string) => window.ask(TestApiRequest.RunAction, name);
    // The list is read once, so an action that only becomes enabled during the loop waits for the
    // next call.
    for (const name of await actions()) {
      if (this.#known.has(name) || LEADING_ELSEWHERE.test(name)) continue;
      this.#known.add(name);
      await this.#open(name, () => run(name));
      if (await window.evaluate(`${opened}.some((place) => place.localName === "aside")`)) {
        // The user opens it again while it is still open.
        await window.press("Escape");
        await this.#expectKeyboard(`${name} has been left`, "main");
        if ((await actions()).includes(name)) await run(name);
        // Some panels close in this case.
        if (await window.evaluate(`${opened}.length > 0`)) await this.#expectKeyboard(`${name} again`, "aside");
      }
      await this.#close(name);
      await this.#expectKeyboard(`${name} has gone`, "main");
      // Takes back whatever the action changed, so that the next one starts from the same
      // document. The loop ends once undo is no longer listed as enabled.
      while ((await actions()).includes("undo")) await run("undo");
    }
  }

  /** Presses Enter on every button around the document and in its panels that opens something. */
  async pressOpeners(): Promise<void> {
    const { window } = this;
    const openers = `[...document.querySelectorAll("[aria-haspopup]:enabled")].filter((opener) => opener.checkVisibility() && !opener.closest("[inert], main"))`;
    const count = await window.evaluate<number>(`${openers}.length`);
    // The buttons are looked up again for every index, since the page may have replaced them in
    // the meantime. This needs their number and order to stay the same.
    for (let index = 0; index < count; index++) {
      const name = await window.evaluate<string>(`(() => {
        const opener = ${openers}[${index}];
        opener.focus();
        return opener.dataset.menu ?? opener.dataset.testid ?? opener.ariaLabel ?? opener.textContent;
      })()`);
      await this.#open(name, async () => {
        await window.press("Enter");
        // The key press can return before the pop-up is there. Without this wait, #open could find
        // nothing and leave without checking the focus.
        await window.waitFor(`${opened}.length > 0`);
      });
      await this.#close(name);
      await this.#expectKeyboard(`${name} has gone`, "[aria-haspopup]");
    }
    await window.press("Escape");
  }

  async #open(name: string, open: () => Promise<unknown>): Promise<void> {
    const { window } = this;
    // The marks stay on the elements, so a panel that was open before is neither checked nor
    // closed by this step.
    await window.evaluate(`document.querySelectorAll("${PLACES}").forEach((place) => { place.dataset.known = ""; })`);
    await open();
    if (!(await window.evaluate<boolean>(`${opened}.length > 0`))) return;
    this.places.add(name);
    const hasKeyboard = `${opened}.at(-1)?.contains(document.activeElement)`;
    // The focus may arrive later than the element does. If it never comes, the failed wait becomes
    // a fault that shows where the focus is instead.
    await window.waitFor(hasKeyboard).catch(async () => this.faults.push(`${name}: ${await window.evaluate(focused)}`));
  }

  async #close(name: string): Promise<void> {
    const { window } = this;
    // One key may close only one of several open elements, so this repeats. Four attempts are
    // made, with time from 0 to 3, and if something is still open after them, the walk stops with
    // an error.
    for (let time = 0; await window.evaluate<boolean>(`${opened}.length > 0`); time++) {
      if (time > 3) throw new Error(`${name} doesn't close`);
      const cross = `${opened}.find((place) => place.localName === "aside")?.querySelector("[data-entered-last] button:last-of-type")`;
      // The call of focus() returns undefined, so with a button the right side of ?? yields true,
      // and Enter presses it. Without one the result is false, and Escape is pressed.
      const isPanel = await window.evaluate(`(${cross})?.focus() ?? !!${cross}`);
      await window.press(isPanel ? "Enter" : "Escape");
    }
  }

  async #expectKeyboard(when: string, place: string): Promise<void> {
    if (!(await this.window.hasFocus(place))) this.faults.push(`${when}: ${await this.window.evaluate(focused)}`);
  }
}

describe.skipIf(findWindowProblem())(
  "everything that the user opens takes the focus, and returns it afterwards",
  () => {
    let application: DrivenApplication;

    beforeAll(async () => {
      application = await DrivenApplication.start();
    });

    const open = async (name: string, file: Uint8Array) => {
      const window = await application.openFile(name, file);
      onTestFinished(() => window.close());
      return window;
    };

    test("in a text", async () => {
      const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
      const inserted = `<w:ins w:id="1" w:author="Анна" w:date="2026-05-01T10:00:00Z">${run("новое")}</w:ins>`;
      const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2250"/></w:tblGrid><w:tr><w:tc><w:p>${run("ячейка")}</w:p></w:tc></w:tr></w:tbl>`;
      const picture = join(application.folder, "печать.png");
      await drawPicture(application.startWindow, picture);
      const body = `<w:p>${run("Печать")}</w:p><w:p>${inserted}</w:p>${table}<w:p/>`;
      const file = addPicture(packBody(body), "Печать", readFileSync(picture));
      const window = await DrivenDocument.of(await open("акт.docx", file));
      const walk = new Walk(window);
      // A plain text, a tracked insertion, a table cell and a picture can each enable different
      // actions.
      for (const place of ["Печ|ать", "нов|ое", "яче|йка", "[◻]"]) {
        await window.select(place);
        await walk.runActions();
        await window.select(place);
        await walk.pressOpeners();
      }
      expect(walk.faults).toEqual([]);
      for (const name of ["link", "showReviewPanel", "pictureSettings", "insertTable"])
        expect(walk.places).toContain(name);
    });

    test("in a workbook", async () => {
      const { workbookFile } = await import("@zorvy/workbook/testing");
      // Without addresses the cells are placed by their order: A1 is the header, and A2 is the
      // value that has the list of allowed ones.
      const cells = `<row><c t="inlineStr"><is><t>Сорт</t></is></c></row><row><c><v>1</v></c></row>`;
      const list = `<dataValidation type="list" sqref="A2"><formula1>"1,2"</formula1></dataValidation>`;
      const sheet = `<sheetData>${cells}</sheetData><autoFilter ref="A1:A2"/><dataValidations>${list}</dataValidations>`;
      const window = await DrivenWorkbook.of(
        await open("склад.xlsx", await workbookFile({ sheets: { Склад: sheet } })),
      );
      const walk = new Walk(window);
      for (const address of ["A1", "A2"]) {
        await window.click(await window.centerOf(address));
        await walk.runActions();
      }
      await walk.pressOpeners();
      await window.choose("insert", "insertChart", "InsertChart.col");
      await window.find(".zrv-sidebar :focus");
      // The focus moves from the panel to the chart, to the cells, and back to the chart.
      await window.press("Escape", "Escape");
      // DeleteDrawing is expected to be enabled only while the chart is selected, so it tells
      // where the focus is.
      const isOnChart = async () => (await window.ask<string[]>(TestApiRequest.ListActions)).includes("DeleteDrawing");
      expect(await isOnChart()).toBe(false);
      // The keyboard shortcuts of the cells don't affect the chart.
      await window.press("Shift+F6", "Tab", "Enter");
      expect(await isOnChart()).toBe(true);
      // Only runs the actions that weren't enabled for the cells, as the walk remembers the
      // others.
      await walk.runActions();
      expect(walk.faults).toEqual([]);
      for (const name of ["ShowValidations", "OpenValueList", "OpenRowSize", "cellBorders"])
        expect(walk.places).toContain(name);
    });
  },
);
