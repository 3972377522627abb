import type { AccountProfile } from "@zorvy/desktop-ipc";

/** What a sign-in leaves behind. Times are in milliseconds since 1970. */
export interface AccountSession {
  /** Secret: no log, page or report may ever hold it. */
  accessToken: string;
  /** Null when it doesn't expire. */
  expiresAt: number | null;
  profile: AccountProfile;
  /** When the account service last confirmed it. */
  verifiedAt: number;
}
