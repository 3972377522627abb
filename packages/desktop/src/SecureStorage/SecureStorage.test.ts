/*
 * Tests `SecureStorage` through `SecureCredentials`, with real files in a temporary folder. By
 * default, `credentials()` builds a new storage over the same folder, which imitates a restart: a
 * restored session must come from the disk and not from memory. Tests about state inside one
 * storage, such as its queue or its remembered machine id, keep a single instance instead.
 */
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { FileOperationError, FileSystem } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AccountSession } from "../AuthManager/AccountSession.ts";
import { SecureCredentials } from "../AuthManager/SecureCredentials.ts";
import type { AuthConfig } from "../config/AuthConfig.ts";
import { readMachineId } from "./readMachineId.ts";
import { SecureStorage } from "./SecureStorage.ts";

const config = { environment: "production", oauthOrigin: "https://oauth.invalid", clientId: "client" } as AuthConfig;
const session: AccountSession = {
  accessToken: "a secret token",
  expiresAt: 2000,
  verifiedAt: 1000,
  profile: { id: "7", name: "Анна Каренина", email: "anna@mail.invalid", avatarUrl: "https://avatars.invalid/7" },
};

let folder: string;
let file: string;
let warnings: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "secure-"));
  file = join(folder, "auth-session-production.bin");
  // Keeps the output quiet and records the calls, which are searched for the access token after
  // the failed reads.
  warnings = vi.spyOn(logger, "warn").mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const storage = ({ machine = "machine 1", pepper = "pepper" } = {}) =>
  new SecureStorage(folder, pepper, async () => machine);
/**
 * The default for `from` is evaluated on each call, so two calls share nothing but the folder.
 */
const credentials = (changes: Partial<AuthConfig> = {}, from = storage()) =>
  new SecureCredentials({ ...config, ...changes }, from);

test("a session is available after a restart until it is cleared, and only its user can read the file", async () => {
  expect(await credentials().restore()).toEqual(err("NOT_FOUND"));
  await credentials().commit(session);
  const first = readFileSync(file, "utf8");
  // Loosens the mode on purpose: the next commit must bring back 0o600 on a file that already
  // exists, not just on a new one.
  chmodSync(file, 0o644);
  expect(await credentials().commit(session)).toEqual(ok());
  // Salt and vector are random for each write, so the same session gives a different text.
  expect(readFileSync(file, "utf8")).not.toBe(first);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  expect(await credentials().restore()).toEqual(ok(session));

  await credentials().clear();
  // Clearing overwrites the file with a marker instead of removing it, so it still exists but
  // reads as "NOT_FOUND".
  expect([await credentials().restore(), existsSync(file)]).toEqual([err("NOT_FOUND"), true]);
});

test("no session is returned after a changed byte, or with another machine, pepper or document", async () => {
  await credentials().commit(session);
  const written = readFileSync(file, "latin1");
  for (let index = 0; index < written.length; index++) {
    // The replacement must differ from the character it replaces, so an "A" becomes "B" and
    // everything else becomes "A".
    const other = written[index] === "A" ? "B" : "A";
    writeFileSync(file, written.slice(0, index) + other + written.slice(index + 1));
    expect(await credentials().restore(), `byte ${index}`).toEqual(err("TAMPERED"));
  }
  // 68 base64 characters decode to 51 bytes, which is exactly header, salt, vector and tag (7 + 16
  // + 12 + 16) without content. The added newline would be ignored by the decoder, so it is caught
  // only by encoding the bytes again. 300,000 characters exceed the limit of 262,144 bytes.
  for (const text of ["", "ZSSD", written.slice(0, 68), `${written}\n`, "A".repeat(300_000)]) {
    writeFileSync(file, text);
    expect(await credentials().restore()).toEqual(err("TAMPERED"));
  }
  writeFileSync(file, written);
  expect(await credentials({}, storage({ machine: "machine 2" })).restore()).toEqual(err("TAMPERED"));
  expect(await credentials({}, storage({ pepper: "salt" })).restore()).toEqual(err("TAMPERED"));
  // The header holds the document's id, 1 for production and 2 for testing, so a copy under the
  // other name is rejected.
  copyFileSync(file, join(folder, "auth-session-testing.bin"));
  expect(await credentials({ environment: "testing" }).restore()).toEqual(err("TAMPERED"));

  // Origin and client id aren't part of the key, so the document still decrypts, and the
  // difference is reported as a mismatch instead of tampering.
  expect(await credentials({ oauthOrigin: "https://other.invalid" }).restore()).toEqual(err("CONFIG_MISMATCH"));
  expect(await credentials({ clientId: "other" }).restore()).toEqual(err("CONFIG_MISMATCH"));
  expect(readFileSync(file, "latin1")).toBe(written);
  expect(JSON.stringify(warnings.mock.calls)).not.toContain("secret");
});

