/*
 * Checks that pages which exchange document commands end with the same text, whoever reaches the
 * server first, and that unfit bundles are turned away. The pages of two users live in one
 * process, each in a zone with its own services, and the tests carry bundles between them by hand:
 * one side's transmission is taken, confirmed to it and received by the other. An exchange records
 * changes from its creation on, so it has to exist before the user edits.
 */
import "@zorvy/mapper/testing";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  mixedBody,
  mixedParts,
  openEditor,
  TestEditor,
  typeText,
} from "@zorvy/document-editor/testing";
import { appStore, DeadlockReason } from "@zorvy/editor-shared";
import { createZone } from "@zorvy/signals";
import { writeChunk } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { expect, it, vi } from "vitest";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";
import { CommandExchange } from "./CommandExchange.ts";

// The seed fixes the random course, so a failing one can be run again by itself.
it.each([1, 2, 3])("users end with one document over a bad network (seed %i)", async (seed) => {
  await shareDocumentAtRandom(await documentPackage(mixedBody, mixedParts), { seed });
});

// Each row has the caret or selection and the input of one user, then those of the other, then the
// first user's text when the other was first. In the first row both write at offset 3 of "one": B
// is there first, A goes behind it, and the caret stays behind A, which gives "oneBA|".
it.each<[string, string, string, string, string, string]>([
  ["in one place", "one|", "A", "one|", "B", "oneBA| two¶¶three¶"],
  ["in a text that the other splits", "tw|o", "A", "|two", "\n", "one ¶twA|o¶¶three¶"],
  ["at the end of a paragraph that the other splits", "two|", "\nA", "one|", "\n", "one¶ two¶A|¶¶three¶"],
  ["in words that the other replaces", "o|ne", "A", "[one]", "B", "BA| two¶¶three¶"],
  ["in a text that the other replaces", "thr|ee", "A", "[three]", "B", "one two¶¶A|B¶"],
  ["in a paragraph that the other removes", "tw|o", "A", "[one two¶]", "\b", "A|¶¶three¶"],
  ["in a paragraph that the other joins with the one above", "|three", "A", "¶|three", "\b", "one two¶A|three¶"],
  ["in an empty paragraph that the other removes", "¶|¶", "A", "¶|¶", "\b", "one twoA|¶three¶"],
  ["below an empty paragraph that the other removes", "¶|¶", "\nA", "¶|¶", "\b", "one two¶A|¶three¶"],
])("keeps what one writes %s, whoever is first", async (_, at, own, there, other, expected) => {
  const paragraph = (text: string) => `<w:p>${text && `<w:r><w:t>${text}</w:t></w:r>`}</w:p>`;
  const source = await documentPackage(["one two", "", "three"].map(paragraph).join(""));
  // Both users load this one chunk, so their nodes have the same ids and an instruction of one
  // finds its node at the other. Each parses it anew, which keeps their documents apart.
  const chunk = JSON.stringify(writeChunk(new TestEditor(source).document, { isShared: true }));
  const open = (place: string, text: string) => {
    const run = createZone().isolate;
    const editor = run(() => new TestEditor(source, JSON.parse(chunk)).select(place));
    const exchange = run(() => new CommandExchange(() => {}));
    run(() => (text === "\b" ? deleteBackward() : typeText(text)));
    return { run, editor, exchange };
  };
  // Lets `first` reach the server before `second`. The second transmission is taken only after the
  // first has been received, so its instructions are already rebased onto the foreign ones.
  const exchange = (first: ReturnType<typeof open>, second: ReturnType<typeof open>) => {
    for (const [from, to] of [
      [first, second],
      [second, first],
    ] as const) {
      const { transmissionId, bundle } = from.run(() => from.exchange.takeTransmission())!;
      // The round trip through JSON stands for the network: the receiver shares no objects with
      // the sender, whose history goes on using its own.
      const edit = { bundle: JSON.parse(JSON.stringify(bundle)), sessionId: "", bundleId: 1, userId: 1, timeline: 1 };
      from.exchange.confirm(transmissionId, bundle);
      to.run(() => to.exchange.receiveBundles([edit]));
    }
  };
  const [anna, boris] = [open(at, own), open(there, other)];
  exchange(boris, anna);
  expect(anna.run(() => anna.editor.text)).toBe(expected);
  expect(boris.run(() => boris.editor.plainText)).toBe(expected.replace("|", ""));

  // Now the user of the first columns is the early one. The table has no text for this order, so
  // the test asks only that both agree and that A is still there.
  const [early, late] = [open(at, own), open(there, other)];
  exchange(early, late);
  const text = late.run(() => late.editor.plainText);
  expect(text).toContain("A");
  expect(early.run(() => early.editor.plainText)).toBe(text);
  // Undoing takes back the late user's edit alone: A stays, and the other letters are those of the
  // start. Paragraph marks are left out of the comparison, as an input such as "\nA" adds one that
  // has to stay.
  late.run(() => commandManager.undo());
  const restored = late.run(() => late.editor.plainText);
  expect([restored.includes("A"), restored.replace(/[A¶]/g, "")]).toEqual([true, "one twothree"]);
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
  // The message names the instruction that was let through, which the bare boolean would not show.
  for (const instruction of wrong)
    expect(exchange.isValidBundle(edit(instruction)), JSON.stringify(instruction)).toBe(false);
  const typed = [8, text, 3, "!"];
  expect(exchange.isValidBundle(edit(typed, [4, text, ["styles"], null], [2, text, null]))).toBe(true);

  // With the emitter silenced no listener hears of the bundle, so the deadlock reason below comes
  // from the exchange itself.
  vi.spyOn(commandManager.emitter, "emit").mockReturnValue();
  // The first instruction fits, as offset 3 is the end of "one", but offset 9 lies beyond the
  // text. The expected "one¶" shows that nothing of a bundle stays when a later part of it fails.
  expect(() => exchange.receiveBundles([edit(typed, [8, text, 9, "!"])])).toThrow("doesn't fit");
  expect([editor.plainText, appStore.deadlockReason]).toEqual(["one¶", DeadlockReason.INCONSISTENCY]);
});

it("has the edits of two closed pages once, though the server has got the second ones first", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>");
  const exchange = new CommandExchange(() => {});
  const { firstChild: paragraph } = editor.document.sections[0]!;
  const [first, second] = [paragraph, paragraph!.nextSibling].map((node) => node!.firstChild!._id);
  const sent = [[8, second, 3, "!"]];
  // These edits come back with the id under which they were sent, the next ones with null, as they
  // had no transmission yet. Confirming "sent" must settle the first alone, although the others
  // were restored after them, and must not write "!" a second time; the "?" is what remains
  // unconfirmed.
  exchange.restore([["sent", sent]]);
  exchange.restore([[null, [[8, first, 3, "?"]]]]);
  exchange.confirm("sent", sent);
  expect(editor.plainText).toBe("one?¶two!¶");
  expect(exchange.unconfirmedSize).toBe(1);
});
