/** Why a sign-in, a sign-out or the check of a stored session came to nothing. */
export type SignInFailure =
  /** The build's values make no sign-in, or the stored session belongs to another service. */
  | "invalid-config"
  | "state-mismatch"
  | "callback-invalid"
  /** The user changed their mind, or something newer took its place. */
  | "cancelled"
  | "token-exchange-failed"
  | "network-unavailable"
  | "user-info-failed"
  | "token-expired"
  | "storage-unavailable"
  | "storage-tampered"
  | "browser-open-failed"
  /** The page of the account service led somewhere else, or offered a file. */
  | "navigation-blocked"
  /** The page of the account service didn't appear. */
  | "idora-load-failed"
  | "sign-out-in-progress"
  | "restore-in-progress"
  | "already-authorizing";
