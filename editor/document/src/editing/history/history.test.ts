/*
 * Checks undoing and redoing at two levels. The first two cases drive an EditHistory directly,
 * with entries that change nothing, to see which steps it keeps. The others open an editor on a
 * small document, type into it and go through the one commandManager they share, then mostly
 * compare the resulting text, in which | is the cursor and ¶ ends a paragraph. Two of them provoke
 * a failure with a union that names a node that doesn't exist.
 */
import { appStore } from "@zorvy/editor-shared";
import { EditHistory, type HistoryEntry, logger } from "@zorvy/signals";
import { describe, expect, it, vi } from "vitest";
import { type Command, type Instruction, isTreeInstruction, TreeOp } from "../../instructions/Instruction.ts";
import { openEditor } from "../../testing/index.ts";
import { p, revisionElementStart, table } from "../../testing/xml.ts";
import { typeText } from "../../typing/typeText.ts";
import { commandManager } from "../CommandManager.ts";
import { command } from "../command.ts";
import { edit } from "../TrackingSwitch.ts";
import { HistoryCommand } from "./HistoryCommand.ts";

describe("the undo history", () => {
  const entry = () => new HistoryCommand({ bundle: [] }, { bundle: [] });

  it("drops the oldest step at its limit, and identifies the oldest state that is left", () => {
    const history = new EditHistory<HistoryCommand, Command>(2);
    history.add(entry());
    const first = history.currentPoint;
    history.add(entry());
    history.add(entry());
    // An undo answers -1 when it takes a step back and 0 when none is left. Three steps were added
    // at a limit of two, so the third call finds nothing.
    expect([history.undo(() => {}), history.undo(() => {}), history.undo(() => {})]).toEqual([-1, -1, 0]);
    // The dropped step can't be taken back any more, so the state right after it is the oldest one
    // that can be reached.
    expect(history.currentPoint).toBe(first);
    // Everything is undone at this point, so the new step replaces the undone ones and stands
    // alone at index 0.
    history.add(entry(), true);
    expect([history.canRedo, history.index]).toEqual([false, 0]);
    history.setLimit(3);
    for (let step = 0; step < 4; step++) history.add(entry());
    // A lower limit also trims the steps that are already there: one undo succeeds, and then
    // nothing is left.
    history.setLimit(1);
    expect([history.undo(() => {}), history.canUndo]).toEqual([-1, false]);
  });

  it("drops the oldest steps if their total size is too large, but keeps the last one", () => {
    const history = new EditHistory<HistoryEntry<Command>, Command>(0, 10);
    // With at most 10 in total, 6 + 3 fits. Adding 4 makes 13, so the 6 goes. The 20 is too large
    // by itself, yet it stays as the last step.
    const sizes = [6, 3, 4, 20].map((size) => {
      history.add({ size, absorb() {} });
      return history.entries.map((kept) => kept.size);
    });
    expect(sizes).toEqual([[6], [6, 3], [3, 4], [20]]);
    expect(history.index).toBe(0);
  });

  it("undoes nothing while the document is in view mode", async () => {
    const editor = (await openEditor(p("a"))).select("a|");
    typeText("b");
    appStore.appMode = "View";
    commandManager.undo();
    expect([commandManager.canUndo, editor.text]).toEqual([false, "ab|¶"]);
  });

  it("reverts a command completely if it throws, and keeps no step of it", async () => {
    const editor = (await openEditor(p("ab"))).select("a|b");
    // Some text goes in before the error, so that there is something to revert, and the cursor has
    // to come back as well.
    const failing = command({ actionName: "failing" }, () => {
      typeText("x\ny");
      commandManager.handle([TreeOp.Union, "qix:nowhere"]);
    });
    expect(failing).toThrow("Cant union. Target node not found");
    expect([editor.text, commandManager.canUndo]).toEqual(["a|b¶", false]);
    expect(() => edit().deleteElement(editor.document.sections[0]!.firstChild!)).toThrow("within a command");
  });

  it("keeps a row marked as deleted after a command in it has failed and other text is edited", async () => {
    const rows = table(["a"], ["b"]).replace("<w:tr>", `<w:tr><w:trPr>${revisionElementStart("del")}/></w:trPr>`);
    const editor = (await openEditor(rows + p("c"))).select("|a");
    const failing = command({ actionName: "failing" }, () => {
      typeText("x");
      throw new Error("failed");
    });
    expect(failing).toThrow("failed");
    editor.select("c|");
    typeText("d");
    expect(editor.savedBody).toMatch(/<w:trPr><w:del .*cd/);
  });

  // The digits 1 to 4 are typed into a, b, b and c. Undoing breaks at the 3, the one letter
  // deleted at offset 2, so the 2 before it has to stay too. Redoing breaks at the 2, so the 3
  // that builds on it can't come back either. The steps in a and c work both ways.
  it.each([
    ["undo", (step: Instruction) => step[0] === TreeOp.DeleteText && step[2] === 2, "a|¶b23¶c¶"],
    ["redo", (step: Instruction) => step[0] === TreeOp.InsertText && step[3] === "2", "a1¶b¶c4|¶"],
  ] as const)("keeps the steps for other paragraphs if %s of one fails", async (way, isBroken, text) => {
    vi.spyOn(logger, "error").mockImplementation(() => {});
    const editor = await openEditor(p("a") + p("b") + p("c"));
    for (const [position, cursor] of ["a|¶b¶c", "a1¶b|¶c", "a1¶b2|¶c", "a1¶b23¶c|"].entries()) {
      editor.select(cursor);
      typeText(`${position + 1}`);
    }
    // For redo the steps must be undone before one is broken, or the undoing itself would run into
    // it.
    if (way === "redo") while (commandManager.canUndo) commandManager.undo();
    commandManager.amend({ bundle: [] }, (step) => (isBroken(step) ? [TreeOp.Union, "qix:nowhere"] : step));
    // Tests fail if an error is reported through this emitter.
    vi.spyOn(commandManager.emitter, "emit").mockImplementation(() => {});
    // This ends only if a failing step doesn't stay next in line.
    while (commandManager[way === "undo" ? "canUndo" : "canRedo"]) commandManager[way]();
    vi.restoreAllMocks();
    expect(editor.text).toBe(text);
  });

  it("reports each change with its rollback, and stores grouped typing as one instruction", async () => {
    (await openEditor(p("."))).select("|.");
    const told: [string, readonly Instruction[]][] = [];
    // Node ids and selection instructions are left out, so that the expected values don't depend
    // on them.
    const stop = commandManager.emitter.subscribe("afterModelChange", ({ origin, command }) =>
      told.push([origin, command.bundle.filter(isTreeInstruction).map(([op, , ...rest]) => [op, ...rest] as any)]),
    );
    for (const letter of "abc") typeText(letter);
    commandManager.undo();
    commandManager.redo();
    stop();
    // The first two reports are the letters a and b. Each letter is reported by itself, but undo
    // takes all three back at once.
    expect(told.slice(2)).toEqual([
      ["local", [[TreeOp.InsertText, 2, "c"]]],
      ["undo", [[TreeOp.DeleteText, 0, 3]]],
      ["redo", [[TreeOp.InsertText, 0, "abc"]]],
    ]);
  });
});
