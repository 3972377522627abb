import { fromSqref, limitRangeToGrid, type Range, rangeOf, toA1Text } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { InstructionContext } from "../InstructionContext.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { refuse } from "../refuse.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/** Other programs don't open a sheet with more links. */
const MOST_LINKS = 65_530;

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
  if (links.length * layout.repeats > MOST_LINKS) return refuse("paste-too-large");
  // A copy gets a relationship of its own.
  const copies = links.flatMap(({ ref, location, tooltip, display, target }) =>
    fromSqref(ref)
      .flatMap((range) => layout.coverOf(range))
      .map((range) => ({ ref: toA1Text(limitRangeToGrid(range)), location, tooltip, display, target })),
  );
  const remove = (sheet: number, ranges: Range[]) => {
    const index = linkIndexOf(context.worksheet(sheet));
    for (const at of [...new Set(ranges.flatMap((range) => index.search(range)))].sort((a, b) => b - a)) {
      context.remove(["worksheet", sheet, "hyperlinks", "hyperlink", at]);
    }
  };
  if (isCut) remove(srcSheet, layout.sources);
  remove(dstSheet, layout.targets);
  for (const copy of copies) context.append(["worksheet", dstSheet, "hyperlinks", "hyperlink"], copy);
  return ok();
}
