/*
 * Checks the two configuration validators, starting from one valid example of each. A row of a
 * table replaces some fields of its example and names a part of the message that the refusal must
 * contain. The change is spread over the example at the top level only, so a row that touches a
 * nested object has to supply that object whole.
 */
import { expect, test } from "vitest";
import { type AuthConfig, validateAuthConfig } from "./AuthConfig.ts";
import { type UpdaterConfig, validateUpdaterConfig } from "./UpdaterConfig.ts";

const origin = "https://updates.example.org";
const updater: UpdaterConfig = {
  identity: { product: "product", edition: "public", version: "1.2.3" },
  allowedChannels: ["stable"],
  updateOrigin: origin,
  allowedUpdateOrigins: [origin, "https://*.cdn.example.org"],
  root: { keys: { a: "key" }, roles: { channel: { keyIds: ["a"], threshold: 1 } } },
};
/**
 * The keyring holds key a alone, so a role that names b refers to an unknown key.
 */
const role = (keyIds: string[], threshold = 1) => ({
  root: { keys: { a: "key" }, roles: { r: { keyIds, threshold } } },
});

test.each<[Partial<UpdaterConfig>, string]>([
  [{ identity: { ...updater.identity, version: "1.2.3-beta" } }, "major.minor.build"],
  [{ allowedChannels: [] }, "no channel allowlist"],
  [{ updateOrigin: "updates" }, "not a valid URL"],
  [{ updateOrigin: `${origin}/` }, "bare https origin"],
  [{ updateOrigin: "http://updates.example.org" }, "bare https origin"],
  [{ allowedUpdateOrigins: [] }, "no download origin allowlist"],
  [{ allowedUpdateOrigins: [origin, "https://*.Example.org"] }, "wildcard origin"],
  [{ allowedUpdateOrigins: [origin, "https://*.org/path"] }, "wildcard origin"],
  [{ allowedUpdateOrigins: [origin, origin] }, "duplicates"],
  [{ allowedUpdateOrigins: ["https://*.cdn.example.org", origin] }, "must be the first"],
  [role(["a"], 0), "positive integer"],
  [role(["a", "a"]), "same key twice"],
  [role(["a", "b"]), "not in the embedded keyring"],
])("refuses an updater with %j", (change, message) => {
  // The unchanged example has to pass first; otherwise a row could be satisfied by an error that
  // its change didn't cause.
  expect(() => validateUpdaterConfig(updater)).not.toThrow();
  expect(() => validateUpdaterConfig({ ...updater, ...change })).toThrow(message);
});

const auth: AuthConfig = {
  clientId: "id",
  oauthOrigin: "https://oauth.example.org/",
  idoraOrigin: "https://id.example.org",
  userInfoOrigin: "https://info.example.org",
  cloudApiOrigin: "https://api.example.org",
  redirectUri: "product://authorization/",
  origin: "product",
  scopes: ["login:info"],
  environment: "production",
};

test.each<[Partial<AuthConfig>, string]>([
  [{ clientId: " id" }, "client ID"],
  [{ idoraOrigin: "https://id.example.org/path" }, "bare HTTPS origin"],
  [{ cloudApiOrigin: "http://api.example.org" }, "bare HTTPS origin"],
  [{ redirectUri: "https://example.org" }, "custom URI"],
  [{ redirectUri: "product://authorization/?a=1" }, "custom URI"],
  [{ scopes: ["a", "a"] }, "unique"],
  [{ scopes: ["a b"] }, "whitespace-free"],
])("refuses a sign-in with %j", (change, message) => {
  // Plain HTTP for the cloud API is accepted when the environment is testing. The row with the
  // same address is refused because the example's own environment is production.
  expect(() =>
    validateAuthConfig({ ...auth, cloudApiOrigin: "http://api.example.org", environment: "testing" }),
  ).not.toThrow();
  expect(() => validateAuthConfig({ ...auth, ...change })).toThrow(message);
});
