import { type DocumentNode, nodesBetween } from "@zorvy/zizove";

/** Returns the text of all comments on text that isn't deleted. These remain after all revisions are accepted. */
export function commentTextsIn({ comments }: DocumentNode): string {
  return [...comments.collection]
    .filter(({ range }) => range && [...nodesBetween(range, range.end)].some(({ length, del }) => length > 0 && !del))
    .map(({ text }) => text)
    .sort()
    .join("\n");
}
