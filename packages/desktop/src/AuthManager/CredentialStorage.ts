import type { Result } from "@zorvy/utils";
import type { AccountSession } from "./AccountSession.ts";

/** Why there is no stored session: "CONFIG_MISMATCH" when another account service or another client made it. */
export type RestoreFailure = "NOT_FOUND" | "TAMPERED" | "UNAVAILABLE" | "CONFIG_MISMATCH";

/** Keeps the session of the signed-in user from one start to the next. */
export interface CredentialStorage {
  restore(): Promise<Result<AccountSession, RestoreFailure>>;
  commit(session: AccountSession): Promise<Result<unknown>>;
  clear(): Promise<Result<unknown>>;
}
