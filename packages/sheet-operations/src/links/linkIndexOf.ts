import { fromSqref, RangeIndex } from "@zorvy/ranges";
import { memoizeByObject, type WorksheetNode } from "@zorvy/workbook";

const indexLinks = memoizeByObject(
  (links: WorksheetNode["hyperlinks"]["hyperlink"]) =>
    new RangeIndex(links.flatMap(({ ref }, index) => fromSqref(ref).map((range) => [range, index] as const))),
);

/** Returns the indexes of a sheet's links, by the cells that they cover. */
export function linkIndexOf({ hyperlinks }: WorksheetNode): RangeIndex<number> {
  return indexLinks(hyperlinks.hyperlink);
}
