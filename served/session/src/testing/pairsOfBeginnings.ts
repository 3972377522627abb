/*
 * Has two users start lists, tables, headers, footers, page numbers or comments in a shared text,
 * and returns what goes wrong as strings. The pairs in `beginnings` are begun without knowledge of
 * each other, and one name is played per call, while those in `continued` follow one another and
 * are all played in one call. Both checks rest on `signsIn`, a sorted list of labels, style names
 * and letters, so where a sign stands doesn't count. Each round closes its users and calls
 * `forget` before the next one opens new users.
 */
import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  copyRangesToModelFragment,
  ensureStory,
  insertPageNumbers,
  pasteFragment,
  StoryText,
  textToComment,
  toggleList,
  typeText,
} from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { ParagraphIdentity, TableIdentity, threadOf } from "@zorvy/zizove";
import { changesSeenBy } from "./changesSeenBy.ts";
import type { SharedText, TextUser } from "./SharedText.ts";

type Beginning = (user: TextUser, word: string) => void;

const listing =
  (place: string, mode: Parameters<typeof toggleList>[0]): Beginning =>
  ({ editor }) => {
    editor.select(place);
    toggleList(mode);
  };

const writing =
  (kind: "header" | "footer", page: "default" | "first" = "default"): Beginning =>
  ({ editor }, word) => {
    const [section] = editor.document.sections;
    // The story has to be there and be that of the editor first. Only then do position 0 and the
    // typed word belong to the header or footer and not to the body.
    editor.story = commandManager.change({ actionName: "begin" }, () => ensureStory(section!, kind, page))!;
    editor.selectAt(0);
    typeText(word);
    editor.story = editor.document;
  };

/**
 * Its only sign is the ◻ in the footer. The pair in `beginnings` expects "" and "◻", so two users
 * who number at once get one number and not two.
 */
const numbering: Beginning = ({ editor }) =>
  insertPageNumbers(editor.document.sections, {
    place: "footer",
    alignment: "center",
    isOnFirstPage: true,
    start: undefined,
  });

const numberingBelowWords: Beginning = (user, word) => {
  writing("footer")(user, word);
  numbering(user, word);
};

/** Each document has a table style of its own, which has the same id in both. */
const pastingTable: Beginning = ({ editor }, word) => {
  editor.select("[st¶uv¶wx¶yz¶]");
  const { blocks, source, ...fragment } = structuredClone(copyRangesToModelFragment(editorSelection.ranges)!);
  // Only the first block, the table, names the style a3, and the definition below gives that id
  // the user's word as its name. X and Y are thus two styles with one id, and both names have to
  // be found afterwards.
  const styled = { ...blocks[0], styles: { ownStyles: { tblPr: { styleId: "a3" } } } };
  const styleDefinitions = { a3: { _typeName: "TableStyleClass", styleId: "a3", type: "table", name: word } };
  editor.select("|abc");
  pasteFragment({
    ...fragment,
    blocks: [styled, ...blocks.slice(1)],
    source: { ...source!, copySourceId: "", styleDefinitions },
  });
};

/** What two users begin at once in a text that has none of it, and what each of them then finds there. */
export const beginnings: Readonly<Record<string, readonly [Beginning, Beginning, first: string, second: string]>> = {
  "a numbered list and one with bullets": [listing("ab|c", "numbered"), listing("mn|o", "bullet"), "1.", "•"],
  "two numbered lists": [listing("ab|c", "numbered"), listing("mn|o", "numbered"), "1.", "1."],
  "tables from two documents": [pastingTable, pastingTable, "X", "Y"],
  "the header": [writing("header"), writing("header"), "X", "Y"],
  "the footer": [writing("footer"), writing("footer"), "X", "Y"],
  "the header of the first page": [writing("header", "first"), writing("header", "first"), "X", "Y"],
  "the header of the first page, and that of the others": [writing("header", "first"), writing("header"), "X", "Y"],
  "page numbers": [numbering, numbering, "", "◻"],
  "page numbers below their words": [numberingBelowWords, numberingBelowWords, "X", "Y ◻"],
};

/** What one user begins and another one, who knows of it, goes on with, and what the others find once the first has undone that. */
const continued: readonly (readonly [Beginning, Beginning, left: string])[] = [
  [writing("header"), writing("header"), "Y"],
  [writing("footer", "first"), writing("footer", "first"), "Y"],
  [listing("ab|c", "bullet"), listing("mn|o", "numbered"), "1."],
  [listing("ab|c", "bullet"), listing("gh|i", "bullet"), "•"],
  [pastingTable, (user) => pastingTable(user, "X"), "X"],
  [
    ({ editor }, word) => {
      // What is left here equals all there was, X Y. The answer has to keep its comment, with the
      // range, since `signsIn` passes over threads without one.
      editor.select("[ghi]j");
      addComment(textToComment(), word);
    },
    (_, word) => answerComment(commentStore.threads[0]!, word),
    "X Y",
  ],
];

