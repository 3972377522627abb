import { createHash, randomBytes } from "node:crypto";
import { VError } from "@zorvy/utils";

/** Proves that the client that exchanges a code is the one that requested it (RFC 7636, method S256). */
export interface Pkce {
  /** Secret until the code is exchanged. */
  codeVerifier: string;
  codeChallenge: string;
}

/** Returns 43 random characters. A callback is only accepted if it contains the same ones. */
export function createOAuthState(): string {
  return randomBytes(32).toString("base64url");
}

export function createPkce(codeVerifier = createOAuthState()): Pkce {
  if (!/^[\w.~-]{43,128}$/.test(codeVerifier)) {
    throw new VError("PKCE verifier must contain 43 to 128 unreserved characters");
  }
  return { codeVerifier, codeChallenge: createHash("sha256").update(codeVerifier).digest("base64url") };
}
