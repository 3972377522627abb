import type { AuthState } from "@zorvy/desktop-ipc";
import type { Result } from "@zorvy/utils";
import type { AuthConfig } from "../config/AuthConfig.ts";
import { buildAuthorizeUrl, type SignInDevice } from "./authorization/buildAuthorizeUrl.ts";
import { createOAuthState, createPkce } from "./authorization/pkce.ts";
import type { SignInFailure } from "./SignInFailure.ts";

/** One sign-in attempt, with the secrets that are needed to complete it. */
export class SignInAttempt {
  phase: Extract<AuthState, { kind: "authorizing" }>["phase"] = "loading";
  /** Set by the first callback. Further callbacks are refused. */
  completion: Promise<Result<undefined, SignInFailure>> | undefined;
  /** Aborts the requests of the attempt. */
  readonly controller = new AbortController();
  readonly state = createOAuthState();
  readonly codeVerifier: string;
  readonly authorizeUrl: string;

  /** Throws if the configuration of the build yields no valid address. */
  constructor(
    readonly entryPoint: string,
    config: AuthConfig,
    device: SignInDevice,
  ) {
    const { codeVerifier, codeChallenge } = createPkce();
    this.codeVerifier = codeVerifier;
    this.authorizeUrl = buildAuthorizeUrl(config, { ...device, state: this.state, codeChallenge }).href;
  }
}
