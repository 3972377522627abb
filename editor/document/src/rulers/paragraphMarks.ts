/*
 * Translates between the settings of paragraphs and positions on the horizontal ruler. Settings
 * count from the edges of the container and marks from the left of the page, so each mark adds an
 * edge and its `move` takes it off again. Changes from dragging and clicking go through `set`,
 * which runs them as an action.
 */
import { actionTable } from "@zorvy/editor-shared";
import { type TabStop, trackWholeDocument } from "@zorvy/zizove";
import { MIN_LINE_WIDTH } from "../lists/indentLimits.ts";
import { type ParagraphSettings, settingsOf } from "../paragraphs/ParagraphSettings.ts";
import { openParagraphDialog } from "../paragraphs/paragraphsFeature.ts";
import { setParagraphSettings } from "../paragraphs/setParagraphSettings.ts";
import { tabKindOf } from "../paragraphs/tabKinds.ts";
import { paragraphsIn } from "../positions/selectedNodes.ts";
import { t } from "./messages.ts";
import type { RulerContext, RulerMark } from "./RulerMark.ts";

const set = (change: Partial<ParagraphSettings>) => actionTable.run(setParagraphSettings, "Canvas", change);

/** Returns the settings of the first selected paragraph. Changes apply to all selected ones. */
function shownSettings(): ParagraphSettings {
  const [first] = paragraphsIn();
  return trackWholeDocument(first!, () => settingsOf(first!));
}

/** Returns marks for indents and tab stops. An indent can extend into the margin, up to the edge of the page. */
export function paragraphMarks({ page, container: { x, width } }: RulerContext): RulerMark[] {
  const { indentStart, indentEnd, firstLineHanging, tabStops } = shownSettings();
  // With `x` 100, `width` 600 and indents of 40 and 50, the text runs from 140 to 650.
  const [start, end] = [x + indentStart, x + width - indentEnd];
  // At most one of these is above 0: a `firstLineHanging` of -20 gives 20 and 0, and 20 gives 0
  // and 20.
  const [hanging, indented] = [Math.max(0, -firstLineHanging), Math.max(0, firstLineHanging)];
  const open = () => actionTable.run(openParagraphDialog, "Canvas", undefined);
  const tabMarks = tabStops.map(
    (stop, index): RulerMark => ({
      key: `tab${index}`,
      label: t("tab_stop"),
      shape: `${tabKindOf(stop)}Tab`,
      position: x + stop.pos,
      min: x,
      max: page.width,
      // The other properties of the stop are kept, but it goes to the end of the list, so the list
      // passed on isn't ordered by position.
      move: (to) => set({ tabStops: [...tabStops.toSpliced(index, 1), { ...stop, pos: to - x }] }),
      remove: () => set({ tabStops: tabStops.toSpliced(index, 1) }),
      open: () => actionTable.run(openParagraphDialog, "Canvas", "tabs"),
    }),
  );
  return [
    ...tabMarks,
    {
      key: "indentEnd",
      label: t("end"),
      shape: "indent",
      position: end,
      origin: x + width,
      min: start + indented + MIN_LINE_WIDTH,
      max: page.width,
      // Counted from the right edge, so a position beyond it gives a negative indent: with the
      // edge at 700, 650 gives 50 and 720 gives -20.
      move: (to) => set({ indentEnd: x + width - to }),
      open,
    },
    {
      key: "indentStart",
      label: t("start"),
      shape: "indent",
      position: start,
      min: hanging,
      max: end - indented - MIN_LINE_WIDTH,
      // The first line is relative to this indent and moves along with it. That is why `min` is
      // `hanging`: there, a hanging first line reaches the edge of the page.
      move: (to) => set({ indentStart: to - x }),
      open,
    },
    {
      key: "firstLine",
      label: t("first_line"),
      shape: "firstLine",
      position: start + firstLineHanging,
      min: 0,
      max: end - MIN_LINE_WIDTH,
      // Left of the start indent this is negative, which makes the first line hang.
      move: (to) => set({ firstLineHanging: to - start }),
      open,
    },
  ];
}

/** Adds a tab stop to the selected paragraphs, if the position is within their column. */
export function addTabStop({ container: { x, width } }: RulerContext, position: number): void {
  const stop: TabStop = { val: "left", pos: position - x };
  // A click exactly at the start of the column adds nothing, while one exactly at its end does.
  if (stop.pos > 0 && stop.pos <= width) set({ tabStops: [...shownSettings().tabStops, stop] });
}
