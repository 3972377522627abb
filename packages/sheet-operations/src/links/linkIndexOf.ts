import { fromSqref, RangeIndex } from "@zorvy/ranges";
import { memoizeByObject, type WorksheetNode } from "@zorvy/workbook";

const indexLinks = memoizeByObject(
  (links: WorksheetNode["hyperlinks"]["hyperlink"]) =>
    new RangeIndex(links.flatMap(({ ref }, index) => fromSqref(ref).map((range) => [range, index] as const))),
);

/** The places of a sheet's links in its list, by the cells that they lie on. */
export function linkIndexOf({ hyperlinks }: WorksheetNode): RangeIndex<number> {
  return indexLinks(hyperlinks.hyperlink);
}
