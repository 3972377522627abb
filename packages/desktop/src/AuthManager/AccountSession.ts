import type { AccountProfile } from "@zorvy/desktop-ipc";

/** A signed-in session. Times are in milliseconds since 1970. */
export interface AccountSession {
  /** Secret: must never appear in logs, renderers or reports. */
  accessToken: string;
  /** `null` if the token doesn't expire. */
  expiresAt: number | null;
  profile: AccountProfile;
  /** When the account service last confirmed the session. */
  verifiedAt: number;
}
