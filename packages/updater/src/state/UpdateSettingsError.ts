import { VError } from "@zorvy/utils";
import type { UpdateErrorContext } from "../errors/UpdateError.ts";

export type UpdateSettingsErrorCode =
  /** What is stored breaks its rules, or what was to be stored did. */
  | "INVALID_STORED_STATE"
  | "STORAGE_READ_FAILED"
  | "STORAGE_WRITE_FAILED"
  | "INVALID_UPDATE_CHANNEL"
  /** What was handed in doesn't belong to this build or to what is stored. */
  | "CANDIDATE_MISMATCH"
  /** What is stored forbids the change. */
  | "STATE_CONFLICT"
  /** An older manifest than one that was seen before. */
  | "METADATA_REPLAY"
  /** Another manifest under the version of one that was seen before. */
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
