import { type CursorLike, findAncestor, ParagraphIdentity, SectionIdentity, TableIdentity } from "@zorvy/zizove";
import { before } from "../../places/places.ts";

/**
 * Where a table of contents can go that is wanted at a caret. Other programs refuse a file with one in a cell that
 * belongs to a content control, so it goes behind that cell's table. Any other caret is returned as it is.
 */
export function leaveForm(caret: CursorLike): CursorLike {
  let block = findAncestor(caret.node, ({ parent }) => SectionIdentity.is(parent));
  if (!TableIdentity.is(block) || !findAncestor(caret.node, ({ unsupported }) => !!unsupported.__tags)) return caret;
  while (block && !ParagraphIdentity.is(block)) block = block.nextSibling;
  return block ? before(block.firstChild!) : caret;
}
