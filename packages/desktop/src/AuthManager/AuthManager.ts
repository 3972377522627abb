import type { AuthState } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";
import { err, exclusiveRunner, ok, type Result, toError } from "@zorvy/utils";
import type { AuthConfig } from "../config/AuthConfig.ts";
import type { AccountSession } from "./AccountSession.ts";
import { OAuthClient } from "./accountService/OAuthClient.ts";
import type { SignInDevice } from "./authorization/buildAuthorizeUrl.ts";
import { parseAuthorizationCallback } from "./authorization/parseAuthorizationCallback.ts";
import type { CredentialStorage } from "./CredentialStorage.ts";
import { SignInAttempt } from "./SignInAttempt.ts";
import type { SignInFailure } from "./SignInFailure.ts";
import type { SignOnProtocol } from "./signInWindow/signOnProtocolOf.ts";

export interface AuthManagerOptions {
  config: AuthConfig;
  device: SignInDevice;
  storage: CredentialStorage;
  client?: Pick<OAuthClient, "exchangeCode" | "getUserInfo">;
  /** In milliseconds since 1970. */
  now?: () => number;
}

type Outcome = Result<undefined, SignInFailure>;
type Account = Exclude<AuthState, { kind: "authorizing" | "unavailable" }>;

const NO_SESSION = { TAMPERED: "storage-tampered", CONFIG_MISMATCH: "invalid-config" } as const;

/**
 * Holds the signed-in account, and runs at most one sign-in attempt. It has no user interface: subscribers show its
 * state, and report what happens in the pages of the account service.
 */
export class AuthManager {
  readonly #config: AuthConfig;
  readonly #device: SignInDevice;
  readonly #storage: CredentialStorage;
  readonly #client: NonNullable<AuthManagerOptions["client"]>;
  readonly #now: () => number;
  readonly #listeners = new Set<(state: AuthState) => void>();
  /** Changes the stored session and the one in memory together, so that both always belong to the same account. */
  readonly #changeSession = exclusiveRunner();
  /** The current account, regardless of a running sign-in attempt. */
  #account: Account = { kind: "restoring" };
  #session: AccountSession | undefined;
  #attempt: SignInAttempt | undefined;
  readonly #restoreController = new AbortController();
  #restoring: Promise<Outcome> | undefined;
  #signingOut: Promise<Outcome> | undefined;
  #isVerifyingStoredSession = false;

  constructor({ config, device, storage, client = new OAuthClient(config), now = Date.now }: AuthManagerOptions) {
    this.#config = config;
    this.#device = device;
    this.#storage = storage;
    this.#client = client;
    this.#now = now;
  }

