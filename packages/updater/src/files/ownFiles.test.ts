/*
 * Runs the file helpers against real files in temporary folders, so the results come from the file
 * system and not from mocks. The contents are a few bytes long, which lets each limit sit exactly
 * on or just beside the size of the file.
 */
import { execFileSync } from "node:child_process";
import { appendFileSync, mkdirSync, readdirSync, statSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { ok } from "@zorvy/utils";
import { expect, test } from "vitest";
import { ensureOwnFolder } from "./ownFolder.ts";
import { readLogTail, readOwnFile } from "./readOwnFile.ts";
import { replaceOwnFile } from "./writeOwnFile.ts";

test("reads only a regular file of the right size", async () => {
  const folder = temporaryFolder();
  const path = (name: string) => join(folder, name);
  writeFileSync(path("four"), "four");
  writeFileSync(path("empty"), "");
  mkdirSync(path("folder"));
  symlinkSync(path("four"), path("link"));
  // A plain open of a pipe for reading waits for a writer. None exists here, so a reader that
  // opened it that way would hang.
  execFileSync("mkfifo", [path("pipe")]);

  expect(await readOwnFile(path("four"), 4)).toEqual(ok(Buffer.from("four")));
  const problems = {
    four: "size",
    empty: "size",
    folder: "notOwned",
    link: "notOwned",
    pipe: "notOwned",
    no: "missing",
  };
  for (const [name, problem] of Object.entries(problems)) {
    // With a limit of 3, the four bytes are one too many, while the empty file fails the lower
    // bound.
    expect(await readOwnFile(path(name), 3), name).toMatchObject({ ok: false, error: { problem } });
  }
  const isTrusted = () => false;
  expect(await readOwnFile(path("four"), 4, { isTrusted })).toMatchObject({ error: { problem: "notOwned" } });
});

test("reads the last bytes of a log", async () => {
  const path = join(temporaryFolder(), "main.log");
  writeFileSync(path, "first\n");
  expect(await readLogTail(path, 6)).toEqual(ok({ bytes: Buffer.from("first\n"), isTruncated: false }));
  appendFileSync(path, "second\n");
  // The log now has 6 + 7 = 13 bytes, so the read starts at 13 - 7 = 6, the first byte of the
  // second line.
  expect(await readLogTail(path, 7)).toEqual(ok({ bytes: Buffer.from("second\n"), isTruncated: true }));
});

test("replaces files atomically, and makes them and their folder private", async () => {
  const folder = join(temporaryFolder(), "updater");
  const path = join(folder, "state.json");
  await ensureOwnFolder(folder);
  // The second call takes the path for a folder that already exists.
  await ensureOwnFolder(folder);
  await replaceOwnFile(path, Buffer.from("old"));
  await replaceOwnFile(path, Buffer.from("new"));
  expect(await readOwnFile(path, 3)).toEqual(ok(Buffer.from("new")));
  expect([folder, path].map((each) => statSync(each).mode & 0o777)).toEqual([0o700, 0o600]);

  mkdirSync(join(folder, "taken"));
  // A file can't be renamed over a folder. The listing below shows that the temporary file is gone
  // after this failure.
  await expect(replaceOwnFile(join(folder, "taken"), Buffer.from("x"))).rejects.toThrow();
  expect(readdirSync(folder).sort()).toEqual(["state.json", "taken"]);
  symlinkSync(folder, join(folder, "link"));
  await expect(ensureOwnFolder(join(folder, "link"))).rejects.toMatchObject({ problem: "notOwned" });
});
