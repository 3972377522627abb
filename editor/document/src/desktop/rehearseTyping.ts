import { PagePortal } from "@zorvy/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { DocumentLayout } from "@zorvy/mapper";
import { service } from "@zorvy/signals";
import { runToEnd, sleep } from "@zorvy/utils";
import { DocumentNode, displayedTree, ParagraphNode, SectionNode, TextNode, ZizoveModel } from "@zorvy/zizove";
import { CommandManager, commandManager } from "../editing/CommandManager.ts";
import { fileStore } from "../FileStore.ts";
import { selectedFontStyles } from "../formatting/SelectionFontStyleStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { typeText } from "../typing/typeText.ts";

/** Delay until the startup is complete. */
const START_DELAY_MS = 1000;
/** Long enough for the browser to compile the code that handles typing. */
const TEXT = "the parties agree as follows ".repeat(4);

/**
 * Types into a small hidden document. The browser only compiles code that has run often, so the first characters typed
 * by the user would otherwise take twice as long as later ones. Stops at the first user input.
 */
export async function rehearseTyping(): Promise<void> {
  const userBegins = new AbortController();
  const { signal } = userBegins;
  for (const name of ["keydown", "pointerdown"]) {
    addEventListener(name, () => userBegins.abort(), { capture: true, signal });
  }
  await sleep(START_DELAY_MS);
  // Only one document can display its revisions at a time, so this is skipped if the open one does.
  const rehearsal = signal.aborted || displayedTree() ? undefined : new Rehearsal();
  for (const letter of rehearsal ? TEXT : "") {
    await new Promise((resolve) => requestIdleCallback(resolve));
    if (signal.aborted) break;
    rehearsal!.type(letter);
  }
  rehearsal?.end();
  userBegins.abort();
}

/** A document with its own services, and a page that isn't in the window. */
class Rehearsal {
  readonly #model = new ZizoveModel();
  readonly #layout: DocumentLayout;
  readonly #portal = new PagePortal(() => {});

  constructor() {
    // Uses the font at the selection, because another one would have to be loaded only for this.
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
