import { SeededRandom } from "@zorvy/utils/testing";
import { nodesBetween, TextIdentity } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { openEditor } from "../testing/index.ts";
import { mixedDocumentBody, mixedDocumentParts } from "../testing/mixedDocument.ts";
import { p, run, table } from "../testing/xml.ts";
import { applyInstruction } from "./applyInstruction.ts";
import { compact, mergeDeletions, mergeInsertions } from "./compaction.ts";
import { type TreeInstruction, TreeOp } from "./Instruction.ts";

const newId = "qix:00000000000001";

async function openWithIds() {
  const editor = await openEditor(p(run("ab") + run("cd", "<w:b/>"), '<w:jc w:val="center"/>') + p("e") + table(["f"]));
  const first = editor.document.sections[0]!.firstChild!;
  const ids = {
    first: first._id,
    second: first.nextSibling!._id,
    mark: first.tail!._id,
    ab: first.firstChild!._id,
    cd: first.firstChild!.nextSibling!._id,
  };
  return { editor, ids };
}

type Ids = Awaited<ReturnType<typeof openWithIds>>["ids"];

describe("applyInstruction", () => {
  it.each<[string, (ids: Ids) => TreeInstruction, string]>([
    ["Insert", ({ ab }) => [TreeOp.Insert, ab, { _typeName: "TextNode", _id: newId, value: "x" }], "abxcd¶e¶"],
    ["Delete", ({ first }) => [TreeOp.Delete, first], "e¶"],
    ["Move", ({ first, second }) => [TreeOp.Move, first, second], "e¶abcd¶"],
    ["Split at a paragraph mark", ({ mark }) => [TreeOp.Split, mark, newId], "abcd¶¶e¶"],
    ["Union of paragraphs", ({ first }) => [TreeOp.Union, first], "abcde¶"],
    ["Union of texts", ({ ab }) => [TreeOp.Union, ab], "abcd¶e¶"],
    ["SplitText", ({ cd }) => [TreeOp.SplitText, cd, newId, 1], "abcd¶e¶"],
    ["DeleteTextAll", ({ cd }) => [TreeOp.DeleteTextAll, cd], "ab¶e¶"],
    ["Update of members", ({ cd }) => [TreeOp.Update, cd, [], { value: "x", styles: null }], "abx¶e¶"],
    [
      "Update of a nested value",
      ({ ab }) => [TreeOp.Update, ab, ["styles", "ownStyles", "rPr", "u", "val"], "single"],
      "abcd¶e¶",
    ],
    ["CreateNode", () => [TreeOp.CreateNode, { _typeName: "TextNode", _id: newId }], "abcd¶e¶"],
  ])("returns an inverse that restores the document after %s", async (_, make, text) => {
    const { editor, ids } = await openWithIds();
    const [state, saved] = [editor.state, editor.savedBody];
    const rollback = applyInstruction(make(ids));
    expect(editor.plainText).toBe(`${text}f¶¶`);
    applyInstruction(JSON.parse(JSON.stringify(rollback)));
    expect([editor.state, editor.savedBody]).toEqual([state, saved]);
  });

  it("keeps the caret at the join after its empty paragraph and the table below are deleted", async () => {
    const editor = await openEditor(p("ab") + p() + table(["f"]) + p("cd"));
    const first = editor.document.sections[0]!.firstChild!;
    const line = first.nextSibling!;
    editor.select("ab¶|¶f");
    applyInstruction([TreeOp.Delete, line._id]);
    applyInstruction([TreeOp.Delete, first.nextSibling!._id]);
    applyInstruction([TreeOp.Union, first._id]);
    expect(editor.text).toBe("ab|cd¶");
  });

  it.each<[string, (ids: Ids) => TreeInstruction]>([
    ["Target node not found", () => [TreeOp.Delete, newId]],
    ["String node id is required", ({ ab }) => [TreeOp.Insert, ab, { _typeName: "TextNode", _id: 5 }]],
    ["Node already exists", ({ ab, cd }) => [TreeOp.Insert, ab, { _typeName: "TextNode", _id: cd }]],
    ["Cant split. New parent node already exists", ({ cd, second }) => [TreeOp.Split, cd, second]],
    ["Cant union. Not matched types", ({ second }) => [TreeOp.Union, second]],
    ["Cant union. Target node is a Tail node", ({ mark }) => [TreeOp.Union, mark]],
    ["Target node is not a TextNode", ({ first }) => [TreeOp.InsertText, first, 0, "x"]],
    ["The text is too short", ({ ab }) => [TreeOp.DeleteText, ab, 1, 2]],
    ["Cant move a node into itself", ({ first, ab }) => [TreeOp.Move, first, ab]],
    ["is no path to a value", ({ ab }) => [TreeOp.Update, ab, ["unsupported", "__proto__", "x"], 1]],
    ['has no member "destroy"', ({ ab }) => [TreeOp.Update, ab, ["destroy"], 1]],
  ])('changes nothing if it throws "%s"', async (message, make) => {
    const { editor, ids } = await openWithIds();
    const { state } = editor;
    expect(() => applyInstruction(make(ids))).toThrow(message);
    expect(editor.state).toEqual(state);
  });

  it("rejects changes to footnotes, which would not be saved", async () => {
    const notes = (await openEditor(mixedDocumentBody, mixedDocumentParts)).document.footnotes!;
    const text = [...nodesBetween(notes.head!, notes.tail!)].find(TextIdentity.is)!;
    expect(() => applyInstruction([TreeOp.InsertText, text._id, 0, "x"])).toThrow("can't be changed");
  });
});

describe("compaction", () => {
  it("merges adjacent deletions and adjacent insertions only", () => {
    const deletions = (...at: number[]) => mergeDeletions(at.map((position) => [position, 1]));
    expect([deletions(9, 8, 7), deletions(4, 4), deletions(5, 2)].join(" ")).toBe("7,3 4,2 2,1,4,1");
    const insertions = (...at: number[]) => mergeInsertions(at.map((position, index) => [position, "abc"[index]!]));
    expect([insertions(5, 6, 6), insertions(5, 1)].join(" ")).toBe("5,acb 1,b,6,a");
  });

  it("merges typed text into the insertion of its text node", () => {
    const insert = (value?: string): TreeInstruction => [
      TreeOp.Insert,
      "a",
      { _typeName: "TextNode", _id: "b", value },
    ];
    expect(compact([insert(), [TreeOp.InsertText, "b", 0, "y"], [TreeOp.InsertText, "b", 0, "x"]])).toEqual([
      insert("xy"),
    ]);
  });

  it("produces bundles with the same result as the original instructions", async () => {
    const { editor, ids } = await openWithIds();
    applyInstruction([TreeOp.InsertText, ids.ab, 0, "0123456789".repeat(3)]);
    const dice = new SeededRandom(1);
    const outcome = (bundle: readonly TreeInstruction[]) => {
      const rollbacks = bundle.map(applyInstruction);
      const text = editor.plainText;
      rollbacks.reverse().forEach(applyInstruction);
      return text;
    };
    for (let round = 0; round < 300; round++) {
      const typingFrom = dice.below(7);
      const bundle = Array.from(
        { length: 6 },
        (_, step): TreeInstruction =>
          step < typingFrom
            ? [TreeOp.DeleteText, ids.ab, dice.below(10), dice.below(4)]
            : [TreeOp.InsertText, ids.ab, dice.below(10), "uvwxyz"[step]!],
      );
      expect(outcome(compact(bundle))).toBe(outcome(bundle));
    }
  });
});
