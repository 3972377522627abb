import { fromSqref, limitRangeToGrid, type Range, rangeOf, toA1Text } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import { pasteComment, readComments } from "../comments/commentsInRange.ts";
import type { InstructionContext } from "../InstructionContext.ts";
import { removeHyperlinksInPath } from "../links/hyperlinks.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { refuse } from "../refuse.ts";
import type { PasteLayout } from "./PasteLayout.ts";
import { isOneCell } from "./pastedMerges.ts";

/** Other programs don't open a sheet with more links. */
const MOST_LINKS = 65_530;
/** Who fills a long column wants its values. Comments are repeated only until there are about so many copies. */
const MOST_REPEATED_COMMENTS = 200;

/** The links of the source take the place of those that the target has. A cut takes them off the source. */
export function copyLinks(
  context: InstructionContext,
  layout: PasteLayout,
  isCut: boolean,
): Result<undefined, "paste-too-large"> {
  const { srcSheet, dstSheet } = layout;
  const worksheet = context.worksheet(srcSheet);
  const links = linkIndexOf(worksheet)
    .search(rangeOf(layout.srcPath))
    .map((index) => worksheet.hyperlinks.hyperlink[index]!);
  // A link is removed whole, so each cell gets its own while they are few enough.
  const placesOf = (range: Range) =>
    isOneCell(range) && links.length * layout.repeats <= MOST_LINKS / 2
      ? layout.repeatRefRanges(range)
      : layout.coverOf(range);
  const copies: PartNode<"s:CT_Hyperlink">[] = [];
  for (const { ref, location, tooltip, display, target } of links) {
    const ranges = fromSqref(ref).flatMap(placesOf);
    if (copies.length + ranges.length > MOST_LINKS) return refuse("paste-too-large");
    // Without an id, a copy gets a relationship of its own.
    for (const range of ranges)
      copies.push({ ref: toA1Text(limitRangeToGrid(range)), location, tooltip, display, target });
  }
  if (isCut) removeHyperlinksInPath(context, layout.srcPath, { keepsLook: true });
  for (const range of layout.targets) removeHyperlinksInPath(context, [dstSheet, ...range], { keepsLook: true });
  for (const copy of copies) context.append(["worksheet", dstSheet, "hyperlinks", "hyperlink"], copy);
  return ok();
}

/** Each comment and note of the source is copied to the cells that its own lands on. The others of the target stay. */
export function copyComments(context: InstructionContext, layout: PasteLayout): void {
  const comments = readComments(context, layout.srcPath).filter(({ cell }) => layout.holds(rangeOf(cell)));
  const repeats = Math.ceil(MOST_REPEATED_COMMENTS / comments.length);
  for (const comment of comments) {
    for (const [row, col] of layout.repeatRefRanges(rangeOf(comment.cell)).slice(0, repeats)) {
      pasteComment(context, comment, [layout.dstSheet, row, col]);
    }
  }
}
