/*
 * Drives a real manager against an in-memory account service and storage. A test prepares what the
 * storage finds, lets the manager restore it, changes the fake answers and then signs in or out.
 * Callbacks are built from the state in the address that the manager returned, so they pass
 * through the real parser. Races are made repeatable by gates, which hold a chosen call until the
 * test resolves it. Tests compare the manager's snapshot with the stored session, because the two
 * must agree after every outcome.
 */
import type { AuthState } from "@zorvy/desktop-ipc";
import { err, ok, type Resolvers, type Result, withResolvers } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { testAuthConfig as config } from "../config/testing/testAuthConfig.ts";
import type { AccountSession } from "./AccountSession.ts";
import { AuthManager } from "./AuthManager.ts";
import type { AccessToken, ExchangeFailure, UserInfoFailure } from "./accountService/OAuthClient.ts";
import type { CredentialStorage, RestoreFailure } from "./CredentialStorage.ts";

/**
 * The clock stands still, so expiry times can be compared exactly.
 */
const NOW = 1_000_000;
const profile = { id: "1", name: "Анна", email: "anna@example.org" };
/**
 * One millisecond before `NOW`, so that a renewed session differs from one that was left alone.
 */
const stored: AccountSession = { accessToken: "old", expiresAt: null, profile, verifiedAt: NOW - 1 };
const offline: AuthState = { kind: "authenticated", profile, expiresAt: null, verification: "offline" };
const verified: AuthState = { ...offline, verification: "verified" };

/**
 * Returns a manager with a fake account service and fake storage. Each of their calls waits for its entry in `gates`,
 * if there is one.
 */
function prepare(session?: AccountSession | RestoreFailure) {
  const gates: Record<string, Resolvers<void>> = {};
  // The fakes read these fields when they are called, so a test can change an answer between two
  // steps.
  const world = {
    session: typeof session === "object" ? session : undefined,
    token: ok({ accessToken: "new", expiresInSeconds: null }) as Result<AccessToken, ExchangeFailure>,
    userInfo: ok(profile) as Result<typeof profile, UserInfoFailure>,
    /** The result of each write to the storage. */
    written: ok() as Result<undefined>,
  };
  const storage: CredentialStorage = {
    restore: async () => (typeof session === "object" ? ok(session) : err(session ?? "NOT_FOUND")),
    // A gate holds the write before it takes effect, and a failed write leaves the earlier session
    // in place.
    async commit(next) {
      await gates.commit?.promise;
      if (world.written.ok) world.session = next;
      return world.written;
    },
    async clear() {
      if (world.written.ok) world.session = undefined;
      return world.written;
    },
  };
  const client = {
    exchangeCode: vi.fn(async () => world.token),
    async getUserInfo(accessToken: string) {
      // The answer is fixed before the wait. A test can then change `userInfo` for the next call
      // while an earlier one is still held.
      const { userInfo } = world;
      // Gates go by token: "old" holds the check of the stored session, but not a sign-in that
      // gets the token "new".
      await gates[accessToken]?.promise;
      return userInfo;
    },
  };
  const device = { deviceId: "0f8b6c2e", deviceName: "Lumoko Scrivo" };
  const manager = new AuthManager({ config, device, storage, client, now: () => NOW });
  const block = (name: string) => (gates[name] = withResolvers<void>());
  return { manager, world, client, block };
}

const begin = (manager: AuthManager) => {
  const started = manager.startSignIn("hub");
  if (!started.ok) throw new Error(started.error);
  return callbackOf(started.payload);
};
const callbackOf = (authorizeUrl: string, answer = "code=c") =>
  `zorvy://authorization/?${answer}&state=${new URL(authorizeUrl).searchParams.get("state")}`;

test("a sign-in passes through its phases and stores a session", async () => {
  const { manager, world, client } = prepare();
  const seen: unknown[] = [];
  // The listener that throws comes first, so the phases seen by the second one prove that an error
  // doesn't stop the others.
  manager.subscribe(() => {
    throw new Error("broken");
  });
  manager.subscribe((state) => seen.push("phase" in state ? state.phase : state.kind));
  // Until the storage has answered, the account is still "restoring" and no attempt may begin.
  expect(manager.startSignIn("hub")).toEqual(err("restore-in-progress"));
  await manager.restore();
  world.token = ok({ accessToken: "new", expiresInSeconds: 60 });
  const callback = begin(manager);
  expect(manager.startSignIn("hub")).toEqual(err("already-authorizing"));
  expect([manager.markIdoraLoaded(), manager.markIdoraLoaded()]).toEqual([true, false]);
  const completion = manager.completeSignIn(callback);
  // The first call is still running here. It has claimed the attempt before its first wait, so the
  // code can't be exchanged twice.
  expect(await manager.completeSignIn(callback)).toEqual(err("callback-invalid"));
  expect(await completion).toEqual(ok());
  expect(seen).toEqual(["anonymous", "loading", "idora", "exchanging", "authenticated"]);
  expect(world.session).toEqual({ accessToken: "new", expiresAt: NOW + 60_000, profile, verifiedAt: NOW });
  expect(client.exchangeCode.mock.calls).toHaveLength(1);
  expect(await manager.signOut()).toEqual(ok());
  expect([manager.snapshot, world.session]).toEqual([{ kind: "anonymous" }, undefined]);
});

