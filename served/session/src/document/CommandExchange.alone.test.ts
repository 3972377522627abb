/*
 * Tests `CommandExchange` from random editing by several users down to single bundles passed in by
 * hand. The shared-document tests work through `SharedText`, where edits travel when a user
 * synchronizes or exchanges them; the later ones open an editor and feed the exchange handwritten
 * instructions and bundle numbers. All rely on the command history that is enabled once below.
 */
import "@zorvy/mapper/testing";
import { enableCommandHistory } from "@zorvy/document-crdt";
import { invalidInstructions } from "@zorvy/document-crdt/testing";
import { commandManager, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  mixedDocumentBody,
  mixedDocumentParts,
  openEditor,
  randomCommands,
  typeText,
} from "@zorvy/document-editor/testing";
import { AppLoadingState, appStore, DeadlockReason } from "@zorvy/editor-shared";
import { SyncClient, type SyncRequester } from "@zorvy/session-client";
import { SeededRandom } from "@zorvy/utils/testing";
import { ComplexFieldEndIdentity } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { editTablesAtRandom } from "../testing/editTablesAtRandom.ts";
import { pairsDocument } from "../testing/pairsOfEdits.ts";
import { SharedText, type SharedTextUser } from "../testing/SharedText.ts";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";
import { testTwoUsers } from "../testing/testTwoUsers.ts";
import { CommandExchange } from "./CommandExchange.ts";

enableCommandHistory();

it.each([1, 2, 3, 555000015])(
  "all users have the same document after editing over an unreliable network (seed %i)",
  async (seed) => {
    await shareDocumentAtRandom(await documentPackage(mixedDocumentBody, mixedDocumentParts), { seed });
  },
);

describe("two users", async () => {
  // Shared by the tests of this block, so those that open users themselves close them and call
  // `forget` at the end.
  const text = new SharedText(await pairsDocument());

  testTwoUsers(text);

  it("have the same table after changing its rows and columns at the same time", async () => {
    for (const seed of [1700149, 1705227, 3]) await editTablesAtRandom(text, seed);
  });

  it("can be joined by a third one, who receives all edits at once and continues to edit", async () => {
    const complain = vi.spyOn(console, "error");
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: SharedTextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
        commandManager.finishGrouping();
      });
    // Neither user has seen the other's edit yet: the X is typed into text that is already deleted
    // on the other side. It survives, which the later selection `[X¶]` relies on.
    act(boris, "[ghijkl¶]", deleteBackward);
    act(anna, "jkl|", () => typeText("X"));
    await text.exchangeEdits(boris, anna);
    act(boris, "[X¶]", deleteBackward);
    await text.exchangeEdits(boris, anna);
    const vera = text.open();
    await vera.synchronize();
    act(vera, "|mno", () => typeText("Y"));
    await text.exchangeEdits(vera, anna, boris);
    expect(anna.text).toContain("abcdef¶Ymnopqr¶");
    expect([anna.state, boris.state]).toEqual([vera.state, vera.state]);
    expect(complain).not.toHaveBeenCalled();
    for (const user of [anna, boris, vera]) user.close();
    text.forget();
  });

  it("can edit a table that was inserted just before its web page was closed, after other users' edits have moved it", async () => {
    const [anna, boris] = [text.open(), text.open()];
    const act = (user: SharedTextUser, selection: string, edit: () => unknown) =>
      user.run(() => {
        user.editor.select(selection);
        edit();
      });
    act(boris, "|ghi", () => typeText("X"));
    await boris.synchronize();
    act(anna, "ghi|", () => typeText("Y"));
    await anna.receive();
    act(anna, "abc|", () => randomCommands.insertTable!.run(new SeededRandom(1)));
    const again = await text.reopen(anna);
    act(again, "abc¶|", () => typeText("Z"));
    await text.exchangeEdits(again, boris);
    // Z, typed after reopening, directly follows the first paragraph, and the earlier X and Y
    // still enclose `ghi`.
    expect(boris.text).toMatch(/^abc¶Z¶.*XghiYjkl/);
    expect(boris.state).toBe(again.state);
    for (const user of [again, boris]) user.close();
    text.forget();
  });
});

