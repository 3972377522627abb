/*
 * Runs the real application on a text document and a workbook, types words into both, and kills
 * one part after another: the browser, its renderers, a worker, the main process, and finally the
 * whole process group. A word counts as kept once it appears in the recovery copies, and at the
 * end both documents are saved under new names and must contain all typed words. A fake zenity
 * answers the dialogs and notes them in a file, which the test reads along with the application's
 * log. The steps depend on each other, because the counts of boxes and painted documents
 * accumulate over the whole run.
 */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join, resolve } from "node:path";
import { promisify } from "node:util";
import { ensureDisplay, temporaryFolder, userEnvironment, whyNoWindows } from "@zorvy/desktop-shell/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, unzipSync } from "fflate";
import { expect, onTestFinished, test } from "vitest";
import { buildApplication } from "./testing/buildApplication.ts";
import { makeDocument } from "./testing/makeDocument.ts";

const run = promisify(execFile);

/** Notes each box. It presses the first button, but leaves the question about changes open; a file it calls "rescued". */
const ZENITY = `#!/bin/sh
echo "$*" >> "$TMPDIR/boxes"
case "$*" in
  *"несохранённые изменения"*) exec sleep 1000 ;;
  --file-selection*.docx*) echo "$TMPDIR/rescued.docx" ;;
  --file-selection*) echo "$TMPDIR/rescued.xlsx" ;;
esac
`;

test.skipIf(whyNoWindows())(
  "what was typed outlives the browser, the pages, the workers, the application and the session",
  async () => {
    await buildApplication();
    const folder = temporaryFolder();
    const at = (...names: string[]) => join(folder, ...names);
    mkdirSync(at("bin"));
    writeFileSync(at("bin/zenity"), ZENITY, { mode: 0o755 });
    writeFileSync(at("act.docx"), makeDocument(["Act"]));
    writeFileSync(at("budget.xlsx"), await workbookFile({ sheets: { Budget: "<sheetData/>" } }));
    delete process.env.DISPLAY;
    await ensureDisplay(true);
    // The folder of the fake comes first, so a zenity of the system is never found.
    const PATH = at("bin") + delimiter + process.env.PATH;
    const env = { ...process.env, ...userEnvironment(folder), PATH, XDG_CURRENT_DESKTOP: "" };
    // Splitting gives one part more than there are occurrences, so three hits make four parts and
    // return 3. A file that doesn't exist yet counts as 0, which lets the polls simply go on.
    const countIn = (name: string, words: string) =>
      existsSync(at(name)) ? readFileSync(at(name), "utf8").split(words).length - 1 : 0;
    const boxes = (words: string) => countIn("boxes", words);

    /** As a desktop does it, in a process group of its own. */
    const start = (...words: string[]) => {
      const command = [resolve("scripts/start.mjs"), ...words];
      return spawn(process.execPath, command, { env, stdio: "ignore", detached: true });
    };
    let application: ChildProcess;
    const end = async (signal: NodeJS.Signals) => {
      const ended = once(application, "exit");
      // The negative number addresses the whole process group, so the browser and the workers get
      // the signal too. This works because `start` makes each application the leader of its own
      // group.
      process.kill(-application.pid!, signal);
      await ended;
    };
    onTestFinished(() => void (application.exitCode === null && application.signalCode === null && end("SIGKILL")));
    const press = (title: string, ...words: string[]) =>
      run("xdotool", ["search", "--onlyvisible", "--name", `^${title}`, "windowactivate", "--sync", ...words], { env });
    // pgrep fails if nothing matches, so a wrong pattern fails the test instead of killing
    // nothing.
    const processes = async (...words: string[]) => (await run("pgrep", words)).stdout.trim().split("\n").map(Number);

    const copiedText = () => {
      const store = at("lumoko-scrivo/AutoRecover");
      const names = existsSync(store) ? readdirSync(store, { recursive: true, encoding: "utf8" }) : [];
      return names
        .filter((name) => /document\.(docx|xlsx)$/.test(name))
        .map((name) => textOf(join(store, name)))
        .join();
    };
    const typed: string[] = [];
    /** Types a word into both documents, and waits until it has been copied with all earlier ones. */
    const typeWord = async (word: string) => {
      // The word is added first, so the length of the list is also its row: from A1, "first" goes
      // one cell down and "second" two, and no word overwrites another.
      typed.push(word);
      await press("act", "key", "ctrl+End", "type", "--delay", "30", ` ${word}T`);
      // Nobody ends the edit of the cell.
      await press("budget", "key", "ctrl+Home", ...typed.flatMap(() => ["key", "Down"]), "type", `${word}S`);
      const words = typed.flatMap((word) => [`${word}T`, `${word}S`]);
      await expect.poll(() => words.filter((word) => !copiedText().includes(word))).toEqual([]);
    };
    /** Waits until documents have been shown so many times. Earlier keys would be lost. */
    const shown = (count: number) =>
      expect.poll(() => countIn("lumoko-scrivo/logs/main.log", " is painted")).toBe(count);
    /** Waits until the user has been offered the copies so many times, and sees them. */
    const returnOf = async (times: number, count: number) => {
      await expect.poll(() => boxes("Открыть копии")).toBe(times);
      await shown(count);
    };

    application = start(at("act.docx"));
    await shown(1);
    await once(start(at("budget.xlsx")), "exit");
    await shown(2);
    await typeWord("first");
    const [browser] = await processes("-P", `${application.pid}`, "-f", "remote-debugging-pipe");
    process.kill(browser!, "SIGKILL");
    // Both documents were painted once and are painted again after the browser returns, which
    // makes 4. Each later loss of the pages adds another 2.
    await returnOf(1, 4);

    await typeWord("second");
    // The pattern begins with dashes, so `--` must end the options before it. The folder limits
    // the match to the browser of this test.
    for (const pid of await processes("-f", "--", `--type=renderer.*${folder}`)) process.kill(pid, "SIGKILL");
    await shown(6);
    await typeWord("third");
    for (const pid of await processes("-P", `${application.pid}`, "-f", "File Converter")) process.kill(pid, "SIGKILL");
    await typeWord("fourth");
    application.kill("SIGKILL");
    await once(application, "exit");

    application = start();
    await returnOf(2, 8);
    await typeWord("fifth");
    // `end` would wait here forever, because the fake leaves the question about changes open and
    // the application waits for its answer.
    process.kill(-application.pid!, "SIGTERM");
    await expect.poll(() => boxes("Есть несохранённые изменения")).toBeGreaterThan(0);
    await end("SIGKILL");

    application = start();
    await returnOf(3, 10);
    for (const [title, name, mark] of [
      ["act", "rescued.docx", "T"],
      ["budget", "rescued.xlsx", "S"],
    ] as const) {
      await press(title, "key", "ctrl+s");
      await expect.poll(() => existsSync(at(name))).toBe(true);
      expect(typed.filter((word) => !textOf(at(name)).includes(word + mark))).toEqual([]);
    }
    // Everything is saved by now, so no question holds up the exit and the milder signal is
    // enough.
    await end("SIGTERM");
  },
  600_000,
);

/** All XML of an office file. */
function textOf(path: string): string {
  try {
    return Object.values(unzipSync(readFileSync(path)))
      .map((part) => strFromU8(part))
      .join();
  } catch {
    // It is being replaced.
    return "";
  }
}
