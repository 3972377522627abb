/*
 * Checks both ends of the browser round trip: the address that starts a sign-in and the parsing of
 * the callback that finishes it. One random state, made when the module loads, is shared by the
 * request and the callbacks, so a callback matches unless its row changes the state. The code
 * challenge comes from a fixed verifier and can therefore be compared literally.
 */
import { expect, test } from "vitest";
import { testAuthConfig as config } from "../../config/testing/testAuthConfig.ts";
import { buildAuthorizeUrl } from "./buildAuthorizeUrl.ts";
import { parseAuthorizationCallback } from "./parseAuthorizationCallback.ts";
import { createOAuthState, createPkce } from "./pkce.ts";

const state = createOAuthState();
// The example of RFC 7636.
const { codeChallenge } = createPkce("dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk");
const request = { state, codeChallenge, deviceId: "0f8b6c2e", deviceName: "Lumoko Scrivo" };

test("the authorisation request can only be completed by its own attempt", () => {
  expect(codeChallenge).toBe("E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM");
  expect(() => createPkce("short")).toThrow("43 to 128");
  expect(createOAuthState()).not.toBe(state);
  expect(buildAuthorizeUrl(config, request).href).toBe(
    "https://oauth.example.org/authorize?response_type=code&client_id=client&device_id=0f8b6c2e" +
      "&device_name=Lumoko+Scrivo&redirect_uri=zorvy%3A%2F%2Fauthorization%2F&scope=login%3Ainfo+login%3Aemail" +
      `&state=${state}&code_challenge=${codeChallenge}&code_challenge_method=S256&origin=product`,
  );
});

// Each change is merged over a valid request, so one rule is broken at a time. The padded
// challenge has 44 characters instead of 43, and "12345" is one short of the minimum of 6. The
// Cyrillic ID is long enough, but isn't ASCII.
test.each([
  [{ state: "short" }, "OAuth state"],
  [{ codeChallenge: `${codeChallenge}=` }, "code challenge"],
  [{ deviceId: "12345" }, "device ID"],
  [{ deviceId: "компьютер" }, "device ID"],
  [{ deviceName: "n".repeat(101) }, "device name"],
])("%j is refused as a request", (change, message) => {
  expect(() => buildAuthorizeUrl(config, { ...request, ...change })).toThrow(message);
});

const right = `state=${state}`;
const denied = { kind: "oauth-error", code: "access_denied" };

// A plain string stands for the reason of an `invalid` result. A bare `#` passes because
// `URL.hash` is then empty. The last row has 8192 characters in its code alone, so the whole
// address exceeds the limit.
test.each<[string, object | string]>([
  [`?code=c&${right}&cid=1`, { kind: "success", code: "c" }],
  [`?error=access_denied&${right}`, denied],
  [`?error=access_denied&error_description=No&${right}`, { ...denied, description: "No" }],
  [`?code=c&${right}#`, { kind: "success", code: "c" }],
  [`?code=c&${right}#part`, "fragment-present"],
  [`other?code=c&${right}`, "redirect-mismatch"],
  [`?code=c&${right}&iss=x`, "unexpected-parameter"],
  [`?code=c&${right}&${right}`, "duplicate-parameter"],
  ["?code=c", "missing-state"],
  [`?error=access_denied&state=${codeChallenge}`, "state-mismatch"],
  [`?code=c&error=e&${right}`, "ambiguous-response"],
  [`?code=c&error_description=No&${right}`, "ambiguous-response"],
  [`?code=&${right}`, "missing-result"],
  [`?error=&${right}`, "missing-result"],
  [`?${right}`, "missing-result"],
  [`?code=${"c".repeat(8192)}&${right}`, "malformed-url"],
])("the result is read from a callback with %s", (rest, expected) => {
  const result = typeof expected === "string" ? { kind: "invalid", reason: expected } : expected;
  // `toEqual` ignores members that are `undefined`, so `denied` needn't mention `description`.
  expect(parseAuthorizationCallback(`zorvy://authorization/${rest}`, config.redirectUri, state)).toEqual(result);
});
