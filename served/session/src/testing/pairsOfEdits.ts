/*
 * Crosses edits that two users make at the same time in a small document, and returns what goes
 * wrong as strings. `shareTextIn` puts three paragraphs and a table into the body, a cell, a list
 * or a footer. `findPairFaults` takes names from `pairedEdits` two at a time, and `faultsOf` has
 * each user make one edit before either hears of the other, brings the copies together, compares
 * them, and undoes both edits in turn. The selections in `pairedEdits` go by the letters of that
 * document, so the two have to change together.
 */
import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  cutToMove,
  deleteBackward,
  deleteTable,
  insertTableColumns,
  insertTableRowsAction,
  mergeCells,
  mixedDocumentParts,
  pasteMoved,
  randomCommands,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  selectRect,
  typeText,
} from "@zorvy/document-editor/testing";
import { LetterTracker } from "@zorvy/egwalker/testing";
import { SeededRandom } from "@zorvy/utils/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { findTableFaults } from "./findTableFaults.ts";
import { SharedText, type SharedTextUser } from "./SharedText.ts";

/** An edit at a selection. `letter` is different for each user. */
type Edit = readonly [selection: string, act: (letter: string) => unknown];

const typing =
  (before: string): Edit[1] =>
  (letter) =>
    typeText(before + letter);
/**
 * A new generator with the same seed each time gives the command the same choices for both users
 * and in every run.
 */
const running = (name: string) => () => randomCommands[name]!.run(new SeededRandom(1));

/** Moves whole paragraphs to the end, before the last paragraph. */
function moveToEnd(): void {
  const bringBack = cutToMove(editorSelection.ranges);
  const text = editorSelection.caret!.node.parent!.parent!;
  // `text` is the body, cell or footer around the caret's paragraph, and in each of them the last
  // child is an empty paragraph. Index 0 of its tail is before its mark, so the moved paragraphs
  // end up ahead of it.
  editorSelection.setCaret({ node: text.lastChild!.tail!, index: 0 });
  pasteMoved(bringBack);
}

function typeBold(letter: string): void {
  running("toggleFontStyle")();
  typeText(letter);
}

function mergeAll(): void {
  const { table } = selectedRect()!;
  selectRect({ table, rows: [0, 1], columns: [0, 1] });
  mergeCells();
}

/** The new column continues the merged cells of the column that it replaces. */
function replaceMergedColumn(): void {
  const { table } = selectedRect()!;
  const first = { table, rows: [0, 1], columns: [0, 0] } as const;
  selectRect(first);
  mergeCells();
  // The new column is added while the merged one is still beside it, as there is nothing to
  // continue once that is gone. The removal goes by the selection, so the old column is selected
  // again before it.
  insertTableColumns("next", first);
  selectRect(first);
  removeSelectedTableColumns();
}

function typeInNewRowWithoutColumn(letter: string): void {
  removeSelectedTableColumns();
  // The row is made once the column is gone, so it has no cell for it, while the other user still
  // has both columns.
  insertTableRowsAction("next");
  typeText(letter);
}

/** Edits of a short text document, at positions that affect each other. */
export const pairedEdits: Readonly<Record<string, Edit>> = {
  "types in a paragraph": ["gh|i", typing("")],
  "types bold letters in a paragraph": ["ijk|l", typeBold],
  "types at the start of a paragraph": ["|ghi", typing("")],
  "types at the end of a paragraph": ["jkl|", typing("")],
  "types a new paragraph after a paragraph": ["jkl|", typing("\n")],
  "splits a paragraph": ["ghi|jkl", () => typeText("\n")],
  "inserts a paragraph before another one": ["|ghi", () => typeText("\n")],
  "replaces a part of a paragraph": ["g[hijk]l", typing("")],
  "deletes a part of a paragraph": ["g[hi]j", deleteBackward],
  "deletes the text of a paragraph": ["[ghijkl]", deleteBackward],
  "deletes a paragraph with its mark": ["[ghijkl¶]", deleteBackward],
  "deletes the first paragraph": ["[abcdef¶]", deleteBackward],
  "deletes the first two paragraphs": ["[abcdef¶ghijkl¶]", deleteBackward],
  "deletes from the first paragraph into the second": ["abc[def¶ghi]jkl", deleteBackward],
  "deletes from the first paragraph into the third": ["abc[def¶ghijkl¶mno]pqr", deleteBackward],
  "deletes from the second paragraph into the third": ["ghi[jkl¶mno]pqr", deleteBackward],
  "joins the second paragraph with the first": ["|ghi", deleteBackward],
  "joins the third paragraph with the second": ["|mno", deleteBackward],
  "makes a part of a paragraph bold": ["gh[ij]kl", running("toggleFontStyle")],
  "aligns a paragraph": ["gh|ij", running("formatParagraphs")],
  "turns a paragraph into a list": ["gh|ij", running("toggleList")],
  "puts a paragraph into columns": ["[ghijkl]", running("setSectionColumns")],
  "moves a paragraph to the end": ["[ghijkl¶]", moveToEnd],
  "types in a table": ["s|t", typing("")],
  "splits a paragraph in a table": ["s|t", typing("\n")],
  "deletes the first row": ["s|t", () => removeSelectedTableRows()],
  "deletes the second row": ["w|x", () => removeSelectedTableRows()],
  "deletes the first column": ["s|t", () => removeSelectedTableColumns()],
  "adds a column": ["s|t", () => insertTableColumns("next", selectedRect()!)],
  "deletes the table": ["s|t", () => deleteTable(selectedRect()!.table)],
  "adds a row": ["s|t", () => insertTableRowsAction("next")],
  "merges the cells of a table": ["s|t", mergeAll],
  "replaces a column of merged cells": ["s|t", replaceMergedColumn],
  "deletes the first column and types in a new row": ["s|t", typeInNewRowWithoutColumn],
  "deletes the second column and types in a new row": ["u|v", typeInNewRowWithoutColumn],
  "deletes everything except one letter": ["a[bcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶]", deleteBackward],
  "deletes everything": ["[abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶]", deleteBackward],
};