/** Returns where somebody loses what belongs to something that another one has begun when that one undoes it. */
export async function findContinuedFaults(text: SharedText): Promise<string[]> {
  const faults: string[] = [];
  for (const [begin, goOn, left] of continued) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    const start = anna.state;
    // Each piece of work becomes an undo step of its own and reaches the other user before the
    // next begins, so Boris goes on with what Anna has begun, and one undo takes back just one
    // piece.
    const act = async (user: TextUser, work: () => unknown) => {
      user.run(() => {
        work();
        commandManager.finishGrouping();
      });
      await text.meet(...users);
    };
    await act(anna, () => begin(anna, "X"));
    await act(boris, () => goOn(boris, "Y"));
    const all = signsIn(anna);
    for (const [way, expected] of [
      ["undo", left],
      ["redo", all],
    ] as const) {
      // Only Anna goes back and forth here. For two headers, all is "X Y", her undo has to leave
      // "Y" for both, and her redo has to bring back "X Y".
      await act(anna, () => commandManager[way]());
      const signs = users.map(signsIn);
      if (signs.some((found) => found !== expected)) faults.push(`${signs.join(" and ")} in place of ${expected}`);
    }
    // Anna undoes first in one round, and Boris in the other. Who undid last does it again first,
    // so the steps return in reverse, and the second round starts with everything in place.
    for (const order of [users, [...users].reverse()]) {
      for (const user of order) await act(user, () => user.undoAll());
      // The whole state is compared, so leftovers that give no sign count, too.
      for (const { state } of users)
        if (state !== start) faults.push(`${left}: something is left once both have undone all`);
      for (const user of [...order].reverse()) {
        await act(user, () => {
          while (commandManager.canRedo) commandManager.redo();
        });
      }
      const signs = signsIn(anna);
      if (signs !== all) faults.push(`Done again to ${signs} in place of ${all}`);
    }
    for (const user of users) user.close();
    text.forget();
  }
  return faults;
}

/** Returns where one has lost what was begun, or still has it when it is undone, or where the two don't see the same. */
export async function findBeginningFaults(text: SharedText, name: string): Promise<string[]> {
  const [one, other, ...results] = beginnings[name]!;
  const faults: string[] = [];
  for (const [isSecondStored, isTracked] of [
    [false, false],
    [true, false],
    [false, true],
  ]) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    for (const [index, user] of users.entries()) {
      user.run(() => {
        localSession.userName = ["Anna", "Boris"][index]!;
      });
      // This empty edit comes before `start` is read, so what it leaves in the state isn't taken
      // for a remainder of the beginnings later.
      user.edit("", () => {}, isTracked);
    }
    const start = anna.state;
    const begin = (user: TextUser) =>
      user.edit("", () => (user === anna ? one(user, "X") : other(user, "Y")), isTracked);
    const meet = async () => {
      await text.meet(...(isSecondStored ? [boris, anna] : users));
      if (anna.state !== boris.state) faults.push(`${signsIn(anna)} is not ${signsIn(boris)}`);
      const [seen, seenByOther] = users.map((user) => changesSeenBy(user).join("; "));
      if (seen !== seenByOther) faults.push(`The changes are ${seen} for one, and ${seenByOther} for the other`);
    };
    const meetWith = async (...expected: string[]) => {
      await meet();
      // An expectation can hold several signs or none. "X" and "Y ◻" become X, Y and ◻, while ""
      // vanishes, and sorting gives the order that `signsIn` uses. Without arguments, no sign may
      // be left.
      const signs = expected.flatMap((found) => found.split(" ")).filter(Boolean);
      if (signsIn(anna) !== signs.toSorted().join(" ")) faults.push(`${signsIn(anna)} in place of ${expected}`);
    };
    for (const user of users) begin(user);
    await meetWith(...results);
    anna.undoAll();
    // What Boris has begun has to outlive Anna's undo, even where both share it: of the page
    // numbers, the one ◻ stays.
    await meetWith(results[1]);
    anna.run(() => {
      while (commandManager.canRedo) commandManager.redo();
    });
    await meetWith(...results);
    for (const user of users) user.undoAll();
    await meetWith();
    if (anna.state !== start) faults.push("The text isn't as it was");
    // What is begun anew has nothing of what the other had added before it was undone.
    for (const user of users) {
      begin(user);
      // From here on only `meet` is called, so the copies and their changes have to agree, but no
      // particular signs are expected.
      await meet();
    }
    anna.undoAll();
    await meet();
    begin(anna);
    await meet();
    for (const user of users) user.close();
    text.forget();
  }
  return faults;
}

/** The labels of list items, the names of tables' styles, and what stands in headers, footers and comments that have a place. */
function signsIn(user: TextUser): string {
  return user.run(() => {
    const { editor } = user;
    const { sections, traversableRoots } = editor.document;
    // Just the direct children of the first section count, so a paragraph in a table cell gives no
    // label.
    const blocks = [...sections[0]!.children];
    const labels = blocks.filter(ParagraphIdentity.is).map(({ numberingNode }) => numberingNode?.value);
    const styles = blocks.filter(TableIdentity.is).map((table) => table.styles.ownStyles.tableStyleClass?.name);
    const comments = commentStore.threads.filter(({ range }) => range).flatMap((thread) => threadOf(thread));
    const letters = [...traversableRoots, ...comments].flatMap(
      (story) => new StoryText(story).plain.match(/[\w◻]/g) ?? [],
    );
    return [...labels, ...styles, ...letters].filter(Boolean).toSorted().join(" ");
  });
}
