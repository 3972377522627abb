import { type CursorLike, findAncestor, ParagraphIdentity, SectionIdentity, TableIdentity } from "@zorvy/zizove";
import { cursorBefore } from "../../positions/positions.ts";

/**
 * Returns the position for a table of contents inserted at a caret. Other applications reject files with one in a cell
 * that belongs to a content control, so it goes after that table. Any other caret is returned unchanged.
 */
export function findTocPosition(caret: CursorLike): CursorLike {
  let block = findAncestor(caret.node, ({ parent }) => SectionIdentity.is(parent));
  if (!TableIdentity.is(block) || !findAncestor(caret.node, ({ unsupported }) => !!unsupported.__tags)) return caret;
  while (block && !ParagraphIdentity.is(block)) block = block.nextSibling;
  return block ? cursorBefore(block.firstChild!) : caret;
}