  get snapshot(): AuthState {
    if (!this.#attempt) return structuredClone(this.#account);
    const { entryPoint, phase } = this.#attempt;
    return { kind: "authorizing", entryPoint, phase };
  }

  /** Whether the account service is still checking the session of the previous run. */
  get isVerifyingStoredSession(): boolean {
    return this.#isVerifyingStoredSession;
  }

  /** The token of the signed-in user, whether or not the account service has confirmed it. */
  get authenticatedAccessToken(): string | null {
    return this.snapshot.kind === "authenticated" ? (this.#session?.accessToken ?? null) : null;
  }

  /** Like `authenticatedAccessToken`, but `null` until the account service has confirmed the session. */
  get verifiedAccessToken(): string | null {
    const state = this.snapshot;
    return state.kind === "authenticated" && state.verification === "verified" ? this.authenticatedAccessToken : null;
  }

  /** Calls `listener` after every change. Returns the function that unsubscribes it. */
  subscribe(listener: (state: AuthState) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /**
   * Restores the session of the previous run. It is valid immediately; the account service checks it in the background.
   */
  restore(): Promise<Outcome> {
    return (this.#restoring ??= this.#restore());
  }

  /** Returns the address at which the user signs in. */
  startSignIn(entryPoint: string): Result<string, SignInFailure> {
    if (this.#signingOut) return err("sign-out-in-progress");
    if (this.#account.kind === "restoring") return err("restore-in-progress");
    if (this.#attempt) return err("already-authorizing");
    const attempt = this.#createAttempt(entryPoint);
    if (!attempt) return err(this.#endAttempt("invalid-config"));
    this.#attempt = attempt;
    this.#announce();
    return ok(attempt.authorizeUrl);
  }

  /** Reports that the page of the account service is visible. */
  markIdoraLoaded(): boolean {
    if (this.#attempt?.phase !== "loading") return false;
    this.#enterPhase(this.#attempt, "idora");
    return true;
  }

  /** Continues the sign-in in the user's own browser, for users who sign in through their organisation. */
  async openSignInInBrowser(
    url: string,
    protocol: SignOnProtocol,
    open: (url: string) => Promise<unknown>,
  ): Promise<void> {
    const earlier = this.#attempt;
    if (earlier?.phase !== "loading" && earlier?.phase !== "idora") return;
    // OpenID Connect must end in the browser that it began in, so the whole attempt restarts there.
    const attempt = protocol === "oidc" ? this.#createAttempt(earlier.entryPoint) : earlier;
    if (!attempt) return void this.#endAttempt("invalid-config");
    if (attempt !== earlier) earlier.controller.abort();
    this.#attempt = attempt;
    this.#enterPhase(attempt, "browser");
    try {
      await open(protocol === "oidc" ? attempt.authorizeUrl : url);
    } catch {
      if (attempt === this.#attempt && !attempt.completion) this.#endAttempt("browser-open-failed");
    }
  }

  /** Completes the sign-in with the address that the sign-in window was redirected to. */
  async completeSignIn(callback: string): Promise<Outcome> {
    const attempt = this.#attempt;
    if (!attempt || attempt.completion) return err("callback-invalid");
    return (attempt.completion = this.#complete(attempt, callback));
  }

  /**
   * Completes the sign-in with an address opened by the user's browser. Returns `undefined` if the address doesn't
   * belong to the running attempt, as any program can open one.
   */
  completeBrowserSignIn(callback: string): Promise<Outcome> | undefined {
    const attempt = this.#attempt;
    if (attempt?.phase !== "browser" || attempt.completion) return;
    if (parseAuthorizationCallback(callback, this.#config.redirectUri, attempt.state).kind === "invalid") return;
    return this.completeSignIn(callback);
  }

  /** Ends the attempt because its pages failed. */
  failSignIn(failure: SignInFailure): SignInFailure {
    return this.#attempt ? this.#endAttempt(failure) : "cancelled";
  }

  /** Restores the previous state immediately. Resolves when the disk is up to date as well. */
  async cancelSignIn(): Promise<Outcome> {
    const attempt = this.#attempt;
    if (!attempt) return ok();
    this.#endAttempt("cancelled");
    const outcome = await attempt.completion;
    return !outcome || outcome.ok || outcome.error === "cancelled" ? ok() : outcome;
  }

  signOut(): Promise<Outcome> {
    return (this.#signingOut ??= this.#signOut().finally(() => {
      this.#signingOut = undefined;
    }));
  }

  async #restore(): Promise<Outcome> {
    const { signal } = this.#restoreController;
    const restored = await this.#storage.restore();
    if (signal.aborted) return err("cancelled");
    if (!restored.ok) {
      if (restored.error === "NOT_FOUND") return this.#settle({ kind: "anonymous" });
      // The file may be readable at the next start.
      if (restored.error === "UNAVAILABLE") return this.#refuse("storage-unavailable");
      return this.#clearSession(NO_SESSION[restored.error]);
    }
    const session = restored.payload;
    if (this.#isExpired(session)) return this.#clearSession("token-expired");
    this.#isVerifyingStoredSession = true;
    this.#takeSession(session, "offline");
    try {
      return await this.#verifyStoredSession(session, signal);
    } finally {
      this.#isVerifyingStoredSession = false;
      const state = this.snapshot;
      const isUnverified = state.kind === "authenticated" && state.verification === "offline";
      // Tells the listeners that the check has ended without a response.
      if (isUnverified && !signal.aborted) this.#announce();
    }
  }

  async #verifyStoredSession(session: AccountSession, signal: AbortSignal): Promise<Outcome> {
    const answer = await this.#client.getUserInfo(session.accessToken, signal);
    if (!answer.ok && answer.error.kind !== "unauthorized")
      return err(signal.aborted ? "cancelled" : answer.error.kind);
    return this.#changeSession(async () => {
      // The user has signed out or in again since, so the response concerns an old session.
      if (signal.aborted || session !== this.#session) return err("cancelled");
      if (!answer.ok || this.#isExpired(session)) return this.#clearSession("token-expired");
      const verified = { ...session, profile: answer.payload, verifiedAt: this.#now() };
      const stored = await this.#storage.commit(verified);
      if (signal.aborted) return err("cancelled");
      return stored.ok ? this.#takeSession(verified, "verified") : err("storage-unavailable");
    });
  }

  async #complete(attempt: SignInAttempt, callback: string): Promise<Outcome> {
    const session = await this.#requestSession(attempt, callback);
    return this.#changeSession(async () => {
      if (attempt !== this.#attempt) return err("cancelled");
      if (!session.ok) return err(this.#endAttempt(session.error));
      const stored = await this.#storage.commit(session.payload);
      if (attempt !== this.#attempt) {
        const undone = await (this.#session ? this.#storage.commit(this.#session) : this.#storage.clear());
        return err(undone.ok ? "cancelled" : "storage-unavailable");
      }
      if (!stored.ok) return err(this.#endAttempt("storage-unavailable"));
      this.#attempt = undefined;
      return this.#takeSession(session.payload, "verified");
    });
  }

  /** Exchanges the callback of the account service for a session. */
  async #requestSession(attempt: SignInAttempt, address: string): Promise<Result<AccountSession, SignInFailure>> {
    const callback = parseAuthorizationCallback(address, this.#config.redirectUri, attempt.state);
    if (callback.kind === "invalid") {
      return err(callback.reason === "state-mismatch" ? "state-mismatch" : "callback-invalid");
    }
    if (callback.kind === "oauth-error") {
      return err(callback.code === "access_denied" ? "cancelled" : "token-exchange-failed");
    }
    this.#enterPhase(attempt, "exchanging");
    const { signal } = attempt.controller;
    const token = await this.#client.exchangeCode(callback.code, attempt.codeVerifier, this.#device, signal);
    if (!token.ok) return err(token.error.kind);
    const { accessToken, expiresInSeconds } = token.payload;
    const expiresAt = expiresInSeconds && this.#now() + expiresInSeconds * 1000;
    if (expiresAt !== null && !Number.isSafeInteger(expiresAt)) return err("token-exchange-failed");
    const profile = await this.#client.getUserInfo(accessToken, signal);
    if (!profile.ok) return err(profile.error.kind === "unauthorized" ? "token-expired" : profile.error.kind);
    const session = { accessToken, expiresAt, profile: profile.payload, verifiedAt: this.#now() };
    return this.#isExpired(session) ? err("token-expired") : ok(session);
  }

  async #signOut(): Promise<Outcome> {
    this.#restoreController.abort();
    this.#attempt?.controller.abort();
    this.#attempt = undefined;
    await this.#restoring;
    // Runs after any write of a cancelled attempt.
    return this.#changeSession(() => this.#clearSession());
  }

  #createAttempt(entryPoint: string): SignInAttempt | undefined {
    try {
      return new SignInAttempt(entryPoint, this.#config, this.#device);
    } catch (error) {
      logger.error("Unable to begin a sign-in", "desktop", { error: toError(error) });
    }
  }

  /** Restores the state before the attempt. If the user isn't signed in, the account state holds the reason. */
  #endAttempt(failure: SignInFailure): SignInFailure {
    this.#attempt?.controller.abort();
    this.#attempt = undefined;
    if (failure !== "cancelled" && this.#account.kind !== "authenticated") {
      this.#account = { kind: "anonymous", reason: failure };
    }
    this.#announce();
    return failure;
  }

  #enterPhase(attempt: SignInAttempt, phase: SignInAttempt["phase"]): void {
    attempt.phase = phase;
    this.#announce();
  }

  #isExpired({ expiresAt }: AccountSession): boolean {
    return expiresAt !== null && expiresAt <= this.#now();
  }

  #takeSession(session: AccountSession, verification: "offline" | "verified"): Outcome {
    this.#session = session;
    const { profile, expiresAt } = session;
    return this.#settle({ kind: "authenticated", profile, expiresAt, verification });
  }

  async #clearSession(failure?: SignInFailure): Promise<Outcome> {
    const cleared = await this.#storage.clear();
    this.#session = undefined;
    if (!cleared.ok) return this.#refuse("storage-unavailable");
    return failure ? this.#refuse(failure) : this.#settle({ kind: "anonymous" });
  }

  #refuse(reason: SignInFailure): Outcome {
    this.#settle({ kind: "anonymous", reason });
    return err(reason);
  }

  #settle(account: Account): Outcome {
    this.#account = account;
    this.#announce();
    return ok();
  }

  #announce(): void {
    for (const listener of this.#listeners) {
      try {
        listener(this.snapshot);
      } catch (error) {
        logger.error("Authorization state listener failed", "desktop", { error: toError(error) });
      }
    }
  }
}
