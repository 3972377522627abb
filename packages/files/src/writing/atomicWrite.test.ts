/*
 * Tests `atomicWrite` on real files, in a new folder for each test that is deleted afterwards. The
 * tests read back contents, permissions, attributes and links, and several list the folder to show
 * that no temporary file is left. The last one runs the saves in a separate process, because only
 * that can be killed in the middle of one.
 */
import { execFileSync, fork, spawnSync } from "node:child_process";
import {
  chmodSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "esbuild";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { atomicWrite } from "./atomicWrite.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "atomic-write-"));
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const bytes = (text: string) => new TextEncoder().encode(text);
const textOf = (name: string) => readFileSync(join(folder, name), "utf8");

test("replaces a file's contents and keeps its permissions", async () => {
  const path = join(folder, "report.docx");
  writeFileSync(path, "old");
  // An unusual mode, which a newly created file would hardly get by default, so the check below
  // shows that it was copied.
  chmodSync(path, 0o604);
  expect(await atomicWrite(path, [bytes("new "), bytes("words")])).toMatchObject({ payload: { bytesWritten: 9 } });
  expect(textOf("report.docx")).toBe("new words");
  expect(statSync(path).mode & 0o777).toBe(0o604);

  // A new file takes `mode` directly, whereas the existing one below changes its permissions only
  // because of `replacesMode`.
  await atomicWrite(join(folder, "secret"), bytes("key"), { mode: 0o600 });
  expect(statSync(join(folder, "secret")).mode & 0o777).toBe(0o600);
  await atomicWrite(path, bytes("key"), { mode: 0o600, replacesMode: true });
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(readdirSync(folder).sort()).toEqual(["report.docx", "secret"]);
});

// Skipped where the tools can't be started, except in CI, where a missing tool makes the test fail
// instead of going unnoticed.
test.skipIf(!process.env.CI && ["setfattr", "setfacl"].some((tool) => spawnSync(tool).error))(
  "keeps the extended attributes and the access list of a replaced file",
  async () => {
    const path = join(folder, "договор.docx");
    writeFileSync(path, "old");
    execFileSync("setfattr", ["-n", "user.xdg.tags", "-v", "срочно", path]);
    // With a named user in the list, the group digits of the file's mode show the mask, here `rw`,
    // and not the group's own empty entry. Copying the mode alone would therefore not restore this
    // list.
    execFileSync("setfacl", ["-m", "u:nobody:rw,g::-", path]);
    const attributes = () =>
      execFileSync("getfacl", ["-cp", path]).toString() + execFileSync("getfattr", ["-d", "--absolute-names", path]);
    const before = attributes();
    const { mtimeMs } = statSync(path);
    expect(await atomicWrite(path, bytes("new"))).toMatchObject({ ok: true });
    expect([textOf("договор.docx"), attributes()]).toEqual(["new", before]);
    expect(before).toContain("user:nobody:rw-");
    // The attributes are copied without the old file's times, so the save still shows as a change.
    // Size can't show it here, as both texts have three bytes.
    expect(statSync(path).mtimeMs).toBeGreaterThan(mtimeMs);
  },
);

test("writes a file from pieces of any size", async () => {
  // Mixes an empty piece, tiny ones and one of 9 MB. Each is filled with its index, so that lost
  // or swapped pieces change the result.
  const sizes = [0, 3, 300_000, 100_000, 100_000, 100_000, 5, 9_000_000, 1];
  const pieces = sizes.map((size, index) => new Uint8Array(size).fill(index));
  await atomicWrite(join(folder, "file"), pieces);
  expect(readFileSync(join(folder, "file")).equals(Buffer.concat(pieces))).toBe(true);
});

test("writes through symbolic links, even to a missing file", async () => {
  mkdirSync(join(folder, "real"));
  symlinkSync("real", join(folder, "linked"));
  // The link is relative to `real`, so it must be resolved against that folder and not against
  // `linked`. Its target is missing in the first round and is replaced in the second.
  symlinkSync("target.docx", join(folder, "real", "document.docx"));
  for (const text of ["first", "second"]) {
    expect(await atomicWrite(join(folder, "linked", "document.docx"), bytes(text))).toMatchObject({ ok: true });
    expect(textOf("real/target.docx")).toBe(text);
  }
  expect(lstatSync(join(folder, "real", "document.docx")).isSymbolicLink()).toBe(true);
  expect(readdirSync(join(folder, "real")).sort()).toEqual(["document.docx", "target.docx"]);
});

test("leaves no temporary file when the file can't be replaced", async () => {
  mkdirSync(join(folder, "a-folder", "full"), { recursive: true });
  const missing = await atomicWrite(join(folder, "missing", "file"), bytes("text"));
  expect(missing).toMatchObject({ error: { code: "FILE_NOT_FOUND" } });
  // The missing folder above already fails while links are followed. A folder as the target is
  // refused only by the rename, when the temporary file exists and has to be removed.
  const onFolder = await atomicWrite(join(folder, "a-folder"), bytes("text"));
  expect(onFolder).toMatchObject({ error: { code: "FILE_IS_DIRECTORY" } });
  expect(readdirSync(folder)).toEqual(["a-folder"]);
});

test("leaves either the old or the new file if the process is killed during a save", async () => {
  const script = join(folder, "saver.mjs");
  // The length is 3,000,000 plus the fill byte, so any complete file can be recognised from its
  // first byte alone. The fill runs from 1 to 255 and starts again.
  const stdin = {
    contents: `
      import { atomicWrite } from "./atomicWrite.ts";
      for (let fill = 1; ; fill = (fill % 255) + 1) {
        const saved = await atomicWrite(process.argv[2], new Uint8Array(3_000_000 + fill).fill(fill));
        if (fill === 1) process.send(saved.ok);
      }`,
    resolveDir: import.meta.dirname,
  };
  await build({ stdin, outfile: script, bundle: true, platform: "node", target: "node20", format: "esm" });
  const path = join(folder, "document");
  const rounds = Number(process.env.KILLS ?? 8);
  for (let round = 0; round < rounds; round++) {
    const saver = fork(script, [path]);
    // Waits for the first complete save, so that there is a file to read however early the kill
    // comes.
    expect(await new Promise((resolve) => saver.once("message", resolve))).toBe(true);
    // Spreads the kills over different moments of a save: the first rounds wait 0, 17, 4 and 21
    // ms.
    await new Promise((resolve) => setTimeout(resolve, (round * 17) % 30));
    // Listens before the kill so that the exit can't be missed. The file is read only once the
    // process has ended and can't rename anything any more.
    const ended = new Promise((resolve) => saver.once("exit", resolve));
    saver.kill("SIGKILL");
    await ended;
    const contents = readFileSync(path);
    const [fill] = contents;
    // A first byte of 7 requires exactly 3,000,007 bytes, all of them 7. A truncated file or a
    // mixture of two saves fails one of the two checks.
    expect(contents.length).toBe(3_000_000 + fill!);
    expect(contents.every((byte) => byte === fill)).toBe(true);
  }
});
