/*
 * Follows a session from the address of the web page into `SessionStore`, through a switch to
 * another document and through the renewal of an expired token. The first tests pass plain values
 * between the parser, the store and the switch. The last one sends requests to a simulated server,
 * with a client that reads its token from the store for each request and calls the renewal when
 * the token is rejected.
 */
import { logger } from "@zorvy/signals";
import { expect, it, vi } from "vitest";
import { createSessionApiClient } from "../requests/SessionApiClient.ts";
import { TestSessionServer } from "../testing/TestSessionServer.ts";
import { createAccessRenewal } from "./createAccessRenewal.ts";
import { RuntimeSessionInitialization } from "./RuntimeSessionInitialization.ts";
import { readSessionStartParameters } from "./readSessionStartParameters.ts";
import { SessionStore } from "./SessionStore.ts";

const pellix = { url: "/push", service: "zorvy", user: "7", sign: "s", ts: "1" };
const session = { sessionId: "s1", userId: 7, permissions: { edit: true }, resourceName: "a.docx", pellix };
const address = `?${new URLSearchParams({
  token: "secret",
  json: JSON.stringify(session),
  type: "DOCUMENT",
  ttl: "1798340000000",
  "request-path": "docs/a",
  mode: "WOPI_VIEW",
  ui: "ru",
})}`;

// The store ignores the mode in the address and uses "WOPI_EDIT". It splits the session: `pellix`
// and `resourceName` get their own properties and the permissions are dropped, which leaves only
// the two ids.
it("the session store starts with the parameters in the address of the web page", () => {
  const store = new SessionStore();
  store.applyInitParams(readSessionStartParameters(address));
  expect(store).toMatchObject({
    token: "secret",
    tokenTtl: 1_798_340_000_000,
    requestPath: "docs/a",
    mode: "WOPI_EDIT",
    timeline: -1,
    uiLocale: "ru",
    resourceName: "a.docx",
    pellix,
  });
  expect(store.session).toEqual({ sessionId: "s1", userId: 7 });

  store.timeline = 4;
  // The session id is still "s1", so the timeline stays 4. Only the change to "s2" resets it to
  // -1.
  store.setSession({ ...session, userId: 8 });
  expect([store.timeline, store.userId]).toEqual([4, 8]);
  store.setSession({ ...session, sessionId: "s2" });
  expect(store.timeline).toBe(-1);

  // An address without a session clears what the previous one has left. The missing expiry is read
  // as 0.
  store.applyInitParams(readSessionStartParameters("?ui=en"), "again");
  expect([store.isSessionInitialized, store.pellix, store.resourceName, store.tokenTtl]).toEqual([
    false,
    undefined,
    undefined,
    0,
  ]);
  expect(store.reinitializationId).toBe("again");
});

it("a malformed session in the address is rejected", () => {
  // Text that isn't JSON fails in the parser. Valid JSON with missing or mistyped fields fails in
  // the schema, with a different error.
  expect(() => readSessionStartParameters("?json={")).toThrow(SyntaxError);
  expect(() => readSessionStartParameters('?json={"userId":"7"}')).toThrow("incomplete");
});

it("a switch to another session can be consumed once, and completed only with its own id", () => {
  const change = new RuntimeSessionInitialization();
  expect([change.consume(), change.hasPending]).toEqual([undefined, false]);
  const id = change.begin(readSessionStartParameters(address));
  expect(() => change.begin(readSessionStartParameters(""))).toThrow("already active");
  // This has no effect, because a switch can become ready only after its parameters have been
  // consumed.
  change.markReady(id);
  expect([change.hasPending, change.isReady(id)]).toEqual([true, false]);
  const { transactionId, params } = change.consume()!;
  // The nested object is frozen separately, since `Object.freeze` doesn't reach into nested
  // objects.
  expect([transactionId, Object.isFrozen(params.session!.pellix)]).toEqual([id, true]);
  expect(() => change.consume()).toThrow("already consumed");
  change.markReady("other");
  expect(change.isReady(id)).toBe(false);
  change.markReady(id);
  expect([change.isReady(id), change.isReady("other")]).toEqual([true, false]);
  // A different id is ignored, so a late call for one switch can't end another.
  change.clear("other");
  expect(change.isReady(id)).toBe(true);
  change.clear(id);
  expect(change.isReady(id)).toBe(false);
});

it("an expired token is renewed once for all requests that need it", async () => {
  vi.spyOn(logger, "error").mockReturnValue();
  const server = new TestSessionServer();
  server.addDocument("docs/a");
  const joined = server.join("docs/a", { id: 7, name: "Anna", canEdit: true });
  const store = new SessionStore();
  // The expiry of 1 lies far in the past, which shows below that the renewal has replaced it.
  store.setAccess({ ...joined, tokenTtl: 1 });
  const options = { baseUrl: server.origin, customFetch: server.fetch, tokenProvider: () => store.token };
  const permissions = vi.fn();
  // This client gets no `renewAccess`. Otherwise a rejected renewal would wait for the renewal
  // that is already running, which is itself.
  const renewAccess = createAccessRenewal(createSessionApiClient(options), store, permissions);
  const client = createSessionApiClient({ ...options, renewAccess });
  server.expireTokens();
  // Both requests are rejected at about the same time and wait for the same promise, so the server
  // is asked for new access once.
  await Promise.all([client.session.ping("docs/a"), client.session.getUsers("docs/a")]);
  expect(server.asked.filter((name) => name === "retryAuth")).toHaveLength(1);
  expect(permissions).toHaveBeenCalledExactlyOnceWith({ edit: true, view: true, download: true });
  expect([store.token === joined.token, store.tokenTtl! > Date.now()]).toEqual([false, true]);
  // The server never issued this token, so the request fails with 401 instead of getting new
  // access.
  store.token = "guessed";
  await expect(client.session.ping("docs/a")).rejects.toMatchObject({ status: 401 });
});
