import { VError } from "@zorvy/utils";
import type { OfflineRecord } from "./OfflineRecord.ts";

/** Says that the confirmed edits, on which those of an offline record rest, can't be had any more. */
export class OfflineBaseUnrecoverableError extends VError {
  override name = "OfflineBaseUnrecoverableError";
  record: OfflineRecord | undefined;
}
