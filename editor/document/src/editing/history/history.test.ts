import { appStore } from "@zorvy/editor-shared";
import { EditHistory } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import { describe, expect, it } from "vitest";
import { applyInstruction } from "../../instructions/applyInstruction.ts";
import { type Command, type Instruction, isTreeInstruction, TreeOp } from "../../instructions/Instruction.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { leavesIn } from "../../places/selectedNodes.ts";
import { insertTable } from "../../tables/structure/insertTable.ts";
import { openEditor, type TestEditor } from "../../testing/index.ts";
import { p } from "../../testing/xml.ts";
import { deleteBackward } from "../../typing/deleteText.ts";
import { typeText } from "../../typing/typeText.ts";
import { type CommittedChange, commandManager } from "../CommandManager.ts";
import { command } from "../command.ts";
import { splitTextAtRangeEdges } from "../splitText.ts";
import { edit } from "../TrackingSwitch.ts";
import { HistoryCommand } from "./HistoryCommand.ts";

const format = command({ actionName: "format" }, (rPr: object) => {
  for (const node of [...leavesIn(splitTextAtRangeEdges(editorSelection.first))]) edit().updateRunStyles(node, rPr);
});

/** Lets somebody else do something: the command is made here, taken back unseen, and comes in as from another copy. */
function asOtherUser(editor: TestEditor, select: string | [number, number], act: () => unknown): void {
  const [own, history] = [editorSelection.ranges, commandManager.emitter];
  let sent: { command: Command; rollback: Command } | undefined;
  const stop = history.subscribe("afterModelChange", (change) => (sent = change));
  const add = EditHistory.prototype.add;
  EditHistory.prototype.add = () => {};
  if (typeof select === "string") editor.select(select);
  else editor.selectAt(...select);
  act();
  EditHistory.prototype.add = add;
  stop();
  if (!sent) return;
  sent.rollback.bundle.filter(isTreeInstruction).forEach(applyInstruction);
  if (own.every(({ from, to }) => !from.node.destroyed && !to.node.destroyed)) editorSelection.select(own);
  expect(commandManager.receive(JSON.parse(JSON.stringify(sent.command)))).toBeDefined();
}

function undoAll(): void {
  while (commandManager.canUndo) commandManager.undo();
}

describe("the history", () => {
  const entry = () => new HistoryCommand({ bundle: [] }, { bundle: [] });

  it("drops the oldest step at its limit, and knows the state that is left", () => {
    const history = new EditHistory<HistoryCommand, Command>(2);
    history.add(entry());
    const first = history.currentPoint;
    history.add(entry());
    history.add(entry());
    expect([history.undo(() => {}), history.undo(() => {}), history.undo(() => {})]).toEqual([-1, -1, 0]);
    expect(history.currentPoint).toBe(first);
    history.add(entry(), true);
    expect([history.canRedo, history.index]).toEqual([false, 0]);
  });

  it("undoes nothing while the document is only viewed", async () => {
    const editor = (await openEditor(p("a"))).select("a|");
    typeText("b");
    appStore.appMode = "View";
    commandManager.undo();
    expect([commandManager.canUndo, editor.text]).toEqual([false, "ab|¶"]);
  });

  it("takes a command back whole when it throws, and keeps no step of it", async () => {
    const editor = (await openEditor(p("ab"))).select("a|b");
    const failing = command({ actionName: "failing" }, () => {
      typeText("x\ny");
      commandManager.handle([TreeOp.Union, "qix:nowhere"]);
    });
    expect(failing).toThrow("Cant union. Target node not found");
    expect([editor.text, commandManager.canUndo]).toEqual(["a|b¶", false]);
    expect(() => edit().deleteElement(editor.document.sections[0]!.firstChild!)).toThrow("within a command");
  });

  it("tells of every change with its rollback, and keeps typing as one instruction", async () => {
    (await openEditor(p("."))).select("|.");
    const told: [string, readonly Instruction[]][] = [];
    const stop = commandManager.emitter.subscribe("afterModelChange", ({ origin, command }) =>
      told.push([origin, command.bundle.filter(isTreeInstruction).map(([op, , ...rest]) => [op, ...rest] as any)]),
    );
    for (const letter of "abc") typeText(letter);
    commandManager.undo();
    commandManager.redo();
    stop();
    expect(told.slice(2)).toEqual([
      ["local", [[TreeOp.InsertText, 2, "c"]]],
      ["undo", [[TreeOp.DeleteText, 0, 3]]],
      ["redo", [[TreeOp.InsertText, 0, "abc"]]],
    ]);
  });
});

