/*
 * Starts the built application as separate processes on a folder of its own and watches its
 * windows from outside with xdotool. The first process stays and prints the display that it uses,
 * while later starts hand over their files and exit. The test then closes the windows one after
 * another and starts once more while the first process may still be ending. The steps build on
 * each other, because the open windows and the display carry over from one to the next.
 */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { promisify } from "node:util";
import { findWindowProblem, temporaryFolder, userEnvironment } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test } from "vitest";
import { config } from "./config.ts";
import { buildApplication } from "./testing/buildApplication.ts";
import { createRecoveryCopy } from "./testing/createRecoveryCopy.ts";
import { makeDocument } from "./testing/makeDocument.ts";

/**
 * Rejects when the command exits with an error code. The error then carries stderr, which the
 * closing loop below reads.
 */
const run = promisify(execFile);

test.skipIf(findWindowProblem())(
  "one application opens the files of all starts in separate windows, and a start during its shutdown starts a new one afterwards",
  async () => {
    await buildApplication();
    const folder = temporaryFolder();
    const titles = ["first", "second", "third", "-fourth"];
    for (const name of titles) writeFileSync(join(folder, `${name}.docx`), makeDocument([name]));
    symlinkSync("first.docx", join(folder, "link.docx"));
    // The two ages lie on either side of the limit for recovery copies: the one of 31 days must be
    // deleted, and the one of 29 days must stay.
    const [expired, draft] = [31, 29].map((days) => createRecoveryCopy(folder, { offeredDaysAgo: days })) as [
      string,
      string,
    ];
    // Without these two variables, the started application can't use the display of whoever runs
    // the tests. It reports its own in its output.
    const { DISPLAY: _, WAYLAND_DISPLAY: __, ...environment } = process.env;
    // Like npm when it is called in that folder.
    const env = { ...environment, ...userEnvironment(folder), INIT_CWD: folder };
    const start = (...files: string[]): ChildProcess => {
      const words = [resolve("scripts/start.mjs"), ...files];
      const application = spawn(process.execPath, words, { env, stdio: ["ignore", "pipe", "ignore"] });
      // Also ends the process if an expectation fails halfway.
      onTestFinished(() => void application.kill());
      return application;
    };
    const displayOf = async (application: ChildProcess) => {
      let output = "";
      application.stdout!.on("data", (chunk) => (output += chunk));
      await expect.poll(() => output).toMatch(/DISPLAY=:\d+/);
      return /DISPLAY=(:\d+)/.exec(output)![1];
    };

    const first = start("first.docx");
    // Listening starts here because the process may exit long before the result is awaited, and
    // the event would be missed then.
    const ended = once(first, "exit");
    // The functions below read this variable at each call, so they follow when it is set to the
    // display of the next application.
    let DISPLAY = await displayOf(first);
    const ask = async (...words: string[]) => (await run("xdotool", words, { env: { ...env, DISPLAY } })).stdout.trim();
    const titleInFront = () => ask("getactivewindow", "getwindowname");
    // Unsaved work that never had a file is always offered, whichever file the user opens.
    for (const title of ["first", config.identity.productName]) {
      // A search without a match makes the command fail. The poll takes that as one more failed
      // try and repeats it.
      await expect.poll(() => ask("search", "--name", `^${title}$`)).not.toBe("");
    }
    await expect.poll(() => [expired, draft].map(existsSync)).toEqual([false, true]);

    for (const [file, title] of [
      ["second.docx", "second"],
      ["link.docx", "first"],
    ] as const) {
      // Exit code 0 without a signal means that this start ended by itself, while the first
      // process shows the file. The link leads to a file that is already open, so its existing
      // window comes to the front.
      expect(await once(start(file), "exit")).toEqual([0, null]);
      await expect.poll(titleInFront).toBe(title);
    }
    await expect.poll(() => readFileSync(join(folder, "recently-used.xbel"), "utf8")).toContain("second.docx");

    // A name that begins with a hyphen must be taken as a file, not as an option.
    expect(await once(start("third.docx", "-fourth.docx"), "exit")).toEqual([0, null]);
    const all = [...titles, config.identity.productName];
    for (const title of all) await expect.poll(() => ask("search", "--name", `^${title}$`)).not.toBe("");
    // The window in front receives the keys. While a window is closing, that may already be the next one.
    for (const title of all) {
      // The search passes its window on to the other commands of the same call, so the keys are
      // sent only after that window has been activated.
      const close = () => ask("search", "--name", `^${title}$`, "windowactivate", "--sync", "key", "alt+F4");
      // If the window no longer exists, the search fails without an error message.
      await expect
        .poll(() =>
          close().then(
            () => "open",
            ({ stderr }) => (stderr ? "upset" : "closed"),
          ),
        )
        .toBe("closed");
    }
    // The last window has just gone, but the exit of the first process hasn't been awaited yet, so
    // this start can fall into its shutdown.
    const next = start("second.docx");
    const nextEnded = once(next, "exit");
    expect(await ended).toEqual([0, null]);
    DISPLAY = await displayOf(next);
    await expect.poll(() => ask("search", "--name", "^second$")).not.toBe("");
    next.kill("SIGTERM");
    // A process killed by the signal itself would give a null code and the signal's name. Code 0
    // shows that it handled the signal and quit in order.
    expect(await nextEnded).toEqual([0, null]);
  },
);
