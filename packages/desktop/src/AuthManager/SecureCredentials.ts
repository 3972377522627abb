/*
 * Keeps an account session in an encrypted document together with the service it was issued by.
 * commit adds the version and the service fields, and restore compares these with the current
 * configuration and strips them again, so callers handle only the plain session.
 */
import { err, ok, type Result } from "@zorvy/utils";
import * as v from "valibot";
import type { AuthConfig } from "../config/AuthConfig.ts";
import type { SecureStorage, SecureStorageDocument } from "../SecureStorage/SecureStorage.ts";
import type { AccountSession } from "./AccountSession.ts";
import type { CredentialStorage, RestoreFailure } from "./CredentialStorage.ts";
import { storedSession } from "./storedSession.ts";

type StoredSession = v.InferOutput<typeof storedSession>;

/** Stores the session of one account service on this machine, encrypted. */
export class SecureCredentials implements CredentialStorage {
  readonly #document: SecureStorageDocument<StoredSession>;
  /** The account service and client of this build. Sessions of others are useless here. */
  readonly #service: Pick<StoredSession, "environment" | "issuer" | "clientId">;

  /**
   * The environment is part of the document name, so sessions of two environments don't overwrite
   * each other. The callback yields undefined for a value that doesn't match the schema.
   */
  constructor({ environment, oauthOrigin, clientId }: AuthConfig, storage: SecureStorage) {
    this.#service = { environment, issuer: oauthOrigin, clientId };
    this.#document = storage.document(`auth-session-${environment}`, (value) => {
      const parsed = v.safeParse(storedSession, value);
      return parsed.success ? parsed.output : undefined;
    });
  }

  /**
   * Storage failures are passed on unchanged. All three service fields must match: the same
   * environment and issuer with another client id still gives CONFIG_MISMATCH. The document isn't
   * cleared in that case.
   */
  async restore(): Promise<Result<AccountSession, RestoreFailure>> {
    const stored = await this.#document.read();
    if (!stored.ok) return stored;
    const { version: _, environment, issuer, clientId, ...session } = stored.payload;
    const { environment: ownEnvironment, issuer: ownIssuer, clientId: ownClientId } = this.#service;
    const isOwn = environment === ownEnvironment && issuer === ownIssuer && clientId === ownClientId;
    return isOwn ? ok(session) : err("CONFIG_MISMATCH");
  }

  commit(session: AccountSession): Promise<Result<undefined, Error>> {
    return this.#document.write({ version: 1, ...this.#service, ...session });
  }

  clear(): Promise<Result<undefined, Error>> {
    return this.#document.clear();
  }
}
