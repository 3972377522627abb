import { encodePackage, type PackageSnapshot } from "@zorvy/core-contracts";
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
import { type AdditionalParts, documentPackage, importWithoutReactivity, openPackage } from "@zorvy/zizove/testing";
import { commandManager } from "../editing/CommandManager.ts";

import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { StoryText } from "../testApi/StoryText.ts";
import { stateOf } from "../testApi/stateOf.ts";

/**
 * Matches XML that doesn't matter for comparisons: the root element's namespaces, node ids, and the values of enabled
 * options.
 */
const withoutMeaning = /<\?.*?\?>| (xmlns:\w+|mc:Ignorable|qix:_id|xml:space)="[^"]*"| w:val="1"(?=\/>)/g;

const decoder = new TextDecoder();

service.override(featureFlags, FeatureFlagsStore);

/** Closes the open editor. Each service container can have its own. */
const opened = service(
  class {
    close?: () => void;
  },
);

/**
 * Opens an editor without a window for a document with the given body. Replaces the previous editor. A command that
 * fails throws.
 *
 *     const editor = await openEditor(paragraph("one two"));
 *     editor.select("one [two]");
 *     typeText("three");
 *     expect(editor.text).toBe("one three|¶");
 */
export async function openEditor(body: string, parts?: AdditionalParts): Promise<TestEditor> {
  return new TestEditor(await documentPackage(body, parts));
}

export class TestEditor {
  readonly document: DocumentNode;
  /** The story that `text` and `select` refer to: the body, or a header or footer. */
  story: ModelTreeNode;
  readonly #snapshot: PackageSnapshot;
  #structure: TextDocumentStructure | undefined;
  #compared: [reusing: TextDocumentStructure, full: TextDocumentStructure] | undefined;
  readonly #kept = new ElementCache();

  /**
   * By default, the document is read from `snapshot`. `chunk` can contain that of a document shared with other users.
   */
  constructor(snapshot: PackageSnapshot, chunk: Chunk = importWithoutReactivity(snapshot)) {
    opened.close?.();
    const document = (this.document = readChunk(chunk) as DocumentNode);
    this.story = document;
    this.#snapshot = snapshot;
    // A file without styles gets the default ones on first access, which mustn't count as an edit.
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
   * The text of the story with "¶" for each paragraph mark, "◻" for pictures and other objects, and "|" or "[" and "]"
   * for the selection.
   */
  get text(): string {
    return new StoryText(this.story).showing(editorSelection.ranges);
  }

  /** Like `text`, but without the selection. */
  get plainText(): string {
    return new StoryText(this.story).plain;
  }

  /** Selects the first occurrence of a pattern in `text`: "tw|o", "one [two¶thr]ee". */
  select(pattern: string): this {
    editorSelection.select(new StoryText(this.story).find(pattern));
    return this;
  }

  /** Selects by offsets in `plainText`. */
  selectAt(from: number, to = from): this {
    editorSelection.select(new StoryText(this.story).rangeAt(from, to));
    return this;
  }

  /** All data of the document, including node ids. Equal if and only if two states are equal. */
  get state(): unknown {
    return stateOf(this.document);
  }

  save(): PackageSnapshot {
    this.#structure ??= openPackage(this.#snapshot);
    return this.#structure.updateFromDocumentModel(this.document).deserialize()["main.json"] as PackageSnapshot;
  }

  /** Throws unless a save that reuses the results of earlier ones is identical to a complete one. */
  checkReuse(): void {
    // The ids in a file depend on its previous save, so the two need separate packages.
    const [reusing, full] = (this.#compared ??= [openPackage(this.#snapshot), openPackage(this.#snapshot)]);
    const write = (structure: TextDocumentStructure, kept?: ElementCache) => {
      structure.updateFromDocumentModel(this.document, { elementCache: kept });
      const snapshot = structure.deserialize()["main.json"] as PackageSnapshot;
      const parts = Object.entries(encodePackage(snapshot, new OoxmlTransformer({ error() {} })));
      const text = parts.map(([path, part]) => `${path}\n${part instanceof Uint8Array ? decoder.decode(part) : ""}`);
      // Each save generates new ids for relationships and ignored spelling errors.
      return text.join("\n").replace(/(<w:bookmark(?:Start|End)[^>]* w:id="|rId-)[\w-]+/g, "$1");
    };
    assertSame(write(reusing, this.#kept), write(full), "Reusing what was written");
  }

  /** Returns the XML of a part in "word/" after saving. */
  savedPart(path: string): string | undefined {
    const element = this.save()[`word/${path}`] as OOJSON | undefined;
    return element && new OoxmlTransformer().parseOOJSON(element).replace(withoutMeaning, "");
  }

  /** The content of the saved body, without the properties of the last section. */
  get savedBody(): string {
    const body = /<w:body[^>]*>(.*)<\/w:body>/s.exec(this.savedPart("document.xml")!)![1]!;
    return body.replace(/^(.*)<w:sectPr(?!.*<\/w:p>).*/s, "$1");
  }

  /** Runs a command, and checks that a single undo step reverts it completely and redo restores it. */
  run<Result>(command: () => Result): Result {
    commandManager.finishGrouping();
    const before = JSON.stringify(this.state);
    const result = command();
    const [after, { ranges, typingState: next }] = [JSON.stringify(this.state), editorSelection];
    if (after === before) return result;
    commandManager.undo();
    assertSame(JSON.stringify(this.state), before, "Undo");
    commandManager.redo();
    assertSame(JSON.stringify(this.state), after, "Redo");
    assert(editorSelection.ranges.length === ranges.length, "Redo doesn't bring the selection back");
    editorSelection.typingState = { runProps: next.runProps };
    return result;
  }
}

/** Throws an error with the first difference if two strings differ. */
export function assertSame(actual: string, expected: string, what: string): void {
  if (actual === expected) return;
  let at = 0;
  while (actual[at] === expected[at]) at++;
  const around = (text: string) => JSON.stringify(text.slice(Math.max(0, at - 150), at + 150));
  throw new Error(`${what} gives\n  ${around(actual)}\nin place of\n  ${around(expected)}`);
}
