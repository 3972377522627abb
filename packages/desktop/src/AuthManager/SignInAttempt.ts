import type { AuthState } from "@zorvy/desktop-ipc";
import type { Result } from "@zorvy/utils";
import type { AuthConfig } from "../config/AuthConfig.ts";
import { buildAuthorizeUrl, type Device } from "./authorization/buildAuthorizeUrl.ts";
import { createOAuthState, createPkce } from "./authorization/pkce.ts";
import type { SignInFailure } from "./SignInFailure.ts";

/** One way through the pages of the account service, with the secrets that nobody else may finish it with. */
export class SignInAttempt {
  phase: Extract<AuthState, { kind: "authorizing" }>["phase"] = "loading";
  /** Set once a callback has been taken. There is no second one. */
  completion: Promise<Result<undefined, SignInFailure>> | undefined;
  /** Ends its requests. */
  readonly controller = new AbortController();
  readonly state = createOAuthState();
  readonly codeVerifier: string;
  readonly authorizeUrl: string;

  /** Throws when the build's values make no address to sign in at. */
  constructor(
    readonly entryPoint: string,
    config: AuthConfig,
    device: Device,
  ) {
    const { codeVerifier, codeChallenge } = createPkce();
    this.codeVerifier = codeVerifier;
    this.authorizeUrl = buildAuthorizeUrl(config, { ...device, state: this.state, codeChallenge }).href;
  }
}
