import {
  findAncestor,
  findHeaderFooterOwner,
  type ModelTreeNode,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { activePage } from "../selection/activeStory.ts";

/** The pages that a dialog applies to. */
export type Scope = "section" | "document";

export function allSections(): SectionNode[] {
  return [...fileStore.document!.sections];
}

/**
 * Returns the section that contains a node. For a node in a header or footer, returns that of the page being edited.
 */
export function sectionOf(node: ModelTreeNode): SectionNode {
  const own = findAncestor(node, SectionIdentity.is) as SectionNode | undefined;
  const shown = activePage()?.section;
  if (own || (shown && !shown.destroyed)) return (own ?? shown)!;
  return findHeaderFooterOwner(node.closestRoot)?.section ?? allSections()[0]!;
}

/** Returns the section whose settings the controls display. */
export function currentSection(): SectionNode {
  return sectionOf(editorSelection.first.from.node);
}

export function sectionsBetween(first: SectionNode, last: SectionNode): SectionNode[] {
  const sections = allSections();
  return sections.slice(sections.indexOf(first), sections.indexOf(last) + 1);
}

/** Returns the sections that the selection touches. */
export function selectedSections(): SectionNode[] {
  return sectionsBetween(currentSection(), sectionOf(editorSelection.last.to.node));
}

/** Adds the adjacent sections that share pages with the given ones, because a page has only one size. */
function withSamePages(sections: readonly SectionNode[]): SectionNode[] {
  let [first, last] = [sections[0]!, sections.at(-1)!];
  while (continuesOnPage(first)) first = first.prevSection!;
  while (SectionIdentity.is(last.nextSibling) && continuesOnPage(last.nextSibling)) last = last.nextSibling;
  return sectionsBetween(first, last);
}

export function sectionsIn(scope: Scope): SectionNode[] {
  return scope === "document" ? allSections() : withSamePages(selectedSections());
}

/** Whether a section begins on the page of the previous one. A different page size always begins a new page. */
function continuesOnPage(section: SectionNode): boolean {
  const [own, above] = [section.getPgSz(), section.prevSection?.getPgSz()];
  return /^(continuous|nextColumn)$/.test(section.getType()) && own.w === above?.w && own.h === above.h;
}
