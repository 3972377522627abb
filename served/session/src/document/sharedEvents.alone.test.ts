import "@zorvy/mapper/testing";
import { keepEventHistory } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  addComment,
  answerComment,
  commentStore,
  deleteBackward,
  deleteTable,
  mixedBody,
  mixedParts,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  settleSelection,
  textToComment,
  typeText,
} from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, expect, it } from "vitest";
import { findGroupFaults } from "../testing/findGroupFaults.ts";
import { pairsDocument, shareTextIn } from "../testing/pairsOfEdits.ts";
import { shareTrackedText } from "../testing/pairsOfVerdicts.ts";
import { SharedText, type TextUser } from "../testing/SharedText.ts";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";
import { testTwoUsers } from "../testing/testTwoUsers.ts";

keepEventHistory();

it.each([1, 2, 3])("users who keep events end with one document over a bad network (seed %i)", async (seed) => {
  await shareDocumentAtRandom(await documentPackage(mixedBody, mixedParts), { seed });
});

it.each([
  ["a paragraph that was added behind a table comes back as a user has left it", 1702252],
  ["who takes back a tracked deletion leaves nothing struck out that another user formats at that moment", 650405454],
])("%s", async (_, seed) => {
  await shareDocumentAtRandom(await pairsDocument(), { seed, isWriting: true });
});

describe("two users who keep events", async () => {
  const text = new SharedText(await pairsDocument());
  const tracked = await shareTrackedText();

  testTwoUsers(text, tracked);

  it("see answers that they give at the same moment in one order", async () => {
    const users = [text.open(), text.open()] as const;
    users[0].edit("[gh]i", () => addComment(textToComment(), "X"), false);
    await text.meet(...users);
    for (const user of users) user.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
    await text.meet(...users);
    const [answers, same] = users.map((user) => user.run(() => [...commentStore.threads[0]!.answerComments]));
    expect(answers).toHaveLength(2);
    expect(answers).toEqual(same);
    for (const user of users) user.close();
    text.forget();
  });

  it("keep words behind a new paragraph that one writes into deleted ones while the other accepts their deletion", async () => {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    boris.edit("[ghijkl¶]", deleteBackward);
    await text.meet(...users);
    anna.edit("ghi|j", () => typeText("X"));
    await text.meet(...users);
    boris.edit("[ghiXjkl¶]", () => settleSelection("accept"));
    anna.edit("", () => typeText("\nY"));
    anna.edit("j|k", () => typeText("Z"));
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("abcdef¶X¶YZmnopqr¶st¶uv¶wx¶yz¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it.each([
    [
      ["Anna", "Boris"],
      ["del abcd", "ins cd¶Xef", "del efgh"],
    ],
    [
      ["User", "User"],
      ["del,ins abcd", "del,ins cd¶Xef", "del efgh"],
    ],
  ] as const)("see the same changes, and settle what they see, when they are called %j", async (names, changes) => {
    expect(await findGroupFaults(names)).toEqual([changes, []]);
  });

  it("leave of a deleted table the row in which one has typed meanwhile, as they do of a deleted row", async () => {
    const seen: string[] = [];
    for (const [selection, remove] of [
      ["s|t", () => removeSelectedTableRows()],
      ["s|t", () => deleteTable(selectedRect()!.table)],
      ["mno[pqr¶st¶uv¶wx¶yz¶]", deleteBackward],
    ] as const) {
      const users = [text.open(), text.open()] as const;
      act(users[0], selection, remove);
      act(users[1], "s|t", () => typeText("X"));
      await text.meet(...users);
      seen.push(users[1].text);
      for (const user of users) user.close();
      text.forget();
    }
    expect(seen).toEqual(["abcdef¶ghijkl¶mnopqr¶X¶¶wx¶yz¶¶", "abcdef¶ghijkl¶mnopqr¶X¶¶¶", "abcdef¶ghijkl¶mno¶X¶¶¶"]);
  });

  it("leave nothing else of a table that one deletes, and writes on, while the other types in it", async () => {
    const users = [text.open(), text.open()] as const;
    act(users[0], "mno[pqr¶st¶uv¶wx¶yz¶]", () => {
      deleteBackward();
      typeText("Y");
    });
    act(users[1], "w|x", () => typeText("X"));
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("abcdef¶ghijkl¶mnoY¶X¶¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it("have a paragraph behind a table in a cell that one deletes while the other types in that table", async () => {
    const text = await shareTextIn("a cell");
    const users = [text.open(), text.open()] as const;
    act(users[0], "gh|i", () => deleteTable(selectedRect()!.table));
    act(users[1], "s|t", () => typeText("X"));
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("X¶¶¶¶"));
    users[0].undoAll();
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶sXt¶uv¶wx¶yz¶¶¶"));
    for (const user of users) user.close();
  });

  it("can write in all cells that show once others have deleted each column", async () => {
    const users = [text.open(), text.open(), text.open()] as const;
    const [anna, boris, clara] = users;
    act(anna, "s|t", () => removeSelectedTableColumns());
    act(boris, "u|v", () => removeSelectedTableColumns());
    act(clara, "s|t", () => typeText("X"));
    act(clara, "u|v", () => typeText("Y"));
    for (const user of users) await user.synchronize();
    act(clara, "X¶Y¶|", () => typeText("V"));
    act(clara, "X¶Y¶V¶|", () => typeText("W"));
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(3).fill("abcdef¶ghijkl¶mnopqr¶X¶Y¶V¶W¶¶"));
    for (const user of users) user.close();
    text.forget();
  });
});

function act(user: TextUser, selection: string, edit: () => void): void {
  user.run(() => {
    user.editor.select(selection);
    edit();
    commandManager.finishGrouping();
  });
}
