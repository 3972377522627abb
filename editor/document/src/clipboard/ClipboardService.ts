import { toastStore } from "@zorvy/design-system/core";
import { busyUser } from "@zorvy/editor-shared";
import {
  type ClipboardContent,
  cellsOnClipboard,
  prepareClipboardRead,
  writeClipboard,
} from "@zorvy/editor-shared/clipboard";
import { Initable, service } from "@zorvy/signals";
import { exclusiveRunner, sleep } from "@zorvy/utils";
import { modelNodeRegistry, ParagraphIdentity, type ParagraphNode, type Range } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { NodeRef } from "../instructions/Instruction.ts";
import { stableCursors } from "../instructions/StableCursors.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterBefore, cursorBefore } from "../positions/positions.ts";
import { leavesIn } from "../positions/selectedNodes.ts";
import { beginMove, isMovePending, type TextMove, trackAsMove } from "../tracking/newRevision.ts";
import { hasRevisions } from "../tracking/resolveRevisions.ts";
import { watchContent } from "./copy/copyRanges.ts";
import { exportClipboardContent } from "./copy/exportClipboardContent.ts";
import { cutToMove, type RestoreCut } from "./cutToMove.ts";
import { t } from "./messages.ts";
import type { PasteOptions } from "./paste/pasteFragment.ts";
import { hasWholeParagraphs, removeEmptiedParagraph } from "./wholeParagraphs.ts";

/** Must change whenever the format of fragments changes. */
const FORMAT_KEY = "document-2";

/** Length in characters above which pasting takes seconds. */
const LONG_COPY = 1_000_000;
const PASTING = "pasting";

interface Cut {
  readonly text: string;
  /** The move that pasting the text will complete. */
  readonly move: TextMove;
  readonly bringBack: RestoreCut;
  /**
   * The paragraphs that the cut has left without text. There can be several, because another user may have split the
   * last one since then. `undefined` if there is none.
   */
  readonly emptied: readonly NodeRef[] | undefined;
}

/**
 * Copies, cuts and pastes. Clipboard access is asynchronous and doesn't block typing, so operations run one after the
 * other, each with the selection from when it was requested.
 */
export class ClipboardService extends Initable {
  readonly #inTurn = exclusiveRunner();
  /** Incremented when the user sets the selection, also by typing. */
  #moves = 0;
  /** The last text that was cut, until something else is copied. Pasting it moves the original. */
  #cut: Cut | undefined;

