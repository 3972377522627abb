import { activeHeaderFooter } from "@zorvy/core";
import { appStore } from "@zorvy/editor-shared";
import type { PageLayout } from "@zorvy/mapper";
import { action, Initable, reaction, service } from "@zorvy/signals";
import { type CursorLike, type HeaderFooterKind, headerFooterKindOf, type ModelTreeNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { beforeCommand } from "../editing/command.ts";
import { canInsertBreak } from "../pageSetup/breaks.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { endOf, startOf } from "../positions/positions.ts";
import { activePage } from "../selection/activeStory.ts";
import { layOutPage, scrollToShow } from "../selection/screen/findOnPages.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { documentView } from "../view/DocumentView.ts";
import { areaControllers } from "./areaControllers.ts";
import { futureHeaderRange } from "./futureHeaderRange.ts";
import { ensureStory } from "./headerFooterParts.ts";

/** The space for `HeaderBar` next to a header that is scrolled into view, in screen pixels. */
const BAR_ROOM = 56;

/**
 * Enters and leaves headers and footers, and updates `activeHeaderFooter` when undo or a search moves the selection
 * into or out of them.
 *
 * A header that doesn't exist yet can be entered as vacant, without changing the document. The hidden selection is in
 * the body then. The first command that uses the selection creates the header and moves the caret into it.
 */
export class HeaderEditing extends Initable {
  get isVacant(): boolean {
    return editorSelection.typingState.pendingRange !== undefined;
  }

  override init(): void {
    super.init();
    editorSelection.onSet(() => this.#followSelection());
    beforeCommand(({ ignoresSelection, revisionsDisabled, forceGroup }) => {
      // Commands with any of these options don't insert text at the caret.
      if (this.isVacant && !(ignoresSelection || revisionsDisabled || forceGroup)) this.#occupy();
    });
    reaction(
      () => this.#isAstray(),
      (isAstray) => isAstray && this.#findWayBack(),
    );
  }

  /**
   * Moves the caret into the header or footer of a page. Does nothing on a blank page between sections, which has none.
   */
  @action enter(index: number, kind: HeaderFooterKind): void {
    const page = layOutPage(index);
    if (!page?.columns.length) return;
    const story = areaControllers[kind].getNode(page);
    if (!story && !appStore.ensureEditing()) return;
    if (story) {
      activeHeaderFooter.set(index, kind);
      editorSelection.setCaret(startOf(story));
    } else {
      this.#returnToText(page, kind);
      // Table commands must not be enabled while the selection is hidden.
      if (!canInsertBreak()) editorSelection.setCaret(endOf(page.section));
      activeHeaderFooter.set(index, kind);
      editorSelection.typingState = { pendingRange: futureHeaderRange(commandManager.document) };
    }
    selectionReveal.cancel();
    scrollToArea(index, kind);
  }

  /** Moves the caret back into the body: to `position`, or to the nearest position on the page. */
  @action leave(position?: CursorLike): void {
    const { page: index, kind } = activeHeaderFooter;
    const page = layOutPage(index!);
    if (position || !page) editorSelection.setCaret(position ?? endOf(commandManager.document));
    else this.#returnToText(page, kind!);
  }

  #returnToText(page: PageLayout, kind: HeaderFooterKind): void {
    editorSelection.setCaret(areaControllers[kind].getDeactivationCursor(page) ?? startOf(page.section));
  }

  #occupy(): void {
    const [first] = commandManager.document.sections;
    // No previous section has this header, so it is added to the first one, and all of them inherit it.
    editorSelection.setCaret(startOf(ensureStory(first!, activeHeaderFooter.kind!, activePage()!.kind)));
  }

  #followSelection(): void {
    if (!selectedStory()) activeHeaderFooter.clear();
  }

  /**
   * Whether the layout is complete and the edited page doesn't display the header or footer that contains the
   * selection.
   */
  #isAstray(): boolean {
    const { kind } = activeHeaderFooter;
    const story = selectedStory();
    if ((!kind && !story) || documentView.builder?.state !== "complete") return false;
    const page = activePage();
    return !page || page[kind!]?.node !== story || (!story && !this.isVacant);
  }

  #findWayBack(): void {
    const { page: edited, kind } = activeHeaderFooter;
    const story = selectedStory();
    const nearest = story && nearestPageWith(story, edited ?? documentView.pages!.visiblePages[0]);
    if (nearest !== undefined) {
      activeHeaderFooter.set(nearest, headerFooterKindOf(story)!);
      selectionReveal.revealFocus();
    } else if (kind && activePage()?.columns.length && (story || this.isVacant)) this.enter(edited!, kind);
    else this.leave(story ? undefined : editorSelection.first.from);
  }
}

export const headerEditing = service(HeaderEditing);

/** Returns the header or footer that contains the selection, or `undefined`. */
function selectedStory(): ModelTreeNode | undefined {
  const story = editorSelection.first.from.node.closestRoot;
  return headerFooterKindOf(story) && story;
}

function nearestPageWith(story: ModelTreeNode, near: number): number | undefined {
  const kind = headerFooterKindOf(story)!;
  const indexes = documentView.builder!.pages.flatMap((page, index) => (page[kind]?.node === story ? index : []));
  return indexes.sort((a, b) => Math.abs(a - near) - Math.abs(b - near))[0];
}

function scrollToArea(index: number, kind: HeaderFooterKind): void {
  const { y, height } = documentView.pages!.toScrollPane(index, areaControllers[kind].getArea(layOutPage(index)!));
  if (kind === "header") scrollToShow(y, y + height + BAR_ROOM);
  else scrollToShow(y - BAR_ROOM, y + height);
}
