import { err, ok, type Result, VError } from "@zorvy/utils";

export type ManifestErrorCode =
  | "MANIFEST_TOO_LARGE"
  | "INVALID_UTF8"
  | "INVALID_JSON"
  | "DUPLICATE_JSON_KEY"
  | "JSON_TOO_DEEP"
  | "INVALID_ENVELOPE"
  | "INVALID_SIGNATURE"
  | "INVALID_TRUST_ROOT"
  | "INVALID_SCHEMA"
  | "INVALID_URL"
  | "IDENTITY_MISMATCH"
  | "TARGET_MISMATCH"
  | "VERSION_MISMATCH"
  | "SIZE_MISMATCH"
  | "HASH_MISMATCH";

/** The reason why a manifest was rejected. */
export class ManifestError extends VError {
  override name = "ManifestError";

  constructor(
    readonly code: ManifestErrorCode,
    readonly context: Readonly<Record<string, string | number>> = {},
  ) {
    super(`Updater manifest rejected: ${code}`, { additional: { code, context } });
  }
}

/** Returns the result of `read`, or the `ManifestError` that it has thrown. */
export function manifestResult<T>(read: () => T): Result<T, ManifestError> {
  try {
    return ok(read());
  } catch (error) {
    if (error instanceof ManifestError) return err(error);
    throw error;
  }
}
