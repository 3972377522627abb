/*
 * Measures how long the launchers take to appear after the click that switches the developer tools
 * on. Preparation opens a window and starts a loop in its page that checks on each frame and
 * stores the delay once. The run chooses the menu entry, waits for that delay, then switches the
 * tools off and closes the window.
 */
import { DeveloperTools } from "@zorvy/desktop";
import { DrivenApplication, type DrivenWindow } from "@zorvy/main/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";

const LAUNCHER = `document.querySelector(".zrv-devtools-launchers > button")`;

export default [
  {
    name: "developer tools: the launchers appear in a new window once they are switched on",
    limit: 500,
    async prepare() {
      const application = await DrivenApplication.start({ devtools: new DeveloperTools() });
      const window = await application.create();
      // `timeStamp` and `performance.now()` count from the same origin, so their difference is in
      // milliseconds.
      await window.evaluate(`{
        let clicked;
        // The last click is the one on the menu's entry.
        addEventListener("click", ({ timeStamp }) => (clicked = timeStamp), { capture: true });
        const look = () => {
          if (${LAUNCHER}) window.appearance = performance.now() - clicked;
          else requestAnimationFrame(look);
        };
        look();
      }`);
      return window;
    },
    async run(window: DrivenWindow) {
      await window.choose("help", "toggleDevtools");
      const time = await window.waitFor<number>("window.appearance");
      await window.choose("help", "toggleDevtools");
      await window.waitFor(`!${LAUNCHER}`);
      await window.close();
      return time;
    },
  },
] satisfies Benchmark[];
