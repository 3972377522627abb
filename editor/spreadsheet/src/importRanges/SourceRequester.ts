import type { RangeBundles } from "./SourceRanges.ts";

/** How those who import ranges of this workbook hear of its edits. */
export interface SourceRequester {
  /** The ranges that other spreadsheets import from here, by their texts or names. */
  incomingRanges(): Promise<readonly string[] | undefined>;
  sendRangeBundles(edit: { readonly bundleId: string; readonly rangeBundles: RangeBundles }): Promise<void>;
}
