import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager } from "@zorvy/document-editor/editing";
import { randomCommands, selectAtRandom, TestEditor, withSampleImages } from "@zorvy/document-editor/testing";
import { DocumentLayout } from "@zorvy/mapper";
import { type TestReplica, testRandomEdits } from "@zorvy/session-client/testing";
import { createZone } from "@zorvy/signals";
import { assert, runToEnd } from "@zorvy/utils";
import { FixedRandomness, VirtualTime } from "@zorvy/utils/testing";
import { writeChunk } from "@zorvy/zizove";
import { createExchange } from "../document/createExchange.ts";
import { findTableFaults } from "./findTableFaults.ts";
import { isolateDocument } from "./isolateDocument.ts";

/** The chunks that each user opens. Cached, because thousands of series may start with the same document. */
const chunks = new WeakMap<PackageSnapshot, string>();

export interface SharedEdits {
  readonly seed: number;
  readonly count?: number;
}

/**
 * Lets several users run random commands in a text document over an unreliable network. The process has chosen the kind
 * of history before.
 */
export function shareDocumentAtRandom(source: PackageSnapshot, { seed, count = 40 }: SharedEdits): Promise<void> {
  const chunk = chunkOf(source);
  const names = Object.keys(randomCommands);

  const open = (onChange: () => void): TestReplica => {
    const zone = createZone();
    const run = <Result>(work: () => Result) => zone.isolate(work);
    const editor = run(() => new TestEditor(source, JSON.parse(chunk)));
    const exchange = run(() => createExchange(onChange));
    return {
      document: isolateDocument(run, exchange),
      edit: (dice, say) =>
        run(() => {
          const selection = dice.below(2) ? selectAtRandom(editor.document, dice) : "there";
          const name = dice.below(8) ? dice.pick(names) : dice.pick(["undo", "redo"]);
          say(`${name} ${selection}`);
          if (name === "undo" || name === "redo") commandManager[name]();
          else randomCommands[name]!.run(dice);
        }),
      get state() {
        return run(() => JSON.stringify(editor.state));
      },
      check: () =>
        run(() => {
          runToEnd(new DocumentLayout(editor.document).update());
          const [fault] = findTableFaults(editor.document);
          assert(!fault, fault!);
          void new TestEditor(withSampleImages(editor.save()));
        }),
      close() {
        run(() => exchange.destroy());
        zone.destroy();
      },
    };
  };
  return testRandomEdits({ seed, count, begin: () => open });
}

function chunkOf(source: PackageSnapshot): string {
  const known = chunks.get(source);
  if (known) return known;
  // Fixed time and random numbers, because the order of two edits at the same position depends on the ids.
  const [time, chance] = [new VirtualTime(), new FixedRandomness(0)];
  const chunk = JSON.stringify(writeChunk(new TestEditor(source).document, { isShared: true }));
  for (const fixed of [time, chance]) fixed.end();
  chunks.set(source, chunk);
  return chunk;
}
