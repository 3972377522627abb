/*
 * Runs the packer on real files in a temporary folder and reads the finished archive back. Nearly
 * every file contains its own name, so the expected contents follow from the list of names. The
 * first test changes files while the report is being packed; the second makes the final step fail.
 */
import {
  appendFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { ArchiveReader, ArchiveWriter } from "@zorvy/core-contracts";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { writeDiagnosticZip } from "./writeDiagnosticZip.ts";

// The spy sits on a shared prototype and would otherwise reach the next test.
afterEach(() => vi.restoreAllMocks());

/** Creates a log with 40 archives, each of which contains its own name. */
function makeLogs() {
  const folder = temporaryFolder();
  // Counters from 10 to 49 have equal width, so alphabetical and numerical order agree.
  const archives = Array.from({ length: 40 }, (_, index) => `logs/main_2025-03-01_${10 + index}.log`);
  for (const name of ["logs", "out"]) mkdirSync(join(folder, name));
  for (const name of ["main.log", "crash.dmp", ...archives]) writeFileSync(join(folder, name), name);
  return { at: (name: string) => join(folder, name), archives };
}

function contentsOf(path: string): Record<string, string> {
  const archive = unwrap(ArchiveReader.open(readFileSync(path)));
  return Object.fromEntries(
    archive.entries.map((entry) => [entry.path, `${Buffer.from(unwrap(archive.read(entry)))}`]),
  );
}

test("a report contains the files as they were when it began, and lists unreadable ones", async () => {
  const { at, archives } = makeLogs();
  writeFileSync(at("main.old.log"), "main.old.log");
  // The first 32 files stay open. After the two main logs that covers the archives 0 to 29, so the
  // first two here are read through a handle and the last two are opened again by path.
  const [held, shortened, vanished, replaced] = [archives[0]!, archives[1]!, archives[38]!, archives[39]!];
  // The entry of the updater is the first to be packed, after all files have been registered.
  const { add } = ArchiveWriter.prototype;
  // Replaced once only, as the failures below cause a second pass, which must not repeat the
  // changes.
  vi.spyOn(ArchiveWriter.prototype, "add").mockImplementationOnce(function (this: ArchiveWriter, ...entry) {
    appendFileSync(at("main.log"), " and more");
    rmSync(at(held));
    truncateSync(at(shortened), 3);
    writeFileSync(at("other"), replaced);
    renameSync(at("other"), at(replaced));
    rmSync(at(vanished));
    return add.apply(this, entry);
  });
  const updater = [{ path: "updater/state.json", data: Buffer.from("updater/state.json") }];
  await writeDiagnosticZip(at("out/report.zip"), at("main.log"), [at("crash.dmp"), at("gone.dmp"), at("out")], updater);

  const { "skipped-files.json": skipped, ...files } = contentsOf(at("out/report.zip"));
  expect(JSON.parse(skipped!)).toEqual({
    [shortened]: "UNEXPECTED_EOF",
    [vanished]: "ENOENT",
    [replaced]: "INPUT_REPLACED",
    "gone.dmp": "ENOENT",
    out: "NOT_REGULAR_FILE",
  });
  const whole = ["updater/state.json", "main.log", "main.old.log", held, ...archives.slice(2, 38), "crash.dmp"];
  // Comparing entries rather than objects checks the order in the archive, too.
  expect(Object.entries(files)).toEqual(whole.map((name) => [name, name]));
  // The mask removes the file type from the mode: 0o100600 becomes 0o600.
  expect([readdirSync(at("out")), statSync(at("out/report.zip")).mode & 0o777]).toEqual([["report.zip"], 0o600]);
});

test("a report that can't be written to its target leaves no files behind", async () => {
  const { at } = makeLogs();
  // A folder that isn't empty can't be replaced by a file; the other target has no parent folder.
  mkdirSync(at("out/taken.zip/inside"), { recursive: true });
  for (const target of ["out/taken.zip", "out/missing/report.zip"]) {
    await expect(writeDiagnosticZip(at(target), at("main.log"), [], [])).rejects.toThrow();
  }
  expect(readdirSync(at("out"), { recursive: true })).toEqual(["taken.zip", "taken.zip/inside"]);
});
