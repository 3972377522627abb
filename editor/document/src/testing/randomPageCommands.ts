/*
 * Runs the page, section, header and footer commands with random arguments. Most draw their values
 * from the same presets that the editor defines, and two of them apply to either the current
 * section or the whole document.
 */
import { papers } from "@zorvy/editor-shared";
import type { SeededRandom } from "@zorvy/utils/testing";
import { setDifferentFirstPage, setOddAndEvenPages } from "../headers/headerFooterParts.ts";
import { insertPageNumbers } from "../headers/insertPageNumbers.ts";
import { insertPageBreak, insertSectionBreak, sectionBreakTypes } from "../pageSetup/breaks.ts";
import { changeGeometry } from "../pageSetup/changeGeometry.ts";
import { equalColumns, marginPresets, rotatePage } from "../pageSetup/presets.ts";
import { currentSection, sectionsIn } from "../pageSetup/sections.ts";
import { setSectionColumns } from "../pageSetup/setSectionColumns.ts";
import type { RandomCommand } from "./randomCommands.ts";

/**
 * Rolls for the scope on each call, so two calls in one series can give different sections.
 */
const someSections = (dice: SeededRandom) => sectionsIn(dice.pick(["section", "document"]));

/** The commands for pages, sections, headers and footers. */
export const randomPageCommands: Readonly<Record<string, RandomCommand>> = {
  insertPageBreak: { run: () => insertPageBreak() },
  insertSectionBreak: { run: (dice) => insertSectionBreak(dice.pick([...sectionBreakTypes])) },
  setSectionColumns: { run: (dice) => setSectionColumns(equalColumns(dice.pick([1, 2, 3]))) },
  changeGeometry: {
    // The whole array is built before one element is picked, so margins, paper and orientation are
    // rolled even if the choice is the column separator. The number of rolls is therefore the same
    // each time.
    run(dice) {
      const change = dice.pick([
        { pgMar: dice.pick(Object.values(marginPresets)) },
        { pgMar: { left: 20, footer: 30 } },
        { pgSz: rotatePage(dice.pick(Object.values(papers)), dice.pick(["portrait", "landscape"])) },
        { cols: { sep: true } },
      ]);
      // The callback ignores what it is called with, so every section gets the same change.
      changeGeometry(someSections(dice), () => change);
    },
  },
  setDifferentFirstPage: { run: (dice) => setDifferentFirstPage(currentSection(), dice.pick([true, false])) },
  setOddAndEvenPages: { isUntracked: true, run: (dice) => setOddAndEvenPages(dice.pick([true, false])) },
  insertPageNumbers: {
    // A start of 0 is a number of its own and differs from undefined, which sets none.
    run: (dice) =>
      insertPageNumbers(someSections(dice), {
        place: dice.pick(["header", "footer"]),
        alignment: dice.pick(["start", "center", "end"]),
        isOnFirstPage: dice.pick([true, false]),
        start: dice.pick([undefined, 0, 5]),
      }),
  },
};
