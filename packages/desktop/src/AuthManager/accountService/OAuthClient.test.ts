/*
 * Checks OAuthClient through an injected fetch, without a network. clientOf builds a client with
 * one canned answer, and exchange and userInfo unwrap the result to its payload or error, so that
 * the tables can compare plain objects. The later tests cover lost connections, the time limit and
 * what reaches the log.
 */
import { logger } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { testAuthConfig as config } from "../../config/testing/testAuthConfig.ts";
import { OAuthClient } from "./OAuthClient.ts";

const device = { deviceId: "0f8b6c2e", deviceName: "Lumoko Scrivo" };
const token = { token_type: "bearer", access_token: "t" };
const person = { id: "1", login: "anna", client_id: config.clientId, psuid: "p", default_email: "anna@example.org" };

/**
 * Strings are sent as they are, to allow bodies that aren't JSON; objects are serialized. A new
 * Response is made for each call because a body can be read only once.
 */
const clientOf = (answer: object | string, init?: ResponseInit, environment = config.environment) => {
  const fetch = vi.fn(
    async (_: unknown, __?: RequestInit) =>
      new Response(typeof answer === "string" ? answer : JSON.stringify(answer), init),
  );
  return { fetch, client: new OAuthClient({ ...config, environment }, fetch) };
};
const exchange = async (client: OAuthClient) => {
  const result = await client.exchangeCode("c", "v", device);
  return result.ok ? result.payload : result.error;
};
const userInfo = async (client: OAuthClient) => {
  const result = await client.getUserInfo("t");
  return result.ok ? result.payload : result.error;
};

afterEach(() => void vi.restoreAllMocks());

// The refresh token and scope are accepted but don't reach the result. The form body keeps the
// order in which the client lists its members, and the space in the device name is encoded as a
// plus sign.
test("a code is exchanged for a token, and the token for a profile", async () => {
  const tokens = clientOf({ ...token, expires_in: 60, refresh_token: "r", scope: "login:info" });
  expect(await exchange(tokens.client)).toEqual({ accessToken: "t", expiresInSeconds: 60 });
  const [url, request] = tokens.fetch.mock.calls[0]!;
  expect(String(url)).toBe("https://oauth.example.org/token");
  expect([request!.method, String(request!.body)]).toEqual([
    "POST",
    "grant_type=authorization_code&code=c&client_id=client&device_id=0f8b6c2e&device_name=Lumoko+Scrivo&code_verifier=v",
  ]);
  const people = clientOf(person);
  expect(await userInfo(people.client)).toEqual({ id: "1", name: "anna", email: "anna@example.org" });
  expect(people.fetch.mock.calls[0]![1]!.headers).toEqual({ Accept: "application/json", Authorization: "OAuth t" });
});

const invalid = { kind: "token-exchange-failed", reason: "invalid-response" };

// The first four rows have status 200 and fail on content: the token type is case-sensitive,
// id_token is an unknown member, a lifetime must be at least 1, and HTML isn't JSON. The others
// fail on status, so even a valid token is refused with 302. An error code is reported only if the
// body holds one.
test.each<[object | string, ResponseInit, object]>([
  [{ ...token, token_type: "Bearer" }, {}, invalid],
  [{ ...token, id_token: "x" }, {}, invalid],
  [{ ...token, expires_in: 0 }, {}, invalid],
  ["<html>", {}, invalid],
  [{ error: "invalid_grant" }, { status: 400 }, { reason: "http", status: 400, oauthError: "invalid_grant" }],
  ["<html>", { status: 400 }, { reason: "http", status: 400 }],
  [token, { status: 302 }, { reason: "http", status: 302 }],
])("no token is returned for %j with %j", async (answer, init, failure) => {
  expect(await exchange(clientOf(answer, init).client)).toEqual({ kind: "token-exchange-failed", ...failure });
});