test("a temporary read failure keeps the file", async () => {
  await credentials().commit(session);
  const written = readFileSync(file, "utf8");
  // Fails once and then works. The storage forgets a rejected id but keeps a resolved one, hence
  // two calls in total.
  const machineId = vi.fn().mockRejectedValueOnce(new Error("No id")).mockResolvedValue("machine 1");
  const later = credentials({}, new SecureStorage(folder, "pepper", machineId));
  expect(await later.restore()).toEqual(err("UNAVAILABLE"));
  expect(readFileSync(file, "utf8")).toBe(written);
  expect(await later.restore()).toEqual(ok(session));
  expect(machineId).toHaveBeenCalledTimes(2);

  rmSync(file);
  // A folder in place of the file makes reading fail with something other than a missing file,
  // which must not be reported as "NOT_FOUND".
  mkdirSync(file);
  expect(await later.restore()).toEqual(err("UNAVAILABLE"));
});

test("a session can be cleared on a full disk, and fails to be cleared if its file can't be removed", async () => {
  await credentials().commit(session);
  // With all writes failing, the marker can't be stored, and clearing falls back to removing the
  // file.
  vi.spyOn(FileSystem, "writeText").mockResolvedValue(err(new FileOperationError("DISK_FULL")));
  expect([await credentials().clear(), await credentials().restore()]).toEqual([ok(), err("NOT_FOUND")]);

  // The fallback removes without `recursive`, so a folder at this path makes it fail too.
  mkdirSync(file);
  expect(await credentials().clear()).toMatchObject({ ok: false });
});

test("an invalid session isn't written", async () => {
  const { profile } = session;
  // Each value breaks one rule: an expiry equal to `verifiedAt`, an empty token, an unknown field
  // in the session or in the profile, and an avatar address without HTTPS.
  const unusable = [
    { ...session, expiresAt: 1000 },
    { ...session, accessToken: "" },
    { ...session, refreshToken: "more" },
    { ...session, profile: { ...profile, phone: "1" } },
    { ...session, profile: { ...profile, avatarUrl: "http://avatars.invalid/7" } },
  ];
  for (const value of unusable) {
    expect(await credentials().commit(value)).toMatchObject({ ok: false });
    expect(existsSync(file)).toBe(false);
  }
});

test("operations run in order, and none writes after `stopWrites`", async () => {
  const own = storage();
  const [first, second] = [credentials({}, own), credentials({}, own)];
  // Nothing is awaited until `stopWrites` has been called. The storage checks its flag when an
  // operation starts, not when it is queued, so the earlier write fails too, while the read still
  // runs and finds no file.
  const writing = first.commit(session);
  const reading = second.restore();
  const stopping = own.stopWrites();
  expect([await writing, await reading]).toMatchObject([{ ok: false }, err("NOT_FOUND")]);
  await stopping;
  expect(await second.clear()).toMatchObject({ error: { message: "Secure storage is closed for profile reset" } });
});

test("the machine id is the first valid one", async () => {
  const files = ["first", "second", "third"].map((name) => join(folder, name));
  // The file "first" is never created, so this covers both an unreadable file and one without a
  // valid id.
  writeFileSync(files[1]!, "uninitialized\n");
  await expect(readMachineId("linux", files)).rejects.toThrow("no machine id");
  writeFileSync(files[2]!, "0123456789ABCDEF0123456789abcdef\n");
  expect(await readMachineId("linux", files)).toBe("0123456789abcdef0123456789abcdef");
});
