/*
 * Drives the developer tools with mouse and keyboard in the application's windows, and checks what
 * the pages then show. The tests share one application and one window, and build on each other:
 * the first leaves the tools switched on, the second opens the tool window, and later ones rely on
 * where it is docked and whether it is pinned. A test that is moved or run alone would therefore
 * start from the wrong state.
 */
import { DeveloperTools } from "@zorvy/desktop";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenApplication, type DrivenWindow, waitFor } from "@zorvy/main/testing";
import { beforeAll, describe, expect, test } from "vitest";

const PANEL = "[data-floating-window='devtools.main']";
const HEADER = `${PANEL} > header`;
const LAUNCHER = ".zrv-devtools-launchers > [aria-label='Developer tools']";
const PLUGINS = "[role=tab]:last-child";

const grip = (name: string) => `${PANEL} > [data-grip="${name}"]`;

describe.skipIf(findWindowProblem())("the developer tools", () => {
  let application: DrivenApplication;
  // The last test closes this window and assigns a new one.
  let window: DrivenWindow;

  const dock = () => window.evaluate<string>(`document.querySelector("${PANEL}").dataset.dock`);
  const box = (selector = PANEL) => window.find(selector);

  async function openWindow() {
    const opened = await application.create();
    // The coordinates in the tests assume this size, for example 1190 as a point near the right
    // edge.
    await opened.resize(1200, 800);
    return opened;
  }

  beforeAll(async () => {
    application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    window = await openWindow();
  });

  test("appear in all open windows when switched on, and disappear when switched off", async () => {
    const launchers = (shown: DrivenWindow) => shown.evaluate(`document.querySelectorAll("${LAUNCHER}").length`);
    const workbook = await application.create("XLS");
    const all = [application.startWindow, window, workbook];
    // Polls, because the windows needn't change at the same moment. It succeeds once all three
    // show the same expected number.
    const expectLaunchers = (count: number) =>
      waitFor(`${count} launchers`, async () =>
        (await Promise.all(all.map(launchers))).every((shown) => shown === count),
      );
    await expectLaunchers(0);
    await window.choose("help", "toggleDevtools");
    await expectLaunchers(1);
    expect(await window.evaluate("devtools.plugins.list().length")).toBeGreaterThan(2);
    await window.choose("help", "toggleDevtools");
    await expectLaunchers(0);
    expect(await window.evaluate(`["devtools" in globalThis, !!document.querySelector(".zrv-devtools")]`)).toEqual([
      false,
      false,
    ]);
    // The tools stay on from here, because the following tests need the launcher.
    await window.choose("help", "toggleDevtools");
    await expectLaunchers(1);
    await workbook.close();
  });

  test("can be docked to each edge, resized and undocked", async () => {
    await window.click(LAUNCHER);
    // Each point lies 5 or 10 pixels from its edge in a window of 1200 × 800. The bottom comes
    // last, and the checks after the loop depend on that.
    const places = { left: [10, 400], right: [1190, 400], top: [600, 5], bottom: [600, 795] } as const;
    for (const [edge, [x, y]] of Object.entries(places)) {
      await window.drag(HEADER, { x, y });
      expect(await dock()).toBe(edge);
    }
    const docked = await box();
    expect(docked).toMatchObject({ x: 0, width: 1200 });
    await window.drag(grip("n"), { x: 600, y: 300 });
    // A precision of -1 allows a difference of less than 5 pixels, so 296 would pass and 306
    // wouldn't.
    expect((await box()).y).toBeCloseTo(300, -1);

    // A docked tool window is undocked only after the pointer has moved some distance.
    const { x, y } = await box(`${HEADER} > h2`);
    // This moves the pointer about 21 pixels diagonally, which must not be enough to undock.
    await window.drag({ x, y }, { x: x + 15, y: y + 15 });
    expect(await dock()).toBe("bottom");
    await window.drag(HEADER, { x: 500, y: 200 });
    expect(await dock()).toBe("float");
    const before = await box();
    // Dragging the south-east corner may change only the size: 50 pixels wider, 40 lower, with the
    // top left corner in place.
    await window.drag(grip("se"), { x: before.x + before.width + 50, y: before.y + before.height - 40 });
    const after = await box();
    expect([after.x, after.y]).toEqual([before.x, before.y]);
    expect([after.width - before.width, after.height - before.height]).toEqual(
      [50, -40].map((way) => expect.closeTo(way, -1)),
    );

    // Clicking the title focuses the tool window, so that the next keys don't edit the document.
    await window.click(`${HEADER} > h2`);
    expect(await window.hasFocus(PANEL)).toBe(true);
  });

  test("can be used while a dialog is open, and are drawn below it", async () => {
    // The dialog is centred and covers the right part of the tool window.
    await window.drag(HEADER, { x: 250, y: 250 });
    await window.choose("page", "pageSetup");
    const dialog = await window.find("[role=dialog] button");
    // Takes a point just inside a button of the dialog and asks which element is topmost there.
    const isOnTop = `!!document.elementFromPoint(${dialog.x + 5}, ${dialog.y + 5}).closest("[role=dialog]")`;
    expect(await window.evaluate(isOnTop)).toBe(true);
    // Searching shows that the open dialog blocks neither clicks nor keys in the tool window.
    await window.click(`${PANEL} [type=search]`);
    await window.type("frames");
    expect(await window.textOf(`${PANEL} li`)).toContain("frames");
    await window.press("Escape");
    await window.waitFor(`!document.querySelector("[role=dialog]")`);
  });

  test("hide behind their edge unless they are pinned", async () => {
    const isHidden = () => window.evaluate<boolean>(`document.querySelector("${PANEL}").inert`);
    // Docks it to the left edge, where the last test still expects it. Moving the pointer away
    // then starts the hiding.
    await window.drag(HEADER, { x: 5, y: 400 });
    await window.hover({ x: 800, y: 400 });
    await waitFor("the hiding", isHidden);
    await window.hover(".zrv-devtools-handles > button");
    await waitFor("the return", async () => (await box()).x === 0);
    // Presses the pin. It stays pressed, which the last test checks as `isPinned`.
    await window.click(`${HEADER} > [aria-pressed]`);
    await window.hover({ x: 800, y: 400 });
    // The timer that hides the tool window was started earlier, so it would have fired by then.
    await window.evaluate("new Promise((resolve) => setTimeout(resolve, 700))");
    expect(await isHidden()).toBe(false);
  });

  test("are restored in a new window as they were in the previous one", async () => {
    await window.click(PLUGINS);
    await window.drag(grip("e"), { x: 500, y: 400 });
    await window.wheel(PANEL, { y: 150 });
    // Answers null while the page has no tool window yet, so that it can be polled in a window
    // that has just opened.
    const state = (shown: DrivenWindow) =>
      shown.evaluate<{ scroll: number } | null>(`(() => {
        const panel = document.querySelector("${PANEL}");
        return panel && {
          dock: panel.dataset.dock,
          width: Math.round(panel.getBoundingClientRect().width),
          isPinned: !!panel.querySelector("header > [aria-pressed=true]"),
          tab: panel.querySelector("[role=tab][aria-selected=true]").textContent,
          scroll: panel.querySelector(".zrv-devtools-page").scrollTop,
        };
      })()`);
    // The wheel's effect can arrive after the call has returned, so the state is compared only
    // once the page has scrolled.
    await waitFor("the scroll", async () => (await state(window))?.scroll === 150);
    const left = await state(window);
    expect(left).toMatchObject({ dock: "left", width: expect.closeTo(500, -1), isPinned: true, tab: "Plugins" });
    // Positions are stored with a delay.
    const stored = () => JSON.stringify(application.tools!.settings.state.settings.surfaces);
    // The stored width may differ by a pixel from the pointer's position. The word boundary keeps
    // a number such as 1500 from matching.
    await waitFor("the places", () => /"dockWidth":(499|500)/.test(stored()) && /:150\b/.test(stored()));
    await window.close();
    window = await openWindow();
    // Polls until the new page has drawn the tool window and scrolled it. Comparing once could see
    // null or a scroll position of 0.
    await expect.poll(() => state(window)).toEqual(left);
  });
});
