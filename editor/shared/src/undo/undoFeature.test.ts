// @vitest-environment happy-dom
import { EventEmitter, service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, expect, test } from "vitest";
import type { Action } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import { pendingEdits } from "../actions/PendingEdits.ts";
import { AppLoadingState, appStore } from "../app/AppStore.ts";
import { undoFeature } from "./undoFeature.ts";

afterEach(() => service.destroy());

test("undo reverts the last requested edit, even if that is applied late", async () => {
  appStore.appLoadingState = AppLoadingState.Complete;
  // Stands in for the document: an edit adds an entry, and `undo` removes the last one.
  const done = ["typed"];
  const commands = {
    emitter: new EventEmitter<{ failure: [] }>(),
    isEGWalkerCommandManager: false,
    canUndo: true,
    canRedo: false,
    currentPoint: Symbol(),
    undo: () => void done.pop(),
    redo: () => {},
    finishGrouping: () => {},
  };
  const undo = undoFeature(commands).actions![0] as Action;
  const clipboard = withResolvers<void>();
  // The paste stays pending until the clipboard resolves, so it is requested before the undo but
  // applied later.
  const paste: Action = { name: "paste", edits: true, run: () => clipboard.promise.then(() => done.push("pasted")) };
  actionTable.run(paste, "Shortcut");
  actionTable.run(undo, "Shortcut");
  // An undo that didn't wait would already have removed "typed" here.
  expect(done).toEqual(["typed"]);
  clipboard.resolve();
  await pendingEdits.finish();
  // The list went from "typed" to "typed", "pasted" and back, so the waiting undo removed the
  // paste.
  expect(done).toEqual(["typed"]);
  // Nothing is pending now, so the undo takes effect before `run` returns.
  actionTable.run(undo, "Shortcut");
  expect(done).toEqual([]);
});
