import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager } from "@zorvy/document-editor/editing";
import {
  assertSame,
  type CommandSeries,
  commandsOf,
  playCommands,
  readableContentOf,
  TestEditor,
  withSampleImages,
} from "@zorvy/document-editor/testing";
import { DocumentLayout } from "@zorvy/mapper";
import { createZone } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { writeChunk } from "@zorvy/zizove";
import { Author } from "./Author.ts";

export interface SharedEdits extends CommandSeries {
  /** The number of pages with the document, and how many of them edit it. The others only receive events. */
  readonly authors?: number;
  readonly writers?: number;
}

/**
 * Lets several authors run random commands in one document and receive each other's events late. Throws, with the seed
 * and the shortest failing series, unless all end with the same document.
 */
export function editTogether(source: PackageSnapshot, edits: SharedEdits): Promise<void> {
  const { authors: size = 2, writers = size } = edits;
  return playCommands(edits, (dice, turns, steps) => {
    const chunk = JSON.stringify(writeChunk(new TestEditor(source).document, { isShared: true }));
    const send = (event: string, from: Author) => {
      for (const author of authors) if (author !== from) author.inbox.push(event);
    };
    const authors = Array.from({ length: size }, () => new Author(source, JSON.parse(chunk), send));
    const runCommand = commandsOf(edits.seed);
    for (const _ of turns) {
      const index = dice.below(writers);
      const author = authors[index]!;
      author.receive(dice.below(4));
      author.run(() => runCommand(author.editor.document, dice, { push: (step) => steps.push(`${index}: ${step}`) }));
    }
    for (const author of authors) author.run(() => commandManager.finishGrouping());
    // Receiving events may create new ones.
    while (authors.some(({ inbox }) => inbox.length)) for (const author of authors) author.receive(Infinity);
    const states = authors.map((author) => author.run(() => JSON.stringify(author.editor.state)));
    for (const state of states) assertSame(state, states[0]!, "Another author");
    // The merged document must have a layout.
    authors[0]!.run(() => runToEnd(new DocumentLayout(authors[0]!.editor.document).update()));
    const saved = authors.map((author) => reopened(author.run(() => author.editor.save())));
    for (const text of saved) assertSame(text, saved[0]!, "The file of another author");
  });
}

/** Returns the readable content of a saved file. */
function reopened(file: PackageSnapshot): string {
  return createZone().isolate(() => readableContentOf(new TestEditor(withSampleImages(file)).document));
}
