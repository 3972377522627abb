import "@zorvy/mapper/testing";
import { answerKeyOf } from "@zorvy/design-system/core";
import { keepCommandHistory } from "@zorvy/document-crdt";
import { unsoundInstructions } from "@zorvy/document-crdt/testing";
import { commandManager, editorSelection, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  addComment,
  clipboardService,
  commentStore,
  deleteBackward,
  deleteTable,
  editLink,
  insertLink,
  insertTableColumns,
  insertTableRowsAction,
  KeptPlace,
  mixedBody,
  mixedParts,
  openEditor,
  randomCommands,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  reviewStore,
  revisionMode,
  selectedRect,
  setTracking,
  settleAllRevisions,
  textToComment,
  typeText,
} from "@zorvy/document-editor/testing";
import { AppLoadingState, appStore, DeadlockReason } from "@zorvy/editor-shared";
import { EventManager } from "@zorvy/egwalker";
import { SyncClient, type SyncRequester } from "@zorvy/session-client";
import { autorun, service } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import { ComplexFieldEndIdentity, ComplexFieldHyperlinkIdentity, nodesBetween, threadOf } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { changesSeenBy } from "../testing/changesSeenBy.ts";
import { editTablesAtRandom } from "../testing/editTablesAtRandom.ts";
import { findTableFaults } from "../testing/findTableFaults.ts";
import { edits, findPairFaults, pairsDocument, places, shareTextIn } from "../testing/pairsOfEdits.ts";
import { shareTrackedText } from "../testing/pairsOfVerdicts.ts";
import { SharedText, type TextUser } from "../testing/SharedText.ts";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";
import { testTwoUsers } from "../testing/testTwoUsers.ts";
import { CommandExchange } from "./CommandExchange.ts";

keepCommandHistory();

it.each([1, 2, 3, 555000015])("users end with one document over a bad network (seed %i)", async (seed) => {
  await shareDocumentAtRandom(await documentPackage(mixedBody, mixedParts), { seed });
});

it("a last paragraph that has stayed, though somebody deleted it, doesn't keep others from what follows", async () => {
  await shareDocumentAtRandom(await pairsDocument(), { seed: 1020421, isWriting: true });
});

