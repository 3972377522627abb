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
import { leaveForm } from "../../fields/contents/leaveForm.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { endOf, paragraphOf, toCaret } from "../../places/places.ts";
import { selectedRect } from "../../places/TableRect.ts";
import { settledInPlace } from "../../tracking/newRevision.ts";
import { deleteSelection } from "../../typing/insertion.ts";
import { spaceSelected } from "../drag/spaceWords.ts";
import { type Fragment, newParagraph, nodesIn, onlyTableOf } from "../Fragment.ts";
import { t } from "../messages.ts";
import { isBesideText, leaveNewLine } from "../wholeParagraphs.ts";
import { Adoption, type LoadedImages } from "./Adoption.ts";
import { applyDestinationFormatting } from "./fitToTarget.ts";
import { insertBlocks } from "./insertBlocks.ts";
import { canFill, insertRowsFor, keepMarksOfRows, pasteTableIntoCells } from "./pasteTableIntoCells.ts";
import { hasOtherPages, type PastedSection, separateSections } from "./separateSections.ts";
import { textToFragment } from "./textToFragment.ts";

export interface PasteOptions {
  readonly images?: LoadedImages;
  /** Select what is pasted, in place of putting the caret behind it. */
  readonly selectPasted?: boolean;
  /** Put blanks between the selected words and those beside them. */
  readonly areWords?: boolean;
  /** It was all that a paragraph had, which goes with it. */
  readonly isWhole?: boolean;
}

/**
 * Puts a fragment in the place of the selection. A table that is pasted over cells fills them, and whole rows become
 * new ones.
 */
export const pasteFragment = command(
  { actionName: "paste", replacesSelection: true },
  (fragment: Fragment, { images = new Map(), selectPasted, areWords, isWhole }: PasteOptions = {}) => {
    const table = onlyTableOf(fragment);
    const adoption = new Adoption(fragment, images);
    const behind = commandManager.keep(toCaret(editorSelection.first.from));
    const newRows = table && insertRowsFor(table, fragment.wholeRows);
    const rect = newRows ?? (table && editorSelection.kind === "cells" ? selectedRect() : undefined);
    if (rect && (newRows || canFill(rect.table))) {
      pasteTableIntoCells(rect, newRows?.copied ?? table!, (cell, blocks) =>
        insertAt(endOf(cell), blocks, adoption, false),
      );
      if (newRows) keepMarksOfRows(newRows, table!);
      // Whoever types on would empty cells that are selected.
      if (!selectPasted && newRows) editorSelection.setCaret(behind.cursor);
    } else {
      const room = makeWayFor(fragment);
      const caret = isWhole ? leaveNewLine(room) : room;
      const staysApart = fragment.staysApart || isWhole;
      const lacksMark = staysApart && isBesideText(caret) && fragment.blocks.at(-1)!.children.length > 0;
      const blocks = lacksMark ? [...fragment.blocks, newParagraph()] : fragment.blocks;
      const [start, end] = insertAt(caret, blocks, adoption, fragment.inlineLastParagraph, staysApart);
      if (selectPasted) editorSelection.selectBetween(start, end);
      else editorSelection.setCaret(end);
      if (areWords) spaceSelected();
    }
    if (adoption.isIncomplete) showPasteIncomplete(t("left_out_why"));
  },
);

/** Puts a text in the place of the selection, in the look that typing there would give it. */
export const pasteText = command(
  { actionName: "pasteText", replacesSelection: true },
  (text: string, options?: PasteOptions) => {
    const fragment = textToFragment(text);
    pasteFragment(applyDestinationFormatting(fragment, paragraphOf(makeWayFor(fragment))), options);
  },
);

/**
 * Deletes the selection, which isn't moved with what takes its place. Its link stays if it can hold the fragment: that
 * has no paragraphs, and no other fields.
 */
function makeWayFor({ blocks }: Fragment): CursorLike {
  const hasField = nodesIn(blocks).some(({ _typeName }) => _typeName === ComplexFieldEndIdentity._typeName);
  const keepsMark = blocks.at(-1)!.children?.length > 0;
  return settledInPlace(() => deleteSelection({ isReplaced: blocks.length === 1 && !hasField, keepsMark }));
}

function insertAt(
  wanted: CursorLike,
  originals: readonly Snapshot[],
  adoption: Adoption,
  inlineLastParagraph: boolean,
  staysApart?: boolean,
) {
  const hasContents = nodesIn(originals).some(({ _typeName }) => _typeName === TocIdentity._typeName);
  const caret = hasContents ? leaveForm(wanted) : wanted;
  const blocks = adoption.adopt(originals, paragraphOf(caret));
  const last = blocks.pop() as ParagraphNode;
  const leaves = [...last.stableChildren].filter(({ isSentinel }) => !isSentinel);
  const { parent: target } = paragraphOf(caret);
  // Only the body has sections, outside its tables.
  const pages = SectionIdentity.is(target) ? originals.slice(0, -1).map(({ section }) => section) : [];
  const firstPages = pages.find(Boolean);
  const endsSection = firstPages !== undefined;
  const beginsSection = endsSection && hasOtherPages(target as SectionNode, firstPages);
  const { looks } = adoption;
  const model = inlineLastParagraph ? undefined : last;
  const tabStops = adoption.tabStopsOf(originals.at(-1)!);
  const insertion = { blocks, leaves, looks, model, tabStops, staysApart, endsSection, beginsSection };
  const places = insertBlocks(caret, insertion);
  last.destroy();
  adoption.takeThreads();
  const [start, end] = places.map((place) => commandManager.keep(place));
  if (endsSection) {
    // The first block may have been joined with the text before it, and the last one with an empty paragraph.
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
