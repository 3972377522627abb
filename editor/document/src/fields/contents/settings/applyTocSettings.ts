/*
 * Writes a settings change to two places: the styles of the levels get indents, text style and tab
 * stops, and the field instruction gets what determines the content. The page number tab stops of
 * the entries are collected first, then copied to the styles, and only then removed from the
 * entries. The entries are rebuilt last, and only for a new instruction.
 */
import { getTocLevelStyle, type ParagraphNode, type TabStop, type TocNode } from "@zorvy/zizove";
import { commandManager } from "../../../editing/CommandManager.ts";
import { command } from "../../../editing/command.ts";
import { edit } from "../../../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../../../editing/toWholeTwips.ts";
import { availableWidth } from "../../../positions/availableWidth.ts";
import { ensureUniqueStyle } from "../../../styles/ensureUniqueStyle.ts";
import { PageFinder } from "../../createPageFieldContext.ts";
import { applyContents } from "../applyContents.ts";
import { edgeTabStop, entryParagraphsOf, styledPageTabStop, tocLevelOf } from "../entries.ts";
import {
  getTocSettings,
  readPageTabStops,
  SETTABLE_LEVELS,
  type TocFormatting,
  type TocSettingsChange,
} from "./tocSettings.ts";
import { changedInstruction } from "./tocSwitches.ts";

/**
 * Changes the content and formatting of a table of contents. The formatting is stored in its styles, so updates
 * preserve it.
 */
export const applyTocSettings = command(
  { actionName: "applyTocSettings", revisionsNotSupported: true },
  (contents: TocNode, change: TocSettingsChange) => {
    const instruction = changedInstruction(contents, change);
    // This has to precede the clearing below, which removes these stops from the entries.
    const stops = readPageTabStops(contents);
    updateTocStyles(contents, change, stops);
    for (const entry of entryParagraphsOf(contents)) clearTocParagraphFormatting(entry, stops.get(entry));
    // Without a new instruction, the updated styles are enough and the entries aren't rebuilt.
    if (instruction === undefined) return;
    edit().setNodeAsProperty(contents, [instruction], ["_instrText"]);
    applyContents(contents, new PageFinder(), { rebuild: true });
  },
);

function updateTocStyles(contents: TocNode, change: TocFormatting, stops: ReadonlyMap<ParagraphNode, TabStop>): void {
  const now = getTocSettings(contents);
  const { levelIndents = {}, tabLeader = now.tabLeader, textStyle = {} } = change;
  // The first stop found in an entry, or one at the right edge of the text if there is none. It
  // serves levels that have no page number stop in their entries or style.
  const [usual = edgeTabStop(contents, undefined)] = stops.values();
  for (let level = 1; level <= 9; level++) {
    const style = ensureUniqueStyle(getTocLevelStyle(level));
    const path = ["styles", "collection", style.styleId, "ownStyles"];
    const set = (value: unknown, ...inner: string[]) =>
      edit().setNodeAsProperty(commandManager.document, value, [...path, ...inner]);
    // A level that the change doesn't name keeps its current indent, and an indent of 0 counts as
    // a value. The index requires `now.levels` to be in order from level 1.
    const indent = levelIndents[level] ?? now.levels[level - 1]?.indentStart;
    if (indent !== undefined) set(toWholeTwips(indent), "pPr", "ind", "start");
    for (const [key, value] of Object.entries(textStyle)) set(value, "rPr", key);
    const used = [...stops].filter(([entry]) => tocLevelOf(entry) === level).map(([, stop]) => stop);
    // Keyed by position, so that a page number stop replaces the one at its position. With own
    // stops at 400 and 9000 and a used stop at 9000, two stops remain, and the one at 9000 gets
    // the new leader.
    const tabs = new Map(
      (style.ownStyles.getOwnParagraphStyle("tabs") as TabStop[] | undefined)?.map((stop) => [stop.pos, stop]),
    );
    for (const stop of used.length ? used : [styledPageTabStop(style, availableWidth(contents)) ?? usual])
      tabs.set(stop.pos, { ...stop, leader: tabLeader });
    // Stops at new positions were appended to the map, so they have to be sorted in.
    set(
      [...tabs.values()].sort((a, b) => a.pos - b.pos),
      "pPr",
      "tabs",
    );
  }
}

/** Removes the direct indent and page number tab stop of an entry, which its style defines now. */
function clearTocParagraphFormatting(entry: ParagraphNode, pageStop?: TabStop): void {
  const level = tocLevelOf(entry);
  // No level style defines the formatting of such an entry, so it keeps its own.
  if (!level) return;
  if (SETTABLE_LEVELS.includes(level)) edit().updateParagraphStyles(entry, { ind: { start: undefined } });
  const own: readonly TabStop[] = entry.styles.ownStyles.getOwnParagraphStyle("tabs") ?? [];
  // Without `pageStop`, no position matches and all own stops stay.
  const tabs = own.filter(({ pos }) => pos !== pageStop?.pos);
  edit().updateParagraphStyles(entry, { tabs: tabs.length ? tabs : undefined }, false);
}
