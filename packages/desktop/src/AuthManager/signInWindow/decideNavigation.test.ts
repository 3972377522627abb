/*
 * Tabulates the verdicts of `decideNavigation` for the address that a window starts with and for
 * those that its pages navigate to later. The rows mostly differ from an accepted address in one
 * detail, such as the scheme, port, user name or path.
 */
import { expect, test } from "vitest";
import { testAuthConfig as config } from "../../config/testing/testAuthConfig.ts";
import { CLOSE_URL, decideNavigation } from "./decideNavigation.ts";

const authorize = "https://oauth.example.org/authorize?state=1";
/**
 * Takes pairs rather than an object, so that a row can repeat a parameter.
 */
const organisation = (...parameters: [string, string][]) =>
  `https://login.firm.example/?${new URLSearchParams([["SAMLRequest", "x"], ...parameters])}`;
const commit = "https://id.example.org/auth/sso/commit?id=1";
const oidcCommit = "https://id.example.org/auth/sso/oidc_commit?id=1";

// The same path on another host isn't a valid start, nor is `CLOSE_URL`, although it is accepted
// later.
test.each([
  [authorize, "allow"],
  ["https://id.example.org/authorize", "failure"],
  [CLOSE_URL, "failure"],
])("the window may start at %s: %s", (address, kind) => {
  expect(decideNavigation(config, address, { isFirst: true }).kind).toBe(kind);
});

// `RelayState` has to go with the SAML commit address and `retpath` with the OIDC one. Swapping,
// combining or repeating them is a failure, even though each address is valid by itself.
test.each([
  [authorize, "allow"],
  ["https://id.example.org/password", "allow"],
  ["https://sso.id.example.org/prepare", "allow"],
  ["https://sign-on.example.org/sync?a=1", "allow"],
  ["https://sign-on.example.org/other", "failure"],
  [CLOSE_URL, "cancel"],
  [CLOSE_URL.slice(0, -1), "failure"],
  ["zorvy://authorization/?code=1&state=2", "callback"],
  ["zorvy://authorization/other?code=1", "failure"],
  ["http://id.example.org/password", "failure"],
  ["https://id.example.org:8443/password", "failure"],
  ["https://user@id.example.org/password", "failure"],
  ["https://elsewhere.example/", "failure"],
  [`https://id.example.org/${"a".repeat(8192)}`, "failure"],
  [organisation(["RelayState", commit]), "saml"],
  [organisation(["retpath", oidcCommit]), "oidc"],
  [organisation(["RelayState", oidcCommit]), "failure"],
  [organisation(["RelayState", commit], ["retpath", oidcCommit]), "failure"],
  [organisation(["RelayState", commit], ["RelayState", commit]), "failure"],
  [organisation(["RelayState", `${commit}#part`]), "failure"],
  [organisation(["RelayState", "https://elsewhere.example/auth/sso/commit"]), "failure"],
  [organisation(["RelayState", "commit"]), "failure"],
  [organisation(["RelayState", commit]).replace("https", "http"), "failure"],
])("a page that navigates to %s: %s", (address, expected) => {
  const verdict = decideNavigation(config, address);
  // Replaces "external" by its protocol, so that the table can tell SAML from OIDC.
  expect(verdict.kind === "external" ? verdict.protocol : verdict.kind).toBe(expected);
});
