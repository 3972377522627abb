import { SINGLE_LINE } from "@zorvy/mapper";
import type { Indentation, ParagraphNode, ParagraphSpacing, Snapshot, TabStop } from "@zorvy/zizove";
import { isSameData } from "../editing/canJoinTexts.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../editing/toWholeTwips.ts";
import { toShading } from "../formatting/FontStyle.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import type { ParagraphSettings } from "./ParagraphSettings.ts";

/** The path of each length, followed by the members that take precedence over it in files and are therefore removed. */
const lengths = {
  indentStart: ["ind", "start", "startChars", "leftChars"],
  indentEnd: ["ind", "end", "endChars", "rightChars"],
  firstLineHanging: ["ind", "firstLineHanging", "firstLineChars", "hangingChars"],
  spacingBefore: ["spacing", "before", "beforeLines", "beforeAutospacing"],
  spacingAfter: ["spacing", "after", "afterLines", "afterAutospacing"],
} as const satisfies Record<string, ["ind", ...(keyof Indentation)[]] | ["spacing", ...(keyof ParagraphSpacing)[]]>;

/** Changes the formatting of the selected paragraphs. */
export const formatParagraphs = command({ actionName: "formatParagraphs" }, (change: Partial<ParagraphSettings>) => {
  changeParagraphs(paragraphsToFormat(), () => change);
});

/**
 * Applies an individual change to each paragraph, within a command. Values equal to those of the styles aren't stored.
 */
export function changeParagraphs(
  paragraphs: readonly ParagraphNode[],
  changeOf: (paragraph: ParagraphNode) => Partial<ParagraphSettings>,
): void {
  // Each change invalidates the inherited properties of all paragraphs, so all changes are computed before the first is
  // applied.
  const changes = paragraphs.map((paragraph) => {
    const change = changeOf(paragraph);
    return { paragraph, merged: toMergedProps(paragraph, change), whole: toWholeProps(paragraph, change) };
  });
  for (const { paragraph, merged, whole } of changes) {
    if (Object.keys(merged).length) edit().updateParagraphStyles(paragraph, merged);
    if (Object.keys(whole).length) edit().updateParagraphStyles(paragraph, whole, false);
  }
}

function toMergedProps({ styles }: ParagraphNode, change: Partial<ParagraphSettings>): Snapshot {
  const pPr: Snapshot = {};
  const inherited = (path: string): unknown => styles.getStyledParagraphStyle(path);
  for (const [key, [record, member, ...rivals]] of Object.entries(lengths)) {
    const pixels = change[key as keyof typeof lengths];
    if (pixels === undefined) continue;
    const value = toWholeTwips(pixels);
    const values = (pPr[record] ??= {});
    values[member] = value === (inherited(`${record}.${member}`) ?? 0) ? undefined : value;
    for (const rival of rivals) {
      const stated = inherited(`${record}.${rival}`);
      values[rival] = stated ? (stated === true ? false : 0) : undefined;
    }
  }
  if (change.lineSpacing) {
    const { rule: lineRule, value } = change.lineSpacing;
    const line = toWholeTwips(lineRule === "auto" ? value * SINGLE_LINE : value);
    const isStyled =
      line === (inherited("spacing.line") ?? SINGLE_LINE) && lineRule === (inherited("spacing.lineRule") ?? "auto");
    pPr.spacing = { ...pPr.spacing, line: isStyled ? undefined : line, lineRule: isStyled ? undefined : lineRule };
  }
  if (change.textAlign) pPr.jc = change.textAlign === (inherited("jc") ?? "start") ? undefined : change.textAlign;
  return pPr;
}

function toWholeProps({ styles }: ParagraphNode, change: Partial<ParagraphSettings>): Snapshot {
  const pPr: Snapshot = {};
  if ("background" in change) {
    const styled = styles.getStyledParagraphStyle("shd")?.displayedColor?.toUpperCase();
    pPr.shd = change.background === styled ? undefined : toShading(change.background);
  }
  if (change.tabStops) pPr.tabs = toOwnTabStops(change.tabStops, styles.getStyledParagraphStyle("tabs") ?? []);
  return pPr;
}

/**
 * Returns the direct tab stops that turn `styled` into `wanted`, including "clear" stops for those to remove. If two
 * are at the same position, the later one is used.
 */
function toOwnTabStops(wanted: readonly TabStop[], styled: readonly TabStop[]): TabStop[] | undefined {
  const own = new Map<number, TabStop>();
  for (const { val, pos } of styled) if (val !== "clear") own.set(pos, { val: "clear", pos });
  for (const stop of wanted) {
    const pos = toWholeTwips(stop.pos);
    if (styled.some((other) => isSameData(other, stop))) own.delete(stop.pos);
    else own.set(pos, { ...stop, pos });
  }
  return own.size ? [...own.values()].sort((a, b) => a.pos - b.pos) : undefined;
}
