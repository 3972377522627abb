/*
 * Reads the current look of a table of contents and compares it with predefined designs. Half of
 * the settings come from the switches of the field instruction; indents and the tab leader come
 * from the entries, with the TOC styles as fallback. `getTocSettings` merges both into one
 * snapshot, which `detectTocPreset` then tests against the values that the presets would write.
 * Nothing here changes the document.
 */
import {
  getTocLevelStyle,
  type LevelRange,
  type ParagraphNode,
  type Snapshot,
  type TabStop,
  type TocNode,
} from "@zorvy/zizove";
import { availableWidth } from "../../../positions/availableWidth.ts";
import { entryParagraphsOf, findTocStyle, pageTabStopOf, styledPageTabStop, tocLevelOf } from "../entries.ts";
import { PRESET_LEVELS, readTocSwitchSettings, type TocSwitchChange, type TocSwitchSettings } from "./tocSwitches.ts";

/** The levels with settings. */
export const SETTABLE_LEVELS = [1, 2, 3, 4, 5, 6];

/**
 * Written by the "links" preset and also what `detectTocPreset` recognizes it by, so both must use
 * the same value.
 */
const LINK_COLOR = "#2F69C7";

/** The settings that are stored in the styles of the entries. */
export interface TocFormatting {
  /** In pixels, by level. */
  readonly levelIndents?: Readonly<Record<number, number>>;
  readonly tabLeader?: string;
  /** Run properties; `undefined` removes a property. */
  readonly textStyle?: Snapshot;
}

export interface TocSettingsChange extends TocSwitchChange, TocFormatting {}

export interface TocLevel {
  readonly level: number;
  readonly included: boolean;
  readonly indentStart: number;
  /** The range of levels after this one is switched on or off. `undefined` if it is the only one. */
  readonly toggled: LevelRange | undefined;
}

export interface TocSettings extends TocSwitchSettings {
  readonly tabLeader: string;
  readonly levels: readonly TocLevel[];
}

export type TocPreset = "links" | "dots" | "plain";

/**
 * The empty `styles` list isn't the same as leaving it out: `changedInstruction` then drops an
 * existing styles switch instead of keeping it. Likewise, the `undefined` run properties clear the
 * color and underline left by "links".
 */
const common: TocSettingsChange = {
  headingLevels: PRESET_LEVELS,
  styles: [],
  useOutlineLevel: true,
  hyperlinks: true,
  levelIndents: Object.fromEntries(SETTABLE_LEVELS.map((level) => [level, usualIndent(level)])),
  showPageNumbers: true,
  tabLeader: "none",
  textStyle: { color: undefined, u: undefined },
};

/** The predefined designs. */
export const tocPresets: Readonly<Record<TocPreset, TocSettingsChange>> = {
  dots: { ...common, tabLeader: "dot" },
  plain: common,
  links: { ...common, showPageNumbers: false, textStyle: { color: { color: LINK_COLOR }, u: { val: "single" } } },
};

/** Returns the tab stop for the page number of each entry that has one. */
export function readPageTabStops(contents: TocNode): Map<ParagraphNode, TabStop> {
  const width = availableWidth(contents);
  return new Map(
    entryParagraphsOf(contents).flatMap((entry) => {
      // Entries without a stop are dropped, so the first value of the map belongs to the first
      // entry that has one.
      const stop = pageTabStopOf(entry, width);
      return stop ? [[entry, stop] as const] : [];
    }),
  );
}

export function getTocSettings(contents: TocNode): TocSettings {
  const switches = readTocSwitchSettings(contents);
  const [first, last] = switches.headingLevels;
  const entries = entryParagraphsOf(contents);
  // The style of the first included level only counts if no entry has a page tab stop.
  const [stop = styledPageTabStop(findTocStyle(first), availableWidth(contents))] = readPageTabStops(contents).values();
  const levels = SETTABLE_LEVELS.map((level): TocLevel => {
    const style = findTocStyle(level);
    // An existing style without an indent means 0; the usual indent only stands in for a missing
    // style.
    const styled = style ? (style.getParagraphStyle("ind.start") ?? 0) : usualIndent(level);
    const indentStart = entries.find((entry) => tocLevelOf(entry) === level)?.ind.start ?? styled;
    const included = level >= first && level <= last;
    // A range can't have gaps, so switching off a middle level also drops those below it: with 1
    // to 3, level 2 leaves 1 to 1, and level 1 leaves 2 to 3.
    const without: LevelRange = level === first ? [first + 1, last] : [first, level - 1];
    // Switching on level 5 with 1 to 3 gives 1 to 5, which includes level 4 too. Switching off the
    // only level, as in 2 to 2, gives 3 to 2, which is reported as `undefined`.
    const toggled: LevelRange = included ? without : [Math.min(first, level), Math.max(last, level)];
    return { level, included, indentStart, toggled: toggled[0] <= toggled[1] ? toggled : undefined };
  });
  return { ...switches, tabLeader: stop?.leader ?? "none", levels };
}

/** Returns the preset that matches the settings, or `undefined`. */
export function detectTocPreset(settings: TocSettings): TocPreset | undefined {
  const { headingLevels, levels, tabLeader, showPageNumbers } = settings;
  const isUsual =
    !settings.pageSeparator &&
    !settings.hasAlternativeSources &&
    headingLevels.join() === PRESET_LEVELS.join() &&
    levels.every(({ level, indentStart }) => indentStart === usualIndent(level));
  if (!isUsual) return undefined;
  // With the link color, only "links" can match, even if the other settings fit "plain".
  if (findTocStyle(1)?.getCharStyle("color")?.color === LINK_COLOR)
    return tabLeader === "none" && !showPageNumbers ? "links" : undefined;
  if (!showPageNumbers) return undefined;
  return tabLeader === "dot" ? "dots" : tabLeader === "none" ? "plain" : undefined;
}

function usualIndent(level: number): number {
  return (getTocLevelStyle(level).ownStyles as Snapshot).pPr.ind?.start ?? 0;
}
