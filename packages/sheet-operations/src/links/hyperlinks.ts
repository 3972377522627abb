import {
  containsCell,
  fromSqref,
  intersectRanges,
  limitRangeToGrid,
  markWholeRowsAndColumns,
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
import { styleWithLinkFormat, styleWithoutLinkFormat } from "../formats/linkFormat.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import { setCellValueWithType, type ValueRefusal } from "../values/setCellValues.ts";
import { linkIndexOf } from "./linkIndexOf.ts";

/** The target of a link: an address, a location in this workbook, or a location at an address. */
export type Hyperlink = { readonly tooltip?: string } & (
  | { readonly target: string; readonly location?: string }
  | { readonly target?: undefined; readonly location: string }
);

/** Other programs don't open a file with a longer link. */
export const MAX_LINK_LENGTH = 2079;
/** Other programs don't open a sheet with more links. */
export const MAX_LINKS = 65_530;

/** Sets the link of cells, with the format of a link. `text` is written into the first cell. */
export function setHyperlink(
  context: InstructionContext,
  path: RangePath,
  link: Hyperlink,
  text?: string,
): Result<undefined, ValueRefusal | "link-too-long"> {
  if (Math.max(link.target?.length ?? 0, link.location?.length ?? 0) > MAX_LINK_LENGTH) return refuse("link-too-long");
  const range = limitRangeToGrid(rangeOf(path));
  const written = text === undefined ? ok() : setCellValueWithType(context, [path[0], range[0], range[1]], text);
  if (!written.ok) return written;
  const { hyperlinks } = context.worksheet(path[0]);
  const index = linkIndexOf(context.worksheet(path[0])).at(range[0], range[1]);
  const old = index === undefined ? undefined : hyperlinks.hyperlink[index]!;
  // Only updates changed fields, so that the link is still found if another user moves it at the same time.
  if (old?.ref === toA1Text(range)) {
    const edited = new EditedField(context, [...linksOf(path[0]), index!]);
    for (const field of ["target", "location", "tooltip", "display"] as const)
      edited.at(field).set(field === "display" ? undefined : link[field]);
  } else {
    removeHyperlinksInPath(context, path);
    context.append(linksOf(path[0]), { ref: toA1Text(range), ...link });
  }
  updateStyles(context, [path], (style) => styleWithLinkFormat(context, style));
  return ok();
}

/**
 * Removes the links from a range, and with them the link format unless `keepsFormat` is set. Other cells keep the same
 * links.
 */
export function removeHyperlinksInPath(
  context: InstructionContext,
  path: RangePath,
  { keepsFormat = false } = {},
): void {
  if (!keepsFormat) {
    const linked = linkedPartsOf(context, path);
    if (linked.length) updateStyles(context, linked, (style) => styleWithoutLinkFormat(context, style));
  }
  for (const { index, paths } of linksIn(context, path).reverse())
    setLinkRanges(context, path[0], index, subtractRanges(paths.map(rangeOf), [rangeOf(path)]));
}

/**
 * Moves the link of the kept value, or of the first cell, to the first cell of a merged range, and removes all others
 * from it.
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

/** Restores the link format of all cells with a link in a range. */
export function restoreLinkFormat(context: InstructionContext, path: RangePath): void {
  updateStyles(context, linkedPartsOf(context, path), (style) => styleWithLinkFormat(context, style));
}

function linkedPartsOf(context: InstructionContext, path: RangePath): RangePath[] {
  const linked = linksIn(context, path).flatMap(({ paths }) =>
    paths.map((own) => intersectRanges(rangeOf(own), rangeOf(path))),
  );
  return linked.flatMap((range): RangePath[] => (range ? [[path[0], ...markWholeRowsAndColumns(range)]] : []));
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
