import { activeHeaderFooter } from "@zorvy/core";
import { appStore } from "@zorvy/editor-shared";
import type { PageLayout } from "@zorvy/mapper";
import { action, Initable, reaction, service } from "@zorvy/signals";
import { type CursorLike, type HeaderFooterKind, headerFooterKindOf, type ModelTreeNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { beforeCommand } from "../editing/command.ts";
import { canBreak } from "../pageSetup/breaks.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { endOf, startOf } from "../places/places.ts";
import { activePage } from "../selection/activeStory.ts";
import { layOutPage, scrollIntoSight } from "../selection/screen/findOnPages.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { documentView } from "../view/DocumentView.ts";
import { areaControllers } from "./areaControllers.ts";
import { ensureStory } from "./headerFooterParts.ts";
import { placeToCome } from "./placeToCome.ts";

/** The room for the bar beside a header that is scrolled into sight, in pixels of the screen. */
const BAR_ROOM = 56;

/**
 * Enters and leaves headers and footers, and keeps `activeHeaderFooter` in step with the selection: undo and a search
 * lead into them and out of them too.
 *
 * One that the document doesn't have is entered as vacant, which changes nothing. The selection then waits unseen in
 * the body, and the first command that goes by it makes the part and moves the caret there.
 */
export class HeaderEditing extends Initable {
  get isVacant(): boolean {
    return editorSelection.next.awaited !== undefined;
  }

  override init(): void {
    super.init();
    editorSelection.onSet(() => this.#followSelection());
    beforeCommand(({ ignoresSelection, revisionsDisabled, forceGroup }) => {
      // Comments, settled changes and what completes an earlier command write no text at the caret either.
      if (this.isVacant && !(ignoresSelection || revisionsDisabled || forceGroup)) this.#occupy();
    });
    reaction(
      () => this.#isAstray(),
      (isAstray) => isAstray && this.#findWayBack(),
    );
  }

  /** Puts the caret into the header or the footer of a page. A page that is left blank between sections has none. */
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
      // The commands for a table must not find the selection in one.
      if (!canBreak()) editorSelection.setCaret(endOf(page.section));
      activeHeaderFooter.set(index, kind);
      editorSelection.next = { awaited: placeToCome(commandManager.document) };
    }
    selectionReveal.cancel();
    scrollToArea(index, kind);
  }

  /** Puts the caret back into the text: at a place, or else at the nearest one of the page. */
  @action leave(place?: CursorLike): void {
    const { page: index, kind } = activeHeaderFooter;
    const page = layOutPage(index!);
    if (place || !page) editorSelection.setCaret(place ?? endOf(commandManager.document));
    else this.#returnToText(page, kind!);
  }

  #returnToText(page: PageLayout, kind: HeaderFooterKind): void {
    editorSelection.setCaret(areaControllers[kind].getDeactivationCursor(page) ?? startOf(page.section));
  }

  #occupy(): void {
    const [first] = commandManager.document.sections;
    // No section up to this one has it, and all of them get it.
    editorSelection.setCaret(startOf(ensureStory(first!, activeHeaderFooter.kind!, activePage()!.kind)));
  }

  #followSelection(): void {
    if (!selectedStory()) activeHeaderFooter.clear();
  }

  /** Whether the pages are up to date, and the one that is edited doesn't show what the selection is in. */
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

/** The header or footer that the selection is in. */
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
  if (kind === "header") scrollIntoSight(y, y + height + BAR_ROOM);
  else scrollIntoSight(y - BAR_ROOM, y + height);
}
