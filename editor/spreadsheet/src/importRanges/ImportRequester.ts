import type { ImportRangeError } from "./importRangeErrors.ts";
import type { BundleCell } from "./SourceRanges.ts";

/** A cell of another spreadsheet, as a server tells it. */
export interface ImportedCell {
  readonly value?: string | null;
  readonly valueType?: "n" | "str" | "b" | "e";
  readonly numFmt?: string;
}

export interface RangeSnapshot {
  readonly cells: readonly (readonly ImportedCell[])[];
  readonly isRangeMissing?: boolean;
}

/** What has changed in an imported range. */
export interface RangeUpdate {
  readonly url: string;
  readonly range: string;
  readonly cells: readonly BundleCell[];
  readonly isRangeMissing?: boolean;
  /** Over how many other spreadsheets it has come. */
  readonly recursionIndex?: number;
}

export interface LinkedRanges {
  readonly url: string;
  readonly ranges: readonly string[];
}

/** Whether another spreadsheet can be read. `url` is its address for good, if the given one is another. */
export type SourceStatus =
  | { readonly status: "available" | "awaiting-access"; readonly url?: string }
  | { readonly status: "failed"; readonly error: ImportRangeError };

/** The way to other spreadsheets, which leads over a session's server. Without a server nothing is answered. */
export interface ImportRequester {
  rangeStatus(url: string): Promise<SourceStatus | undefined>;
  getToken(url: string): Promise<{ readonly isOk: boolean; readonly reason?: ImportRangeError } | undefined>;
  /** By their texts. */
  downloadRanges(source: LinkedRanges): Promise<Readonly<Record<string, RangeSnapshot>> | undefined>;
  getUpdates(sources: readonly LinkedRanges[]): Promise<readonly RangeUpdate[] | undefined>;
  removeFile(url: string): Promise<void>;
}
