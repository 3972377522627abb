import {
  findAncestor,
  findHeaderFooterOwner,
  type ModelTreeNode,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { activePage } from "../selection/activeStory.ts";

/** Which pages a dialog sets. */
export type Scope = "section" | "document";

export function allSections(): SectionNode[] {
  return [...fileStore.document!.sections];
}

/** The section in which a node stands. For one in a header or a footer, that of the page on which it is edited. */
export function sectionOf(node: ModelTreeNode): SectionNode {
  const own = findAncestor(node, SectionIdentity.is) as SectionNode | undefined;
  const shown = activePage()?.section;
  if (own || (shown && !shown.destroyed)) return (own ?? shown)!;
  return findHeaderFooterOwner(node.closestRoot)?.section ?? allSections()[0]!;
}

/** The section whose settings the controls show. */
export function currentSection(): SectionNode {
  return sectionOf(editorSelection.first.from.node);
}

export function sectionsBetween(first: SectionNode, last: SectionNode): SectionNode[] {
  const sections = allSections();
  return sections.slice(sections.indexOf(first), sections.indexOf(last) + 1);
}

/** The sections that the selection reaches. */
export function selectedSections(): SectionNode[] {
  return sectionsBetween(currentSection(), sectionOf(editorSelection.last.to.node));
}

/** Some sections that follow each other, with those around them that share their pages: these have one paper. */
function withSamePages(sections: readonly SectionNode[]): SectionNode[] {
  let [first, last] = [sections[0]!, sections.at(-1)!];
  while (goesOnOnPage(first)) first = first.prevSection!;
  while (SectionIdentity.is(last.nextSibling) && goesOnOnPage(last.nextSibling)) last = last.nextSibling;
  return sectionsBetween(first, last);
}

export function sectionsIn(scope: Scope): SectionNode[] {
  return scope === "document" ? allSections() : withSamePages(selectedSections());
}

/** Other paper begins a new page whatever the break says. */
function goesOnOnPage(section: SectionNode): boolean {
  const [own, above] = [section.getPgSz(), section.prevSection?.getPgSz()];
  return /^(continuous|nextColumn)$/.test(section.getType()) && own.w === above?.w && own.h === above.h;
}
