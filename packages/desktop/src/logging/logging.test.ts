/*
 * Checks the way of a line from the logger to the file, and what happens to that file once it has
 * grown too large. The tests use real files in a new folder each time, and compare names, sizes
 * and contents afterwards. Writing is queued, so a test has to await `close` before it reads the
 * log.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { FileOperationError } from "@zorvy/files";
import { VError } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LogFile } from "./LogFile.ts";
import { archiveLog, trimLogArchives } from "./logArchives.ts";
import { MainLogger } from "./MainLogger.ts";

const MIB = 1024 * 1024;
// A fixed date, so that a test that runs at midnight doesn't see two.
const today = vi
  .useFakeTimers({ toFake: ["Date"], now: Date.now() })
  .getMockedSystemTime()!
  .toISOString()
  .slice(0, 10);
let folder: string;
let log: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "logs-"));
  log = join(folder, "main.log");
});
afterEach(() => {
  // The file is static and shared by all loggers, so it would outlive the test.
  MainLogger.useFile(undefined);
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const archives = () => readdirSync(join(folder, "logs")).sort();
/**
 * Growing an empty file with `truncateSync` gives it its size without writing megabytes of data.
 * The time, in seconds since 1970, is set last because changing the size updates it.
 */
const makeArchive = (name: string, size = 0, mtime = 1) => {
  const path = join(folder, "logs", name);
  mkdirSync(join(folder, "logs"), { recursive: true });
  writeFileSync(path, "");
  truncateSync(path, size);
  utimesSync(path, mtime, mtime);
  return path;
};

test("lines are JSON with their errors, start when the file is opened, and are printed only for problems", async () => {
  const file = new LogFile(log);
  file.write("too early");
  file.open();
  MainLogger.useFile(file);
  const logger = new MainLogger("7");
  const cause = new TypeError("inner");
  const error = new VError("outer", { cause });
  const printed = (["info", "warn"] as const).map((level) => vi.spyOn(console, level).mockImplementation(() => {}));
  const { transport } = logger as unknown as { transport: (record: object) => void };
  const record = { type: "desktop", message: "Слово", options: { additional: { a: 1 }, error } };
  // `transport` was taken off the instance, so it needs `logger` as `this` to find the `fileId`.
  for (const level of ["warn", "info"]) transport.call(logger, { level, ...record });
  expect(printed.map(({ mock }) => mock.calls)).toEqual([[], [["[desktop]: Слово", { a: 1 }, error]]]);
  await file.close();
  // Each line ends with a line break, so two lines split into three parts, the last one empty.
  // That the warning comes first also proves that "too early" was dropped.
  const [line, quiet, rest] = readFileSync(log, "utf8").split("\n");
  expect(rest).toBe("");
  expect(JSON.parse(quiet!)).toMatchObject({ levelInfo: "info", message: "[desktop] Слово" });
  expect(JSON.parse(line!)).toEqual({
    message: "[desktop] Слово",
    date: expect.stringMatching(/^\d{4}-.*Z$/),
    levelInfo: "warn",
    additional: { a: 1 },
    error: { name: "VError", message: "outer", cause: { name: "TypeError", message: "inner" } },
    process: "main",
    fileId: "7",
  });
});

test("the console explains in one sentence why a file can't be opened", () => {
  const print = vi.spyOn(console, "error").mockImplementation(() => {});
  const error = new FileOperationError("FILE_NOT_FOUND", { path: "/a.docx", operation: "read" }, new Error("ENOENT"));
  const logger = new MainLogger();
  const { transport } = logger as unknown as { transport: (record: object) => void };
  transport.call(logger, { level: "error", type: "desktop", message: "Cannot open file", options: { error } });
  // A single string is printed, made of the path and the cause, without the error object and its
  // stack.
  expect(print.mock.calls).toEqual([["/a.docx: Файл не найден"]]);
});

test("a large log is archived, and a new one started", async () => {
  // Exactly 5 MiB isn't over the limit yet. The next line adds 16 bytes, so it still lands in the
  // old file, which is then archived.
  writeFileSync(log, "x".repeat(5 * MIB));
  const file = new LogFile(log);
  file.open();
  file.write("last of the old");
  await file.close();
  expect(archives()).toEqual([`main_${today}.log`]);
  // The log was moved away, so opening finds no file, and the first write creates it.
  file.open();
  file.write("first of the new");
  await file.close();
  expect(readFileSync(log, "utf8")).toBe("first of the new\n");
});

test("new archives of a day continue the numbering, even after gaps", async () => {
  makeArchive("main_2020-01-01_9.log");
  makeArchive(`main_${today}.log`);
  makeArchive(`main_${today}_3.log`);
  writeFileSync(log, "line");
  await archiveLog(log);
  // The unnumbered archive suggests 1 and "_3" suggests 4; the highest wins, so the gap at 1 and 2
  // stays. The 9 belongs to another day and is ignored.
  expect(archives()).toContain(`main_${today}_4.log`);
  expect(readdirSync(folder)).toEqual(["logs"]);
});

test("the oldest archives are deleted when there are too many, but never the newest", async () => {
  makeArchive("main_2025-01-01.log", 30 * MIB, 1);
  makeArchive("main_2025-01-02.log", 15 * MIB, 2);
  makeArchive("main_2025-01-03.log", 10 * MIB, 3);
  // Its time is the oldest of all, so only the argument `newest` protects it.
  const newest = makeArchive("main_2025-01-04.log", 5 * MIB, 0);
  await trimLogArchives(folder, newest);
  // The total is 60 MiB. Deleting the oldest 30 leaves 30, which is below the limit of 50, so the
  // rest stays.
  expect(archives()).toEqual(["main_2025-01-02.log", "main_2025-01-03.log", "main_2025-01-04.log"]);
  // Now the total is 85 MiB. Deleting 15 and 10 leaves 60, still too much, but the last in the
  // order is never a candidate.
  truncateSync(newest, 60 * MIB);
  await trimLogArchives(folder, newest);
  expect(archives()).toEqual(["main_2025-01-04.log"]);
  expect(statSync(newest).size).toBe(60 * MIB);
});

test("a log stays in place if its archive folder can't be created", async () => {
  const warning = vi.spyOn(process, "emitWarning").mockImplementation(() => {});
  // A file in place of the folder makes `mkdir` fail, and the function returns before it renames
  // the log.
  writeFileSync(join(folder, "logs"), "a file");
  writeFileSync(log, "line");
  await archiveLog(log);
  expect(warning).toHaveBeenCalledWith("Skipping desktop log rotation: archive path is not a directory");
  expect(readFileSync(log, "utf8")).toBe("line");
});