describe("undo beside another user", () => {
  const type = (text: string) => () => typeText(text);
  const bold = () => format({ b: true });

  it.each<[string, [string, () => unknown][], string, () => unknown, string]>([
    ["leaves words typed into one's own", [["one|", type("abc")]], "ab|c", type("X"), "oneX two¶"],
    [
      "follows a text that was moved",
      [
        ["two|", type("abc")],
        ["|one", type("defg")],
      ],
      "tw|o",
      type("X"),
      "one twXo¶",
    ],
    ["follows a text that was split", [["two|", type("abc")]], "a|bc", type("\n"), "one two¶¶"],
    ["joins what the other has split again", [["one|", type("\n")]], "o|ne", type("\n"), "o¶ne two¶"],
    ["restores text at its place", [["[two]", deleteBackward]], "[one]", type("1"), "1 two¶"],
    ["has nothing to do where all is gone", [["one|", type("abc")]], "[oneabc two]", deleteBackward, "¶"],
    ["keeps words typed between formatted ones", [["[one]", bold]], "one|", type("\t"), "one\t two¶"],
  ])("%s", async (_, own, selection, other, expected) => {
    const editor = await openEditor(p("one two"));
    for (const [at, act] of own) editor.select(at).run(act);
    asOtherUser(editor, selection, other);
    const both = editor.plainText;
    undoAll();
    expect(editor.plainText).toBe(expected);
    while (commandManager.canRedo) commandManager.redo();
    expect(editor.plainText).toBe(both);
  });

  it("keeps the other's value of a property that both have set", async () => {
    const editor = await openEditor(p("one"));
    editor.select("[one]").run(() => format({ sz: 20, b: true }));
    asOtherUser(editor, "[one]", () => format({ sz: 30 }));
    undoAll();
    expect(editor.savedBody).toMatch(/<w:rPr><w:sz w:val="60"\/>(<w:szCs[^>]*>)?<\/w:rPr>/);
  });

  it("keeps the other's words in what it deletes once more", async () => {
    const editor = await openEditor(p("one") + p("two"));
    editor.select("[one¶]").run(deleteBackward);
    commandManager.undo();
    asOtherUser(editor, "o|ne", type("X"));
    commandManager.redo();
    expect(editor.plainText).toBe("X¶two¶");
    commandManager.undo();
    expect(editor.plainText).toBe("oXne¶two¶");
  });

  it("keeps the other's words in a table that it takes back", async () => {
    const editor = (await openEditor(p("one"))).select("one|");
    const table = insertTable(1, 2)!;
    const cell = table.firstChild!.firstChild!.firstChild!;
    commandManager.receive({
      bundle: [[TreeOp.Insert, cell.head!._id, { _typeName: "TextNode", _id: "qix:0000000000000x", value: "X" }]],
    });
    commandManager.undo();
    expect(editor.plainText).toContain("X");
  });

  it("is one step for what was typed in a row, whatever others typed meanwhile", async () => {
    const editor = (await openEditor(p("one two"))).select("two|");
    const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
    for (const letter of "abc") {
      typeText(letter);
      commandManager.receive({ bundle: [[TreeOp.InsertText, text, 0, "X"]] });
    }
    commandManager.undo();
    expect([editor.text, commandManager.canUndo]).toEqual(["XXXone two|¶", false]);
    commandManager.redo();
    expect(editor.text).toBe("XXXone twoabc|¶");
  });

  it("keeps what one has written behind a paragraph that the other joins with the one above", async () => {
    const editor = (await openEditor(["one", "two", "three", "four"].map((text) => p(text)).join(""))).select("th|ree");
    const own: CommittedChange[] = [];
    const stop = commandManager.emitter.subscribe("afterModelChange", (change) => own.push(change));
    typeText("A");
    stop();
    const [first, second, third] = [...editor.document.sections[0]!.stableChildren].map(({ _id }) => _id);
    const bundle: Instruction[] = [
      [TreeOp.Delete, third!, second!],
      [TreeOp.Union, first!, second!],
    ];
    commandManager.receive({ bundle }, own);
    expect(editor.plainText).toBe("onetwo¶A¶four¶");
  });

  it("keeps the caret with its character", async () => {
    const editor = (await openEditor(p("one two"))).select("tw|o");
    asOtherUser(editor, "o|ne", () => typeText("X\nY"));
    expect(editor.text).toBe("oX¶Yne tw|o¶");
  });

  it.each([1, 2, 3, 4, 5, 6, 7, 8])("takes away one's own letters and none of the other's (seed %i)", async (seed) => {
    const editor = await openEditor(p("..........") + p(".........."));
    const dice = new Dice(seed);
    const somewhere = (length: number): [number, number] => {
      const at = dice.below(editor.plainText.length - length);
      return [at, at + length];
    };
    for (let step = 0; step < 30; step++) {
      const [length, act] = dice.pick<[number, (letters: string) => unknown]>([
        [0, typeText],
        [0, typeText],
        [0, () => typeText("\n")],
        [3, () => format({ [dice.pick(["b", "i"])]: true })],
      ]);
      if (dice.below(3)) editor.selectAt(...somewhere(length)).run(() => act("ab"));
      else asOtherUser(editor, somewhere(length), () => act("XY"));
    }
    const others = editor.plainText.replace(/[ab¶]/g, "");
    undoAll();
    expect(editor.plainText.replaceAll("¶", "")).toBe(others);
  });
});
