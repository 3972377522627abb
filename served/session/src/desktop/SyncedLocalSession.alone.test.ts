/*
 * Runs the whole path of a local edit: from typing in the editor, through `SyncedLocalSession` and
 * its exchange, to the `UpdateFile` request of a fake application. The bundles received there are
 * compared with the instructions that the command manager reported.
 */
import "@zorvy/mapper/testing";
import { enableCommandHistory } from "@zorvy/document-crdt";
import { commandManager, TreeOp } from "@zorvy/document-editor/editing";
import { deleteBackward, openEditor, typeText } from "@zorvy/document-editor/testing";
import { appStore, desktopService, localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { expect, it } from "vitest";
import { syncWithDesktop } from "./index.ts";

it("the edits of a local file are sent to the application once and in order", async () => {
  const received: { bundleId: number; bundle: unknown[] }[] = [];
  // Cloned on arrival, so the record can't change if the sender goes on using the same arrays.
  const UpdateFile = { ask: async (update: (typeof received)[0]) => received.push(structuredClone(update)) };
  service.override(
    desktopService,
    class {
      api = { UpdateFile };
    } as never,
  );
  enableCommandHistory();
  syncWithDesktop();
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  localSession.start();
  localSession.finishLoading();
  await expect.poll(() => appStore.lifecyclePhase).toBe("online");
  const sent: unknown[] = [];
  commandManager.emitter.subscribe("afterModelChange", ({ command }) => sent.push(...command.bundle));
  editor.select("one|");
  for (const edit of [() => typeText(" two"), deleteBackward, () => typeText("\n"), () => commandManager.undo()]) {
    edit();
    // The bundles also name each event before its edits.
    const edits = () => received.flatMap(({ bundle }) => bundle).filter((op: any) => op[0] !== TreeOp.Empty);
    // The whole list is compared after each edit, so a lost, repeated or swapped instruction
    // fails. Waiting here also lets an edit arrive before the next one is made.
    await expect.poll(edits).toEqual(sent.filter((op: any) => op[0] < 100));
  }
  // Four edits, the undo included, make four bundles, numbered from 1 because the session starts
  // at bundle 0.
  expect(received.map(({ bundleId }) => bundleId)).toEqual([1, 2, 3, 4]);
});