// Names are tried in the order real name, display name, first and last name, login. An empty first
// name leaves no leading space. A picture needs is_avatar_empty to be exactly false; a missing
// flag counts as no picture.
test.each<[object, object]>([
  [{ first_name: "", last_name: "Иванова" }, { name: "Иванова" }],
  [{ first_name: "Анна", last_name: "Иванова" }, { name: "Анна Иванова" }],
  [{ real_name: "Анна", display_name: "A" }, { name: "Анна" }],
  [{ default_avatar_id: "0/1-2" }, { name: "anna" }],
  [{ default_avatar_id: "0/1-2", is_avatar_empty: true }, { name: "anna" }],
  [
    { default_avatar_id: "0/1-2", is_avatar_empty: false },
    { name: "anna", avatarUrl: "https://avatars.example.org/get-lmpic/0/1-2/islands-200" },
  ],
])("the profile of an account with %j has %j", async (details, expected) => {
  const result = await userInfo(clientOf({ ...person, ...details }).client);
  expect(result).toEqual({ id: "1", email: "anna@example.org", ...expected });
});

const invalidInfo = { kind: "user-info-failed", reason: "invalid-response" };

// Each row overrides members of a valid person. The foreign client_id passes the schema and is
// refused by the comparison after it; the next four rows break the schema, such as 33 addresses
// where 32 are allowed. 401 has its own kind, apart from other statuses.
test.each<[object, ResponseInit, object]>([
  [{ client_id: "other" }, {}, invalidInfo],
  [{ birthday: "2001-2-3" }, {}, invalidInfo],
  [{ emails: Array(33).fill("a") }, {}, invalidInfo],
  [{ default_avatar_id: "../1" }, {}, invalidInfo],
  [{ more: 1 }, {}, invalidInfo],
  [{}, { status: 401 }, { kind: "unauthorized" }],
  [{}, { status: 503 }, { kind: "user-info-failed", reason: "http", status: 503 }],
])("no profile is returned for %j with %j", async (details, init, failure) => {
  expect(await userInfo(clientOf({ ...person, ...details }, init).client)).toEqual(failure);
});

test("a missing or incomplete response is reported as a network failure", async () => {
  const network = { kind: "network-unavailable" };
  const away = new OAuthClient(config, () => Promise.reject(new TypeError("fetch failed")));
  expect([await exchange(away), await userInfo(away)]).toEqual([network, network]);
  // The headers arrive with status 200, and the failure comes only when the body is read.
  const body = new ReadableStream({ pull: (controller) => controller.error(new Error("broken")) });
  const broken = new OAuthClient(config, async () => new Response(body));
  expect(await userInfo(broken)).toEqual(network);

  // A signal that is already aborted stands for an expired time limit, so the test doesn't wait 15
  // seconds.
  const timeout = vi.spyOn(AbortSignal, "timeout").mockImplementation(() => AbortSignal.abort());
  // Without the abort, the empty response would be reported as invalid-response instead of a
  // network failure.
  const silent = new OAuthClient(config, async (_, init) => {
    init!.signal!.throwIfAborted();
    return new Response();
  });
  expect([await exchange(silent), timeout.mock.lastCall]).toEqual([network, [15_000]]);
});

test("the log of the testing environment has the responses, but no secrets", async () => {
  const info = vi.spyOn(logger, "info").mockImplementation(() => {});
  const headers = { "Set-Cookie": "secret", Location: "zorvy:secret", "X-Request": "7" };
  // The last two bodies are logged by length only: the bare word has 6 characters, and the JSON
  // string has 8 with its quotes, as it isn't an object.
  const answers = [{ ...token, access_token: "secret", code: "secret", scope: "login:info" }, "secret", '"secret"'];
  for (const answer of answers) await exchange(clientOf(answer, { headers }, "testing").client);
  await userInfo(clientOf({ ...person, access_token: "secret" }, {}, "testing").client);
  // This client keeps the default environment and adds no entry, hence four entries for five
  // requests.
  await exchange(clientOf(token).client);
  // The client doesn't wait for its log entries, so they can arrive after the result.
  await vi.waitFor(() => expect(info).toHaveBeenCalledTimes(4));
  expect(JSON.stringify(info.mock.calls)).not.toContain("secret");
  expect(info.mock.calls.map(([, , options]) => (options!.additional as any).body)).toEqual([
    { token_type: "bearer", scope: "login:info", withheld: ["access_token", "code"] },
    { length: 6 },
    { length: 8 },
    { ...person, withheld: ["access_token"] },
  ]);
});
