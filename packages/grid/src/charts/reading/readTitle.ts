import { getLocale } from "@zorvy/i18n";
import { displayedTextAt, rangesOfReference } from "@zorvy/sheet-operations";
import type { PartNode } from "@zorvy/workbook";
import type { ChartSource } from "./ChartSource.ts";
import { getBodyFont, getBodyText, getRunFont, type RunFont } from "./chartText.ts";

/** The title of a chart or of an axis. */
export interface ChartText {
  readonly text: string;
  readonly font: RunFont;
  readonly align: "start" | "center" | "end";
}

const ALIGNMENTS = { left: "start", start: "start", right: "end", end: "end" } as const;

/**
 * Reads a title, which can refer to a cell. Returns `undefined` if its text is empty, and the `automatic` title if it
 * has no text.
 */
export function readTitle(
  { model, sheet, paths }: ChartSource,
  title: PartNode<"c:CT_Title"> | undefined,
  under: RunFont,
  automatic: string | undefined,
): ChartText | undefined {
  const { rich, strRef } = title?.tx ?? {};
  const [path] = (strRef?.f && rangesOfReference(model, strRef.f.v_, sheet)) || [];
  if (path) paths.push(path);
  const own = () => (path ? displayedTextAt(model, [path[0], path[1], path[2]], getLocale()) : getBodyText(rich));
  const text = title?.tx ? own() : automatic;
  if (!text?.trim()) return undefined;
  const run = rich?.p[0]?.runs[0];
  const font = getRunFont(model, run?.rPr, getBodyFont(model, rich, getBodyFont(model, title?.txPr, under)));
  const align = ALIGNMENTS[title?.alignment?.val as keyof typeof ALIGNMENTS] ?? "center";
  return { text, font, align };
}
