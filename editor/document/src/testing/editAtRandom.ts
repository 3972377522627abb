import type { FeatureFlagKey } from "@zorvy/constants";
import type { PackageSnapshot } from "@zorvy/core-contracts";
import { DocumentLayout } from "@zorvy/mapper";
import { runToEnd } from "@zorvy/utils";
import type { SeededRandom } from "@zorvy/utils/testing";
import {
  type Chunk,
  type DocumentNode,
  ModelNode,
  type ModelTreeNode,
  readChunk,
  writeChunk,
  ZizoveModel,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { applyInstruction } from "../instructions/applyInstruction.ts";
import { type Command, isTreeInstruction } from "../instructions/Instruction.ts";
import { toData } from "../instructions/snapshots.ts";
import { stateOf } from "../testApi/stateOf.ts";
import { findFaults } from "./findFaults.ts";
import { assertSame, TestEditor } from "./openEditor.ts";
import { type CommandSeries, commandsOf, playCommands } from "./playCommands.ts";
import type { RandomCommand } from "./randomCommands.ts";
import { readableContentOf } from "./readableContentOf.ts";
import { withSampleImages } from "./sampleImage.ts";
import { withFlags } from "./withFlags.ts";

export interface RandomEdits extends CommandSeries {
  /** The feature flags to enable during the edits. */
  readonly flags?: readonly FeatureFlagKey[];
  readonly commands?: Readonly<Record<string, RandomCommand>>;
  /** Called with the edited document before it is saved. */
  readonly check?: (editor: TestEditor) => void;
}

/**
 * Runs random commands in a document, and returns its saved package. Throws, with the seed and the shortest sequence of
 * commands that causes it, if a command fails or leaves an invalid document, or if the pages, undo, redo, another copy
 * of the document or the saved file are inconsistent afterwards.
 */
export async function editAtRandom(source: PackageSnapshot, edits: RandomEdits): Promise<PackageSnapshot> {
  let saved = source;
  await playCommands(edits, (dice, turns, steps) => {
    saved = withFlags(edits.flags ?? [], () => editAndCheck(source, edits, dice, turns, steps));
  });
  return saved;
}

function editAndCheck(
  source: PackageSnapshot,
  { seed, commands, check }: RandomEdits,
  dice: SeededRandom,
  turns: Iterable<number>,
  steps: string[],
): PackageSnapshot {
  const editor = new TestEditor(source);
  const { document } = editor;
  const runCommand = commandsOf(seed, commands);
  // Gives each node an id, which the other copies need.
  toData(document);
  const chunk = JSON.stringify(writeChunk(document));
  const original = replayCommands(JSON.parse(chunk), []);
  const oldFaults = new Set(findFaults(document));
  const layout = new DocumentLayout(document);
  const sent: string[] = [];
  const stopSending = commandManager.emitter.subscribe("afterModelChange", ({ command }) => {
    sent.push(JSON.stringify(command));
  });
  try {
    for (const turn of turns) {
      if (turn % 10 === 0) {
        runToEnd(layout.update());
        editor.checkReuse();
      }
      runCommand(document, dice, steps);
      assertSame(findFaults(document).find((fault) => !oldFaults.has(fault)) ?? "", "", "The command");
    }
    assertSame(pagesOf(layout), pagesOf(new DocumentLayout(document)), "The updated layout");
    // Redoes what the last commands have undone.
    while (commandManager.canRedo) commandManager.redo();
    const edited = textOf(editor.state);
    while (commandManager.canUndo) commandManager.undo();
    assertSame(textOf(editor.state), original, "Undoing all");
    editor.checkReuse();
    while (commandManager.canRedo) commandManager.redo();
    assertSame(textOf(editor.state), edited, "Redoing all");
    editor.checkReuse();
    assertSame(replayCommands(JSON.parse(chunk), sent), edited, "Another copy");
  } finally {
    stopSending();
  }
  check?.(editor);
  const reading = readableContentOf(document, { withHidden: true });
  const saved = withSampleImages(editor.save());
  assertSame(readableContentOf(new TestEditor(saved).document, { withHidden: true }), reading, "The saved file");
  return saved;
}

/** Returns a serialized state without the tracking setting, which undo doesn't affect. */
function textOf(state: unknown): string {
  return JSON.stringify(state).replace(/,?"trackRevisions":true/, "");
}

/** Returns the state of another copy of the document after receiving the commands as JSON. */
function replayCommands(chunk: Chunk, commands: readonly string[]): string {
  return new ZizoveModel().run(() => {
    const copy = readChunk(chunk) as DocumentNode;
    for (const text of commands)
      (JSON.parse(text) as Command).bundle.filter(isTreeInstruction).forEach(applyInstruction);
    return textOf(stateOf(copy));
  });
}

/** Serializes the pages, and represents nodes by their ids. */
function pagesOf(layout: DocumentLayout): string {
  runToEnd(layout.update());
  return JSON.stringify(layout.pages, function (key, value) {
    const own = this[key];
    return own instanceof ModelNode ? ((own as ModelTreeNode)._id ?? own._typeName) : value;
  });
}
