/*
 * Checks what the zenity and kdialog adapters pass to their programs, and how they turn an exit
 * code and output into a button index or a path. Shell scripts placed first in PATH stand in for
 * the real programs. Each test has to call `answer` before it opens a dialog, and can then read
 * the recorded arguments from the shared folder. The next dialog overwrites them.
 */
import { chmodSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { lacksGraphicsCard } from "../system/lacksGraphicsCard.ts";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { kdialog } from "./kdialog.ts";
import { zenity } from "./zenity.ts";

// Vitest hoists this above the imports, so the dialog code gets the mock and the machine's real
// graphics card has no influence.
vi.mock("../system/lacksGraphicsCard.ts");

const folder = temporaryFolder();

/**
 * Replaces a dialog program of the desktop. The replacement records its arguments, one per line, and returns a prepared
 * result.
 */
function answer(exitCode: number, text = "", program = "zenity") {
  const path = join(folder, program);
  // The text lands inside single quotes of the shell script, so callers must escape any single
  // quote in it.
  writeFileSync(
    path,
    `#!/bin/sh\necho $GSK_RENDERER > ${folder}/renderer\nprintf '%s\\n' "$@" > ${folder}/words\nprintf '%s' '${text}'\nexit ${exitCode}`,
  );
  chmodSync(path, 0o755);
}
const words = () => readFileSync(join(folder, "words"), "utf8").trimEnd().split("\n");

// The folder comes first to win over installed programs. The rest of PATH stays, because other
// commands are still looked up there.
beforeEach(() => vi.stubEnv("PATH", folder + delimiter + process.env.PATH));
afterEach(() => vi.unstubAllEnvs());

const question = {
  type: "warning",
  title: "Report",
  message: "Save <b> & go?",
  buttons: ["Save", "Don't_save", "Cancel"],
  defaultIndex: 0,
  cancelIndex: 2,
} as const;

test.each([
  ["Enter", 0, "", 0],
  ["Escape", 1, "", 2],
  ["another button", 1, "Don't__save\n", 1],
  ["a failure", 5, "", 2],
])("a message box returns the right index for %s", async (_, exitCode, text, index) => {
  // Closes the quote, adds an escaped one and reopens it: Don't__save becomes Don'\''t__save.
  answer(exitCode, text.replaceAll("'", "'\\''"));
  expect(await zenity.messageBox(question)).toBe(index);
  expect(words()).toContain("--text=<b>Save &lt;b&gt; &amp; go?</b>");
  expect(words()).toContain("--extra-button=Don't__save");
});

test("if one button is for both Enter and Escape, the other can only be clicked", async () => {
  answer(0);
  // Index 0 is taken by Escape, so exit code 0 has to mean the remaining button, index 1.
  const box = { ...question, buttons: ["Stay", "Leave"], defaultIndex: 0, cancelIndex: 0 };
  expect(await zenity.messageBox(box)).toBe(1);
  expect(words()).toEqual(expect.arrayContaining(["--ok-label=Leave", "--cancel-label=Stay", "--default-cancel"]));
});

test.each([
  [0, 0],
  [1, 1],
  [2, 2],
  [255, 2],
])("on KDE, exit code %i means button %i", async (exitCode, index) => {
  // The order of the buttons is [0, 1, 2] here. Code 255 has no place in it and falls back to
  // `cancelIndex`, which is 2.
  answer(exitCode, "", "kdialog");
  expect(await kdialog.messageBox(question)).toBe(index);
  expect(words().slice(-6)).toEqual(["--yes-label", "Save", "--no-label", "Don't_save", "--cancel-label", "Cancel"]);
});

test.each([
  [true, "cairo"],
  [false, ""],
])("if the lack of a graphics card is %s, dialogs are drawn by '%s'", async (lacksCard, renderer) => {
  // Removes a value inherited from the test machine, which would otherwise show up in the case
  // that expects none.
  vi.stubEnv("GSK_RENDERER", undefined);
  vi.mocked(lacksGraphicsCard).mockReturnValue(lacksCard);
  answer(0);
  await zenity.messageBox(question);
  expect(readFileSync(join(folder, "renderer"), "utf8").trim()).toBe(renderer);
});

test("file dialogs return the path, or `null` if they are cancelled", async () => {
  const filters = [{ name: "Docx file", extensions: ["docx"] }];
  answer(0, "/home/я/Отчёт.docx\n");
  expect(await zenity.openFile({ title: "Open", folder: "/home/я", filters })).toBe("/home/я/Отчёт.docx");
  expect(words()).toEqual(expect.arrayContaining(["--title=Open", "--filename=/home/я/"]));
  expect(words()).toContain("--file-filter=Docx file | *.[dD][oO][cC][xX]");
  answer(1);
  expect(await zenity.saveFile({ title: "Save", defaultPath: "a.docx", filters })).toBeNull();
});
