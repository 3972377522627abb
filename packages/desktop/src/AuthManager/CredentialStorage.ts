import type { Result } from "@zorvy/utils";
import type { AccountSession } from "./AccountSession.ts";

/** Why there is no stored session. "CONFIG_MISMATCH": it belongs to another account service or client. */
export type RestoreFailure = "NOT_FOUND" | "TAMPERED" | "UNAVAILABLE" | "CONFIG_MISMATCH";

/** Stores the session of the signed-in user between runs. */
export interface CredentialStorage {
  restore(): Promise<Result<AccountSession, RestoreFailure>>;
  commit(session: AccountSession): Promise<Result<unknown>>;
  clear(): Promise<Result<unknown>>;
}
