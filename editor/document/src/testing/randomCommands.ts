/*
 * Collects the commands that a random series can choose from, as one table from names to
 * functions. `commandsOf` repeats each name as often as its weight says, picks one, and calls its
 * `run` with the same dice, from which the command draws its arguments. All choices must come from
 * these dice, or a seed would no longer reproduce a failure. The groups from other modules are
 * spread into the table at the end, so a name used twice would silently replace the earlier
 * command. Changing a weight changes the list of names, and with it what existing seeds play.
 */
import type { SeededRandom } from "@zorvy/utils/testing";
import { clearFormatting, formatText, toggleFontStyle } from "../formatting/formatText.ts";
import { applyListToSelection, toggleList } from "../lists/applyListToSelection.ts";
import { listDefinitions } from "../lists/listDefinitions.ts";
import { changeIndent } from "../paragraphs/changeIndent.ts";
import { formatParagraphs } from "../paragraphs/formatParagraphs.ts";
import { handleTabKey } from "../paragraphs/handleTabKey.ts";
import { applyParagraphStyle } from "../styles/applyParagraphStyle.ts";
import { redefineStyleFromSelection } from "../styles/redefineStyleFromSelection.ts";
import { deleteBackward, deleteForward, deleteWord } from "../typing/handleDeletionKeys.ts";
import { handleEnterKey } from "../typing/handleEnterKey.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { insertBreak, insertNoBreakHyphen, typeText } from "../typing/typeText.ts";
import { randomClipboardCommands } from "./randomClipboardCommands.ts";
import { randomLinkCommands } from "./randomLinkCommands.ts";
import { randomPageCommands } from "./randomPageCommands.ts";
import { randomPictureCommands } from "./randomPictureCommands.ts";
import { randomReviewCommands } from "./randomReviewCommands.ts";
import { randomSearchCommands } from "./randomSearchCommands.ts";
import { randomTableCommands } from "./randomTableCommands.ts";
import { replaceInPlace } from "./replaceInPlace.ts";

/** A user command for random tests. It runs at any selection, and does nothing if it isn't available there. */
export interface RandomCommand {
  /**
   * `commandsOf` ignores the result, so a command can return whatever the editor function returns.
   * The names "undo" and "redo" must stay free in a table of commands: `commandsOf` adds them
   * itself, for about one step in ten, and never looks them up. Among the others, weight 6 is
   * chosen twice as often as weight 3.
   */
  run(dice: SeededRandom): unknown;
  /** How often the command is chosen relative to others. Without a weight, only one of several seeds uses it. */
  readonly weight?: number;
  /** Whether its changes are never tracked. */
  readonly isUntracked?: boolean;
  /** Whether it only moves content, so that all comments must still exist afterwards. */
  readonly isMove?: boolean;
}

/** All commands of the editor, for random tests. */
export const randomCommands: Readonly<Record<string, RandomCommand>> = {
  typeText: {
    weight: 6,
    run: (dice) => replaceInPlace(() => typeText(dice.pick(["a", " ", "слово ", "e\u0301", "😀", "a\tb", "<&>"]))),
  },
  insertParagraphMark: { weight: 3, run: () => insertParagraphMark() },
  insertBreak: { run: (dice) => insertBreak(dice.pick([undefined, "page", "column"])) },
  insertNoBreakHyphen: { run: () => insertNoBreakHyphen() },
  deleteBackward: { weight: 4, run: () => deleteBackward() },
  deleteForward: { weight: 4, run: () => deleteForward() },
  deleteWord: { weight: 2, run: (dice) => deleteWord(dice.pick(["left", "right"] as const)) },
  toggleFontStyle: {
    weight: 2,
    run: (dice) => toggleFontStyle(dice.pick(["bold", "underline", "strike"]), true, false),
  },
  formatText: {
    weight: 2,
    // A key with the value undefined is still present in the object, unlike a key that is left
    // out. The second and third sets each pass undefined for the colour that the other one sets,
    // while the first set mentions no colour at all.
    run: (dice) =>
      formatText(
        dice.pick([
          { fontFamily: "Tinos", fontSize: 13.5 },
          { color: "#C00000", shdColor: undefined },
          { color: undefined, shdColor: "#FFFF00" },
          { vertAlign: "superscript", spacing: 2 },
        ]),
      ),
  },
  clearFormatting: { run: () => clearFormatting() },
  formatParagraphs: {
    weight: 2,
    // Includes values that a careless check would lose: `spacingAfter: 0` is falsy but set,
    // `firstLineHanging` is negative, and an empty list of tab stops isn't the same as none given.
    run: (dice) =>
      formatParagraphs(
        dice.pick([
          { textAlign: "end", background: "#DDEEFF" },
          { indentStart: 37.8, indentEnd: 10, firstLineHanging: -20, background: undefined },
          { spacingBefore: 8, spacingAfter: 0, lineSpacing: { rule: "auto", value: 1.5 } },
          { tabStops: [{ val: "right", pos: 200, leader: "dot" }] },
          { tabStops: [], textAlign: "start" },
        ]),
      ),
  },
  changeIndent: { isUntracked: true, run: (dice) => changeIndent(dice.pick([1, -1])) },
  handleTabKey: { isUntracked: true, run: (dice) => handleTabKey(dice.pick([1, -1])) },
  handleEnterKey: { run: () => handleEnterKey() },
  toggleList: { run: (dice) => toggleList(dice.pick(["bullet", "numbered"])) },
  applyListToSelection: { run: (dice) => applyListToSelection(dice.pick(Object.values(listDefinitions).flat())) },
  applyParagraphStyle: { run: (dice) => applyParagraphStyle(dice.pick(["Normal", "Heading1", "Title"])) },
  redefineStyleFromSelection: { isUntracked: true, run: () => redefineStyleFromSelection("Heading1") },
  ...randomClipboardCommands,
  ...randomTableCommands,
  ...randomPictureCommands,
  ...randomLinkCommands,
  ...randomPageCommands,
  ...randomSearchCommands,
  ...randomReviewCommands,
};