  override init(): void {
    super.init();
    editorSelection.onSet(() => this.#moves++);
  }

  async copy(): Promise<void> {
    const forms = exportClipboardContent(editorSelection.ranges);
    if (!forms) return;
    await this.#inTurn(async () => {
      if (await writeClipboard(FORMAT_KEY, forms)) this.#cut = undefined;
    });
  }

  /** Deletes the selection after it was written to the clipboard, unless another user has edited it since. */
  async cut(): Promise<void> {
    const { ranges } = editorSelection;
    const keepsChanges = !trackingSwitch.isTracking && hasRevisions();
    const [isUnchanged, forms] = [watchContent(ranges), exportClipboardContent(ranges, keepsChanges)];
    const endBusy = busyUser.begin();
    await this.#inTurn(async () => {
      if (!forms || !(await writeClipboard(FORMAT_KEY, forms)) || !isUnchanged()) return;
      const cut = () => {
        const [move, { ranges }] = [beginMove(), editorSelection];
        const [range] = ranges as [Range];
        const cut = [range.to.node.parent!, ...leavesIn(range)];
        const emptied = hasWholeParagraphs(range) ? cut.map(({ _id }) => _id) : undefined;
        this.#cut = { text: forms.plainText, move, bringBack: cutToMove(ranges, move), emptied };
      };
      this.#edit(() => {
        if (editorSelection.ranges === ranges) cut();
        else editAtOriginalPosition(() => editorSelection.select(ranges), cut);
      });
    }).finally(endBusy);
  }

  async paste({ isPlain = false } = {}): Promise<void> {
    const read = prepareClipboardRead(FORMAT_KEY, { isPlain });
    let content: ClipboardContent | undefined;
    await this.pasteFrom(async () => {
      content = await read();
      return isPlain ? { plainText: content?.plainText } : content;
    });
    if (content && cellsOnClipboard.has(content)) cellsOnClipboard.markPasted();
  }

  /** Pastes content from another source than the clipboard, such as dropped content. */
  async pasteFrom(read: () => Promise<ClipboardContent | undefined>, options?: PasteOptions): Promise<void> {
    const { ranges, first } = editorSelection;
    const { node } = first.from;
    // Refers to the previous character, so that text typed in the meantime comes after the pasted content.
    const position = stableCursors.keep(
      first.isCellRange ? cursorBefore(node) : (characterBefore(first.from)?.to ?? cursorBefore(node.parent!.head!)),
    );
    const [isUnchanged, { document }, moves] = [watchContent(ranges), commandManager, this.#moves];
    const goBack = () =>
      !first.isCaret && isUnchanged() ? editorSelection.select(ranges) : editorSelection.setCaret(position.cursor);
    await this.#inTurn(async () => {
      const [content, { preparePaste }, { pasteMoved }] = await Promise.all([
        read(),
        import("./paste/preparePaste.ts"),
        import("./paste/pasteMoved.ts"),
      ]);
      if (isLong(content)) await notifyOfPaste();
      // Some systems change the line breaks of text in the clipboard.
      const cut = content?.plainText?.replaceAll("\r", "") === this.#cut?.text ? this.#cut : undefined;
      const isWhole = cut?.emptied !== undefined;
      const prepared = content && (await preparePaste(content, { ...options, isWhole }));
      if (!prepared || commandManager.document !== document) return;
      const paste = () => {
        if (!cut) prepared();
        else if (isMovePending(cut.move)) trackAsMove(() => pasteCut(prepared, cut), cut.move);
        else pasteCut(prepared, cut);
      };
      const isUndisturbed = moves === this.#moves;
      const moveOrPaste = () => (cut && content.lmScrivo && pasteMoved(cut.bringBack, { isWhole })) || paste();
      this.#edit(() => {
        if (isUndisturbed) moveOrPaste();
        else editAtOriginalPosition(goBack, moveOrPaste);
      });
    }).finally(() => {
      stableCursors.release(position);
      toastStore.close(PASTING);
    });
  }

  /**
   * Runs an edit that doesn't count as a selection change for waiting operations, so that they continue at the new
   * selection.
   */
  #edit(change: () => unknown): void {
    const moves = this.#moves;
    change();
    this.#moves = moves;
  }
}

function isLong({ html = "", lmScrivo = html }: ClipboardContent = {}): boolean {
  return lmScrivo.length > LONG_COPY;
}

/** Pasting blocks the renderer, so the notification must be displayed before. */
async function notifyOfPaste(): Promise<void> {
  toastStore.create({ id: PASTING, feedback: "info", title: t("pasting") });
  await sleep(50);
}

/** Also deletes the paragraph whose whole text was cut. */
const pasteCut = command({ actionName: "paste", replacesSelection: true }, (paste: () => unknown, { emptied }: Cut) => {
  paste();
  const left = emptied?.findLast((id) => modelNodeRegistry.hasInModel(id));
  const node = left && modelNodeRegistry.get(left);
  if (node) removeEmptiedParagraph((ParagraphIdentity.is(node) ? node : node.parent) as ParagraphNode);
});

/** Pastes at the original position, and keeps the selection where the user has moved it since. */
function editAtOriginalPosition(goBack: () => void, edit: () => unknown): void {
  const { first, last, kind } = editorSelection;
  const ends = [kind === "cells" ? last.head : first.anchor, last.head].map((end) => stableCursors.keep(end));
  goBack();
  edit();
  editorSelection.selectBetween(ends[0]!.cursor, ends[1]!.cursor);
  for (const end of ends) stableCursors.release(end);
}

export const clipboardService = service(ClipboardService);
