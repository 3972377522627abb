import { type Range, takeTimestamp } from "@zorvy/zizove";
import { leavesIn } from "../../places/selectedNodes.ts";
import type { Fragment } from "../Fragment.ts";
import { hasWholeParagraphs } from "../wholeParagraphs.ts";
import { type CopiedBlock, contentIn, isOnlyText } from "./contentIn.ts";
import { toFragment } from "./toFragment.ts";

/** A copy for use within the document. Nothing where the ranges have nothing to copy. */
export function copyRangesToModelFragment(ranges: readonly Range[], keepsChanges = false): Fragment | undefined {
  const content = ranges[0]!.isCaret ? [] : contentIn(ranges, keepsChanges);
  return content.length ? { ...toFragment(content, keepsChanges), staysApart: staysApart(ranges, content) } : undefined;
}

/** Whether a copy is of whole paragraphs, and not just of the words of one. */
export function staysApart(ranges: readonly Range[], content: readonly CopiedBlock[]): boolean {
  return !isOnlyText(content) && hasWholeParagraphs(ranges[0]!);
}

/** Returns the test of whether some ranges still have what they have now. */
export function watchContent(ranges: readonly Range[]): () => boolean {
  const leavesNow = () => ranges.flatMap((range) => [...leavesIn(range)]);
  const [seen, leaves] = [takeTimestamp(), leavesNow()];
  return () =>
    leaves.every((node) => !node.destroyed && node.changedAt <= seen) && leavesNow().length === leaves.length;
}
