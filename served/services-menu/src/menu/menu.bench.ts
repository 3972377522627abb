/*
 * Measures how long the menu takes from the click on the logo until its mail entry is in the page
 * and a frame has passed.
 */
import { makeDocument } from "@zorvy/main/testing";
import { TestSite } from "@zorvy/session-editor/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
let site: TestSite | undefined;

export default [
  {
    name: "the menu of services opens in a page for the first time",
    limit: 100,
    async prepare() {
      // The server is started once and shared by later runs, but each run gets a new file and
      // window, so the menu is always opened for the first time.
      site ??= await TestSite.start();
      const links = { mail: "https://mail.example", allServices: "https://services.example" };
      const file = await site.share("договор.docx", makeDocument(["Стороны"]), { services: { menu: { links } } });
      const window = await site.open(file, ANNA);
      await window.find(".zrv-logo");
      return window;
    },
    async run(window) {
      // Installed before the click, whose `timeStamp` starts the measurement. The timeout inside
      // the frame callback lets that frame be drawn before the time is taken.
      await window.evaluate(`addEventListener("click", ({ timeStamp }) => {
        const look = () => requestAnimationFrame(() => {
          if (document.querySelector("[data-service=mail]")) setTimeout(() => (window.opening = performance.now() - timeStamp));
          else look();
        });
        look();
      }, { capture: true, once: true })`);
      await window.click(".zrv-logo");
      const time = await window.waitFor("window.opening");
      await window.close();
      return time;
    },
  },
] satisfies Benchmark[];
