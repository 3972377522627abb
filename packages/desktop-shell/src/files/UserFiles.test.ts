/*
 * Tests `UserFiles` in both of its modes. The first test forks a small fake program, so that a
 * folder can hang on demand and the answering process can be told by its id. The second sets no
 * program, so real files are accessed and watched in the test's own process.
 */
import { appendFileSync, renameSync, statSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { UserFiles } from "./UserFiles.ts";

/** Behaves like the real program, but never responds for paths that contain "hangs". */
const PROGRAM = `
process.on("message", ({ value: { id, input, watch, path } }) => {
  const send = (message) => process.send(message);
  if (watch) return path && send({ watch, name: "from " + process.pid });
  if (!input[0].includes("hangs")) return send({ id, answer: { ok: true, payload: { key: input[0] } } });
  if (input[0].includes("tells")) send({ id, answer: { ok: false, error: { code: "OPERATION_TIMEOUT", context: {} } } });
});`;

test("a process that waits for an unresponsive folder is ended, and others continue its work", async () => {
  const files = new UserFiles();
  // Set before `watch`, which already starts the shared process.
  files.program = join(temporaryFolder(), "program.cjs");
  writeFileSync(files.program, PROGRAM);
  const watchers: string[] = [];
  files.watch("/folder/a.docx", (name) => watchers.push(name));
  await vi.waitFor(() => expect(watchers).toHaveLength(1));

  const failure = { ok: false, error: { code: "OPERATION_TIMEOUT" } };
  // This answer marks the process as stuck. With no other question pending it is ended, and
  // because a watch exists, `ask` starts a replacement that takes the watch over.
  expect(await files.ask("locate", "/hangs/and/tells")).toMatchObject(failure);
  expect(await files.ask("locate", "/fine")).toEqual({ ok: true, payload: { key: "/fine" } });
  // Another process watches the files now.
  await vi.waitFor(() => expect(new Set(watchers).size).toBe(2));

  // The timer of the next question must be created while timers are faked: then the 15-second
  // limit for quick operations passes at once.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const silent = files.ask("locate", "/hangs");
  vi.runAllTimers();
  vi.useRealTimers();
  expect(await silent).toMatchObject(failure);
  expect(await files.findKey("/fine")).toBe("/fine");
});

test("changes of a watched file and in its folder are reported, and a file has one key", async () => {
  const files = new UserFiles();
  const folder = temporaryFolder();
  const path = join(folder, "a.docx");
  writeFileSync(path, "text");
  const names: string[] = [];
  const stop = files.watch(path, (name) => names.push(name));
  // Watching starts only after the folder's status has been found, so earlier renames go
  // unnoticed. Each attempt renames the file and back until one is reported.
  await vi.waitFor(() => {
    renameSync(path, join(folder, "b.docx"));
    renameSync(join(folder, "b.docx"), path);
    expect(names).toContain("b.docx");
  });
  // Lets late reports of the renames arrive before the list is emptied.
  await sleep(50);
  names.length = 0;
  appendFileSync(join(folder, "other.docx"), "text");
  appendFileSync(join(folder, "other.docx"), "text");
  appendFileSync(path, "text");
  await vi.waitFor(() => expect(names).toContain("a.docx"));
  // The first append creates the file, which is reported; the second only changes it, which is
  // ignored for any file but the watched one.
  expect(names.filter((name) => name === "other.docx")).toHaveLength(1);
  stop();
  symlinkSync(path, join(folder, "link.docx"));
  // File versions are read with `bigint` too, and a plain number wouldn't equal them.
  const { ino } = statSync(path, { bigint: true });
  expect(await files.ask("locate", join(folder, "link.docx"))).toMatchObject({
    payload: { key: path, version: { ino } },
  });
  expect([await files.isMissing(path), await files.isMissing(join(folder, "c.docx"))]).toEqual([false, true]);
});