describe("two users", async () => {
  const text = new SharedText(await pairsDocument());
  const tracked = await shareTrackedText();

  testTwoUsers(text, tracked);

  it.each(places.slice(1))("keep all words in %s", async (place) => {
    const names = [
      "types at its end",
      "splits it",
      "deletes from the one above into it",
      "joins the next one with it",
      "types in a table",
      "deletes a column",
      "deletes all",
    ];
    const shared = await shareTextIn(place);
    for (const edit of names) expect(await findPairFaults(shared, edit, names)).toEqual([]);
  });

  it("see the boxes of changes in one order, also where a text has two of them", async () => {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    for (const user of users) user.run(() => autorun(() => reviewStore.cards));
    anna.edit("[wx]", () => randomCommands.toggleFontStyle!.run(new Dice(1)));
    await text.meet(...users);
    boris.edit("s|t", () => deleteTable(selectedRect()!.table));
    // The row stays for it, and the text beside it gets a box of its own.
    boris.edit("y|z", () => typeText("Y"));
    await text.meet(...users);
    const kinds = (user: TextUser) =>
      user.run(() => reviewStore.cards.map((card) => "kinds" in card && [...card.kinds]));
    expect(users.map(kinds)).toEqual(Array(2).fill([["del"], ["del"], ["change"], ["del", "ins"], ["del"]]));
    for (const user of users) user.close();
    text.forget();
  });

  it("have columns in their order again after some rows lacked them for a while", async () => {
    for (const seed of [1700149, 1705227]) await editTablesAtRandom(text, seed);
  });

  it("find the cells of a row in their order once the columns are back that one has removed", async () => {
    const users = [text.open(), text.open(), text.open()] as const;
    const [anna, boris, clara] = users;
    boris.edit("w|x", () => insertTableRowsAction("next"), false);
    boris.edit("yz¶|¶", () => typeText("A"), false);
    boris.edit("A¶|¶", () => typeText("B"), false);
    boris.edit("u|v", () => removeSelectedTableColumns(), false);
    // The new row gets a cell for it while its second one is gone.
    anna.edit("u|v", () => insertTableColumns("next", selectedRect()!), false);
    await text.meet(anna, boris);
    boris.edit("s|t", () => removeSelectedTableColumns(), false);
    // The second column stays for it, while the first is gone.
    clara.edit("uv|", () => typeText("X"), false);
    await text.meet(...users);
    for (const _ of ["first", "second"]) boris.run(() => commandManager.undo());
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(3).fill("abcdef¶ghijkl¶mnopqr¶st¶uvX¶¶wx¶yz¶¶A¶B¶¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it("have a row back with all columns, though each of its cells was deleted, and there are new ones on both sides", async () => {
    const users = [text.open(), text.open(), text.open()] as const;
    const [anna, boris, clara] = users;
    // Who has done more before has deleted later.
    anna.edit("|a", () => typeText("A"), false);
    anna.edit("u|v", () => removeSelectedTableColumns(), false);
    boris.edit("s|t", () => removeSelectedTableColumns(), false);
    boris.edit("u|v", () => removeSelectedTableRows(), false);
    for (const user of [boris, clara, anna]) await user.synchronize();
    anna.edit("mnopqr¶|¶", () => insertTableColumns("prev", selectedRect()!), false);
    clara.edit("y|z", () => typeText("X"), false);
    clara.edit("X|", () => insertTableColumns("next", selectedRect()!), false);
    await text.meet(...users);
    boris.run(() => commandManager.undo());
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(3).fill("Aabcdef¶ghijkl¶mnopqr¶¶¶¶¶X¶¶¶"));
    for (const user of users) user.close();
    text.forget();
  });

  it("have a row without the column that is undone after it was added to the row's table", async () => {
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: TextUser, edit: () => unknown) =>
      user.run(() => {
        user.editor.select("s|t");
        edit();
      });
    act(anna, () => insertTableColumns("next", selectedRect()!));
    await text.meet(anna, boris);
    act(boris, () => insertTableRowsAction("next"));
    await text.meet(boris, anna);
    anna.undoAll();
    await text.meet(anna, boris);
    expect(boris.text).toContain("¶st¶uv¶¶¶wx¶yz¶");
    anna.run(() => commandManager.redo());
    await text.meet(anna, boris);
    expect(boris.text).toContain("¶st¶¶uv¶¶¶¶wx¶¶yz¶");
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("write into one cell where each of them has kept the column that another has deleted", async () => {
    const [anna, boris, clara] = [text.open(), text.open(), text.open()];
    const type = (user: TextUser, place: string, word: string) =>
      user.run(() => {
        user.editor.select(place);
        typeText(word);
      });
    boris.run(() => {
      boris.editor.select("s|t");
      removeSelectedTableColumns();
      boris.editor.select("u|v");
      insertTableRowsAction("next");
    });
    await boris.synchronize();
    // What they write lets the column stay, each in another row. The new row gets a cell from both.
    type(anna, "s|t", "A");
    type(clara, "w|x", "C");
    for (const user of [anna, clara]) await user.receive();
    type(anna, "uv¶|¶", "a");
    type(clara, "uv¶|¶", "c");
    await text.meet(anna, boris, clara);
    expect(anna.text).toMatch(/¶A¶uv¶(a¶c|c¶a)¶¶C¶yz¶/);
    expect([boris.text, clara.text]).toEqual([anna.text, anna.text]);
    expect(anna.run(() => findTableFaults(anna.editor.document))).toEqual([]);
    for (const user of [anna, boris, clara]) user.close();
    text.forget();
  });

  it("see what one writes into an empty cell that the other merges meanwhile", async () => {
    const [anna, boris] = [text.open(), text.open()];
    anna.run(() => {
      anna.editor.select("[yz]");
      deleteBackward();
      commandManager.finishGrouping();
    });
    await text.meet(anna, boris);
    anna.run(() => {
      anna.editor.select("s|t");
      edits["merges the cells of a table"]![1]("");
    });
    boris.run(() => {
      boris.editor.select("wx¶|¶");
      typeText("Y");
    });
    await text.meet(anna, boris);
    // The other cells follow, each with an empty paragraph.
    expect([anna.text, boris.text]).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶Y¶¶¶¶¶"));
    anna.run(() => commandManager.undo());
    await text.meet(anna, boris);
    expect([anna.text, boris.text]).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶Y¶¶"));
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("have no empty lines in a merged cell for what somebody has deleted meanwhile", async () => {
    const [anna, boris] = [text.open(), text.open()];
    anna.run(() => {
      anna.editor.select("s|t");
      edits["merges the cells of a table"]![1]("");
    });
    boris.run(() => {
      boris.editor.select("u|v");
      removeSelectedTableColumns();
    });
    await text.meet(anna, boris);
    expect([anna.text, boris.text]).toEqual(Array(2).fill("abcdef¶ghijkl¶mnopqr¶st¶wx¶¶¶"));
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("still have an answer to a comment that another has deleted meanwhile", async () => {
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: TextUser, command: string) => user.run(() => randomCommands[command]!.run(new Dice(1)));
    anna.run(() => anna.editor.select("gh|i"));
    act(anna, "addComment");
    await text.meet(anna, boris);
    act(anna, "commentDelete");
    act(boris, "answerComment");
    const answer = boris.run(() => threadOf(commentStore.threads[0]!)[1]!.text);
    await text.meet(anna, boris);
    for (const user of [anna, boris]) {
      expect(user.run(() => commentStore.threads.map((thread) => thread.text))).toEqual([answer]);
      user.close();
    }
    text.forget();
  });

  it("go on with an unsent answer about the same words when another undoes the comment", async () => {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    boris.run(() => service.instantiate(reviewStore));
    anna.edit("[gh]ijkl", () => addComment(textToComment(), "X"), false);
    await text.meet(...users);
    boris.run(() => commentStore.unsent.set(answerKeyOf(commentStore.threads[0]!._id), "Y"));
    anna.undoAll();
    await text.meet(...users);
    const { from, to } = boris.run(() => commentStore.drafts[0]!.about);
    boris.run(() => editorSelection.selectBetween(from, to));
    expect(boris.run(() => boris.editor.text)).toContain("¶[gh]ijkl¶");
    for (const user of users) user.close();
    text.forget();
  });

  it("see a paragraph that one retypes behind the contents that the other inserts before it", async () => {
    const [anna, boris] = [text.open(), text.open()];
    anna.run(() => {
      anna.editor.select("|ghi");
      randomCommands.insertContents!.run(new Dice(1));
    });
    boris.run(() => {
      boris.editor.select("[ghijkl]");
      typeText("X");
    });
    await text.meet(anna, boris);
    expect(anna.text).toContain("¶X¶mnopqr¶");
    expect(boris.state).toBe(anna.state);
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("have no page numbers that one of them has undone before the other hears of them", async () => {
    const [anna, boris] = [text.open(), text.open()];
    anna.run(() => randomCommands.insertPageNumbers!.run(new Dice(1)));
    anna.undoAll();
    boris.run(() => {
      boris.editor.select("abc|");
      typeText("X");
    });
    const { state } = boris;
    await text.meet(boris, anna);
    expect([anna.state, boris.state]).toEqual([state, state]);
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("can give their own address to a word that the other has linked while they were asked for it", async () => {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    // Texts that have edits on their way are made anew when others' arrive.
    anna.edit("g[hi]j", () => randomCommands.toggleFontStyle!.run(new Dice(1)));
    const place = anna.run(() => new KeptPlace(editorSelection.first.from, editorSelection.last.to));
    boris.edit("g[hi]j", () => insertLink({ url: "boris.example" }));
    await text.meet(...users);
    expect(anna.run(() => place.isGone)).toBe(false);
    anna.edit("", () => {
      editorSelection.selectBetween(place.from, place.to);
      editLink({ url: "anna.example" });
    });
    await text.meet(...users);
    const addresses = ({ editor: { document } }: TextUser) =>
      [...nodesBetween(document.head!, document.tail!)].flatMap((node) =>
        ComplexFieldHyperlinkIdentity.is(node) ? node.getLink() : [],
      );
    expect(users.map((user) => user.run(() => addresses(user)))).toEqual([["anna.example"], ["anna.example"]]);
    for (const user of users) user.close();
    text.forget();
  });

  it("have all entries of the contents and all page numbers once when both update them at the same time", async () => {
    const heading = (text: string) =>
      `<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
    const text = new SharedText(await documentPackage(`${heading("One")}${heading("Two")}<w:p/>`));
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    anna.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)));
    anna.edit("Two|¶¶", () => typeText("!"));
    await text.meet(...users);
    // At first there are other entries, and then only other numbers.
    for (const seed of [1, 2]) {
      for (const user of users) user.edit("|One", () => randomCommands.updateFields!.run(new Dice(seed)), false);
      const { text: updated } = anna;
      await text.meet(...users);
      expect([anna.text, boris.text]).toEqual([updated, updated]);
    }
    anna.edit("[One¶]Two!¶¶", deleteBackward);
    boris.edit("|One¶Two!¶¶", () => typeText("New\n"));
    for (const user of users) user.edit("|One", () => randomCommands.updateFields!.run(new Dice(1)), false);
    await text.meet(...users);
    expect(boris.state).toBe(anna.state);
    // Tracked, it is one change, as it is for who does it alone.
    for (const user of users) user.edit("|Two!", () => randomCommands.updateFields!.run(new Dice(2)));
    const changes = changesSeenBy(anna);
    await text.meet(...users);
    expect(users.map(changesSeenBy)).toEqual([changes, changes]);
    expect(boris.state).toBe(anna.state);
    for (const user of users) user.close();
  });

  it("accept all of a deletion whose words were cut apart meanwhile", async () => {
    const [anna, boris] = [text.open(), text.open()];
    anna.run(() => {
      service.instantiate(revisionMode);
      setTracking(true);
    });
    await text.meet(anna, boris);
    for (const [word, clause, isCutFirst] of [
      ["g[hi]jkl", "[ghijkl]", true],
      ["m[no]pqr", "[mnopqr]", false],
    ] as const) {
      boris.run(() => {
        boris.editor.select(word);
        randomCommands.toggleFontStyle!.run(new Dice(1));
      });
      anna.run(() => {
        anna.editor.select(clause);
        deleteBackward();
      });
      await text.meet(...(isCutFirst ? [boris, anna] : [anna, boris]));
    }
    const revisions = (user: TextUser) =>
      user.run(() => [...user.editor.document.revisions.revisions].map(([id]) => id));
    expect(revisions(anna)).toEqual(revisions(boris));
    anna.run(() => settleAllRevisions("accept"));
    await text.meet(anna, boris);
    expect([anna.text, boris.text]).toEqual(Array(2).fill("abcdef¶¶¶st¶uv¶wx¶yz¶¶"));
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it.each([
    ["", 0],
    [", and the history begins anew", 1],
  ])("have all that a closed page has left while edits were on their way%s", async (_, complaints) => {
    const complain = vi.spyOn(console, "error").mockReturnValue();
    const [anna, boris] = [text.open(), text.open()];
    const queue = anna.run(() => {
      anna.editor.select("ghijkl|");
      typeText("\n");
      anna.exchange.takeTransmission();
      typeText("X\n");
      const left = JSON.stringify(anna.exchange.captureQueue());
      return JSON.parse(left);
    });
    expect(queue).toHaveLength(2);
    anna.close();
    boris.run(() => {
      boris.editor.select("abc|");
      typeText("Y");
    });
    const again = text.open();
    if (complaints) vi.spyOn(EventManager.prototype, "add").mockReturnValueOnce(false);
    again.run(() => again.exchange.restore(queue));
    await text.meet(boris, again);
    expect(boris.text).toContain("abcYdef¶ghijkl¶X¶¶mnopqr¶");
    expect(boris.state).toBe(again.state);
    expect(complain).toHaveBeenCalledTimes(complaints);
    complain.mockRestore();
    for (const user of [boris, again]) user.close();
    text.forget();
  });

  it("work on in a table that was the last thing before a page was closed, after edits that others had moved", async () => {
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: TextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
      });
    act(boris, "|ghi", () => typeText("X"));
    await boris.synchronize();
    act(anna, "ghi|", () => typeText("Y"));
    await anna.receive();
    act(anna, "abc|", () => randomCommands.insertTable!.run(new Dice(1)));
    const again = await text.reopen(anna);
    act(again, "abc¶|", () => typeText("Z"));
    await text.meet(again, boris);
    expect(boris.text).toMatch(/^abc¶Z¶.*XghiYjkl/);
    expect(boris.state).toBe(again.state);
    for (const user of [again, boris]) user.close();
    text.forget();
  });

  it("keep the last paragraph when one deletes it beside a table that only the other has kept", async () => {
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: TextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
      });
    act(anna, "a[bcdef¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶]", deleteBackward);
    act(boris, "st|", () => typeText("X"));
    await text.meet(anna, boris);
    act(anna, "[a¶X¶]", deleteBackward);
    await text.meet(anna, boris);
    expect([anna.text, boris.state]).toEqual(["¶¶¶", anna.state]);
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("end a section anew when one takes back the contents of which the other has made it", async () => {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    anna.edit("|abc", () => randomCommands.insertContents!.run(new Dice(1)), false);
    await text.meet(...users);
    boris.edit("[abc]def", () => randomCommands.setSectionColumns!.run(new Dice(1)), false);
    await text.meet(...users);
    anna.run(() => commandManager.undo());
    await text.meet(...users);
    expect(users.map((user) => user.text)).toEqual(Array(2).fill("¶abc¶def¶ghijkl¶mnopqr¶st¶uv¶wx¶yz¶¶"));
    expect(anna.state).toBe(boris.state);
    for (const user of users) user.close();
    text.forget();
  });

  it("are followed by a third one who gets all that they did at once, and works on", async () => {
    const complain = vi.spyOn(console, "error");
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: TextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
        commandManager.finishGrouping();
      });
    act(boris, "[ghijkl¶]", deleteBackward);
    act(anna, "jkl|", () => typeText("X"));
    await text.meet(boris, anna);
    act(boris, "[X¶]", deleteBackward);
    await text.meet(boris, anna);
    const vera = text.open();
    await vera.synchronize();
    act(vera, "|mno", () => typeText("Y"));
    await text.meet(vera, anna, boris);
    expect(anna.text).toContain("abcdef¶Ymnopqr¶");
    expect([anna.state, boris.state]).toEqual([vera.state, vera.state]);
    expect(complain).not.toHaveBeenCalled();
    for (const user of [anna, boris, vera]) user.close();
    text.forget();
  });

  it.each<
    [string, (anna: TextUser, boris: TextUser, clara: TextUser, beginAnew: () => Promise<void>) => Promise<void>]
  >([
    [
      "brings an empty cell back",
      async (anna, boris, clara, beginAnew) => {
        anna.edit("[uv]", deleteBackward, false);
        anna.edit("st¶|", () => removeSelectedTableColumns(), false);
        await text.meet(anna, boris, clara);
        anna.run(() => commandManager.undo());
        boris.edit("|mn", () => typeText("B"), false);
        await beginAnew();
        anna.edit("st¶|", () => typeText("A"), false);
      },
    ],
    [
      "writes in a new row that another has just deleted",
      async (anna, boris, clara, beginAnew) => {
        boris.edit("w|x", () => insertTableRowsAction("next"), false);
        boris.edit("yz¶|", () => typeText("B"), false);
        await text.meet(boris, clara);
        await beginAnew();
        anna.edit("B|", () => {}, false);
        boris.edit("B|", () => removeSelectedTableRows(), false);
        await boris.synchronize();
        await anna.receive();
        anna.edit("", () => typeText("A"), false);
      },
    ],
    [
      "hears late of a new paragraph",
      async (anna, boris, clara, beginAnew) => {
        clara.edit("opq|r", () => typeText("\n"), false);
        boris.edit("|abc", () => typeText("B"), false);
        await boris.synchronize();
        await anna.receive();
        boris.edit("|B", () => typeText("C"), false);
        await beginAnew();
        anna.edit("mn|o", () => typeText("\nA"), false);
        anna.edit("A|", () => typeText("D"), false);
        await anna.synchronize();
      },
    ],
    [
      "has yet to send words, and the deletion of others, behind what has come",
      async (anna, boris, _, beginAnew) => {
        anna.edit("mn|o", () => typeText("A"), false);
        anna.edit("A|", () => {}, false);
        anna.edit("[pq]", deleteBackward, false);
        anna.edit("A|", () => {}, false);
        boris.edit("|mn", () => typeText("BCD"), false);
        await beginAnew();
        expect(anna.text).toContain("¶BCDmnAor¶");
        anna.edit("", () => typeText("E"), false);
        expect(anna.text).toContain("¶BCDmnAEor¶");
      },
    ],
  ])("understand one whose history has begun anew, and who %s", async (_, edit) => {
    const complain = vi.spyOn(console, "error").mockReturnValue();
    const users = [text.open(), text.open(), text.open()] as const;
    const [anna, boris, clara] = users;
    await edit(anna, boris, clara, async () => {
      await boris.synchronize();
      vi.spyOn(EventManager.prototype, "merge").mockImplementationOnce(() => {
        throw new Error("It doesn't fit");
      });
      await anna.receive();
    });
    await text.meet(clara, anna, boris);
    expect(users.map((user) => user.text)).toEqual(Array(3).fill(anna.text));
    expect(anna.text).toContain("A");
    expect(complain).toHaveBeenCalledTimes(1);
    vi.restoreAllMocks();
    for (const user of users) user.close();
    text.forget();
  });

  it("hear nothing of a key that finds nothing more to delete where another has just deleted the column", async () => {
    const [anna, boris] = [text.open(), text.open()];
    for (const words of ["[abc]", "[st]"]) anna.edit(words, deleteBackward, false);
    await anna.synchronize();
    boris.edit("w|x", () => removeSelectedTableColumns(), false);
    await boris.synchronize();
    await anna.receive();
    anna.edit("", deleteBackward, false);
    expect(anna.run(() => anna.exchange.captureQueue())).toEqual([]);
    for (const user of [anna, boris]) user.close();
    text.forget();
  });

  it("don't keep a paragraph that the others lose when a page's history has to follow its document", async () => {
    const [anna, boris, vera] = [text.open(), text.open(), text.open()];
    const act = (user: TextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
        commandManager.finishGrouping();
      });
    act(anna, "[ghijkl¶]", deleteBackward);
    for (const place of ["gh|i", "mn|o"]) act(boris, place, () => typeText("X"));
    await text.meet(boris, vera);
    act(vera, "gh[X]", deleteBackward);
    await anna.receive();
    const [step, ...edits] = anna.run(() => anna.exchange.takeTransmission())!.bundle as TreeInstruction[];
    const other = vera.editor.document.sections[0]!.firstChild!.nextSibling!.nextSibling!.firstChild!;
    // It does more than its name says.
    const bundle = [[...step!, edits], ...edits, [TreeOp.InsertText, other._id, 0, "Y"]];
    await vera.run(() =>
      vera.exchange.receiveBundles([{ bundle, sessionId: "", bundleId: 2, userId: 1, timeline: 1 }], () => {}),
    );
    expect(vera.text).toBe("abcdef¶YmnXopqr¶st¶uv¶wx¶yz¶¶");
    for (const user of [anna, boris, vera]) user.close();
    text.forget();
  });
});

it("says of unsent edits at any moment which bundle of the others they rest on", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const stored = new Set<string>();
  const exchange = new CommandExchange(() => sync.scheduleSending());
  const page = { canApplyBundles: true, canSendBundles: false, finishActualize() {}, deadlock() {}, refuse() {} };
  const sync = new SyncClient(exchange, page, { getSessions: async () => [] } as object as SyncRequester);
  sync.onUnsentChange(() =>
    queueMicrotask(() => {
      const edits = exchange.captureQueue().flatMap(([, own]) => own as TreeInstruction[]);
      const typed = edits.find(([op]) => op === TreeOp.InsertText);
      if (typed) stored.add(`${typed[2]} after ${sync.cursor!.lastBundleId}`);
    }),
  );
  await sync.start({ sessionId: "session", timeline: 1, lastBundleId: 0 });
  editor.select("one|");
  typeText("!");
  const bundle = [[TreeOp.InsertText, editor.document.sections[0]!.firstChild!.firstChild!._id, 0, "No "]];
  sync.receive({ type: "update", sessionId: "session", bundleId: 1, bundle, userId: 2, timeline: 1 });
  await expect.poll(() => editor.plainText).toBe("No one!¶");
  await expect.poll(() => [...stored]).toEqual(["3 after 0", "6 after 1"]);
  sync.destroy();
});

it("refuses what would leave the document unsound, and goes on", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  const before = editor.state;
  vi.spyOn(console, "error").mockReturnValue();
  const receive = (bundleId: number, edit: unknown) =>
    exchange.receiveBundles([{ bundle: [edit], sessionId: "", bundleId, userId: 1, timeline: 1 }], () => {});
  for (const [at, [name, edit]] of Object.entries(unsoundInstructions(editor.document)).entries()) {
    receive(at + 1, edit);
    expect(editor.state, name).toEqual(before);
  }
  // It has no start, as those that files have cut off.
  receive(98, [TreeOp.Insert, text, { _typeName: ComplexFieldEndIdentity._typeName, _id: "qix:00000000000new-end" }]);
  receive(99, [TreeOp.InsertText, text, 3, "!"]);
  expect(editor.plainText).toBe("one!¶");
  // No other event could have a later number.
  receive(100, [TreeOp.Empty, "9007199254740991.page"]);
  editor.select("|one");
  typeText("?");
  expect(exchange.takeTransmission()).toBeDefined();
});

it("pastes where the user was when he asked for that, though others write and he goes on until the clipboard answers", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  editor.select("two|");
  typeText("\n");
  const pasted = clipboardService.pasteFrom(async () => ({ plainText: "X" }));
  typeText("\n");
  const edit = { bundle: [[TreeOp.InsertText, text, 3, "!"]], sessionId: "", bundleId: 1, userId: 1, timeline: 1 };
  exchange.receiveBundles([edit], () => {});
  await pasted;
  expect(editor.text).toBe("one!¶two¶X¶|¶");
});

it("refuses what is no list of instructions, and stops at one that doesn't fit", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const edit = (...bundle: unknown[]) => ({ bundle, sessionId: "", bundleId: 1, userId: 1, timeline: 1 });
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  const wrong = [
    { frontier: [], ops: [] },
    null,
    [],
    ["1", text],
    [99],
    [8, text, -1, "a"],
    [8, text, 0],
    [1, text, {}],
    [4, text, [0], 1],
    [2, text, null, 1, 5],
  ];
  for (const instruction of wrong)
    expect(exchange.isValidBundle(edit(instruction)), JSON.stringify(instruction)).toBe(false);
  const typed = [8, text, 3, "!"];
  expect(exchange.isValidBundle(edit(typed, [4, text, ["styles"], null], [2, text, null]))).toBe(true);

  vi.spyOn(commandManager.emitter, "emit").mockReturnValue();
  expect(() => exchange.receiveBundles([edit(typed, [8, text, 9, "!"])], () => {})).toThrow("doesn't fit");
  expect([editor.plainText, appStore.deadlockReason]).toEqual(["one¶", DeadlockReason.INCONSISTENCY]);
});

it("opens a text without the edit that has stopped others because it doesn't fit", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  appStore.appLoadingState = AppLoadingState.Chunks;
  onTestFinished(() => void (appStore.appLoadingState = AppLoadingState.Complete));
  const bundle = [
    [8, text, 3, "!"],
    [8, text, 9, "!"],
    [8, text, 4, "?"],
  ];
  exchange.receiveBundles([{ bundle, sessionId: "", bundleId: 1, userId: 1, timeline: 1 }], () => {});
  expect(editor.plainText).toBe("one!?¶");
});

it("has the edits of two closed pages once, though the server has got the second ones first", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const { firstChild: paragraph } = editor.document.sections[0]!;
  const [first, second] = [paragraph, paragraph!.nextSibling].map((node) => node!.firstChild!._id);
  const sent = [[8, second, 3, "!"]];
  exchange.restore([["sent", sent]]);
  exchange.restore([[null, [[8, first, 3, "?"]]]]);
  exchange.confirm("sent", sent);
  expect(editor.plainText).toBe("one?¶two!¶");
  expect(exchange.captureQueue()).toHaveLength(1);
});
