/*
 * Measures how fast the account service's page appears after a click in the start window, and how
 * much memory remains after repeated sign-ins. Both benchmarks start an application that is
 * configured for a local test service, and open the page in the same way. The service is started
 * once and then shared by them.
 */
import { app } from "@zorvy/desktop-shell";
import { TestAccountService, trustTestServers } from "@zorvy/desktop-shell/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";
import { DrivenApplication, DrivenWindow, waitFor } from "./testing/index.ts";

const SIGN_INS = 20;
const id = (name: string) => `[data-testid="${name}"]`;

/**
 * Created by the first call of openHub and kept for later calls, so that the test servers are also
 * trusted only once.
 */
let service: TestAccountService | undefined;

async function openHub(): Promise<DrivenWindow> {
  if (!service) {
    service = await TestAccountService.start();
    trustTestServers();
  }
  const values = { deployment: "saas", auth: { public: service.address } } as const;
  const { startWindow } = await DrivenApplication.start(withBuildValues(config, values));
  await startWindow.find(id("sign-in"));
  return startWindow;
}

/** Opens the account page. Returns its window when the page has loaded, and how long that took. */
async function openAccountPage(hub: DrivenWindow): Promise<{ page: DrivenWindow; time: number }> {
  const start = performance.now();
  const shown = new Promise<{ page: DrivenWindow; time: number }>((resolve) => {
    // The listener is registered before the click, so that the new window can't be missed. It
    // removes itself at the first window, so later windows don't affect the result.
    const end = app.on("window-created", (window) => {
      end();
      window.page.on("document-ready", () => {
        resolve({ page: new DrivenWindow(window), time: performance.now() - start });
      });
    });
  });
  await hub.click(id("sign-in"));
  return shown;
}

/** Returns the memory growth of the main process from the first to the last of many sign-ins, in MB. */
async function memoryOfSignIns(): Promise<number> {
  const hub = await openHub();
  const held = () => {
    // Garbage would otherwise count as growth. The function only exists if the process was started
    // with garbage collection exposed.
    globalThis.gc!();
    const { heapUsed, external } = process.memoryUsage();
    return (heapUsed + external) / 1024 ** 2;
  };
  let before = 0;
  let processes = 0;
  // Round 0 is a warm-up: the starting values are taken after it, so what the first sign-in loads
  // once isn't counted. With 20 sign-ins, the loop runs 21 times and the growth covers rounds 1 to
  // 20.
  for (let round = 0; round <= SIGN_INS; round++) {
    const { page } = await openAccountPage(hub);
    await page.find("input:focus");
    await page.type(`${service!.password}\n`);
    await hub.click(id("profile"));
    await hub.click(id("sign-out"));
    await hub.find(id("sign-in"));
    if (round) continue;
    before = held();
    processes = (await app.processMetrics()).length;
  }
  // Windows and processes that are still closing would hold memory, so the second measurement
  // waits until one window is left and there are no more processes than after round 0.
  await waitFor("the end of all that was opened", async () => {
    return app.windows().length === 1 && (await app.processMetrics()).length <= processes;
  });
  return held() - before;
}

export default [
  {
    name: "signing in: the account service's page, from the click on",
    limit: 1000,
    async run() {
      const hub = await openHub();
      const { page, time } = await openAccountPage(hub);
      await page.close();
      await hub.find(id("sign-in"));
      return time;
    },
  },
  {
    name: `signing in and out ${SIGN_INS} times: what is left`,
    limit: 10,
    unit: "MB",
    rounds: 1,
    run: memoryOfSignIns,
  },
] satisfies Benchmark[];
