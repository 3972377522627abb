import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  copyRangesToModelFragment,
  pasteFragment,
  selectedRect,
  selectRect,
  typeText,
} from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { SharedText } from "./SharedText.ts";

/** Into which cells of pasted rows somebody types, and what is read in their table once these are undone. */
export const writtenIntoPasted = [
  ["4", "a¶b¶X¶¶c¶d¶"],
  ["6", "a¶b¶¶X¶c¶d¶"],
  ["46", "a¶b¶X¶X¶c¶d¶"],
  // Two columns have no room for all words.
  ["456", "a¶¶b¶¶X¶X¶¶X¶c¶¶d¶¶"],
] as const;

/**
 * Returns what both read in that table, and whether doing it again brings all back, and the table is what it was at first once nothing of either is
 * left.
 */
export async function undoPastedRows(cells: string): Promise<(string | boolean)[]> {
  const row = (words: string) =>
    `<w:tr>${Array.from(words, (word) => `<w:tc><w:p><w:r><w:t>${word}</w:t></w:r></w:p></w:tc>`).join("")}</w:tr>`;
  const table = (...rows: string[]) =>
    `<w:tbl><w:tblGrid>${'<w:gridCol w:w="1800"/>'.repeat(rows[0]!.length)}</w:tblGrid>${rows.map(row).join("")}</w:tbl><w:p/>`;
  const text = new SharedText(await documentPackage(table("ab", "cd") + table("123", "456")));
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const copy = () => {
    selectRect({ table: selectedRect()!.table, rows: [0, 1], columns: [0, 2] });
    return copyRangesToModelFragment(editorSelection.ranges)!;
  };
  let copied!: ReturnType<typeof copy>;
  anna.edit("1|", () => (copied = copy()), false);
  const start = anna.state;
  anna.edit("|c", () => pasteFragment(copied), false);
  await text.meet(...users);
  for (const cell of cells) boris.edit(`${cell}|`, () => typeText("X"), false);
  await text.meet(...users);
  const written = boris.state;
  const replay = async (way: "undo" | "redo") => {
    anna.run(() => commandManager[way]());
    await text.meet(...users);
  };
  await replay("undo");
  const read = users.map((user) => user.text.replace(/¶1.*/, ""));
  await replay("redo");
  const isBack = anna.state === written;
  for (const user of users) user.undoAll();
  await text.meet(...users);
  const isAsBefore = users.every(({ state }) => state === start);
  for (const user of users) user.close();
  return [...read, isBack, isAsBefore];
}
