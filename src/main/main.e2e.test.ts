import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test, vi } from "vitest";

const run = promisify(execFile);

test.skipIf(whyNoWindows())(
  "the application opens a window, leaves it to that when it is started again, and quits when it is told",
  async () => {
    const { DISPLAY: _, WAYLAND_DISPLAY: __, ...environment } = process.env;
    const env = { ...environment, XDG_CONFIG_HOME: mkdtempSync(join(tmpdir(), "zorvy-start-")) };
    const start = (): ChildProcess => spawn(process.execPath, ["scripts/start.mjs"], { env });

    const first = start();
    onTestFinished(() => void first.kill());
    const ended = once(first, "exit");
    const display = await new Promise<string>((resolve) => {
      let output = "";
      first.stdout!.on("data", (chunk) => {
        output += chunk;
        const named = /DISPLAY=(:\d+)/.exec(output);
        if (named) resolve(named[1]!);
      });
    });
    const search = ["search", "--onlyvisible", "--name", "Новый документ"];
    await vi.waitFor(async () => {
      const { stdout } = await run("xdotool", search, { env: { ...env, DISPLAY: display } });
      expect(stdout.trim()).toMatch(/^\d+$/);
    }, 10_000);

    expect(await once(start(), "exit")).toEqual([0, null]);
    first.kill("SIGTERM");
    expect(await ended).toEqual([0, null]);
  },
  // Each start may have to build the application.
  90_000,
);
