import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join, resolve } from "node:path";
import { promisify } from "node:util";
import { ensureDisplay, findWindows, temporaryFolder, userEnvironment } from "@zorvy/desktop-shell/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, unzipSync } from "fflate";
import { expect, onTestFinished } from "vitest";
import { buildApplication } from "./buildApplication.ts";
import { makeDocument } from "./makeDocument.ts";
import { waitFor } from "./waitFor.ts";

const run = promisify(execFile);

/**
 * A desktop on which the built application is started like by a user and receives real keys. Words are typed into two
 * documents. In "act.docx" they end with "T", and in "budget.xlsx" with "S".
 */
export class UserDesktop {
  /** The command that starts the application. The paths of documents can be added to it. */
  readonly command = [process.execPath, resolve("scripts/start.mjs")];
  readonly env: NodeJS.ProcessEnv;
  readonly #folder: string;
  readonly #typed: string[] = [];

  private constructor(folder: string) {
    this.#folder = folder;
    const PATH = this.at("bin") + delimiter + process.env.PATH;
    this.env = { ...process.env, ...userEnvironment(folder), PATH, XDG_CURRENT_DESKTOP: "" };
  }

  /**
   * Creates the desktop. `answers` contains the cases of a shell script for message boxes that must not be answered
   * with their first button.
   */
  static async prepare(answers: string): Promise<UserDesktop> {
    await buildApplication();
    delete process.env.DISPLAY;
    await ensureDisplay(true);
    // On a busy computer, documents can open before the window manager has started. Without it, windows receive no
    // keys.
    await expect.poll(() => run("xdotool", ["get_desktop"]).catch(() => undefined)).toBeDefined();
    const desktop = new UserDesktop(temporaryFolder());
    mkdirSync(desktop.at("bin"));
    const zenity = `#!/bin/sh\necho "$*" >> "$TMPDIR/boxes"\ncase "$*" in\n${answers}\nesac\n`;
    writeFileSync(desktop.at("bin/zenity"), zenity, { mode: 0o755 });
    return desktop;
  }

  /** Returns a path in the folder that contains all of the user's files. */
  at(...names: string[]): string {
    return join(this.#folder, ...names);
  }

  /** Writes both documents into a folder and returns their paths. */
  async writeDocuments(folder = ""): Promise<[act: string, budget: string]> {
    const [act, budget] = [this.at(folder, "act.docx"), this.at(folder, "budget.xlsx")];
    writeFileSync(act, makeDocument(["Act"]));
    writeFileSync(budget, await workbookFile({ sheets: { Budget: "<sheetData/>" } }));
    return [act, budget];
  }

  /**
   * Starts a program in its own process group, like a desktop does. It is killed after the test if it is still running.
   */
  start([program, ...words]: string[]): ChildProcess {
    const started = spawn(program!, words, { env: this.env, stdio: "ignore", detached: true });
    onTestFinished(async () => {
      if (started.exitCode !== null || started.signalCode !== null) return;
      const ended = once(started, "exit");
      process.kill(-started.pid!, "SIGKILL");
      await ended;
    });
    return started;
  }

  /** Runs `xdotool` commands on the window whose title starts with this text, as soon as that window exists. */
  async press(title: string, ...words: string[]): Promise<void> {
    const find = async () => (await findWindows(["--onlyvisible", "--name", `^${title}`], this.env))[0];
    const window = await waitFor(`the window of ${title}`, find);
    await run("xdotool", ["windowactivate", "--sync", window, ...words], { env: this.env });
  }

  /** Returns how many message boxes with this text have been shown. */
  countMessageBoxes(words: string): number {
    return this.#count("boxes", words);
  }

  countLogLines(words: string): number {
    return this.#count("lumoko-scrivo/logs/main.log", words);
  }

  /** Waits until documents have been shown this many times. Keys that are pressed earlier would be lost. */
  async waitForDocuments(count: number): Promise<void> {
    await expect.poll(() => this.countLogLines(" is painted")).toBe(count);
  }

  /** Types a word into both documents. */
  async type(word: string): Promise<void> {
    this.#typed.push(word);
    await this.press("act", "key", "ctrl+End", "type", "--delay", "30", ` ${word}T`);
    // The edit of the cell isn't finished.
    await this.press("budget", "key", "ctrl+Home", ...this.#typed.flatMap(() => ["key", "Down"]), "type", `${word}S`);
  }

  /** Waits until every typed text is in a recovery copy or in one of these files. */
  async waitForCopies(...saved: readonly string[]): Promise<void> {
    const store = this.at("lumoko-scrivo/AutoRecover");
    const copies = () =>
      (existsSync(store) ? readdirSync(store, { recursive: true, encoding: "utf8" }) : [])
        .filter((name) => /document\.(docx|xlsx)$/.test(name))
        .map((name) => join(store, name));
    await expect.poll(() => this.missingWords("TS", ...copies(), ...saved)).toEqual([]);
  }

  /** Returns the typed words with these endings that none of the files contain. */
  missingWords(marks: string, ...paths: string[]): string[] {
    const text = paths.map(textOf).join();
    return this.#typed.flatMap((word) => [...marks].map((mark) => word + mark)).filter((word) => !text.includes(word));
  }

  #count(name: string, words: string): number {
    return existsSync(this.at(name)) ? readFileSync(this.at(name), "utf8").split(words).length - 1 : 0;
  }
}

/** Returns all XML of an office file. */
function textOf(path: string): string {
  try {
    return Object.values(unzipSync(readFileSync(path)))
      .map((part) => strFromU8(part))
      .join();
  } catch {
    // The file is being replaced.
    return "";
  }
}
