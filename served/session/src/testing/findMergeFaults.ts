import { commandManager } from "@zorvy/document-editor/editing";
import {
  mergeCells,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  selectRect,
  typeText,
} from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { findTableFaults } from "./findTableFaults.ts";
import { SharedText, type TextUser } from "./SharedText.ts";

type Lines = readonly [first: number, last: number];
type Area = readonly [rows: Lines, columns: Lines];

/** Cells that overlap in one cell, in a row and in a column, and some that others hold. */
const overlaps: readonly (readonly [Area, Area])[] = [
  [
    [
      [0, 1],
      [0, 1],
    ],
    [
      [1, 2],
      [1, 2],
    ],
  ],
  [
    [
      [0, 1],
      [1, 2],
    ],
    [
      [1, 2],
      [0, 1],
    ],
  ],
  [
    [
      [0, 0],
      [0, 1],
    ],
    [
      [0, 0],
      [1, 2],
    ],
  ],
  [
    [
      [0, 1],
      [0, 0],
    ],
    [
      [1, 2],
      [0, 0],
    ],
  ],
  [
    [
      [0, 2],
      [0, 2],
    ],
    [
      [1, 2],
      [1, 1],
    ],
  ],
];

/**
 * Lets two users merge cells of one table that overlap, without knowing of each other. Returns what is wrong then: hidden or missing
 * words, copies that differ, and a text that isn't the first one again when both have undone what they did.
 */
export async function findMergeFaults(): Promise<string[]> {
  const row = (words: string) =>
    `<w:tr>${Array.from(words, (word) => `<w:tc><w:p><w:r><w:t>${word}</w:t></w:r></w:p></w:tc>`).join("")}</w:tr>`;
  const grid = "<w:tblGrid><w:gridCol/><w:gridCol/><w:gridCol/></w:tblGrid>";
  const text = new SharedText(
    await documentPackage(`<w:tbl>${grid}${["abc", "def", "ghi"].map(row).join("")}</w:tbl><w:p/>`),
  );
  const faults: string[] = [];
  for (const areas of overlaps) {
    const users = areas.map(() => text.open());
    const [one, other] = users as [TextUser, TextUser];
    const start = one.text;
    const note = (fault: string) => faults.push(`${JSON.stringify(areas)}: ${fault}`);
    const compare = () => {
      if (one.state !== other.state) note(`${one.text} is not ${other.text}`);
      one.run(() => findTableFaults(one.editor.document)).forEach(note);
    };
    for (const [index, [rows, columns]] of areas.entries()) {
      users[index]!.run(() => {
        users[index]!.editor.select("a|");
        selectRect({ table: selectedRect()!.table, rows, columns });
        mergeCells();
        commandManager.finishGrouping();
      });
    }
    await text.meet(...users);
    compare();
    const words = one.text.replaceAll("¶", "");
    if ([...words].sort().join("") !== "abcdefghi") note(`The words are ${words}`);
    for (const user of users) {
      user.undoAll();
      await text.meet(...users);
      compare();
    }
    if (one.text !== start) note(`undone to ${one.text}`);
    for (const user of users) user.close();
    text.forget();
  }
  return faults;
}

/** A table of three rows and two columns, of which a cell of the file joins the first two rows. */
async function shareJoinedRows(): Promise<SharedText> {
  const cell = (content: string, merge = "") => `<w:tc><w:tcPr>${merge}</w:tcPr><w:p>${content}</w:p></w:tc>`;
  const word = (text: string) => cell(`<w:r><w:t>${text}</w:t></w:r>`);
  const rows = [
    cell("", '<w:vMerge w:val="restart"/>') + word("b"),
    cell("", "<w:vMerge/>") + word("d"),
    word("e") + word("f"),
  ];
  const grid = "<w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>";
  const body = `<w:tbl>${grid}${rows.map((row) => `<w:tr>${row}</w:tr>`).join("")}</w:tbl><w:p/>`;
  return new SharedText(await documentPackage(body));
}

/** Returns the text that both users have, and what is wrong with its table. */
function readBoth(one: TextUser, other: TextUser): string[] {
  const seen = [one.text, other.text, ...one.run(() => findTableFaults(one.editor.document))];
  for (const user of [one, other]) user.close();
  return seen;
}

/** Lets one user delete two joined rows, while another one writes in the lower of them. */
export async function writeBesideDeletedHalf(): Promise<string[]> {
  const text = await shareJoinedRows();
  const [one, other] = [text.open(), text.open()];
  one.run(() => {
    one.editor.select("b|");
    selectRect({ table: selectedRect()!.table, rows: [0, 1], columns: [0, 1] });
    removeSelectedTableRows();
  });
  other.run(() => {
    other.editor.select("d|");
    typeText("X");
  });
  await text.meet(one, other);
  return readBoth(one, other);
}

/** Lets one user delete the column of the joined cell, another one the first of its rows, and the first user undo that. */
export async function bringBackHalf(): Promise<string[]> {
  const text = await shareJoinedRows();
  const [one, other] = [text.open(), text.open()];
  one.edit("e|", () => removeSelectedTableColumns(), false);
  await text.meet(one, other);
  other.edit("b|", () => removeSelectedTableRows(), false);
  await text.meet(one, other);
  one.undoAll();
  await text.meet(one, other);
  return readBoth(one, other);
}
