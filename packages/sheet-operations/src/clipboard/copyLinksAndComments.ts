import { type CellPath, fromSqref, limitRangeToGrid, rangeOf, subtractRanges, toA1Text } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import { pasteComment, readComments } from "../comments/commentsInRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { EditedField } from "../following/EditedField.ts";
import { setLinkRanges } from "../following/linkRanges.ts";
import { MAX_LINKS, removeHyperlinksInPath } from "../links/hyperlinks.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/** Each copy of a comment needs its own shape and id, so more copies would take seconds. */
const MAX_REPEATED_COMMENTS = 1000;

/** Copies or moves the links of the source, which replace those of the target. */
export function copyLinks(
  context: InstructionContext,
  layout: PasteLayout,
  isCut: boolean,
): Result<undefined, "paste-too-large"> {
  const { srcSheet, dstSheet, sources } = layout;
  if (isCut && srcSheet === dstSheet) {
    moveLinks(context, layout);
    return ok();
  }
  const worksheet = context.worksheet(srcSheet);
  const source = rangeOf(layout.srcPath);
  const found = linkIndexOf(worksheet).search(source);
  const { hyperlink } = worksheet.hyperlinks;
  // Moves the original links, so that simultaneous changes of other users aren't lost. Links that also cover other
  // cells are split.
  const leaving = isCut
    ? found.filter((index) => fromSqref(hyperlink[index]!.ref).every((range) => layout.holds(limitRangeToGrid(range))))
    : [];
  const links = found.filter((index) => !leaving.includes(index)).map((index) => hyperlink[index]!);
  const copies: PartNode<"s:CT_Hyperlink">[] = [];
  for (const { ref, location, tooltip, display, target } of links) {
    const ranges = fromSqref(ref).flatMap((range) => layout.coverOf(range));
    if (copies.length + ranges.length > MAX_LINKS) return refuse("paste-too-large");
    // Copies have no relationship id, so that they get their own.
    for (const range of ranges)
      copies.push({ ref: toA1Text(limitRangeToGrid(range)), location, tooltip, display, target });
  }
  for (const range of layout.targets) removeHyperlinksInPath(context, [dstSheet, ...range], { keepsFormat: true });
  for (const index of leaving.sort((a, b) => b - a)) {
    const link = new EditedField(context, ["worksheet", srcSheet, "hyperlinks", "hyperlink", index]).moveTo(dstSheet);
    const landed = fromSqref(link.value.ref).flatMap((range) => layout.coverOf(range));
    setLinkRanges(context, dstSheet, Number(link.path.at(-1)), landed.map(limitRangeToGrid));
  }
  for (const range of isCut && found.length ? sources : [])
    removeHyperlinksInPath(context, [srcSheet, ...range], { keepsFormat: true });
  for (const copy of copies) context.append(["worksheet", dstSheet, "hyperlinks", "hyperlink"], copy);
  return ok();
}

/** Moves the original links instead of copying them, so that simultaneous changes of other users aren't lost. */
function moveLinks(context: InstructionContext, layout: PasteLayout): void {
  const { srcSheet, srcPath, sources } = layout;
  for (const range of subtractRanges(layout.targets, sources))
    removeHyperlinksInPath(context, [srcSheet, ...range], { keepsFormat: true });
  const { hyperlink } = context.worksheet(srcSheet).hyperlinks;
  for (const index of linkIndexOf(context.worksheet(srcSheet)).search(rangeOf(srcPath))) {
    const ranges = fromSqref(hyperlink[index]!.ref);
    const landed = ranges.flatMap((range) => layout.coverOf(range)).map(limitRangeToGrid);
    setLinkRanges(context, srcSheet, index, [...subtractRanges(ranges, sources), ...landed]);
  }
}

/** Copies the comments and notes of the source to the targets of their cells. Other cells of the target keep theirs. */
export function copyComments(context: InstructionContext, layout: PasteLayout): Result<undefined, "too-many-comments"> {
  const comments = readComments(context, layout.srcPath).filter(({ cell }) => layout.holds(rangeOf(cell)));
  if (layout.repeats > 1 && comments.length * layout.repeats > MAX_REPEATED_COMMENTS)
    return refuse("too-many-comments");
  for (const comment of comments) {
    const places = layout.repeatRefRanges(rangeOf(comment.cell));
    pasteComment(context, comment, ...places.map(([row, col]): CellPath => [layout.dstSheet, row, col]));
  }
  return ok();
}
