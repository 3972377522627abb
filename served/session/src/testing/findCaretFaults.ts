import { commandManager, currentSelection, editorSelection, rangesOf } from "@zorvy/document-editor/editing";
import { deleteBackward, typeText } from "@zorvy/document-editor/testing";
import { FollowedRanges } from "@zorvy/document-editor/view";
import { CursorDirection, type CursorLike, type Range } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { SharedText } from "./SharedText.ts";

/** Where something is selected, what somebody else deletes meanwhile, and where the selection has to be then. */
const courses = [
  ["cd¶e|f", "c[d¶ef¶st¶g]h", "ab¶c|h¶ij¶"],
  ["s|t", "c[d¶ef¶st¶g]h", "ab¶c|h¶ij¶"],
  ["c[d¶e]f", "c[d¶ef¶st¶g]h", "ab¶c|h¶ij¶"],
  ["e[f¶st¶gh¶i]j", "c[d¶ef¶st¶g]h", "ab¶c[h¶i]j¶"],
  ["a[b¶cd¶e]f", "c[d¶ef¶st¶g]h", "a[b¶c]h¶ij¶"],
  ["e|f", "[ef¶st¶]", "ab¶cd¶|gh¶ij¶"],
  ["g|h", "[ef¶st¶]", "ab¶cd¶g|h¶ij¶"],
  ["ab|¶", "ab[¶]cd", "ab|cd¶ef¶st¶gh¶ij¶"],
  ["ab|¶", "a[b¶c]d", "a|d¶ef¶st¶gh¶ij¶"],
  ["ab|¶", "ab[¶cd¶]ef", "ab|ef¶st¶gh¶ij¶"],
] as const;

/** Where somebody edits, how that reads, at which mark somebody else joins two paragraphs then, and where the caret is after undo and redo. */
const undoneCourses = [
  ["ab|¶", () => typeText("XY"), "abXY[¶]", "ab|cd¶", "abXY|cd¶"],
  ["ab|¶", deleteBackward, "a[¶]", "ab|cd¶", "a|cd¶"],
  ["cd|¶", () => typeText("XY"), "ab[¶]", "abcd|¶", "abcdXY|¶"],
] as const;

/** Returns the carets that undo and redo put elsewhere than where the edit was, as its paragraph has been joined with another one. */
export async function findUndoneCaretFaults(): Promise<string[]> {
  const text = new SharedText(await documentPackage(["ab", "cd"].map(paragraph).join("")));
  const faults: string[] = [];
  for (const [place, edit, joined, undone, redone] of undoneCourses) {
    const [anna, boris] = [text.open(), text.open()];
    anna.edit(place, edit, false);
    await text.meet(anna, boris);
    boris.edit(joined, deleteBackward, false);
    await text.meet(anna, boris);
    const found = (["undo", "redo"] as const).map((way) =>
      anna.run(() => {
        commandManager[way]();
        return anna.editor.text;
      }),
    );
    if (found.join() !== [undone, redone].join()) faults.push(`${place}, ${joined}: ${found}`);
    for (const user of [anna, boris]) user.close();
    text.forget();
  }
  return faults;
}

/** Returns the side on which a caret leans, which tells on which of two lines it is, once somebody else has written in front of it. */
export async function findSideOfCaret(side: CursorDirection): Promise<CursorDirection | undefined> {
  const text = new SharedText(await documentPackage(paragraph("abcd")));
  const [anna, boris] = [text.open(), text.open()];
  boris.run(() => editorSelection.setCaret({ node: editorSelection.first.from.node, index: 2, direction: side }));
  anna.edit("a|b", () => typeText("X"), false);
  await text.meet(anna, boris);
  const found = boris.run(() => editorSelection.caret?.direction);
  for (const user of [anna, boris]) user.close();
  return found;
}

/** Returns the selections that lie elsewhere than where their text was, as it is deleted with a table, or its paragraph joined with the next. */
export async function findCaretFaults(): Promise<string[]> {
  const table = `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid><w:tr><w:tc>${paragraph("st")}</w:tc></w:tr></w:tbl>`;
  const [above, below] = [
    ["ab", "cd", "ef"],
    ["gh", "ij"],
  ].map((lines) => lines.map(paragraph).join(""));
  const text = new SharedText(await documentPackage(above + table + below));
  const faults: string[] = [];
  for (const [selection, deletion, expected] of courses) {
    const [anna, boris] = [text.open(), text.open()];
    boris.run(() => boris.editor.select(selection));
    // Somebody else has selected the same, which shows beside it.
    const shown = boris.run(() => new FollowedRanges());
    boris.run(() => shown.follow(selectedRanges()));
    anna.run(() => {
      anna.editor.select(deletion);
      deleteBackward();
    });
    await text.meet(anna, boris);
    const found = boris.run(() => boris.editor.text);
    const isSame = boris.run(() => placesOf(shown.ranges) === placesOf(selectedRanges()));
    if (found !== expected || !isSame)
      faults.push(`${selection} without ${deletion}: ${found}, shown there: ${isSame}`);
    for (const user of [anna, boris]) user.close();
    text.forget();
  }
  return faults;
}

function paragraph(text: string): string {
  return `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
}

function selectedRanges(): readonly Range[] {
  return rangesOf(currentSelection()[2]);
}

/** Behind a character is in front of the next one. */
function placesOf(ranges: readonly Range[]): string {
  const indexOf = ({ index, direction }: CursorLike) => index + Number(direction === CursorDirection.RIGHT);
  return ranges.flatMap(({ from, to }) => [from, to].map((end) => `${end.node._id} ${indexOf(end)}`)).join();
}
