import { type DocumentNode, type ParagraphNode, SectionIdentity, type TabStop } from "@zorvy/zizove";
import { type CompatibilityRules, readCompatibilityRules } from "../document/CompatibilityRules.ts";
import { readVisibleBorders, type VisibleParagraphBorders } from "./borders.ts";

export const SINGLE_LINE = 16;
const DEFAULT_TAB_DISTANCE = 48;
/** A hundredth of a line in pixels, for paragraph spacing in this unit. A line is 12 points. */
const HUNDREDTH_OF_LINE = 16 / 100;

/** Missing alignments are ways of justifying Arabic and Thai. */
const alignments: Record<string, ParagraphFormat["alignment"] | undefined> = {
  start: "start",
  left: "start",
  numTab: "start",
  center: "center",
  end: "end",
  right: "end",
  distribute: "distribute",
};

/** The resolved format of a paragraph. Lengths are in pixels. */
export interface ParagraphFormat {
  readonly styleId: string | undefined;
  readonly listId: number | undefined;
  /** The indents of all lines, and the additional indent of the first line. */
  readonly start: number;
  readonly end: number;
  readonly firstLine: number;
  readonly before: number;
  readonly after: number;
  /** Automatic spacing is omitted between items of a list, at the top of a page, and at both ends of a cell. */
  readonly isBeforeAutomatic: boolean;
  readonly isAfterAutomatic: boolean;
  /** In sixteenths of a line if the rule is "auto", otherwise in pixels. */
  readonly line: number;
  readonly lineRule: "auto" | "exact" | "atLeast";
  /** Replaces `line` and `lineRule`. */
  readonly lineLayout: ParagraphNode["spacing"]["lineLayout"];
  /**
   * The distance between lines in the grid of the section, or 0 without a grid. The height of each line is rounded up
   * to a multiple of it.
   */
  readonly gridPitch: number;
  /** "both" doesn't justify the last line, "distribute" does. */
  readonly alignment: "start" | "center" | "end" | "both" | "distribute";
  /** The tab stops in ascending order. */
  readonly tabs: readonly TabStop[];
  /** The distance between the default tab stops after them. */
  readonly tabDistance: number;
  readonly borders: VisibleParagraphBorders | undefined;
  readonly fill: string | undefined;
  readonly keepNext: boolean;
  readonly keepLines: boolean;
  readonly widowControl: boolean;
  readonly pageBreakBefore: boolean;
  readonly contextualSpacing: boolean;
  readonly compatibility: CompatibilityRules;
}

export function readParagraphFormat(
  paragraph: ParagraphNode,
  compatibility = readCompatibilityRules(paragraph.root as DocumentNode),
): ParagraphFormat {
  const { ind, spacing, effectiveStyles: styles } = paragraph;
  const { automaticSpace } = compatibility;
  const has = (path: string): boolean => styles.getParagraphStyle(path) === true;
  return {
    styleId: paragraph.styleId,
    listId: paragraph.isNumbering ? paragraph.numPr.numId : undefined,
    start: ind.start,
    end: ind.end,
    firstLine: ind.firstLineHanging,
    before: spacing.beforeAutospacing ? automaticSpace : readSpace(spacing.before, spacing.beforeLines),
    after: spacing.afterAutospacing ? automaticSpace : readSpace(spacing.after, spacing.afterLines),
    isBeforeAutomatic: spacing.beforeAutospacing,
    isAfterAutomatic: spacing.afterAutospacing,
    ...readLineRule(spacing),
    lineLayout: spacing.lineLayout,
    gridPitch: readGridPitch(paragraph),
    alignment: alignments[paragraph.jc] ?? "both",
    tabs: paragraph.sortedTabStops,
    tabDistance: paragraph.root.settings?.defaultTabStop || DEFAULT_TAB_DISTANCE,
    borders: readVisibleBorders(paragraph.pBdr),
    fill: paragraph.shd?.displayedColor,
    keepNext: has("keepNext"),
    keepLines: has("keepLines"),
    widowControl: styles.getParagraphStyle("widowControl") ?? true,
    pageBreakBefore: has("pageBreakBefore"),
    contextualSpacing: has("contextualSpacing"),
    compatibility,
  };
}

/** Returns the format for a paragraph that is hidden, including its paragraph mark. */
export function toHiddenFormat(format: ParagraphFormat): ParagraphFormat {
  const nothing = { before: 0, after: 0, line: 0, borders: undefined, fill: undefined, pageBreakBefore: false };
  return { ...format, ...nothing, lineRule: "exact", lineLayout: undefined };
}

/** Files omit the value for single line spacing, and older files use a negative value for an exact height. */
function readLineRule({ line, lineRule }: ParagraphNode["spacing"]): Pick<ParagraphFormat, "line" | "lineRule"> {
  if (!line) return { line: SINGLE_LINE, lineRule: "auto" };
  return line < 0 ? { line: -line, lineRule: "exact" } : { line, lineRule };
}

function readGridPitch(paragraph: ParagraphNode): number {
  const pitch = gridPitchOf(paragraph);
  return pitch && paragraph.effectiveStyles.getParagraphStyle("unsupported.snapToGrid") !== false ? pitch : 0;
}

/** Returns the distance between lines in the grid of the paragraph's section, or 0. */
export function gridPitchOf({ effectiveParent: section }: ParagraphNode): number {
  const { type, linePitch = 0 } = (SectionIdentity.is(section) && section.unsupported?.docGrid) || {};
  // Files store the distance in twentieths of a point.
  return type === "lines" || type === "linesAndChars" ? Math.max(0, linePitch) / 15 : 0;
}

function readSpace(space: number, lines: number): number {
  return lines ? lines * HUNDREDTH_OF_LINE : space;
}
