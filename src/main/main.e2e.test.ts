/*
 * Starts the built application on a folder of its own, lets two later starts hand their files to
 * it, and ends it with a signal. xdotool reads the window titles on the display that the first
 * process prints, so nothing can be asked before that output has arrived. The first process must
 * stay alive until the signal, because the later starts rely on it.
 */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { promisify } from "node:util";
import { temporaryFolder, userEnvironment, whyNoWindows } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test } from "vitest";
import { config } from "./config.ts";
import { buildApplication } from "./testing/buildApplication.ts";
import { leaveDraft } from "./testing/leaveDraft.ts";
import { makeDocument } from "./testing/makeDocument.ts";

const run = promisify(execFile);

test.skipIf(whyNoWindows())(
  "one application opens the files of all starts, a window for each, and quits when it is told",
  async () => {
    await buildApplication();
    const folder = temporaryFolder();
    for (const name of ["first", "second"]) writeFileSync(join(folder, `${name}.docx`), makeDocument([name]));
    symlinkSync("first.docx", join(folder, "link.docx"));
    // The drafts are 31 and 29 days old. Only the younger one may still exist after the start.
    const [expired, draft] = [31, 29].map((days) => leaveDraft(folder, days)) as [string, string];
    // The display of the surrounding session is taken out, so that the application's windows
    // appear on the one that it reports itself.
    const { DISPLAY: _, WAYLAND_DISPLAY: __, ...environment } = process.env;
    // As npm does when it is called in that folder.
    const env = { ...environment, ...userEnvironment(folder), INIT_CWD: folder };
    const start = (file: string): ChildProcess =>
      spawn(process.execPath, [resolve("scripts/start.mjs"), file], { env, stdio: ["ignore", "pipe", "ignore"] });

    const first = start("first.docx");
    onTestFinished(() => void first.kill());
    // Registered early, so that an exit at any later moment is caught.
    const ended = once(first, "exit");
    let output = "";
    first.stdout!.on("data", (chunk) => (output += chunk));
    // The output arrives in chunks, so it is collected until the display's number is in it.
    await expect.poll(() => output).toMatch(/DISPLAY=:\d+/);
    const DISPLAY = /DISPLAY=(:\d+)/.exec(output)![1];
    const ask = async (...words: string[]) => (await run("xdotool", words, { env: { ...env, DISPLAY } })).stdout.trim();
    const titleInFront = () => ask("getactivewindow", "getwindowname");
    // Work that never had a file is offered whatever the user came for.
    for (const title of ["first", config.identity.productName]) {
      // The command fails while no window has that title, and the poll then tries again.
      await expect.poll(() => ask("search", "--name", `^${title}$`)).not.toBe("");
    }
    await expect.poll(() => [expired, draft].map(existsSync)).toEqual([false, true]);

    for (const [file, title] of [
      ["second.docx", "second"],
      ["link.docx", "first"],
    ] as const) {
      // A later start exits with code 0 and leaves its file to the running application. For the
      // link, the window of the linked file comes to the front under its title "first".
      expect(await once(start(file), "exit")).toEqual([0, null]);
      await expect.poll(titleInFront).toBe(title);
    }
    await expect.poll(() => readFileSync(join(folder, "recently-used.xbel"), "utf8")).toContain("second.docx");

    first.kill("SIGTERM");
    // Code 0 with no signal name shows an orderly end, since a process that the signal had killed
    // would report null and "SIGTERM".
    expect(await ended).toEqual([0, null]);
  },
);
