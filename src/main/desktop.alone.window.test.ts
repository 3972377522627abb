/*
 * Runs the built application as a separate process with a temporary folder as its user
 * environment, and checks its place in a Linux desktop: the menu entry, file associations, recent
 * files and the report offered after a crash. Logs, crash dumps and the list of dialogs stay in
 * that folder between sessions, so the order of the sessions matters. A second test reads the
 * licence text of the build.
 */
import { execFileSync, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { findWindowProblem, temporaryFolder, userEnvironment } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test } from "vitest";
import { buildApplication } from "./testing/buildApplication.ts";
import { makeDocument } from "./testing/makeDocument.ts";

/** Logs each dialog, presses its first button, and returns a file name if one is requested. */
const ZENITY = `#!/bin/sh
echo "$*" >> "$TMPDIR/boxes"
if [ "$1" = --file-selection ]; then echo "$TMPDIR/report.zip"; fi
`;

/**
 * A program that can't be started shows up in the error field. A missing tool skips the test on a
 * local machine, but under CI the test runs and fails.
 */
const lacksTools = !process.env.CI && ["desktop-file-validate", "unzip"].some((tool) => spawnSync(tool).error);

test.skipIf(findWindowProblem() ?? lacksTools)(
  "the desktop starts the application for a file, and the start after a crash offers a report once",
  async () => {
    const built = await buildApplication();
    const folder = temporaryFolder();
    const at = (...names: string[]) => join(folder, ...names);
    // A missing file reads as empty text, so polling can begin before the application has written
    // anything.
    const read = (...names: string[]) => (existsSync(at(...names)) ? readFileSync(at(...names), "utf8") : "");
    mkdirSync(at("bin"));
    writeFileSync(at("bin/zenity"), ZENITY, { mode: 0o755 });
    // The display and desktop of the person running the test are dropped, so only userEnvironment
    // can supply them.
    const { DISPLAY: _, WAYLAND_DISPLAY: __, XDG_CURRENT_DESKTOP: ___, ...inherited } = process.env;
    // The folder comes first, so the zenity script above is found before an installed one.
    const PATH = at("bin") + delimiter + process.env.PATH;
    const env = { ...inherited, ...userEnvironment(folder), XDG_DATA_DIRS: at("system"), PATH };
    const ask = (program: string, ...words: string[]) => execFileSync(program, words, { env, encoding: "utf8" });
    // Two occurrences split the log into three parts, which gives 2.
    const count = (text: string) => read("lumoko-scrivo/logs/main.log").split(text).length - 1;
    /** Runs the application until it is ready and `act` has finished. */
    const session = async (act?: () => Promise<unknown>, signal: NodeJS.Signals = "SIGHUP") => {
      // The log outlives a session, so the wait is for one more occurrence than there was before.
      const starts = count("ready to work");
      const options = { env: { ...env, ZORVY_UNPACKAGED: "1" }, stdio: "ignore" } as const;
      const application = spawn(process.execPath, [join(built, "main/main.js")], options);
      onTestFinished(() => void application.kill());
      await expect.poll(() => count("ready to work")).toBe(starts + 1);
      await act?.();
      application.kill(signal);
      // The exit event arrives asynchronously, so listening after the kill misses nothing. SIGHUP
      // must lead to an ordinary exit with code 0, while SIGKILL is reported as the signal.
      expect(await once(application, "exit")).toEqual(signal === "SIGHUP" ? [0, null] : [null, signal]);
    };

    const dumps = () => readdirSync(at("lumoko-scrivo/crashDumps/pending")).filter((name) => name.endsWith(".dmp"));
    let dump = "";
    const crashPage = async () => {
      // The folder in the pattern keeps out renderers that belong to other applications.
      const pages = ask("pgrep", "-f", "--", `--type=renderer.*${folder}`).trim().split("\n");
      process.kill(Number(pages.at(-1)), "SIGSEGV");
      await expect.poll(dumps).toHaveLength(1);
      [dump = ""] = dumps();
    };
    await session(async () => {
      const entry = "applications/lumoko-scrivo-local.desktop";
      await expect
        .poll(() => read("applications/mimeinfo.cache"))
        .toContain("spreadsheetml.sheet=lumoko-scrivo-local.desktop");
      expect(ask("desktop-file-validate", at(entry))).toBe("");
      // A shell that expanded this name on its way to the application would split it at the spaces
      // and replace $1.
      const path = at("годовой отчёт $1.docx");
      writeFileSync(path, makeDocument(["Итоги"]));
      ask("gio", "launch", at(entry), path);
      await expect.poll(() => count("File open summary")).toBe(1);
      expect(read("recently-used.xbel")).toContain(encodeURI("годовой отчёт"));
      await crashPage();
    });
    // An orderly end leaves no dump behind, even though a page crashed. The killed session below
    // can't tidy up, so its dump remains for the next start.
    expect(dumps()).toEqual([]);
    await session(crashPage, "SIGKILL");
    expect(read("boxes")).toBe("");

    writeFileSync(at("lumoko-scrivo/logs/main.old.log"), "earlier");
    await session(() => expect.poll(() => count("Resolve crash dumps")).toBe(1));
    // The list of tested entries must include the dump whose name crashPage remembered.
    expect(ask("unzip", "-t", at("report.zip")).match(/(?<=testing: )\S+/g)).toEqual(
      expect.arrayContaining(["updater/collection.json", "main.log", "main.old.log", dump]),
    );
    await session();
    // Still one message after another start, so the report was not offered twice.
    expect([read("boxes").match(/неожиданно прервана/g)?.length, dumps()]).toEqual([1, []]);
  },
);

test("the build includes the licences of everything in its pages, styles, workers and processes", async () => {
  const text = readFileSync(join(await buildApplication(), "LICENCES.txt"), "utf8");
  const packages = ["react", "@expo-google-fonts/arimo", "@fontsource-variable/inter", "dictionary-ru", "nanoid", "ws"];
  // The preceding line of equals signs and the space after the name tie the match to a heading, so
  // a short name such as ws isn't found inside other words.
  expect(packages.filter((name) => !text.includes(`=\n${name} `))).toEqual([]);
  expect(text).toMatch(/SIL OPEN FONT LICENSE.*MOZILLA PUBLIC LICENSE/s);
});