const unauthorized = err({ kind: "unauthorized" } as const);
const noNetwork = err({ kind: "network-unavailable" } as const);
const anonymous = (reason?: string) => ({ kind: "anonymous", ...(reason && { reason }) });

// Each row holds what the storage finds, the changed answers, the final state and what becomes of
// the stored session.
test.each<[AccountSession | RestoreFailure, object, object, "kept" | "cleared" | "renewed"]>([
  ["NOT_FOUND", {}, anonymous(), "kept"],
  ["UNAVAILABLE", {}, anonymous("storage-unavailable"), "kept"],
  ["TAMPERED", {}, anonymous("storage-tampered"), "cleared"],
  ["CONFIG_MISMATCH", {}, anonymous("invalid-config"), "cleared"],
  [{ ...stored, expiresAt: NOW }, {}, anonymous("token-expired"), "cleared"],
  [stored, {}, verified, "renewed"],
  [stored, { userInfo: unauthorized }, anonymous("token-expired"), "cleared"],
  [stored, { userInfo: noNetwork }, offline, "kept"],
  [stored, { written: err("full") }, offline, "kept"],
  [stored, { userInfo: unauthorized, written: err("full") }, anonymous("storage-unavailable"), "kept"],
])("a start that finds %j ends with %j", async (session, change, state, file) => {
  const { manager, world } = prepare(session);
  // A failed restore yields no session, so one is put in place. Otherwise "kept" and "cleared"
  // would look the same.
  const before = (world.session ??= stored);
  Object.assign(world, change);
  const heard: unknown[] = [];
  manager.subscribe((state) => heard.push([state, manager.isVerifyingStoredSession]));
  await manager.restore();
  expect(manager.snapshot).toEqual(state);
  // The state stays offline when the check gets no confirmation, so listeners need one more call
  // to learn that the check is over.
  if (state === offline) expect(heard.at(-1)).toEqual([offline, false]);
  expect(manager.isVerifyingStoredSession).toBe(false);
  expect([manager.authenticatedAccessToken, manager.verifiedAccessToken]).toEqual([
    state === offline || state === verified ? "old" : null,
    state === verified ? "old" : null,
  ]);
  expect(world.session).toEqual({ kept: before, cleared: undefined, renewed: { ...stored, verifiedAt: NOW } }[file]);
});

// Without a reason, the user has refused, which counts as cancelling. The lifetime of 2 ** 52
// seconds is no longer a safe integer once it is converted to milliseconds, so the token is
// rejected.
test.each<[string, object, string | undefined]>([
  ["error=access_denied", {}, undefined],
  ["error=server_error", {}, "token-exchange-failed"],
  ["code=c&more=1", {}, "callback-invalid"],
  ["code=c", { token: noNetwork }, "network-unavailable"],
  ["code=c", { token: ok({ accessToken: "new", expiresInSeconds: 2 ** 52 }) }, "token-exchange-failed"],
  ["code=c", { userInfo: unauthorized }, "token-expired"],
  ["code=c", { written: err("full") }, "storage-unavailable"],
])("a sign-in that ends with %s and %j restores the previous state", async (answer, change, reason) => {
  for (const session of [undefined, stored]) {
    const { manager, world } = prepare(session);
    await manager.restore();
    const before = manager.snapshot;
    // Comes after the restore, which would otherwise meet the same failures and leave no signed-in
    // state to return to.
    Object.assign(world, change);
    const callback = begin(manager).replace("code=c", answer);
    expect(await manager.completeSignIn(callback)).toEqual(err(reason ?? "cancelled"));
    // A signed-in user gets the previous state back without a reason. A signed-out user sees the
    // reason, unless it was a cancellation.
    expect(manager.snapshot).toEqual(session || !reason ? before : anonymous(reason));
    expect(world.session?.accessToken).toBe(session?.accessToken);
  }
});

