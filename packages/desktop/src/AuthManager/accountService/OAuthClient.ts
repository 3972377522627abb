/*
 * Turns two HTTP requests, code for token and token for profile, into typed results. Both go
 * through #ask, which adds the time limit and reduces a failed request to undefined, then through
 * the testing log, and their bodies are checked against strict schemas before anything is
 * returned. Every failure is a value with a kind, so callers branch on it instead of catching.
 */
import type { AccountProfile } from "@zorvy/desktop-ipc";
import { combineAbortSignals, err, ok, type Result } from "@zorvy/utils";
import * as v from "valibot";
import type { AuthConfig } from "../../config/AuthConfig.ts";
import { NetworkSystem } from "../../network/NetworkSystem.ts";
import type { SignInDevice } from "../authorization/buildAuthorizeUrl.ts";
import type { UserInfoResponse } from "./answers.ts";
import { oauthError, tokenResponse, userInfoResponse } from "./answers.ts";
import { logTestingResponse } from "./logTestingResponse.ts";

export interface AccessToken {
  accessToken: string;
  /** `null` if the token doesn't expire. */
  expiresInSeconds: number | null;
}

/** The request didn't reach the service, or its response was incomplete or too late. */
type NetworkFailure = { kind: "network-unavailable" };

/**
 * oauthError is present only if the body of the refusal matched the error schema.
 */
export type ExchangeFailure =
  | NetworkFailure
  | { kind: "token-exchange-failed"; reason: "http"; status: number; oauthError?: string }
  | { kind: "token-exchange-failed"; reason: "invalid-response" };

export type UserInfoFailure =
  | NetworkFailure
  /** The service doesn't accept the token, or no longer. */
  | { kind: "unauthorized" }
  | { kind: "user-info-failed"; reason: "http"; status: number }
  | { kind: "user-info-failed"; reason: "invalid-response" };

const TIME_LIMIT_MS = 15_000;
/**
 * The token response is logged by a list of permitted names, so a new or unexpected member is
 * withheld by default.
 */
const PUBLIC_TOKEN_MEMBERS = new Set(["token_type", "expires_in", "scope", "error"]);
const unavailable: NetworkFailure = { kind: "network-unavailable" };

/** Requests tokens and profiles from the account service. Its methods never throw. */
export class OAuthClient {
  readonly #config: AuthConfig;
  readonly #fetch: typeof NetworkSystem.fetch;

  /**
   * Tests pass their own fetch here.
   */
  constructor(config: AuthConfig, fetch = NetworkSystem.fetch) {
    this.#config = config;
    this.#fetch = fetch;
  }

