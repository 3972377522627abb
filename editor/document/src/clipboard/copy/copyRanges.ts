import { type Range, takeTimestamp } from "@zorvy/zizove";
import { leavesIn } from "../../positions/selectedNodes.ts";
import type { Fragment } from "../Fragment.ts";
import { hasWholeParagraphs } from "../wholeParagraphs.ts";
import { type CopiedBlock, copyContentOf, isOnlyText } from "./copyContentOf.ts";
import { toFragment } from "./toFragment.ts";

/** Returns a copy for pasting into the same document, or `undefined` if the ranges are empty. */
export function copyRangesToModelFragment(ranges: readonly Range[], keepsChanges = false): Fragment | undefined {
  const content = ranges[0]!.isCaret ? [] : copyContentOf(ranges, keepsChanges);
  return content.length
    ? { ...toFragment(content, keepsChanges), staysApart: hasOnlyWholeParagraphs(ranges, content) }
    : undefined;
}

/** Whether the copied content consists of whole paragraphs, and not only of the text of one. */
export function hasOnlyWholeParagraphs(ranges: readonly Range[], content: readonly CopiedBlock[]): boolean {
  return !isOnlyText(content) && hasWholeParagraphs(ranges[0]!);
}

/** Returns a function that returns whether the content of some ranges is still unchanged. */
export function watchContent(ranges: readonly Range[]): () => boolean {
  const leavesNow = () => ranges.flatMap((range) => [...leavesIn(range)]);
  const [seen, leaves] = [takeTimestamp(), leavesNow()];
  return () =>
    leaves.every((node) => !node.destroyed && node.changedAt <= seen) && leavesNow().length === leaves.length;
}
