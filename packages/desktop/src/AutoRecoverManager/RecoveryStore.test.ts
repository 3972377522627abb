/*
 * Tests the recovery store on real files in a temporary folder that is created anew for each test.
 * The store takes its time from `now`, so a test ages copies by changing that variable instead of
 * waiting. Damage is done directly to the files, and the result is read back through the store or
 * from the folder's listing. The last test runs the store in a child process, because only a real
 * kill can interrupt a write at an arbitrary point.
 */
import { fork } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { FileOperationError, FileSystem } from "@zorvy/files";
import { err, ok, sleep, unwrap } from "@zorvy/utils";
import { build } from "esbuild";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type RecoveryMetadata, type RecoverySource, recoveryKey } from "./RecoveryCopy.ts";
import { type CheckPackage, RecoveryStore } from "./RecoveryStore.ts";

const DAY = 24 * 60 * 60 * 1000;
const file: RecoverySource = { kind: "file", path: "/home/договор.docx" };
/**
 * The key is a hash of the path, so the document itself needn't exist.
 */
const key = recoveryKey(file);
const draft = (): RecoverySource => ({ kind: "draft", resourceId: randomUUID() });
/**
 * Stands in for a conversion worker: a package is valid unless its text is exactly "damaged".
 */
const check: CheckPackage = async (path) => ok(readFileSync(path, "utf8") !== "damaged");

let folder: string;
let now: number;
let store: RecoveryStore;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "recovery-"));
  now = Date.now();
  // The function reads `now` at each call, so later changes to it reach the store.
  store = new RecoveryStore(folder, () => now);
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Passes the store's options on to the file writer, as they carry the file mode and the prefix of
 * temporary files.
 */
const write = (source: RecoverySource, text: string, more: Partial<RecoveryMetadata> = {}, checkEarlier = check) =>
  store.write(
    { version: 1, source, format: "docx", displayName: "договор.docx", createdAt: now, ...more },
    checkEarlier,
    (path, options) => FileSystem.writeText(path, text, options),
  );
/**
 * Goes through `read`, which returns expired copies too, so a text alone doesn't prove that a copy
 * is still on offer.
 */
const textOf = async (key: string) => readFileSync(unwrap(await store.read(key, check))!.path, "utf8");

test("a copy is readable only by the user, and replaces everything that its folder had of earlier copies", async () => {
  await write(file, "table", { format: "xlsx" });
  // A leftover of an interrupted write. The next write must remove it together with the xlsx
  // package, whose name differs from that of the docx one.
  writeFileSync(join(folder, key, ".recover-tmp-1-0123456789abcdef"), "");
  await write(file, "text");
  // The mask drops the file type bits. The empty name below stands for the copy's folder itself.
  const modeOf = (name: string) => [name, statSync(join(folder, key, name)).mode & 0o777];
  expect(["", ...readdirSync(join(folder, key))].map(modeOf)).toEqual([
    ["", 0o700],
    ["document.docx", 0o600],
    ["metadata.json", 0o600],
  ]);
  expect(await store.remove(key, () => false)).toEqual(ok(false));
  expect(await textOf(key)).toBe("text");
  expect([await store.remove(key), readdirSync(folder)]).toEqual([ok(true), []]);
  // The key is rejected by its form before it becomes part of a path, so nothing outside the
  // folder is touched.
  expect(await store.summary(`../${key}`)).toMatchObject({ error: { code: "INVALID_PATH" } });
});

test.each<[string, (copy: string) => void]>([
  ["a damaged package", (copy) => writeFileSync(join(copy, "document.docx"), "damaged")],
  ["no package", (copy) => rmSync(join(copy, "document.docx"))],
  ["metadata that is cut short", (copy) => writeFileSync(join(copy, "metadata.json"), '{"vers')],
  ["invalid metadata", (copy) => changeMetadata(copy, { createdAt: -1 })],
  ["the metadata of another file", (copy) => changeMetadata(copy, { source: draft() })],
])("a copy with %s is moved aside for the next one, and expires there", async (_, damage) => {
  await write(file, "first");
  damage(join(folder, key));
  expect(await write(file, "second", { createdAt: now + DAY })).toMatchObject({ ok: true });
  expect(await textOf(key)).toBe("second");
  // After 29 days both folders remain. One more day makes 30, which is the limit, so the damaged
  // one goes, while the second copy stays because it was never offered.
  for (const [days, kept] of [
    [29, 2],
    [1, 1],
  ] as const) {
    now += days * DAY;
    await store.cleanup(() => false, expect.unreachable as () => void);
    expect(readdirSync(folder)).toHaveLength(kept);
  }
});

