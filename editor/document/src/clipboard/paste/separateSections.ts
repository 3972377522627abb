import { type ModelTreeNode, SectionIdentity, type SectionNode, type Snapshot } from "@zorvy/zizove";
import { isSameData } from "../../editing/canJoinTexts.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { type StoryIds, showStories, storiesShownBy } from "../../headers/headerFooterParts.ts";
import { createRemoval } from "../../instructions/snapshots.ts";
import { beginSectionAt } from "../../pageSetup/breaks.ts";
import { pageSetupOf } from "../copy/toFragment.ts";

/** A section from a fragment. */
export interface PastedSection {
  readonly first: ModelTreeNode;
  readonly last: ModelTreeNode;
  readonly pages: Snapshot;
}

/**
 * Turns consecutive pasted blocks into sections, within a command. They get the copied page setup, and in their own
 * document also the copied headers and footers. The text around them keeps its own, and page numbers continue. Unless
 * `beginsSection` is true, the first section includes the text before it.
 */
export function separateSections(pasted: readonly PastedSection[], beginsSection: boolean): void {
  const target = pasted[0]!.first.parent as SectionNode;
  const { last, pages } = pasted.at(-1)!;
  const rest = last.isLastInParent
    ? undefined
    : beginSectionAt(last.nextSibling!, pages.type === "continuous" ? "continuous" : "nextPage");
  const next = rest ?? target.nextSibling;
  const stories = SectionIdentity.is(next) && storiesShownBy(next);
  const separate = pasted.slice(beginsSection ? 0 : 1).toReversed();
  const sections = separate.map(({ first, pages: { atHome, ...pages } }) => {
    const section = beginSectionAt(first, pages.type);
    setPages(section, pages);
    // Rejecting a tracked break preserves the start of the first section.
    const keepsBeginning = section === target && trackingSwitch.isTracking;
    if (section === target && rest && !keepsBeginning) moveFirstPageSettings(section, rest);
    if (atHome && !keepsBeginning) trackingSwitch.plain.updateSectionProperties(section, atHome.beginning);
    return { section, stories: atHome?.stories as StoryIds | undefined };
  });
  // Sections inherit headers and footers from those before them.
  for (const { section, stories } of sections.toReversed()) if (stories) showStories(section, stories);
  if (stories) showStories(next as SectionNode, stories);
}

/** Whether a pasted section has a different page setup from the section that it is inserted into. */
export function hasDifferentPageSetup(section: SectionNode, { atHome, ...pages }: Snapshot): boolean {
  if (atHome && (atHome.beginning.titlePg || !isSameData(storiesShownBy(section), atHome.stories))) return true;
  // Content from other applications only contains the basic layout.
  return pages.vAlign ? !isSameData(pageSetupOf(section), pages) : sectionLayoutDiffers(pageSetupOf(section), pages);
}

function sectionLayoutDiffers(first: Snapshot, second: Snapshot): boolean {
  const layoutOf = ({ type, pgSz: { w, h }, pgMar: { top, right, bottom, left }, cols }: Snapshot) => ({
    ...{ type, w, h, top, right, bottom, left },
    cols: { ...cols, num: cols?.num ?? 1, col: cols?.equalWidth ? undefined : cols?.col },
  });
  return !isSameData(layoutOf(first), layoutOf(second));
}

function setPages(section: SectionNode, { type, unsupported, ...pages }: Snapshot): void {
  const { plain } = trackingSwitch;
  if (!pages.vAlign) {
    plain.updateSectionProperties(section, pages, false);
    return;
  }
  plain.updateSectionProperties(section, { pgBorders: undefined, lineNumbers: undefined, ...pages }, false);
  const removed = createRemoval(["printerSettings", ...Object.keys(pageSetupOf(section).unsupported ?? {})]);
  plain.updateElement(section, { unsupported: { ...removed, ...unsupported } });
}

/** Moves the settings of the first page and page number to the section with the text that they belong to. */
function moveFirstPageSettings(section: SectionNode, rest: SectionNode): void {
  const { titlePg, pgNumType } = section;
  const { plain } = trackingSwitch;
  plain.updateSectionProperties(rest, { titlePg, pgNumType });
  plain.updateSectionProperties(section, { titlePg: false, pgNumType: { start: undefined } });
}
