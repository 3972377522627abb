import type { PrintChoice } from "@zorvy/desktop-ipc";
import { err, ok, type Result } from "@zorvy/utils";

type Ranges = PrintChoice["ranges"];

/**
 * Parses page ranges as users write them: "1-3, 7, 9-". An empty string means all pages. The result is sorted, without
 * duplicates, because printing systems require that. They would also accept pages after the end and print nothing, so
 * these are an error.
 */
export function parsePageRanges(text: string, pageCount: number): Result<Ranges, "unreadable" | "beyond"> {
  const pieces = text.replace(/\s*[-–—]\s*/g, "-").match(/[^\s,;]+/g) ?? ["1-"];
  const ranges: Ranges = [];
  for (const piece of pieces) {
    if (!/^(\d+-?\d*|-\d+)$/.test(piece)) return err("unreadable");
    const [from, to = from] = piece.split("-");
    const [first, last] = [Number(from || 1), Number(to || pageCount)];
    if ([first, last].some((page) => page < 1 || page > pageCount)) return err("beyond");
    if (first > last) return err("unreadable");
    ranges.push([first, last]);
  }
  const joined: Ranges = [];
  for (const [first, last] of ranges.sort(([a], [b]) => a - b)) {
    const previous = joined.at(-1);
    if (previous && first <= previous[1] + 1) previous[1] = Math.max(previous[1], last);
    else joined.push([first, last]);
  }
  return ok(joined);
}
