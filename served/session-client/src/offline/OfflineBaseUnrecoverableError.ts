import { VError } from "@zorvy/utils";
import type { OfflineRecord } from "./OfflineRecord.ts";

/** Thrown if the confirmed edits that an offline record is based on are no longer available. */
export class OfflineBaseUnrecoverableError extends VError {
  override name = "OfflineBaseUnrecoverableError";
  record: OfflineRecord | undefined;
}
