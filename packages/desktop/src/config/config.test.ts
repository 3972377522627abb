/*
 * Tests what the sign-in and formula server validators refuse, by matching part of the error
 * message. Each sign-in row replaces fields of testAuthConfig, which is valid by itself, so the
 * error comes from the row's change.
 */
import { expect, test } from "vitest";
import { type AuthConfig, validateAuthConfig } from "./AuthConfig.ts";
import { validateFormulaServer } from "./desktopConfig.ts";
import { testAuthConfig } from "./testing/testAuthConfig.ts";

test.each<[Partial<AuthConfig>, string]>([
  [{ clientId: " id" }, "client ID"],
  [{ idoraOrigin: "https://id.example.org/path" }, "bare HTTPS origin"],
  [{ cloudApiOrigin: "http://api.example.org" }, "bare HTTPS origin"],
  [{ ssoOrigin: "http://sign-on.example.org" }, "bare HTTPS origin"],
  [{ pageHosts: ["*.example.net", "example.org, MAP * 127.0.0.1"] }, "host name"],
  [{ redirectUri: "https://example.org" }, "custom URI"],
  [{ redirectUri: "product://authorization/?a=1" }, "custom URI"],
  [{ scopes: ["a", "a"] }, "unique"],
  [{ scopes: ["a b"] }, "whitespace-free"],
])("refuses a sign-in with %j", (change, message) => {
  // The same HTTP address that a row above refuses in production is accepted here, since only the
  // Cloud API of a testing environment may be unencrypted.
  expect(() =>
    validateAuthConfig({ ...testAuthConfig, cloudApiOrigin: "http://api.example.org", environment: "testing" }),
  ).not.toThrow();
  expect(() => validateAuthConfig({ ...testAuthConfig, ...change })).toThrow(message);
});

test.each([
  ["https://formulas.example.org", true],
  ["http://127.0.0.1:8080", true],
  ["http://formulas.example.org", false],
  ["https://formulas.example.org/path", false],
  ["formulas", false],
])("formula server %s: %j", (server, isAllowed) => {
  // "formulas" can't be parsed, so about:blank stands in for it, whose origin "null" never equals
  // the input.
  const validate = expect(() => validateFormulaServer(server));
  if (isAllowed) validate.not.toThrow();
  else validate.toThrow("bare https origin");
});
