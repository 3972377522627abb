import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  assertSame,
  randomCommands,
  readingOf,
  selectAtRandom,
  TestEditor,
  withSampleImages,
} from "@zorvy/document-editor/testing";
import { DocumentLayout } from "@zorvy/mapper";
import { createZone } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { Dice } from "@zorvy/utils/testing";
import { writeChunk } from "@zorvy/zizove";
import { Author } from "./Author.ts";

export interface SharedEdits {
  readonly seed: number;
  readonly count: number;
  /** How many have the document open, and how many of them write. The others only get events. */
  readonly authors?: number;
  readonly writers?: number;
}

/**
 * Lets several authors run random commands in one document, and tells them late of each other. Throws, with the seed
 * and the commands, unless all have the same document in the end.
 */
export function editTogether(
  source: PackageSnapshot,
  { seed, count, authors: size = 2, writers = size }: SharedEdits,
): void {
  const steps: string[] = [];
  try {
    const dice = new Dice(seed);
    const chunk = JSON.stringify(writeChunk(new TestEditor(source).document, { isShared: true }));
    const authors: Author[] = [];
    const send = (event: string, from: Author) => {
      for (const author of authors) if (author !== from) author.inbox.push(event);
    };
    for (let index = 0; index < size; index++) authors.push(new Author(source, JSON.parse(chunk), send));
    const names = Object.keys(randomCommands);

    for (let step = 0; step < count; step++) {
      const index = dice.below(writers);
      const author = authors[index]!;
      author.receive(dice.below(4));
      author.run(() => {
        const selection = dice.below(2) ? selectAtRandom(author.editor.document, dice) : "there";
        const name = dice.below(8) ? dice.pick(names) : dice.pick(["undo", "redo"]);
        steps.push(`${index}: ${name} ${selection}`);
        if (name === "undo" || name === "redo") commandManager[name]();
        else randomCommands[name]!.run(dice);
      });
    }
    for (const author of authors) author.run(() => commandManager.finishGrouping());
    // What one of them gets may lead to an event of his own.
    while (authors.some(({ inbox }) => inbox.length)) for (const author of authors) author.receive(Infinity);
    const states = authors.map((author) => author.run(() => JSON.stringify(author.editor.state)));
    for (const state of states) assertSame(state, states[0]!, "Another author");
    // It can be laid out, whatever has met in it.
    authors[0]!.run(() => runToEnd(new DocumentLayout(authors[0]!.editor.document).update()));
    const saved = authors.map((author) => reopened(author.run(() => author.editor.save())));
    for (const text of saved) assertSame(text, saved[0]!, "The file of another author");
  } catch (cause) {
    throw new Error(`seed ${seed}, after these ${steps.length} commands: ${steps.join("; ")}`, { cause });
  }
}

/** What a reader gets of the saved file. */
function reopened(file: PackageSnapshot): string {
  return createZone().isolate(() => readingOf(new TestEditor(withSampleImages(file)).document));
}
