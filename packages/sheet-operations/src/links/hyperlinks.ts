import {
  cellText,
  containsCell,
  fromSqref,
  intersectRanges,
  limitRangeToGrid,
  openRange,
  type Range,
  type RangePath,
  rangeOf,
  toA1Text,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { styleWithLinkLook, styleWithoutLinkLook } from "../formats/linkLook.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import { setCellValueWithType, type ValueRefusal } from "../values/setCellValues.ts";
import { linkIndexOf } from "./linkIndexOf.ts";

/** Where a link leads: to an address, to a place in this workbook, or to a place behind an address. */
export type Hyperlink = { readonly tooltip?: string } & (
  | { readonly target: string; readonly location?: string }
  | { readonly target?: undefined; readonly location: string }
);

/** Makes cells a link, in place of those that they have, with the look of one. A text is put into the first cell. */
export function setHyperlink(
  context: InstructionContext,
  path: RangePath,
  link: Hyperlink,
  text?: string,
): Result<undefined, ValueRefusal> {
  const range = limitRangeToGrid(rangeOf(path));
  const written = text === undefined ? ok() : setCellValueWithType(context, [path[0], range[0], range[1]], text);
  if (!written.ok) return written;
  removeHyperlinksInPath(context, path);
  context.append(linksOf(path[0]), { ref: toA1Text(range), ...link });
  updateStyles(context, [path], (style) => styleWithLinkLook(context, style));
  return ok();
}

/** Removes each link that reaches into a range, whole. Its cells lose the look of a link, unless `keepsLook`. */
export function removeHyperlinksInPath(context: InstructionContext, path: RangePath, { keepsLook = false } = {}): void {
  const links = linksIn(context, path);
  if (!keepsLook && links.length)
    updateStyles(
      context,
      links.flatMap(({ paths }) => paths),
      (style) => styleWithoutLinkLook(context, style),
    );
  for (const { index } of links.reverse()) context.remove([...linksOf(path[0]), index]);
}

/** Leaves a merged range only the link of the cell whose value is kept, or of its first, and puts that on its first cell. */
export function moveHyperlinksToMergeOrigin(context: InstructionContext, mergePath: RangePath, root?: Range): void {
  const [sheet] = mergePath;
  const [top, left] = limitRangeToGrid(rangeOf(mergePath));
  const kept = linkIndexOf(context.worksheet(sheet)).at(root?.[0] ?? top, root?.[1] ?? left);
  for (const { index, paths } of linksIn(context, mergePath).reverse()) {
    const isOnOrigin = paths.some((path) => containsCell(rangeOf(path), top, left));
    if (index !== kept) context.remove([...linksOf(sheet), index]);
    else if (!isOnOrigin) context.update([...linksOf(sheet), index], "ref", cellText(top, left));
  }
}

/** Gives the look of a link back to the cells of a range that have one. */
export function restoreLinkLook(context: InstructionContext, path: RangePath): void {
  const linked = linksIn(context, path).flatMap(({ paths }) =>
    paths.map((own) => intersectRanges(rangeOf(own), rangeOf(path))),
  );
  const paths = linked.flatMap((range): RangePath[] => (range ? [[path[0], ...openRange(range)]] : []));
  updateStyles(context, paths, (style) => styleWithLinkLook(context, style));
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