  /**
   * The verifier must belong to the challenge that was sent in the authorize address of the same
   * attempt.
   */
  async exchangeCode(
    code: string,
    codeVerifier: string,
    { deviceId, deviceName }: SignInDevice,
    signal?: AbortSignal,
  ): Promise<Result<AccessToken, ExchangeFailure>> {
    const url = new URL("/token", this.#config.oauthOrigin);
    const body = new URLSearchParams({
      grant_type: "authorization_code",
      code,
      client_id: this.#config.clientId,
      device_id: deviceId,
      device_name: deviceName,
      code_verifier: codeVerifier,
    });
    const response = await this.#ask(url, { method: "POST", body }, signal);
    if (!response) return err(unavailable);
    // Must come before readJson: a response can't be cloned once its body has been read.
    this.#log("Desktop auth: OAuth token response", url, response, (member) => PUBLIC_TOKEN_MEMBERS.has(member));
    const answer = await readJson(response);
    // The status is checked before the missing answer, so a 400 with a broken body is still
    // reported as http with status 400, not as a network failure.
    if (!response.ok) {
      const refusal = v.safeParse(oauthError, answer?.json);
      const reason = refusal.success ? { oauthError: refusal.output.error } : {};
      return err({ kind: "token-exchange-failed", reason: "http", status: response.status, ...reason });
    }
    if (!answer) return err(unavailable);
    const token = v.safeParse(tokenResponse, answer.json);
    if (!token.success) return err({ kind: "token-exchange-failed", reason: "invalid-response" });
    // A missing lifetime becomes null; 60 stays 60.
    return ok({ accessToken: token.output.access_token, expiresInSeconds: token.output.expires_in ?? null });
  }

  /**
   * Unlike exchangeCode, this doesn't read the body of a refusal, as only the status matters.
   */
  async getUserInfo(accessToken: string, signal?: AbortSignal): Promise<Result<AccountProfile, UserInfoFailure>> {
    const url = new URL("/info", this.#config.userInfoOrigin);
    const response = await this.#ask(url, { headers: { Authorization: `OAuth ${accessToken}` } }, signal);
    if (!response) return err(unavailable);
    this.#log("Desktop auth: Idora user-info response", url, response, (member) => !member.includes("token"));
    if (!response.ok) {
      // The unread body is cancelled to release the connection. A failure to cancel changes
      // nothing in the result.
      response.body?.cancel().catch(() => {});
      if (response.status === 401) return err({ kind: "unauthorized" });
      return err({ kind: "user-info-failed", reason: "http", status: response.status });
    }
    const answer = await readJson(response);
    if (!answer) return err(unavailable);
    const info = v.safeParse(userInfoResponse, answer.json);
    // A profile issued for another client is refused even if it is well-formed.
    if (!info.success || info.output.client_id !== this.#config.clientId) {
      return err({ kind: "user-info-failed", reason: "invalid-response" });
    }
    return ok(toProfile(info.output, this.#config.avatarOrigin));
  }

  /** Returns `undefined` if there is no response. */
  async #ask(url: URL, request: RequestInit, signal?: AbortSignal): Promise<Response | undefined> {
    try {
      // Headers are spread, so they must be given as a plain object; a Headers instance would add
      // nothing. The signal combines the caller's with the time limit, so cancelling by the caller
      // also ends as undefined and is reported as network-unavailable.
      return await this.#fetch(url, {
        ...request,
        headers: { Accept: "application/json", ...request.headers },
        signal: combineAbortSignals(signal, AbortSignal.timeout(TIME_LIMIT_MS)),
      });
    } catch {
      return;
    }
  }

  #log(message: string, url: URL, response: Response, isPublic: (member: string) => boolean): void {
    // The clone leaves the original body for the caller to read. The log isn't awaited, so it
    // doesn't delay the result.
    if (this.#config.environment === "testing") void logTestingResponse(message, url, response.clone(), isPublic);
  }
}

/** Returns `undefined` if the body is incomplete, and an object without `json` if it isn't JSON. */
async function readJson(response: Response): Promise<{ json?: unknown } | undefined> {
  let text: string;
  try {
    text = await response.text();
  } catch {
    return;
  }
  // Kept apart from the reading above, because text that arrived whole but isn't JSON is a fault
  // of the answer, not of the network.
  try {
    return { json: JSON.parse(text) };
  } catch {
    return {};
  }
}

/** Returns the name, address and picture of an account, as the application shows them. */
function toProfile(info: UserInfoResponse, avatarOrigin: string): AccountProfile {
  const { id, login, default_email: email, is_avatar_empty: lacksAvatar, default_avatar_id: avatarId } = info;
  // Empty and missing parts are dropped before joining, so a lone last name has no space in front.
  // If both are missing, the empty string falls through to the login.
  const fullName = [info.first_name, info.last_name].filter(Boolean).join(" ");
  const profile = { id, name: info.real_name || info.display_name || fullName || login, email };
  // An absent flag counts as no picture, as does true.
  if (lacksAvatar !== false || !avatarId) return profile;
  // The id may contain slashes, so "0/1-2" becomes two path segments. The schema has already
  // excluded dots.
  return { ...profile, avatarUrl: new URL(`/get-lmpic/${avatarId}/islands-200`, avatarOrigin).href };
}
