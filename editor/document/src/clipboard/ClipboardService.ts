import { type ClipboardContent, readClipboard, writeClipboard } from "@zorvy/editor-shared/clipboard";
import { service } from "@zorvy/signals";
import { exclusiveRunner } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { stableCursors } from "../editing/instructions/StableCursors.ts";
import { editorSelection } from "../selection/EditorSelection.ts";
import { before, characterBefore } from "../selection/places.ts";
import { watchContent } from "./copy/copyRanges.ts";
import { exportClipboardContent } from "./copy/exportClipboardContent.ts";
import { cutRanges } from "./cutRanges.ts";
import type { PasteOptions } from "./paste/pasteFragment.ts";

/** A new form of fragments gets a new key. */
const FORMAT_KEY = "document-1";

/**
 * Copies, cuts and pastes. The clipboard answers late, and keys don't wait for it: these run one after the other, and each
 * acts on what was selected when it began.
 */
export class ClipboardService {
  readonly #inTurn = exclusiveRunner();

  async copy(): Promise<void> {
    const forms = exportClipboardContent(editorSelection.ranges);
    if (forms) await this.#inTurn(() => writeClipboard(FORMAT_KEY, forms));
  }

  /** Nothing is deleted that isn't on the clipboard. */
  async cut(): Promise<void> {
    const { ranges } = editorSelection;
    const [isUnchanged, forms] = [watchContent(ranges), exportClipboardContent(ranges)];
    await this.#inTurn(async () => {
      if (forms && (await writeClipboard(FORMAT_KEY, forms)) && isUnchanged()) cutRanges(ranges);
    });
  }

  paste({ isPlain = false } = {}): Promise<void> {
    return this.pasteFrom(async () => {
      const content = await readClipboard(FORMAT_KEY);
      return isPlain ? { plainText: content?.plainText } : content;
    });
  }

  /** Pastes what comes in another way, as what is dropped on the pages does. */
  pasteFrom(read: () => Promise<ClipboardContent | undefined>, options?: PasteOptions): Promise<void> {
    return this.#inTurn(async () => {
      const { ranges, first } = editorSelection;
      const { node } = first.from;
      // It leans to the left, so that what is typed meanwhile stands behind it.
      const place = stableCursors.keep(
        first.isCellRange ? before(node) : (characterBefore(first.from)?.to ?? before(node.parent!.head!)),
      );
      const [isUnchanged, { document }] = [watchContent(ranges), commandManager];
      try {
        const [content, { preparePaste }] = await Promise.all([read(), import("./paste/preparePaste.ts")]);
        const paste = content && (await preparePaste(content, options));
        if (!paste || commandManager.document !== document) return;
        if (editorSelection.ranges === ranges) paste();
        else
          pasteBehindTheUser(paste, () =>
            !first.isCaret && isUnchanged() ? editorSelection.select(ranges) : editorSelection.setCaret(place.cursor),
          );
      } finally {
        stableCursors.release(place);
      }
    });
  }
}

/** The user has gone on meanwhile, and stays where that has led. */
const pasteBehindTheUser = command({ actionName: "paste" }, (paste: () => unknown, goBack: () => void) => {
  const caret = commandManager.keep(editorSelection.last.head);
  goBack();
  paste();
  editorSelection.setCaret(caret.cursor);
});

export const clipboardService = service(ClipboardService);
