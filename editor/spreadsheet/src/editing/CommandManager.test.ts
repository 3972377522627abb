/*
 * Checks how the command manager records, discards and reports changes, and how the active sheet
 * follows changes to the list of sheets. The tests act on the shared `commandManager`, with a
 * workbook opened anew for each of them. `putNumber` supplies most of the edits, and the helpers
 * for the first column spell its cells as a string with a dot for each blank one, so `12.9` has no
 * value in the third row. Walking through undo and redo thus shows both how many steps there are
 * and what each one restores.
 */
import { toastStore } from "@zorvy/design-system/core";
import { appStore } from "@zorvy/editor-shared";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { deleteSheet } from "@zorvy/sheet-operations";
import { logger, service } from "@zorvy/signals";
import { err } from "@zorvy/utils";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { refusalNotice } from "../refusals/RefusalNotice.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { firstColumn, firstColumnAfterEachStep, putNumber } from "../testing/firstColumn.ts";
import { openInPage } from "../testing/openInPage.ts";
import { commandManager } from "./CommandManager.ts";

const open = (...names: string[]) =>
  openInPage({ sheets: Object.fromEntries(names.map((name) => [name, "<sheetData/>"])) });

/**
 * No element has this path, so the instruction fails when it is applied.
 */
const broken: EditInstruction = { t: SheetOp.DeleteElement, path: ["nowhere", 0] };

// A spy on the logger that outlived its test would hide errors logged in the following ones.
afterEach(() => {
  vi.restoreAllMocks();
  service.destroy();
});

describe("CommandManager", () => {
  beforeEach(() => open("A"));

  it("keeps a permanent change when earlier steps are undone, but counts it as a change of the file", () => {
    commandManager.applyInstructions([putNumber(0, 1)]);
    commandManager.applyInstructions([putNumber(1, 2)]);
    commandManager.undo();
    const before = commandManager.currentPoint;
    commandManager.applyInstructions([putNumber(3, 9)], { isForGood: true });
    // The point differs although no undo step was added, because a permanent change renews the
    // identities of the states in the history. The undone step can still be redone, which brings
    // back the 2 beside the 9.
    expect(commandManager.currentPoint).not.toBe(before);
    expect([firstColumnAfterEachStep("undo"), firstColumnAfterEachStep("redo")]).toEqual([["...9"], ["1..9", "12.9"]]);
  });

  it("undoes a change together with those that complete it, and keeps calculated values", () => {
    const opened = commandManager.currentPoint;
    commandManager.applyInstructions([putNumber(3, 9)], { skipAddToUndoManager: true });
    expect(commandManager.currentPoint).toBe(opened);
    commandManager.change({}, (context) => context.add(putNumber(0, 1)));
    commandManager.applyInstructions([putNumber(1, 2)], { appendUndoToPreviousCommand: true });
    commandManager.finishGrouping();
    // The group is finished, so this becomes a step of its own despite the option. Undo takes back
    // the 3 first, then the 1 and the 2 together. The 9 has no step and stays throughout.
    commandManager.applyInstructions([putNumber(2, 3)], { appendUndoToPreviousCommand: true });
    expect(firstColumnAfterEachStep("undo")).toEqual(["12.9", "...9"]);
    expect(commandManager.currentPoint).toBe(opened);
    expect(firstColumnAfterEachStep("redo")).toEqual(["12.9", "1239"]);
  });

  // The number tells how often `failure` fires. A change begun inside another one trips an
  // assertion, which the outer change catches and reports once. A refusal fires `refusal` instead,
  // and an empty bundle returns before anything is applied.
  it.each<[string, () => unknown, number]>([
    ["has a failing instruction", () => commandManager.applyInstructions([putNumber(0, 1), broken]), 1],
    ["throws", () => commandManager.change({}, (context) => context.add(putNumber(0, 1), broken)), 1],
    [
      "begins another one",
      () => commandManager.change({}, () => commandManager.applyInstructions([putNumber(0, 1)])),
      1,
    ],
    ["is refused", () => commandManager.change({}, (context) => err(context.add(putNumber(0, 1)))), 0],
    ["is empty", () => commandManager.applyInstructions([]), 0],
  ])("discards a change that %s", (_, act, failures) => {
    vi.spyOn(logger, "error").mockImplementation(() => {});
    // A commit replaces the model and raises `changedAt`, so both must stay the same even where a
    // valid instruction comes before the broken one.
    const { model, changedAt } = commandManager;
    const onFailure = vi.fn();
    commandManager.emitter.on("failure", onFailure);
    act();
    expect(commandManager.model).toBe(model);
    expect([commandManager.changedAt, commandManager.canUndo]).toEqual([changedAt, false]);
    expect(onFailure).toHaveBeenCalledTimes(failures);
  });

  it("reports to the caller and to the user why an operation is refused", () => {
    service.instantiate(refusalNotice);
    expect(commandManager.change({}, (context) => deleteSheet(context, 0))).toEqual(err("last-visible-sheet"));
    expect(toastStore.toasts.map(({ children }) => children)).toEqual([expect.stringContaining("лист")]);
  });

  it("allows only calculated values to change a read-only workbook", () => {
    commandManager.applyInstructions([putNumber(0, 1)]);
    appStore.appMode = "View";
    // Does nothing, since `canUndo` is false while the workbook is read-only. The 1 is therefore
    // still there at the end.
    commandManager.undo();
    expect(commandManager.applyInstructions([putNumber(1, 2)])).toBe(false);
    commandManager.applyInstructions([putNumber(2, 3)], { skipAddToUndoManager: true });
    expect(firstColumn()).toBe("1.3.");
  });

  it("reports each change before those that its listeners make", () => {
    const heard: string[] = [];
    // Being registered first, this listener makes its change before the second one has heard of
    // the original. That change waits in the queue until both have received the first. Without the
    // check of the origin, the listener would answer its own changes endlessly.
    commandManager.emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin === "calculation") return;
      commandManager.applyInstructions([putNumber(1, 5)], { skipAddToUndoManager: true, origin: "calculation" });
    });
    commandManager.emitter.subscribe("afterModelChange", ({ origin }) => void heard.push(origin));
    commandManager.applyInstructions([putNumber(0, 1)]);
    commandManager.undo();
    expect(heard).toEqual(["local", "calculation", "undo", "calculation"]);
  });
});

