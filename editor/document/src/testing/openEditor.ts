import type { PackageSnapshot } from "@zorvy/core-contracts";
import { AppLoadingState, appStore, featureFlags } from "@zorvy/editor-shared";
import { FeatureFlagsStore } from "@zorvy/editor-shared/feature-flags";
import { type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { service } from "@zorvy/signals";
import { assert } from "@zorvy/utils";
import {
  type Chunk,
  type DocumentNode,
  ElementCache,
  type ModelTreeNode,
  readChunk,
  showRevisedTree,
  type TextDocumentStructure,
} from "@zorvy/zizove";
import { documentPackage, importWithoutReactivity, type OtherParts, openPackage } from "@zorvy/zizove/testing";
import { commandManager } from "../editing/CommandManager.ts";

import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { StoryText } from "../testApi/StoryText.ts";
import { stateOf } from "../testApi/stateOf.ts";

/** The frame of every part, the ids of nodes, and the value of switches that are on. */
const withoutMeaning = /<\?.*?\?>| (xmlns:\w+|mc:Ignorable|qix:_id|xml:space)="[^"]*"| w:val="1"(?=\/>)/g;

service.override(featureFlags, FeatureFlagsStore);

/** Closes the editor that is open. Each zone can have one of its own. */
const opened = service(
  class {
    close?: () => void;
  },
);

/**
 * The editor without a window, on a document with this content of its body. It takes the place of the one before, and a
 * command that fails throws.
 *
 *     const editor = await openEditor(paragraph("one two"));
 *     editor.select("one [two]");
 *     typeText("three");
 *     expect(editor.text).toBe("one three|¶");
 */
export async function openEditor(body: string, parts?: OtherParts): Promise<TestEditor> {
  return new TestEditor(await documentPackage(body, parts));
}

export class TestEditor {
  readonly document: DocumentNode;
  /** What is read and selected in: the body, or else a header or a footer. */
  story: ModelTreeNode;
  readonly #snapshot: PackageSnapshot;
  #structure: TextDocumentStructure | undefined;
  #compared: [reusing: TextDocumentStructure, full: TextDocumentStructure] | undefined;
  readonly #kept = new ElementCache();

  /**
   * The chunk is that of a document which other users have open too. Without it, the editor reads its own from the
   * snapshot.
   */
  constructor(snapshot: PackageSnapshot, chunk: Chunk = importWithoutReactivity(snapshot)) {
    opened.close?.();
    const document = (this.document = readChunk(chunk) as DocumentNode);
    this.story = document;
    this.#snapshot = snapshot;
    // A file without styles gets the usual ones when they are first asked for, which is no edit.
    void [document.styles, document.latentStyles];
    fileStore.document = document;
    appStore.appLoadingState = AppLoadingState.Complete;
    appStore.appMode = "Edit";
    const ends = [
      showRevisedTree(document),
      commandManager.emitter.subscribe("failure", (_, error) => {
        throw error;
      }),
      () => document.destroy(),
    ];
    opened.close = () => ends.forEach((end) => end());
    editorSelection.select([]);
  }

  /**
   * The text of the story with "¶" for each mark, "◻" for pictures and the like, and "|" or "[" and "]" for the
   * selection.
   */
  get text(): string {
    return new StoryText(this.story).showing(editorSelection.ranges);
  }

  /** The text of the story without the selection. */
  get plainText(): string {
    return new StoryText(this.story).plain;
  }

  /** Selects by the first piece of `text` that reads like this: "tw|o", "one [two¶thr]ee". */
  select(pattern: string): this {
    editorSelection.select(new StoryText(this.story).find(pattern));
    return this;
  }

  /** Selects by offsets into `plainText`. */
  selectAt(from: number, to = from): this {
    editorSelection.select(new StoryText(this.story).rangeAt(from, to));
    return this;
  }

  /** All that the document says, with the ids of its nodes: equal exactly when two states are. */
  get state(): unknown {
    return stateOf(this.document);
  }

  save(): PackageSnapshot {
    this.#structure ??= openPackage(this.#snapshot);
    return this.#structure.updateFromDocumentModel(this.document).deserialize()["main.json"] as PackageSnapshot;
  }

  /** Throws unless a save that reuses what earlier ones have written has the same bytes as one that writes all. */
  checkReuse(): void {
    // The numbers in a file depend on those of its last save, so each has its own.
    const [reusing, full] = (this.#compared ??= [openPackage(this.#snapshot), openPackage(this.#snapshot)]);
    const write = (structure: TextDocumentStructure, kept?: ElementCache) => {
      const { mainFile } = structure.updateFromDocumentModel(this.document, { elementCache: kept });
      const text = new OoxmlTransformer({ error() {} }).parseOOJSON(mainFile.deserialize()!);
      // Each save draws other numbers for ignored words.
      return text.replace(/(<w:bookmark(Start|End)[^>]* w:id=")\d+/g, "$1");
    };
    assertSame(write(reusing, this.#kept), write(full), "Reusing what was written");
  }

  /** The XML of a part in "word/" as a save writes it. */
  savedPart(path: string): string | undefined {
    const element = this.save()[`word/${path}`] as OOJSON | undefined;
    return element && new OoxmlTransformer().parseOOJSON(element).replace(withoutMeaning, "");
  }

  /** The content of the saved body without the last section's properties. */
  get savedBody(): string {
    const body = /<w:body[^>]*>(.*)<\/w:body>/s.exec(this.savedPart("document.xml")!)![1]!;
    return body.replace(/^(.*)<w:sectPr(?!.*<\/w:p>).*/s, "$1");
  }

  /** Runs a command, and makes sure that one step of undo takes it back whole and redo brings it again. */
  run<Result>(command: () => Result): Result {
    commandManager.finishGrouping();
    const before = JSON.stringify(this.state);
    const result = command();
    const [after, { ranges, next }] = [JSON.stringify(this.state), editorSelection];
    if (after === before) return result;
    commandManager.undo();
    assertSame(JSON.stringify(this.state), before, "Undo");
    commandManager.redo();
    assertSame(JSON.stringify(this.state), after, "Redo");
    assert(editorSelection.ranges.length === ranges.length, "Redo doesn't bring the selection back");
    editorSelection.next = { look: next.look };
    return result;
  }
}

/** Throws with the place where two texts part. */
export function assertSame(actual: string, expected: string, what: string): void {
  if (actual === expected) return;
  let at = 0;
  while (actual[at] === expected[at]) at++;
  const around = (text: string) => JSON.stringify(text.slice(Math.max(0, at - 150), at + 150));
  throw new Error(`${what} gives\n  ${around(actual)}\nin place of\n  ${around(expected)}`);
}
