import type { FeatureFlagKey } from "@zorvy/constants";
import type { PackageSnapshot } from "@zorvy/core-contracts";
import { DocumentLayout } from "@zorvy/mapper";
import { runToEnd } from "@zorvy/utils";
import { Dice, VirtualTime } from "@zorvy/utils/testing";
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
import { type RandomCommand, randomCommands } from "./randomCommands.ts";
import { readingOf } from "./readingOf.ts";
import { withSampleImages } from "./sampleImage.ts";
import { selectAtRandom } from "./selectAtRandom.ts";
import { withFlags } from "./withFlags.ts";

export interface RandomEdits {
  readonly seed: number;
  readonly count: number;
  /** The features that are switched on meanwhile. */
  readonly flags?: readonly FeatureFlagKey[];
  readonly commands?: Readonly<Record<string, RandomCommand>>;
  /** Looks at the edited document before it is saved. */
  readonly check?: (editor: TestEditor) => void;
}

/**
 * Runs commands at random selections of a document, and returns its saved package. Throws, with the seed and the
 * commands, when one of these fails or leaves a fault in the document, or when the pages, undo, redo, another copy of
 * the document or the saved file don't agree with it afterwards.
 */
export function editAtRandom(source: PackageSnapshot, edits: RandomEdits): PackageSnapshot {
  const steps: string[] = [];
  try {
    return withFlags(edits.flags ?? [], () => editAndCheck(source, edits, steps));
  } catch (cause) {
    throw new Error(`seed ${edits.seed}, after these ${steps.length} commands: ${steps.join("; ")}`, { cause });
  }
}

function editAndCheck(
  source: PackageSnapshot,
  { seed, count, commands = randomCommands, check }: RandomEdits,
  steps: string[],
) {
  const editor = new TestEditor(source);
  const { document } = editor;
  const dice = new Dice(seed);
  const names = Object.entries(commands).flatMap(([name, { weight = 1 }]) => Array<string>(weight).fill(name));
  // Gives every node its id, for the other copies.
  toData(document);
  const chunk = JSON.stringify(writeChunk(document));
  const original = replayed(JSON.parse(chunk), []);
  const oldFaults = new Set(findFaults(document));
  const layout = new DocumentLayout(document);
  const sent: string[] = [];
  const stopSending = commandManager.emitter.subscribe("afterModelChange", ({ command }) => {
    sent.push(JSON.stringify(command));
  });
  // Changes of two minutes stay apart, and slow ones aren't undone together, so that the same seed would lead
  // elsewhere.
  const time = new VirtualTime();

  try {
    for (let step = 0; step < count; step++) {
      time.skip(1);
      if (step % 10 === 0) runToEnd(layout.update());
      // Every other command goes on where the last one has ended.
      const selection = dice.below(2) ? selectAtRandom(document, dice) : "there";
      const name = dice.below(20) ? dice.pick(names) : dice.pick(["undo", "redo"]);
      steps.push(`${name} ${selection}`);
      if (name === "undo" || name === "redo") commandManager[name]();
      else commands[name]!.run(dice);
      assertSame(findFaults(document).find((fault) => !oldFaults.has(fault)) ?? "", "", "The command");
    }
    assertSame(pagesOf(layout), pagesOf(new DocumentLayout(document)), "The updated layout");
    const edited = textOf(editor.state);
    let undone = 0;
    while (commandManager.canUndo) {
      const { length } = sent;
      commandManager.undo();
      // Where steps have changed nothing, redo goes on with the next one.
      if (sent.length > length) undone++;
    }
    assertSame(textOf(editor.state), original, "Undoing all");
    for (let step = 0; step < undone; step++) commandManager.redo();
    assertSame(textOf(editor.state), edited, "Redoing all");
    assertSame(replayed(JSON.parse(chunk), sent), edited, "Another copy");
  } finally {
    time.end();
    stopSending();
  }
  check?.(editor);
  const reading = readingOf(document);
  const saved = withSampleImages(editor.save());
  assertSame(readingOf(new TestEditor(saved).document), reading, "The saved file");
  return saved;
}

/** A state without the switch that undo leaves alone. */
function textOf(state: unknown): string {
  return JSON.stringify(state).replace(/,?"trackRevisions":true/, "");
}

/** The state of another copy of the document, which has got the commands as text. */
function replayed(chunk: Chunk, commands: readonly string[]): string {
  return new ZizoveModel().run(() => {
    const copy = readChunk(chunk) as DocumentNode;
    for (const text of commands)
      (JSON.parse(text) as Command).bundle.filter(isTreeInstruction).forEach(applyInstruction);
    return textOf(stateOf(copy));
  });
}

/** Everything about the pages, with the nodes in them as their ids. */
function pagesOf(layout: DocumentLayout): string {
  runToEnd(layout.update());
  return JSON.stringify(layout.pages, function (key, value) {
    const own = this[key];
    return own instanceof ModelNode ? ((own as ModelTreeNode)._id ?? own._typeName) : value;
  });
}
