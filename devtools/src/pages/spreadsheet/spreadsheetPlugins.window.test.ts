/*
 * Drives a real workbook window through the developer tools and checks what they log, save,
 * display and leave behind. The tests share one application, window and panel, so they run in
 * order and build on each other: the snapshot test expects the 42 that the first test enters in
 * B2. Files and screen pictures are read outside the tested window, which also allows checks while
 * that window is frozen.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { DeveloperTools } from "@zorvy/desktop";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenApplication, DrivenWorkbook, type Point, waitFor } from "@zorvy/main/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { ToolsPanel } from "../../testing/ToolsPanel.ts";

describe.skipIf(findWindowProblem())("the developer tools for workbooks", () => {
  let application: DrivenApplication;
  let window: DrivenWorkbook;
  let panel: ToolsPanel;

  // The order matters: the application needs the developer tools from its start, and the panel can
  // open only after the menu command has switched them on in the window.
  beforeAll(async () => {
    application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    window = await DrivenWorkbook.of(await application.create("XLS"));
    await window.choose("help", "toggleDevtools");
    panel = await ToolsPanel.open(window);
  });

  test("log the content of the selected cells, up to a limit", async () => {
    // Replaces the console functions in the page, so that lines are collected instead of printed.
    // The JSON round trip stores each line as a plain copy, which later changes to the cells can't
    // alter.
    await window.evaluate(`(() => {
      window.logged = [];
      console.log = console.info = (line) => void logged.push(JSON.parse(JSON.stringify(line)));
    })()`);
    await window.setNumber("B2", 42);
    // `splice(0)` returns the collected lines and empties the list, so each call sees only what
    // its own click has logged.
    const log = async () => {
      await panel.click("Log cells");
      return window.evaluate("logged.splice(0)");
    };
    await window.click(await window.centerOf("A1"));
    expect(await log()).toEqual([]);
    await window.click(await window.centerOf("B2"));
    // Makes B2 bold, then extends the selection to C2. The single expected entry shows that the
    // empty C2 is left out.
    await window.press("Mod+KeyB", "Shift+ArrowRight");
    expect(await log()).toMatchObject([
      { B2: { cell: { v: { v_: "42" } }, dataCell: { text: "42" }, xf: {}, font: { b: true }, numFmt: "General" } },
    ]);
    await window.click(await window.centerOf("B2"));
    // Selects the whole column, which has 1048576 rows. That exceeds the limit, so one message
    // with the count replaces the cells.
    await window.press("Mod+Space");
    expect(await log()).toEqual([expect.stringContaining("1048576 cells selected")]);
  });

  test("save the workbook as a snapshot, which opens as a new workbook, and as a PDF", async () => {
    const fileOf = async (name: string, button: string) => {
      // The path must be set before the click, which starts the save that uses it.
      const path = (application.chosenPath = join(application.folder, name));
      await panel.click(button);
      // A file can exist before its content is written, so an empty one doesn't count yet. The
      // wait yields the path.
      return waitFor(name, () => existsSync(path) && readFileSync(path).length > 0 && path);
    };
    const json = await fileOf("spreadsheet.json", "Download");
    const copy = await DrivenWorkbook.of(
      await application.windowOpenedBy(() => window.pickFiles(() => panel.click("Upload"), json)),
    );
    expect(await copy.cell("B2")).toMatchObject({ v: { v_: "42" } });
    await copy.close();
    // A PDF file begins with these five characters, so the check needs no further parsing.
    expect(readFileSync(await fileOf("copy.pdf", "Print")).toString("latin1", 0, 5)).toBe("%PDF-");
    expect(application.errors).toEqual([]);
  });

  test("show a warning during a freeze, and its duration afterwards", async () => {
    await panel.click("Freeze Warning");
    const badge = await window.find("[data-testid=freeze-warning]");
    const session = await window.session();
    let picture: string | undefined;
    // Each frame must be acknowledged, or the browser stops sending new ones.
    session.on("Page.screencastFrame", ({ data, sessionId }) => {
      picture = data;
      void session.ask("Page.screencastFrameAck", { sessionId });
    });
    await session.ask("Page.startScreencast", { format: "png" });
    // Taken before the freeze starts, so the time measured from here is an upper limit for the
    // reported duration.
    const begun = performance.now();
    // The timer lets `evaluate` return before the endless loop blocks the page. Run directly, the
    // loop would keep the test waiting here.
    await window.evaluate("void setTimeout(() => { for (;;); })");
    // A point beside the text of the badge.
    const point = { x: badge.x + 6, y: badge.y + badge.height / 2 };
    const seeNow = () => {
      // The browser skips frames until the previous one is acknowledged, and a frozen window sends no further ones.
      session.tell("Page.startScreencast", { format: "png" });
      // Until the first frame arrives this is undefined, and the poll tries again.
      return picture && colorAt(point, picture);
    };
    await expect.poll(seeNow, { interval: 300 }).toBe("194,47,39");
    // Ends the endless loop from outside, since the page can't do so itself. Only then can the
    // badge show the duration.
    await session.ask("Runtime.terminateExecution");
    await session.ask("Page.stopScreencast");
    const words = await window.waitFor<string>(
      `document.querySelector("[data-testid=freeze-warning]").textContent.match(/Freeze finished: .*ms/)?.[0]`,
    );
    const duration = Number(/\d+/.exec(words));
    expect(duration).toBeGreaterThanOrEqual(200);
    expect(duration).toBeLessThanOrEqual(performance.now() - begun);
    await window.click('[aria-label="Close freeze warning"]');
    await window.waitFor(`!document.querySelector('[aria-label="Close freeze warning"]')`);
  });

  test("remove all their listeners and globals when switched off", async () => {
    // The pointer must not rest on an element with a tooltip.
    await window.click(await window.centerOf("A1"));
    await panel.switchAllOff();
    // The baseline is taken with all plugins off, so it holds only what the page has without them.
    const before = await panel.traces();
    await panel.switchAllOn();
    // Waits until the plugins have exposed their values. Otherwise they might be switched off
    // before there is anything to remove.
    await window.waitFor("devtools.logSelectedCells && devtools.sheetsStore");
    await panel.switchAllOff();
    await expect.poll(() => panel.traces()).toEqual(before);
  });

  /** Returns the colour of a pixel. The start window decodes the picture, as the tested window may be frozen. */
  const colorAt = ({ x, y }: Point, picture: string) =>
    application.startWindow.evaluate(`(async () => {
      const bytes = Uint8Array.from(atob("${picture}"), (byte) => byte.charCodeAt(0));
      const image = await createImageBitmap(new Blob([bytes]));
      const context = new OffscreenCanvas(image.width, image.height).getContext("2d");
      context.drawImage(image, 0, 0);
      return context.getImageData(${x}, ${y}, 1, 1).data.slice(0, 3).join();
    })()`);
});