it("unsent edits are always stored with the last bundle that they are based on", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const stored = new Set<string>();
  const exchange = new CommandExchange(() => sync.scheduleSending());
  // Sending is blocked, so the typed edit stays in the queue for the whole test.
  const page = { canApplyBundles: true, canSendBundles: false, finishActualize() {}, deadlock() {}, refuse() {} };
  const sync = new SyncClient(exchange, page, { getSessions: async () => [] } as object as SyncRequester);
  // The check waits for a microtask, when the code that fired the event has finished, so the queue
  // and the cursor are seen in the state they are left in.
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
  // The `!` is typed at offset 3. Bundle 1 inserts the three characters `No ` at offset 0, which
  // moves it to 3 + 3 = 6. A pair such as `3 after 1` would put the character in the wrong place
  // when restored.
  await expect.poll(() => [...stored]).toEqual(["3 after 0", "6 after 1"]);
  sync.destroy();
});

it("an instruction that would corrupt the document is rejected, and later ones are applied", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  const before = editor.state;
  vi.spyOn(console, "error").mockReturnValue();
  const receive = (bundleId: number, edit: unknown) =>
    exchange.receiveBundles([{ bundle: [edit], sessionId: "", bundleId, userId: 1, timeline: 1 }], () => {});
  // Entries count from 0 and bundles from 1. The document is compared after each one, so the name
  // in the message tells which instruction got through.
  for (const [at, [name, edit]] of Object.entries(invalidInstructions(editor.document)).entries()) {
    receive(at + 1, edit);
    expect(editor.state, name).toEqual(before);
  }
  // This marker has no start marker, like those in truncated fields of files.
  receive(98, [TreeOp.Insert, text, { _typeName: ComplexFieldEndIdentity._typeName, _id: "qix:00000000000new-end" }]);
  // Offset 3 is the end of `one`, so the result is right only if none of the rejected instructions
  // has changed the text.
  receive(99, [TreeOp.InsertText, text, 3, "!"]);
  expect(editor.plainText).toBe("one!¶");
  // Events with a later number would be impossible.
  receive(100, [TreeOp.Empty, "9007199254740991.page"]);
  // Editing must go on after that event id: the typed character still has to result in a
  // transmission.
  editor.select("|one");
  typeText("?");
  expect(exchange.takeTransmission()).toBeDefined();
});

it("a bundle with a malformed instruction is invalid, and one that doesn't fit the document stops the exchange", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const edit = (...bundle: unknown[]) => ({ bundle, sessionId: "", bundleId: 1, userId: 1, timeline: 1 });
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  // Values that aren't instructions at all, and instructions with a wrong part, such as a negative
  // offset or a missing text.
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
  // The first instruction fits and would make the text four characters long, but offset 9 lies
  // beyond its end. The bundle fails as a whole: the `!` isn't kept, and the deadlock is entered
  // before the error is thrown.
  expect(() => exchange.receiveBundles([edit(typed, [8, text, 9, "!"])], () => {})).toThrow("doesn't fit");
  expect([editor.plainText, appStore.deadlockReason]).toEqual(["one¶", DeadlockReason.INCONSISTENCY]);
});

it("when a text document is opened, instructions that don't fit it are skipped", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  // This state makes the difference from the previous test: while the document is loading, a
  // misfit is skipped and doesn't stop the exchange.
  appStore.appLoadingState = AppLoadingState.Chunks;
  onTestFinished(() => void (appStore.appLoadingState = AppLoadingState.Complete));
  // `!` at offset 3 gives `one!`. Offset 9 is beyond these four characters and is skipped, and `?`
  // at offset 4 gives `one!?`.
  const bundle = [
    [8, text, 3, "!"],
    [8, text, 9, "!"],
    [8, text, 4, "?"],
  ];
  exchange.receiveBundles([{ bundle, sessionId: "", bundleId: 1, userId: 1, timeline: 1 }], () => {});
  expect(editor.plainText).toBe("one!?¶");
});

it("the unsent edits of two closed web pages are applied once, even if the server has received the second ones first", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const { firstChild: paragraph } = editor.document.sections[0]!;
  const [first, second] = [paragraph, paragraph!.nextSibling].map((node) => node!.firstChild!._id);
  const sent = [[8, second, 3, "!"]];
  // This queue was already taken for sending, under the id `sent`; the next one has no id yet.
  exchange.restore([["sent", sent]]);
  exchange.restore([[null, [[8, first, 3, "?"]]]]);
  // Confirming removes the second paragraph's edit from the queue without applying it again. The
  // `?` stays queued, so one entry is left.
  exchange.confirm("sent", sent);
  expect(editor.plainText).toBe("one?¶two!¶");
  expect(exchange.captureQueue()).toHaveLength(1);
});
