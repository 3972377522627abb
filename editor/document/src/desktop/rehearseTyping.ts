import { PagePortal } from "@zorvy/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { DocumentLayout } from "@zorvy/mapper";
import { service } from "@zorvy/signals";
import { runToEnd, sleep } from "@zorvy/utils";
import { DocumentNode, displayedTree, ParagraphNode, SectionNode, TextNode, ZizoveModel } from "@zorvy/zizove";
import { CommandManager, commandManager } from "../editing/CommandManager.ts";
import { fileStore } from "../FileStore.ts";
import { selectedFontStyles } from "../formatting/SelectionFontStyleStore.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { typeText } from "../typing/typeText.ts";

/** By then the start has ended. */
const REST_MS = 1000;
/** After so many letters the browser has compiled what a key runs. */
const TEXT = "the parties agree as follows ".repeat(4);

/**
 * Types into a small document that nobody sees. The browser compiles only what has run often, so the user's first keys
 * would otherwise take twice as long as all others. It ends with the first of them.
 */
export async function rehearseTyping(): Promise<void> {
  const userBegins = new AbortController();
  const { signal } = userBegins;
  for (const name of ["keydown", "pointerdown"]) {
    addEventListener(name, () => userBegins.abort(), { capture: true, signal });
  }
  await sleep(REST_MS);
  // There is only one such tree, and it is that of the document on the screen.
  const rehearsal = signal.aborted || displayedTree() ? undefined : new Rehearsal();
  for (const letter of rehearsal ? TEXT : "") {
    await new Promise((resolve) => requestIdleCallback(resolve));
    if (signal.aborted) break;
    rehearsal!.type(letter);
  }
  rehearsal?.end();
  userBegins.abort();
}

/** A document with services of its own, and a page that is in no window. */
class Rehearsal {
  readonly #model = new ZizoveModel();
  readonly #layout: DocumentLayout;
  readonly #portal = new PagePortal(() => {});

  constructor() {
    // Another font would have to be loaded for this alone.
    const { fontFamily: font } = selectedFontStyles().next().value ?? {};
    const rPr = font && { rFonts: { ascii: font, hAnsi: font, cs: font } };
    const document = this.#model.run(() => {
      service.override(commandManager, CommandManager);
      const section = new SectionNode();
      for (let count = 0; count < 3; count++) {
        section.append(new ParagraphNode().append(TextNode.new({ value: TEXT, styles: { ownStyles: { rPr } } })));
      }
      const document = new DocumentNode().append(section);
      fileStore.document = document;
      appStore.appLoadingState = AppLoadingState.Complete;
      editorSelection.select([]);
      return document;
    });
    this.#layout = new DocumentLayout(document);
    this.#portal.runInit();
  }

  type(text: string): void {
    this.#model.run(() => typeText(text));
    runToEnd(this.#layout.update());
    this.#portal.show(this.#layout.pages[0]!, { x: 0, y: 0 }, 1, 1);
    this.#portal.draw();
  }

  end(): void {
    this.#portal.destroy();
    this.#model.destroy();
  }
}