describe("the active sheet", () => {
  // An index refers to the list as the previous steps have left it, so `remove(0)` three times
  // deletes A, B and C.
  const remove = (index: number): EditInstruction => ({ t: SheetOp.DeleteWorksheet, path: [index] });
  const hide = (index: number): EditInstruction => ({
    t: SheetOp.UpdateElement,
    path: ["workbook", "sheets", "sheet", index],
    prop: "state",
    v: "hidden",
  });
  const active = () => sheetsStore.sheets[sheetsStore.activeSheetIndex]!.name;

  // C is active at first; the last two values are the active sheet after the change and after
  // undo. Undoing a deletion activates a restored sheet, even if C was active before, whereas
  // undoing the hiding of C leaves B active.
  it.each<[string, EditInstruction[], string, string]>([
    ["a sheet before it is deleted", [remove(0)], "C", "A"],
    ["it is deleted", [remove(2)], "B", "C"],
    ["it is deleted with all before it", [remove(0), remove(0), remove(0)], "D", "A"],
    ["it is deleted after a hidden one", [hide(1), remove(2)], "A", "C"],
    ["it is hidden", [hide(2)], "B", "B"],
    ["a sheet is added before it", [{ t: SheetOp.AddWorksheet, path: [0], name: "New" }], "C", "C"],
    ["it is moved", [{ t: SheetOp.MoveWorksheet, path: [2], newId: 0 }], "C", "C"],
  ])("is updated when %s, and when that is undone", async (_, bundle, after, undone) => {
    await open("A", "B", "C", "D");
    sheetsStore.setActiveSheetByIndex(2);
    commandManager.applyInstructions(bundle);
    expect(active()).toBe(after);
    commandManager.undo();
    expect(active()).toBe(undone);
  });

  it("becomes the one that undo or redo changes, unless they change the current one as well", async () => {
    await open("A", "B");
    service.instantiate(sheetsStore);
    const shownAfter = (step: "undo" | "redo") => {
      sheetsStore.setActiveSheetByIndex(1);
      commandManager[step]();
      return active();
    };
    commandManager.applyInstructions([putNumber(0, 1)]);
    commandManager.applyInstructions([
      putNumber(0, 2),
      { ...putNumber(0, 2), path: [1, 0, 0, 0, 0] } as EditInstruction,
    ]);
    // B is active before each step. The first undo changes both sheets, so B stays; the second
    // undo and the redo change only A, which becomes active.
    expect([shownAfter("undo"), shownAfter("undo"), shownAfter("redo")]).toEqual(["B", "A", "A"]);
  });
});
