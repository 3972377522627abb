import { ParagraphGlyphIdentity } from "../../common/identities.ts";
import { MOVE_NAME } from "../revisions/revisionElements.ts";
import type { DocumentNode } from "./DocumentNode.ts";
import { isReadOnlyStory } from "./isReadOnlyStory.ts";

/** The names of the moves of other programs that have words in their old and in their new place. */
export function findWholeMoves({ revisions }: DocumentNode): Set<string> {
  const names = { moveFrom: new Set<string>(), moveTo: new Set<string>() };
  for (const [, revision] of revisions.revisions) {
    const { __tag: side, [MOVE_NAME]: name } = revision.unsupported;
    const node = name === undefined ? undefined : revision.getTreeNode();
    if (node && !ParagraphGlyphIdentity.is(node) && !isReadOnlyStory(node)) names[side as keyof typeof names].add(name);
  }
  return new Set([...names.moveFrom].filter((name) => names.moveTo.has(name)));
}
