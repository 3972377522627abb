import { VError } from "@zorvy/utils";
import type { UpdateErrorContext } from "../errors/UpdateError.ts";

export type UpdateSettingsErrorCode =
  /** The stored or new state doesn't match the schema. */
  | "INVALID_STORED_STATE"
  | "STORAGE_READ_FAILED"
  | "STORAGE_WRITE_FAILED"
  | "INVALID_UPDATE_CHANNEL"
  /** The argument doesn't match this build or the stored state. */
  | "CANDIDATE_MISMATCH"
  /** The stored state doesn't allow the change. */
  | "STATE_CONFLICT"
  /** The manifest is older than one seen before. */
  | "METADATA_REPLAY"
  /** The manifest differs from an earlier one with the same version. */
  | "METADATA_CONFLICT";

export class UpdateSettingsError extends VError {
  override name = "UpdateSettingsError";

  constructor(
    readonly code: UpdateSettingsErrorCode,
    readonly context: UpdateErrorContext = {},
    cause?: unknown,
  ) {
    super(`Updater settings rejected: ${code}`, { cause, additional: { code, context } });
  }
}
