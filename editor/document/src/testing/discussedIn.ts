import { type DocumentNode, nodesBetween } from "@zorvy/zizove";

/** The comments that have text, in the order of their words. They are left once all tracked changes are accepted. */
export function discussedIn({ comments }: DocumentNode): string {
  return [...comments.collection]
    .filter(({ range }) => range && [...nodesBetween(range, range.end)].some(({ length, del }) => length > 0 && !del))
    .map(({ text }) => text)
    .sort()
    .join("\n");
}