/** The parts of a document in which the text can be. */
export const textLocations = ["the body", "a cell", "a list", "a footer"] as const;

/** Returns the text in one of these parts. */
export async function shareTextIn(place: (typeof textLocations)[number]): Promise<SharedText> {
  const source = await pairsDocument(place);
  // The second argument picks the default footer of the first section as the text, so the same
  // selections work there.
  return place === "a footer"
    ? new SharedText(source, ({ sections }) => sections[0]!.footer!.getByType("default")!)
    : new SharedText(source);
}

export async function pairsDocument(place: (typeof textLocations)[number] = "the body"): Promise<PackageSnapshot> {
  const properties =
    place === "a list" ? '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>' : "";
  const paragraph = (text: string) => `<w:p>${properties}<w:r><w:t>${text}</w:t></w:r></w:p>`;
  const row = (...cells: string[]) => `<w:tr>${cells.map((text) => `<w:tc>${paragraph(text)}</w:tc>`).join("")}</w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${row("st", "uv")}${row("wx", "yz")}</w:tbl>`;
  // It reads abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶ with an empty paragraph behind. Each letter occurs
  // once, so a selection such as "gh|i" fits just one place, and the typed X and Y can't be
  // confused with what was there.
  const text = `${["abcdef", "ghijkl", "mnopqr"].map(paragraph).join("")}${table}<w:p/>`;
  if (place === "a cell")
    return documentPackage(`<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid><w:tr><w:tc>${text}</w:tc></w:tr></w:tbl><w:p/>`);
  if (place !== "a footer")
    return documentPackage(text, place === "a list" ? { numbering: mixedDocumentParts.numbering! } : {});
  // The body is just an empty paragraph here, and the id in the reference has to be the key of the
  // footer part below.
  const footer = '<w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>';
  return documentPackage(`<w:p/>${footer}`, { footer: `<w:ftr>${text}</w:ftr>` });
}

/**
 * Combines the edit `first` with each edit from there on, made by two users at the same time. Returns the faults:
 * different copies, missing or restored text, and a text that differs from the original after both users have undone
 * their edits.
 */
export async function findPairFaults(
  text: SharedText,
  first: string,
  names = Object.keys(pairedEdits),
): Promise<string[]> {
  const faults: string[] = [];
  // Earlier names are left out, since a call with one of them as `first` covers that pair in both
  // orders. Of A, B and C, B is combined with B and C. `first` has to be among `names`.
  for (const second of names.slice(names.indexOf(first))) {
    for (const pair of [
      [first, second],
      [second, first],
    ]) {
      const note = (fault: unknown) => faults.push(`${pair.join(", then ")}: ${fault}`);
      // Faults are noted as they are found, so those before an error are kept. The error becomes a
      // fault as well, and the other pairs still get their turn.
      try {
        for await (const fault of faultsOf(text, pair)) note(fault);
      } catch (error) {
        note(error);
      }
      // This happens after an error, too, so the next pair doesn't start with the edits of this
      // one.
      text.forget();
    }
  }
  return faults;
}

async function* faultsOf(text: SharedText, names: readonly string[]): AsyncIterable<string> {
  const users = names.map(() => text.open());
  const [one, other] = users as [SharedTextUser, SharedTextUser];
  const start = one.text;
  const account = new LetterTracker();
  account.noteFirst(start);
  for (const [index, user] of users.entries()) {
    run(user, pairedEdits[names[index]!]!, "XY"[index]!);
    // The text is read before the exchange, when it has only this user's edit, so the tracker can
    // tell what each of them has changed against the same start.
    account.note(`${index}`, start, user.text);
  }
  const difference = () => [
    ...(one.state === other.state ? [] : [`${one.text} is not ${other.text}`]),
    ...one.run(() => findTableFaults(one.editor.story)),
  ];
  await text.exchangeEdits(...users);
  yield* difference();
  // The text of merged cells moves together.
  const isMoving = ["merges the cells of a table", "moves a paragraph to the end"].some((name) => names.includes(name));
  // The order of the letters is checked only when no letter is wrong, and not for the two edits
  // that move text, where another order is expected.
  const wrong = account.wrongOf(one.text) || (isMoving ? "" : account.swappedIn(one.text));
  if (wrong) yield `${wrong} is wrong in ${one.text}`;
  // After the first undo the other user's edit is still there, so the copies are compared in that
  // mixed state, and again when both edits are undone.
  for (const user of users) {
    user.undoAll();
    await text.exchangeEdits(...users);
    yield* difference();
  }
  if (one.text !== start) yield `undone to ${one.text}`;
  for (const user of users) user.close();
}

function run(user: SharedTextUser, [selection, act]: Edit, letter: string): void {
  user.run(() => {
    user.editor.select(selection);
    act(letter);
    // Ends the undo step here, so that the edit doesn't merge with a later one.
    commandManager.finishGrouping();
  });
}
