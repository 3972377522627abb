import type { RangeBundles } from "./SourceRanges.ts";

/** The requests that send changes to workbooks which import ranges of this one. */
export interface SourceRequester {
  /** Returns the ranges that other workbooks import from this one, by their text or name. */
  incomingRanges(): Promise<readonly string[] | undefined>;
  sendRangeBundles(edit: { readonly bundleId: string; readonly rangeBundles: RangeBundles }): Promise<void>;
}
