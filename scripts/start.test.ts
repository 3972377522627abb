/*
 * Runs the real start script in a temporary project whose build and application only print a word,
 * with a sleeping process in the role of the browser that was opened in advance. The output shows
 * the order of the steps and what the application receives.
 */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test } from "vitest";

test.skipIf(process.platform === "win32")("a start that must build first closes the empty browser window", async () => {
  const root = temporaryFolder();
  for (const file of ["start.mjs", "checkNode.mjs", "build/startEntry.mjs", "build/buildState.mjs"])
    cpSync(join("scripts", file), join(root, "scripts", file));
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), text);
  };
  for (const folder of ["packages", "src", "ui", "editor", "renderer", "served", "devtools"])
    mkdirSync(join(root, folder));
  write("scripts/installDesktop.mjs", "");
  write("scripts/build.mjs", "console.log('builds')");
  write("dist/main/main.js", "console.log('runs', process.env.ZORVY_EARLY_BROWSER)");

  const browser = spawn("sleep", ["600"]);
  onTestFinished(() => void browser.kill());
  const ended = once(browser, "exit");
  // The first word is the process ID by which the start script can end the browser.
  const env = { ...process.env, ZORVY_EARLY_BROWSER: `${browser.pid} opening 7 8 9\nbrowser` };
  const { stdout } = spawnSync(process.execPath, [join(root, "scripts/start.mjs")], { env, encoding: "utf8" });
  // The application gets no ZORVY_EARLY_BROWSER, since that browser is gone after the build.
  expect(stdout).toBe("builds\nruns undefined\n");
  // The process would sleep for ten minutes, so this only resolves in time if the start script has
  // ended it.
  await ended;
});
