/** Why a sign-in, a sign-out or the check of a stored session failed. */
export type SignInFailure =
  /** The configuration of the build is invalid, or the stored session belongs to another service. */
  | "invalid-config"
  | "state-mismatch"
  | "callback-invalid"
  /** Cancelled by the user, or replaced by a newer attempt. */
  | "cancelled"
  | "token-exchange-failed"
  | "network-unavailable"
  | "user-info-failed"
  | "token-expired"
  | "storage-unavailable"
  | "storage-tampered"
  | "browser-open-failed"
  /** The page of the account service tried to open another address or to download a file. */
  | "navigation-blocked"
  /** The page of the account service didn't load. */
  | "idora-load-failed"
  | "sign-out-in-progress"
  | "restore-in-progress"
  | "already-authorizing";