test("a cancelled sign-in leaves the state and the stored session unchanged, however late it is cancelled", async () => {
  const { manager, world, block } = prepare(stored);
  await manager.restore();
  // The gate is set after the restore, which also writes to the storage and would wait for it
  // forever.
  const commit = block("commit");
  const completion = manager.completeSignIn(begin(manager));
  await vi.waitFor(() => expect(manager.snapshot).toMatchObject({ phase: "exchanging" }));
  // The phase changes before the code is exchanged. This lets the pending promises run, so that
  // the attempt reaches the held write.
  await new Promise(setImmediate);
  const cancelled = manager.cancelSignIn();
  expect(manager.snapshot).toEqual(verified);
  commit.resolve();
  expect([await completion, await cancelled]).toEqual([err("cancelled"), ok()]);
  // The new session was written once the gate opened, and the manager then wrote the old one over
  // it.
  expect(world.session!.accessToken).toBe("old");
});

test("signing out removes the token even if a cancelled sign-in is still being written", async () => {
  const { manager, world, block } = prepare(stored);
  await manager.restore();
  const commit = block("commit");
  void manager.completeSignIn(begin(manager));
  await new Promise(setImmediate);
  void manager.cancelSignIn();
  // The removal waits its turn behind the held write and its reversal. If it overtook them, the
  // reversal could bring the old session back.
  const signedOut = manager.signOut();
  expect(manager.startSignIn("hub")).toEqual(err("sign-out-in-progress"));
  commit.resolve();
  await signedOut;
  // Gives a late write the chance to show itself.
  await new Promise(setImmediate);
  expect([manager.snapshot, world.session]).toEqual([anonymous(), undefined]);
});

test("the check of the stored session only changes the state that a failed sign-in returns to", async () => {
  const { manager, world, block } = prepare(stored);
  world.userInfo = unauthorized;
  const check = block("old");
  const restored = manager.restore();
  await vi.waitFor(() => expect(manager.snapshot).toEqual(offline));
  begin(manager);
  check.resolve();
  await restored;
  expect(manager.snapshot).toMatchObject({ kind: "authorizing" });
  await manager.cancelSignIn();
  // The rejected token was cleared behind the running attempt, so cancelling leads to the expired
  // state, not to the offline one before it.
  expect([manager.snapshot, world.session]).toEqual([anonymous("token-expired"), undefined]);
});

test("a newer session is kept when the check of the stored one ends", async () => {
  const { manager, world, block } = prepare(stored);
  world.userInfo = unauthorized;
  const check = block("old");
  const restored = manager.restore();
  // The check must have picked up its "unauthorized" answer before the next line replaces it.
  await vi.waitFor(() => expect(manager.snapshot).toEqual(offline));
  world.userInfo = ok(profile);
  await manager.completeSignIn(begin(manager));
  check.resolve();
  await restored;
  expect([manager.snapshot, world.session!.accessToken]).toEqual([verified, "new"]);
});

test("an organisation's sign-on continues in the browser, and only its own callback completes it, once", async () => {
  const { manager, client } = prepare();
  await manager.restore();
  const opened = vi.fn(async (_: string) => {});
  const saml = begin(manager);
  // The attempt is still in the sign-in window, so a callback from the browser isn't accepted even
  // with the right state.
  expect(manager.completeBrowserSignIn(saml)).toBeUndefined();
  await manager.openSignInInBrowser("https://login.firm.example/", "saml", opened);
  expect(opened).toHaveBeenLastCalledWith("https://login.firm.example/");
  await manager.cancelSignIn();
  expect(manager.completeBrowserSignIn(saml)).toBeUndefined();

  const first = begin(manager);
  await manager.openSignInInBrowser("https://login.firm.example/", "oidc", opened);
  // OpenID Connect starts a new attempt with its own state, so the callback must come from the
  // address that was opened, not from `first`.
  const callback = callbackOf(opened.mock.lastCall![0]);
  expect([first, saml].map((foreign) => manager.completeBrowserSignIn(foreign))).toEqual([undefined, undefined]);
  const completion = manager.completeBrowserSignIn(callback);
  expect(manager.completeBrowserSignIn(callback)).toBeUndefined();
  expect([await completion, manager.snapshot, client.exchangeCode.mock.calls.length]).toEqual([ok(), verified, 1]);

  // A signed-in user would return to the account, and the reason for the failure wouldn't appear
  // in the state.
  await manager.signOut();
  begin(manager);
  await manager.openSignInInBrowser("https://login.firm.example/", "saml", () =>
    Promise.reject(new Error("no browser")),
  );
  expect(manager.snapshot).toEqual(anonymous("browser-open-failed"));
});
