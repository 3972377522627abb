import { deleteBackward, deleteForward } from "../typing/deleteText.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { insertBreak, insertNoBreakHyphen, typeText } from "../typing/typeText.ts";
import type { Dice } from "./Dice.ts";

/** Something that a user can do. It is run at whatever is selected, and does nothing where the user couldn't do it. */
export interface RandomCommand {
  run(dice: Dice): unknown;
  /** How much more often than others it is chosen. */
  readonly weight?: number;
  /** It changes the document plainly even while changes are tracked. */
  readonly isUntracked?: boolean;
}

/** Every command of the editor, for the checks that edit documents at random. */
export const randomCommands: Readonly<Record<string, RandomCommand>> = {
  typeText: { weight: 6, run: (dice) => typeText(dice.pick(["a", " ", "слово ", "e\u0301", "😀", "a\tb", "<&>"])) },
  insertParagraphMark: { weight: 3, run: () => insertParagraphMark() },
  insertBreak: { run: (dice) => insertBreak(dice.pick([undefined, "page", "column"])) },
  insertNoBreakHyphen: { run: () => insertNoBreakHyphen() },
  deleteBackward: { weight: 4, run: () => deleteBackward() },
  deleteForward: { weight: 4, run: () => deleteForward() },
};
