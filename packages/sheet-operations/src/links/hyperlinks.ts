import {
  containsCell,
  fromSqref,
  intersectRanges,
  limitRangeToGrid,
  openRange,
  type Range,
  type RangePath,
  rangeOf,
  subtractRanges,
  toA1Text,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { EditedField } from "../following/EditedField.ts";
import { setLinkRanges } from "../following/linkRanges.ts";
import { styleWithLinkLook, styleWithoutLinkLook } from "../formats/linkLook.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import { setCellValueWithType, type ValueRefusal } from "../values/setCellValues.ts";
import { linkIndexOf } from "./linkIndexOf.ts";

/** Where a link leads: to an address, to a place in this workbook, or to a place behind an address. */
export type Hyperlink = { readonly tooltip?: string } & (
  | { readonly target: string; readonly location?: string }
  | { readonly target?: undefined; readonly location: string }
);

/** Other programs don't open a file with a longer one. */
export const LONGEST_LINK = 2079;
/** Nor a sheet with more links. */
export const MOST_LINKS = 65_530;

/** Makes cells a link, in place of those that they have, with the look of one. A text is put into the first cell. */
export function setHyperlink(
  context: InstructionContext,
  path: RangePath,
  link: Hyperlink,
  text?: string,
): Result<undefined, ValueRefusal | "link-too-long"> {
  if (Math.max(link.target?.length ?? 0, link.location?.length ?? 0) > LONGEST_LINK) return refuse("link-too-long");
  const range = limitRangeToGrid(rangeOf(path));
  const written = text === undefined ? ok() : setCellValueWithType(context, [path[0], range[0], range[1]], text);
  if (!written.ok) return written;
  const { hyperlinks } = context.worksheet(path[0]);
  const index = linkIndexOf(context.worksheet(path[0])).at(range[0], range[1]);
  const old = index === undefined ? undefined : hyperlinks.hyperlink[index]!;
  // Only what differs is updated. When another user moves the link at the same time, it leads from there to its new
  // address.
  if (old?.ref === toA1Text(range)) {
    const edited = new EditedField(context, [...linksOf(path[0]), index!]);
    for (const field of ["target", "location", "tooltip", "display"] as const)
      edited.at(field).set(field === "display" ? undefined : link[field]);
  } else {
    removeHyperlinksInPath(context, path);
    context.append(linksOf(path[0]), { ref: toA1Text(range), ...link });
  }
  updateStyles(context, [path], (style) => styleWithLinkLook(context, style));
  return ok();
}

/**
 * Takes links off the cells of a range, which lose the look of one, unless `keepsLook`. Other cells keep the same
 * links.
 */
export function removeHyperlinksInPath(context: InstructionContext, path: RangePath, { keepsLook = false } = {}): void {
  if (!keepsLook) {
    const linked = linkedPartsOf(context, path);
    if (linked.length) updateStyles(context, linked, (style) => styleWithoutLinkLook(context, style));
  }
  for (const { index, paths } of linksIn(context, path).reverse())
    setLinkRanges(context, path[0], index, subtractRanges(paths.map(rangeOf), [rangeOf(path)]));
}

/**
 * Leaves a merged range only the link of the cell whose value is kept, or of its first, and puts that on its first
 * cell.
 */
export function moveHyperlinksToMergeOrigin(context: InstructionContext, mergePath: RangePath, root?: Range): void {
  const [sheet] = mergePath;
  const merge = rangeOf(mergePath);
  const [top, left] = limitRangeToGrid(merge);
  const kept = linkIndexOf(context.worksheet(sheet)).at(root?.[0] ?? top, root?.[1] ?? left);
  for (const { index, paths } of linksIn(context, mergePath).reverse()) {
    const ranges = paths.map(rangeOf);
    if (index === kept && ranges.some((range) => containsCell(range, top, left))) continue;
    const origin: Range[] = index === kept ? [[top, left, top, left]] : [];
    setLinkRanges(context, sheet, index, [...origin, ...subtractRanges(ranges, [merge])]);
  }
}

/** Gives the look of a link back to the cells of a range that have one. */
export function restoreLinkLook(context: InstructionContext, path: RangePath): void {
  updateStyles(context, linkedPartsOf(context, path), (style) => styleWithLinkLook(context, style));
}

function linkedPartsOf(context: InstructionContext, path: RangePath): RangePath[] {
  const linked = linksIn(context, path).flatMap(({ paths }) =>
    paths.map((own) => intersectRanges(rangeOf(own), rangeOf(path))),
  );
  return linked.flatMap((range): RangePath[] => (range ? [[path[0], ...openRange(range)]] : []));
}

function linksIn(context: InstructionContext, path: RangePath): { index: number; paths: RangePath[] }[] {
  const worksheet = context.worksheet(path[0]);
  return linkIndexOf(worksheet)
    .search(rangeOf(path))
    .map((index) => ({
      index,
      paths: fromSqref(worksheet.hyperlinks.hyperlink[index]!.ref).map((range) => [path[0], ...range]),
    }));
}

function linksOf(sheet: number) {
  return ["worksheet", sheet, "hyperlinks", "hyperlink"];
}
