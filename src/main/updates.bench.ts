/*
 * Measures how much later the browser starts because of the updater, when an update is already
 * downloaded. `prepare` builds a main process and a state folder once, and `timeUpdater` then
 * starts this copy in pairs, with and without the updater, and returns the median difference in
 * milliseconds. No real browser runs: a script notes the time at which it was started.
 */
import { execFileSync, spawn } from "node:child_process";
import { chmodSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { product } from "@zorvy/constants";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { buildMainProcess } from "./testing/packApplication.ts";
import { waitFor } from "./testing/waitFor.ts";

/**
 * An odd number has a middle: of nine sorted differences, index 9 >> 1 = 4 is the fifth.
 */
const PAIRS = 9;
const NOBODY = "65534";

/** Creates an installed application with a downloaded update, and a fake browser that only records its start. */
async function prepare() {
  const folder = temporaryFolder();
  const main = join(folder, "dist/main");
  const origin = "https://updates.invalid";
  const role = { keyIds: ["key"], threshold: 1 };
  const root = { keys: { key: { publicKey: "" } }, roles: { channel: role, release: role } };
  await buildMainProcess(main, {
    version: "1.0.0",
    updater: { public: { updateOrigin: origin, allowedUpdateOrigins: [origin], root } },
  });
  const updater = join(folder, product.installerName, "updater");
  mkdirSync(updater, { recursive: true });
  writeFileSync(join(updater, "state.json"), JSON.stringify({ activeOperation: null, pendingCandidate: {} }));
  const browser = join(folder, "browser");
  // The time is written to a draft and then renamed, so whoever sees the file also finds the
  // complete number in it.
  writeFileSync(
    browser,
    `#!/bin/sh\ndate +%s%N > "${folder}/started.draft"\nmv "${folder}/started.draft" "${folder}/started"\n`,
  );
  chmodSync(browser, 0o755);
  // The application may run under another account than the benchmark, and must still read and
  // write here.
  execFileSync("chmod", ["-R", "a+rwX", folder]);
  return { folder, main, browser };
}

type Copy = Awaited<ReturnType<typeof prepare>>;

/**
 * Measures the time from the start of the application to that of the browser. An application that runs from its source
 * code has no updater.
 */
async function timeBrowser({ folder, main, browser }: Copy, variables: NodeJS.ProcessEnv): Promise<number> {
  const noted = join(folder, "started");
  // A note of the previous start would end the wait below at once.
  rmSync(noted, { force: true });
  const command = [process.execPath, join(main, "main.js")];
  // An installed application refuses to run as root.
  if (process.getuid?.() === 0) command.unshift("setpriv", `--reuid=${NOBODY}`, `--regid=${NOBODY}`, "--clear-groups");
  const env = { PATH: process.env.PATH, HOME: folder, XDG_CONFIG_HOME: folder, TMPDIR: folder, DISPLAY: ":0" };
  // The script notes nanoseconds since the epoch, so the milliseconds of this clock are multiplied
  // by a million before the two are subtracted.
  const begun = (performance.timeOrigin + performance.now()) * 1e6;
  const application = spawn(command[0]!, command.slice(1), {
    env: { ...env, ZORVY_BROWSER: browser, ...variables },
    stdio: "ignore",
  });
  await waitFor("the browser", () => existsSync(noted));
  application.kill("SIGKILL");
  return (Number(readFileSync(noted, "utf8")) - begun) / 1e6;
}

async function timeUpdater(copy: Copy): Promise<number> {
  const differences: number[] = [];
  for (let pair = 0; pair < PAIRS; pair++) {
    // Both starts of a pair follow each other directly, so a computer that gradually slows down
    // affects them about equally.
    const without = await timeBrowser(copy, { ZORVY_UNPACKAGED: "1" });
    differences.push((await timeBrowser(copy, {})) - without);
  }
  return differences.sort((a, b) => a - b)[PAIRS >> 1]!;
}

export default [
  { name: "what the updater adds to a start, with an update ready", limit: 30, rounds: 1, prepare, run: timeUpdater },
] satisfies Benchmark[];
