import { relationshipTypes } from "@zorvy/core-contracts";
import {
  type HeaderFooterKind,
  hasVisibleContent,
  headerFooterKinds,
  type ModelTreeNode,
  type PageKind,
  ParagraphNode,
  pageKinds,
  Relationship,
  SectionFooterNode,
  SectionHeaderNode,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { createOwnStyles } from "../instructions/snapshots.ts";
import { copyStory } from "./copyStory.ts";

/** Returns the header or footer of a section for a kind of page. It may be inherited from a previous section. */
export function findStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind): ModelTreeNode | undefined {
  return section.getHeaderFooterOwner(kind, page)?.[kind].getByType(page);
}

/**
 * Returns the header or footer of a section. If there is none, creates it within a command, and the following sections
 * without one inherit it.
 */
export function ensureStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind): ModelTreeNode {
  if (!findStory(section, kind, page)) {
    // Not tracked, because an empty header isn't visible.
    const { id } = createHeaderFooterPart(kind);
    trackingSwitch.plain.updateElement(section, { [kind]: { [`${page}Id`]: id } });
  }
  return findStory(section, kind, page)!;
}

/**
 * Creates a header or footer part within a command, with a copy of another one or an empty paragraph. It isn't assigned
 * to a section yet.
 */
function createHeaderFooterPart(kind: HeaderFooterKind, original?: ModelTreeNode): Relationship {
  const isHeader = kind === "header";
  const content = original ? copyStory(original, true) : isHeader ? new SectionHeaderNode() : new SectionFooterNode();
  if (!original) content.append(emptyLine(kind));
  const name = content._id.replace("qix:", "");
  const target = isHeader ? Relationship.newHeaderTarget(name) : Relationship.newFooterTarget(name);
  const relationship = Relationship.new({ id: `rId-${name}`, type: relationshipTypes[kind], target }).set(content);
  edit().updateRelationship(commandManager.document, relationship);
  return relationship;
}

/**
 * Returns an empty paragraph without space around it: a header that is higher than the margin moves the page's text.
 */
function emptyLine(kind: HeaderFooterKind): ParagraphNode {
  const style = commandManager.document.styles.find(kind, "paragraph");
  const pPr = style ? { styleId: style.styleId } : { spacing: { before: 0, after: 0 } };
  return ParagraphNode.new(createOwnStyles({ pPr }));
}

/**
 * Gives a section its own header or footer for a kind of page, within a command. It starts as a copy of the one
 * displayed there until now. An existing one is only replaced if it is empty.
 */
function createOwnStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind): void {
  const [shown, own] = [findStory(section, kind, "default"), section[kind].getByType(page)];
  if (!shown || (own && !isEmptyStory(own))) return;
  if (page === "first") keepStoryAfter(section, kind, page);
  nameStory(section, kind, page, shown);
}

/** Preserves the headers or footers of the following sections, which would otherwise inherit the new one. */
function keepStoryAfter(section: SectionNode, kind: HeaderFooterKind, page: PageKind): void {
  const { nextSibling: next } = section;
  let successor = next;
  while (SectionIdentity.is(successor) && !successor[kind].getByType(page) && !hasPageKind(successor, page))
    successor = successor.nextSibling;
  if (SectionIdentity.is(successor) && !successor[kind].getByType(page))
    nameStory(next as SectionNode, kind, page, findStory(successor, kind, page));
}

/**
 * Makes sure, within a command, that no other section shows the headers or footers of some consecutive sections, so
 * that these can be changed alone.
 */
export function separateStories(sections: readonly SectionNode[], kind: HeaderFooterKind, page: PageKind): void {
  keepStoryAfter(sections.at(-1)!, kind, page);
  const others = [...commandManager.document.sections].filter((section) => !sections.includes(section));
  for (const section of sections) {
    const shown = findStory(section, kind, page);
    if (shown && others.some((other) => other[kind].getByType(page) === shown)) nameStory(section, kind, page, shown);
  }
}

/** The ids of the relationships to headers and footers, by their kinds. */
export type StoryIds = Readonly<Record<HeaderFooterKind, Readonly<Partial<Record<`${PageKind}Id`, string>>>>>;

/** Returns the headers and footers that a section shows, including those inherited from previous sections. */
export function storiesShownBy(section: SectionNode): StoryIds {
  const idsOf = (kind: HeaderFooterKind) =>
    Object.fromEntries(
      pageKinds.flatMap((page) => {
        const id = section.getHeaderFooterOwner(kind, page)?.[kind][`${page}Id`];
        return id === undefined ? [] : [[`${page}Id`, id]];
      }),
    );
  return { header: idsOf("header"), footer: idsOf("footer") };
}

/**
 * Makes a section show certain headers and footers, within a command. Those of another section are copied, because each
 * belongs to only one.
 */
export function showStories(section: SectionNode, wanted: StoryIds): void {
  const { sections, rels } = commandManager.document;
  const shown = storiesShownBy(section);
  for (const kind of headerFooterKinds) {
    for (const page of pageKinds) {
      const key = `${page}Id` as const;
      const id = wanted[kind][key];
      if (id === shown[kind][key]) continue;
      const story = rels.get(id)?.content as ModelTreeNode | undefined;
      if (id ? !story : !hasPageKind(section, page)) continue;
      const isFree = story && ![...sections].some((other) => other[kind][key] === id);
      if (isFree) trackingSwitch.plain.updateElement(section, { [kind]: { [key]: id } });
      else nameStory(section, kind, page, story);
    }
  }
}

/** Whether the current settings give pages of a kind a header and a footer of their own. */
export function hasPageKind(section: SectionNode, page: PageKind): boolean {
  if (page === "first") return section.getTitlePg();
  return page === "default" || commandManager.document.settings.evenAndOddHeaders === true;
}

function nameStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind, original?: ModelTreeNode): void {
  const { id } = createHeaderFooterPart(kind, original);
  trackingSwitch.plain.updateElement(section, { [kind]: { [`${page}Id`]: id } });
}

function isEmptyStory({ firstChild, lastChild }: ModelTreeNode): boolean {
  return firstChild === lastChild && !hasVisibleContent(firstChild as ParagraphNode);
}

/** Sets whether the first page of a section has its own header and footer. */
export const setDifferentFirstPage = command(
  { actionName: "setDifferentFirstPage", ignoresSelection: true },
  (section: SectionNode, titlePg: boolean) => {
    if (titlePg && !section.getTitlePg()) for (const kind of headerFooterKinds) createOwnStory(section, kind, "first");
    edit().updateSectionProperties(section, { titlePg });
  },
);

/** Sets whether even pages have their own headers and footers, in the whole document. */
export const setOddAndEvenPages = command(
  { actionName: "setOddAndEvenPages", ignoresSelection: true, revisionsNotSupported: true },
  (isOn: boolean) => {
    const { document } = commandManager;
    // A section that inherits the header of odd pages inherits that of even pages, too.
    for (const section of isOn && !document.settings.evenAndOddHeaders ? document.sections : [])
      for (const kind of headerFooterKinds)
        if (section[kind].getByType("default")) createOwnStory(section, kind, "even");
    edit().setNodeAsProperty(document, isOn, ["settings", "evenAndOddHeaders"]);
  },
);
