/*
 * Checks that `requestSmartServices` rejects with the expected message when the server fails,
 * answers badly or has an unacceptable origin. The cases share one running server, and each row
 * overrides either its answer or the context of the request.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { TestServices } from "../testing/TestServices.ts";
import { requestSmartServices } from "./requestSmartServices.ts";

let services: TestServices;

beforeAll(async () => {
  services = await new TestServices().start();
});
afterAll(() => services.close());

it.each([
  ["an error status", { fault: 503 }, {}, "Smart services request failed"],
  ["a malformed response", { data: 5 }, {}, "Invalid smart services response"],
  ["a missing response", { fault: "silence" }, {}, "timeout"],
  ["a refused connection", {}, { origin: "https://127.0.0.1:1" }, "fetch failed"],
  ["an address without https", {}, { origin: "http://services.example" }, "Invalid smart services origin"],
  ["an address with a path", {}, { origin: "https://services.example/" }, "Invalid smart services origin"],
])("a request fails quickly because of %s", async (_, answer, context, message) => {
  // Resets the shared server first, because a `fault` left by the preceding row would otherwise
  // decide this one.
  Object.assign(services, { data: {}, fault: undefined, ...answer });
  // This signal is never aborted, so the silent server can only be ended by the request's own
  // timeout.
  const { signal } = new AbortController();
  const request = requestSmartServices({ origin: services.origin, uid: "1", tld: "near", ...context }, signal);
  await expect(request).rejects.toThrow(message);
});
