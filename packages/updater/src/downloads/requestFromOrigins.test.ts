/*
 * Checks which addresses `requestFromOrigins` accepts, with a fake `fetch` instead of a network.
 * `follow` plays a chain of redirects and returns the final address or the reason for the refusal,
 * so that the table can compare both as strings.
 */
import { expect, test } from "vitest";
import { requestFromOrigins } from "./requestFromOrigins.ts";

const origin = "https://updates.example.org";
const allowedUpdateOrigins = [origin, "https://files.example.org:8443", "https://*.cdn.example.net"];

/** Requests an address, and redirects to the other ones in turn. */
async function follow(first: string, ...locations: string[]): Promise<string> {
  const asked: string[] = [];
  const fetch = async (url: string) => {
    asked.push(url);
    const location = locations.shift();
    // A constructed `Response` has an empty `url`, so relative locations such as `b` are resolved
    // against the address that was requested.
    return location === undefined ? new Response() : new Response(null, { status: 302, headers: { location } });
  };
  try {
    return (await requestFromOrigins(first, { fetch, allowedUpdateOrigins }, {})).finalUrl;
  } catch (error) {
    const { redirectReason, redirectCount } = (error as { failure: Record<string, unknown> }).failure;
    // A refusal after n followed redirects means n + 1 requests: with six redirects to `/a`, the
    // count is 5 and six addresses were asked. A refused first address must not be requested at
    // all.
    expect(asked).toHaveLength(first.startsWith(origin) ? Number(redirectCount) + 1 : 0);
    return `${redirectReason}`;
  }
}

test.each([
  [["/a"], `${origin}/a`],
  [["https://files.example.org:8443/a", "b"], "https://files.example.org:8443/b"],
  [["https://x.cdn.example.net/a?token=1"], "https://x.cdn.example.net/a?token=1"],
  [["https://cdn.example.net/a"], "origin"],
  [["https://x.cdn.example.net:8443/a"], "origin"],
  [["https://xcdn.example.net/a"], "origin"],
  [["https://files.example.org/a"], "origin"],
  [["http://updates.example.org/a"], "insecureProtocol"],
  [["https://me@updates.example.org/a"], "credentials"],
  [["\\\\elsewhere.example.org\\a"], "invalidUrl"],
  [[`/${"a".repeat(2048)}`], "invalidUrl"],
  [Array(5).fill("/a"), `${origin}/a`],
  [Array(6).fill("/a"), "redirectLimit"],
])("a request that is redirected to %j ends with %s", async (locations, end) => {
  expect(await follow(`${origin}/first`, ...locations)).toBe(end);
});

test("the first address must have the update origin", async () => {
  // This origin is allowed as the target of a redirect, but isn't the first in the list.
  expect(await follow("https://x.cdn.example.net/a")).toBe("origin");
  await expect(
    requestFromOrigins(origin, { fetch: async () => new Response(), allowedUpdateOrigins: [] }, {}),
  ).rejects.toMatchObject({ failure: { redirectReason: "origin" } });
});
