/*
 * Moves a whole list sideways by writing new start indents into everything that supplies them: the
 * shared definition, per-list level overrides, paragraph styles tied to the lists and individual
 * items. One amount is computed from the given item and then applied everywhere, so the levels
 * keep their distances unless the lower bound stops one of them.
 */
import { clamp } from "@zorvy/utils";
import type { DataPath, Indentation, ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../editing/toWholeTwips.ts";
import { findLevelStyle } from "./findLevelStyle.ts";
import { indentStepOf, maxStartIndentOf } from "./indentLimits.ts";

/**
 * Whether a paragraph is the first item of its list. Returns `false` if the list represents a lower level of another
 * one.
 */
export function isFirstOfList(paragraph: ParagraphNode): boolean {
  // A paragraph outside lists gives `undefined` here, which is not the paragraph, so the result is
  // `false`.
  return paragraph.styles.numberingStyle?.oneLevelList[0] === paragraph && !findLevelStyle(paragraph, -1);
}

/** Changes the indent of an item's whole list by one step, but not beyond the margin. */
export const indentList = command(
  { actionName: "shiftList", revisionsNotSupported: true },
  (item: ParagraphNode, direction: 1 | -1): void => {
    const { start, firstLineHanging } = item.ind;
    // Leftward, the room ends where the label reaches the margin: a start of 40 with a hanging of
    // -20 leaves 20, so a larger step is cut to 20.
    const space = direction > 0 ? maxStartIndentOf(item) - start : start + Math.min(0, firstLineHanging);
    const amount = direction * clamp(space, 0, indentStepOf(item));
    const definition = item.numberingStyle?.abstractNum;
    if (!amount || !definition) return;

    const { document } = commandManager;
    const { numbering, styles } = document;
    // The lower bound is the width of the hanging part, so that no label passes the margin. A
    // start that is already below this bound stays as it is instead of being raised.
    const shifted = ({ start = 0, firstLineHanging = 0 }: Indentation) =>
      toWholeTwips(Math.max(start + amount, Math.min(start, Math.max(0, -firstLineHanging))));
    const shift = (ind: Indentation | undefined, path: DataPath) => {
      // Levels and styles that state no start are skipped, since writing one would override an
      // inherited indent.
      if (ind?.start !== undefined) edit().setNodeAsProperty(document, shifted(ind), [...path, "pPr", "ind", "start"]);
    };
    // Several lists can share one definition, directly or through a linked numbering style. They
    // all move when it changes, so their items and styles must be included.
    const lists = [...numbering.nums.values()].filter(
      (list) => (list.linkedNumberingStyle ?? list).abstractNum === definition,
    );
    const items = lists.flatMap((list) => list.oneLevelList);
    // An item whose indent doesn't come from the list definition needs a direct one.
    const ownIndents = items.filter(needsOwnIndent).map((other) => [other, shifted(other.ind)] as const);

    for (const [ilvl, { pPr }] of definition.lvl) {
      shift(pPr?.ind, [
        "numbering",
        "abstractNumsCollection",
        `${definition.abstractNumId}`,
        "lvlCollection",
        `${ilvl}`,
      ]);
    }
    for (const { numId, lvlOverrides } of lists) {
      for (const [ilvl, { pPr }] of lvlOverrides) {
        shift(pPr?.ind, ["numbering", "numsCollection", `${numId}`, "lvlOverridesCollection", `${ilvl}`]);
      }
    }
    // A style that puts paragraphs into one of these lists can state its own indent, which the
    // definition's levels don't reach.
    for (const style of [...styles.stylesList.values()]) {
      const numId = style.getParagraphStyle("numPr.numId");
      if (!lists.some((list) => list.numId === numId)) continue;
      shift(style.ownStyles.pPr?.ind, ["styles", "collection", style.styleId, "ownStyles"]);
    }
    // Written last but computed before the loops, because `other.ind` may already contain the
    // shift once the definition has changed, and the amount would be added twice.
    for (const [other, start] of ownIndents) edit().updateParagraphStyles(other, { ind: { start } });
  },
);

/**
 * True for an item with a direct start, and for one whose list states no start at its level, where
 * the loops over levels have nothing to change.
 */
function needsOwnIndent({ styles, numberingStyle, numberingLevel = 0 }: ParagraphNode): boolean {
  const isOwn = styles.ownStyles.getOwnParagraphStyle("ind.start") !== undefined;
  return isOwn || numberingStyle?.getParagraphStyle("ind.start", numberingLevel) === undefined;
}
