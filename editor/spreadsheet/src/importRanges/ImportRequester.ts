import type { ImportRangeError } from "./importRangeErrors.ts";
import type { BundleCell } from "./SourceRanges.ts";

/** A cell of another workbook, in the format of the server. */
export interface ImportedCell {
  readonly value?: string | null;
  readonly valueType?: "n" | "str" | "b" | "e";
  readonly numFmt?: string;
}

export interface RangeSnapshot {
  readonly cells: readonly (readonly ImportedCell[])[];
  readonly isRangeMissing?: boolean;
}

/** The changes in an imported range. */
export interface RangeUpdate {
  readonly url: string;
  readonly range: string;
  readonly cells: readonly BundleCell[];
  readonly isRangeMissing?: boolean;
  /** The number of workbooks that the data has passed through. */
  readonly recursionIndex?: number;
}

export interface LinkedRanges {
  readonly url: string;
  readonly ranges: readonly string[];
}

/** Whether another workbook can be read. `url` is its permanent address, if that differs from the requested one. */
export type SourceStatus =
  | { readonly status: "available" | "awaiting-access"; readonly url?: string }
  | { readonly status: "failed"; readonly error: ImportRangeError };

/** The requests for other workbooks, through a session's server. Without a server, the methods return `undefined`. */
export interface ImportRequester {
  rangeStatus(url: string): Promise<SourceStatus | undefined>;
  getToken(url: string): Promise<{ readonly isOk: boolean; readonly reason?: ImportRangeError } | undefined>;
  /** The snapshots by the text of their ranges. */
  downloadRanges(source: LinkedRanges): Promise<Readonly<Record<string, RangeSnapshot>> | undefined>;
  getUpdates(sources: readonly LinkedRanges[]): Promise<readonly RangeUpdate[] | undefined>;
  removeFile(url: string): Promise<void>;
}
