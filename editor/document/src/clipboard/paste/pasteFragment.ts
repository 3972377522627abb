import { showPasteIncomplete } from "@zorvy/editor-shared/clipboard";
import {
  ComplexFieldEndIdentity,
  type CursorLike,
  type ParagraphNode,
  SectionIdentity,
  type SectionNode,
  type Snapshot,
  TocIdentity,
} from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { findTocPosition } from "../../fields/contents/findTocPosition.ts";
import { leaveToc } from "../../fields/contents/leaveToc.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { endOf, paragraphOf, toCaretPosition } from "../../positions/positions.ts";
import { selectedRect } from "../../positions/TableRect.ts";
import { trackInPlace } from "../../tracking/newRevision.ts";
import { deleteSelection } from "../../typing/insertion.ts";
import { addSpacesAroundSelection } from "../drag/spaceWords.ts";
import { type Fragment, newParagraph, onlyTableOf, withDescendants } from "../Fragment.ts";
import { t } from "../messages.ts";
import { isAtEdgeOfText, removeNewParagraph } from "../wholeParagraphs.ts";
import { FragmentAdoption, type LoadedImages } from "./FragmentAdoption.ts";
import { applyDestinationFormatting } from "./fitToTarget.ts";
import { insertBlocks } from "./insertBlocks.ts";
import { canFillCells, insertRowsFor, pasteTableIntoCells, restoreRowRevisions } from "./pasteTableIntoCells.ts";
import { hasDifferentPageSetup, type PastedSection, separateSections } from "./separateSections.ts";
import { textToFragment } from "./textToFragment.ts";

export interface PasteOptions {
  readonly images?: LoadedImages;
  /** Whether to select the pasted content instead of moving the caret after it. */
  readonly selectPasted?: boolean;
  /** Whether to insert spaces between the pasted words and adjacent ones. */
  readonly areWords?: boolean;
  /** Whether the content was the whole text of a paragraph, which moves with it. */
  readonly isWhole?: boolean;
}

/**
 * Replaces the selection by a fragment. A table pasted over cells fills them, and whole rows are inserted as new rows.
 */
export const pasteFragment = command(
  { actionName: "paste", replacesSelection: true },
  (fragment: Fragment, { images = new Map(), selectPasted, areWords, isWhole }: PasteOptions = {}) => {
    const table = onlyTableOf(fragment);
    const adoption = new FragmentAdoption(fragment, images);
    const after = commandManager.keep(toCaretPosition(editorSelection.first.from));
    const newRows = table && insertRowsFor(table, fragment.wholeRows);
    const rect = newRows ?? (table && editorSelection.kind === "cells" ? selectedRect() : undefined);
    if (rect && (newRows || canFillCells(rect.table))) {
      pasteTableIntoCells(rect, newRows?.copied ?? table!, (cell, blocks) =>
        insertAt(endOf(cell), blocks, adoption, false),
      );
      if (newRows) restoreRowRevisions(newRows, table!);
      // If cells stayed selected, continued typing would empty them.
      if (!selectPasted && newRows) editorSelection.setCaret(after.cursor);
    } else {
      const gap = deleteSelectionFor(fragment);
      const caret = isWhole ? removeNewParagraph(gap) : gap;
      const staysApart = fragment.staysApart || isWhole;
      const lacksMark = staysApart && isAtEdgeOfText(caret) && fragment.blocks.at(-1)!.children.length > 0;
      const blocks = lacksMark ? [...fragment.blocks, newParagraph()] : fragment.blocks;
      const [start, end] = insertAt(caret, blocks, adoption, fragment.inlineLastParagraph, staysApart);
      if (selectPasted) editorSelection.selectBetween(start, end);
      else editorSelection.setCaret(end);
      if (areWords) addSpacesAroundSelection();
    }
    if (adoption.isIncomplete) showPasteIncomplete(t("left_out_why"));
  },
);

/** Replaces the selection by plain text, with the formatting that typed text would get. */
export const pasteText = command(
  { actionName: "pasteText", replacesSelection: true },
  (text: string, options?: PasteOptions) => {
    const fragment = textToFragment(text);
    pasteFragment(applyDestinationFormatting(fragment, paragraphOf(deleteSelectionFor(fragment))), options);
  },
);

/**
 * Deletes the selection, which doesn't become part of the move that is being pasted, and sets the caret to where the
 * fragment goes. A link around the selection is kept if it can contain the fragment, which then has neither paragraphs
 * nor fields.
 */
function deleteSelectionFor({ blocks, staysApart }: Fragment): CursorLike {
  const hasField = withDescendants(blocks).some(({ _typeName }) => _typeName === ComplexFieldEndIdentity._typeName);
  const keepsMark = blocks.at(-1)!.children?.length > 0;
  const caret = trackInPlace(() => deleteSelection({ isReplaced: blocks.length === 1 && !hasField, keepsMark }));
  const outside = leaveToc(caret, { forParagraphs: staysApart || blocks.length > 1 });
  if (outside !== caret) editorSelection.setCaret(outside);
  return outside;
}

function insertAt(
  wanted: CursorLike,
  originals: readonly Snapshot[],
  adoption: FragmentAdoption,
  inlineLastParagraph: boolean,
  staysApart?: boolean,
) {
  const hasContents = withDescendants(originals).some(({ _typeName }) => _typeName === TocIdentity._typeName);
  const caret = hasContents ? findTocPosition(wanted) : wanted;
  const blocks = adoption.adopt(originals, paragraphOf(caret));
  const last = blocks.pop() as ParagraphNode;
  const leaves = [...last.stableChildren].filter(({ isSentinel }) => !isSentinel);
  const { parent: target } = paragraphOf(caret);
  // Only the body can have sections, outside its tables.
  const pagesOf = ({ section }: Snapshot) =>
    section && !adoption.isHome ? { ...section, atHome: undefined } : section;
  const pages: (Snapshot | undefined)[] = SectionIdentity.is(target) ? originals.slice(0, -1).map(pagesOf) : [];
  const firstPages = pages.find(Boolean);
  const endsSection = firstPages !== undefined;
  const beginsSection = endsSection && hasDifferentPageSetup(target as SectionNode, firstPages);
  const { looks } = adoption;
  const model = inlineLastParagraph ? undefined : last;
  const tabStops = adoption.tabStopsOf(originals.at(-1)!);
  const insertion = { blocks, leaves, looks, model, tabStops, staysApart, endsSection, beginsSection };
  const places = insertBlocks(caret, insertion);
  last.destroy();
  adoption.takeThreads();
  const [start, end] = places.map((position) => commandManager.keep(position));
  if (endsSection) {
    // The first block may have been joined with the previous text, and the last one with an empty paragraph.
    const present = blocks.map((block, index) =>
      block.destroyed ? paragraphOf((index ? end : start)!.cursor) : block,
    );
    const sections: PastedSection[] = [];
    let first = present[0]!;
    for (const [index, last] of present.entries()) {
      if (!pages[index]) continue;
      sections.push({ first, last, pages: pages[index] });
      first = present[index + 1]!;
    }
    separateSections(sections, beginsSection);
  }
  return [start!.cursor, end!.cursor] as const;
}