test("a copy that is temporarily unreadable stays in place", async () => {
  await write(file, "first");
  // A failed check means that the state of the package is unknown. Moving it aside or replacing it
  // could lose the only good copy, so the write has to fail.
  const written = await write(file, "second", {}, async () => err(new FileOperationError("READ_ERROR")));
  expect([written.ok, await textOf(key), readdirSync(folder)]).toEqual([false, "first", [key]]);
});

test("copies expire 30 days after they were first offered, unless they are in use", async () => {
  const [old, busy, young, unseen, incomplete] = [draft(), draft(), draft(), draft(), draft()] as const;
  // A folder without metadata, as an interrupted first write leaves it. Its age is taken from its
  // modification time.
  mkdirSync(join(folder, recoveryKey(incomplete)));
  for (const source of [old, busy, young, unseen, file]) await write(source, "text");
  // No copy has been offered yet, so these 31 days must not count towards expiry.
  now += 31 * DAY;
  for (const source of [old, busy]) await store.noteOffer(recoveryKey(source));
  now += 1;
  // The second offer of `old` must not extend its life. `young` and `file` are first offered 1 ms
  // later than `old`.
  for (const source of [old, young, file]) await store.noteOffer(recoveryKey(source));
  // `old` and `busy` are now exactly 30 days past their offer and have expired, while `young` and
  // `file` are 1 ms short of that.
  now += 30 * DAY - 1;
  const report = vi.fn();
  const keysOf = (...sources: RecoverySource[]) => sources.map(recoveryKey).sort();
  expect((await store.list(report)).map(({ key }) => key).sort()).toEqual(keysOf(young, unseen, file));
  await store.cleanup((key) => key === recoveryKey(busy), report);
  expect(readdirSync(folder).sort()).toEqual(keysOf(busy, young, unseen, file));
  expect([await textOf(recoveryKey(busy)), report.mock.calls]).toEqual(["text", []]);
});

test("a copy that was offered while the clock was wrong isn't removed early", async () => {
  await write(file, "text");
  now -= 1000 * DAY;
  await store.noteOffer(key);
  // The clock is now 29 days past the creation. The offer was recorded with the creation time, so
  // the copy has a day left. With the wrong clock's time, its age would be 1029 days.
  now += 1029 * DAY;
  expect(await textOf(key)).toBe("text");
  expect(await store.summary(key)).toMatchObject({ payload: { key } });
});

test("a process killed while writing a copy leaves either the earlier or the later one", async () => {
  const script = join(folder, "copier.mjs");
  // Each package has 1,000,000 + `fill` bytes of the value `fill`, so its first byte tells how
  // long it must be. A package cut short or mixed from two writes can't match. The message after
  // the first write guarantees that there is a complete copy before the kill.
  const contents = `
    import { atomicWrite } from "../../../files/src/writing/atomicWrite.ts";
    import { RecoveryStore } from "./RecoveryStore.ts";
    const store = new RecoveryStore(process.argv[2]);
    for (let fill = 1; ; fill = (fill % 255) + 1) {
      const written = await store.write(
        { version: 1, source: ${JSON.stringify(file)}, format: "docx", displayName: "a.docx", createdAt: Date.now() },
        async () => ({ ok: true, payload: true }),
        (path, options) => atomicWrite(path, new Uint8Array(1_000_000 + fill).fill(fill), options),
      );
      if (fill === 1) process.send(written.ok);
    }`;
  // The relative imports of the script are resolved from this folder, although the bundle is
  // written elsewhere.
  const stdin = { contents, resolveDir: import.meta.dirname };
  await build({ stdin, outfile: script, bundle: true, platform: "node", target: "node20", format: "esm" });
  const isWhole: CheckPackage = async (path) => {
    const bytes = readFileSync(path);
    return ok(bytes.equals(Buffer.alloc(1_000_000 + bytes[0]!, bytes[0])));
  };
  for (let round = 0; round < Number(process.env.KILLS ?? 8); round++) {
    const copier = fork(script, [folder]);
    expect((await once(copier, "message"))[0]).toBe(true);
    // Spreads the kills over different moments of the endless writing: 0, 17, 4 and 21 ms in the
    // first four rounds.
    await sleep((round * 17) % 30);
    copier.kill("SIGKILL");
    // Until the process has exited, it might still change the folder that is read next.
    await once(copier, "exit");
    expect(await store.read(key, isWhole)).toMatchObject({ payload: { key } });
  }
});

/**
 * Writes past the store and its validation, so that values which the store must refuse can reach
 * the disk.
 */
function changeMetadata(copy: string, changes: Partial<RecoveryMetadata>): void {
  const path = join(copy, "metadata.json");
  writeFileSync(path, JSON.stringify({ ...JSON.parse(readFileSync(path, "utf8")), ...changes }));
}
