import { relationshipTypes } from "@zorvy/core-contracts";
import {
  type HeaderFooterKind,
  hasVisibleContent,
  headerFooterKinds,
  type ModelTreeNode,
  type PageKind,
  ParagraphNode,
  Relationship,
  SectionFooterNode,
  SectionHeaderNode,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { copyStory } from "./copyStory.ts";

/** The header or footer that a section shows on pages of a kind, be it its own or that of a section before it. */
export function findStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind): ModelTreeNode | undefined {
  return section.getHeaderFooterOwner(kind, page)?.[kind].getByType(page);
}

/**
 * The header or footer that a section shows, made if there is none, within a command. The sections behind this one that
 * lack it go on with it.
 */
export function ensureStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind): ModelTreeNode {
  if (!findStory(section, kind, page)) {
    // An empty one shows nothing, so there is no change to track.
    const { id } = createHeaderFooterPart(kind);
    trackingSwitch.plain.updateElement(section, { [kind]: { [`${page}Id`]: id } });
  }
  return findStory(section, kind, page)!;
}

/**
 * Adds a part to the document, within a command: with a copy of another header or footer, or else with one empty
 * paragraph. No section names it yet.
 */
function createHeaderFooterPart(kind: HeaderFooterKind, original?: ModelTreeNode): Relationship {
  const isHeader = kind === "header";
  const content = original ? copyStory(original) : isHeader ? new SectionHeaderNode() : new SectionFooterNode();
  if (!original) content.append(new ParagraphNode());
  const name = content._id.replace("qix:", "");
  const target = isHeader ? Relationship.newHeaderTarget(name) : Relationship.newFooterTarget(name);
  const relationship = Relationship.new({ id: `rId-${name}`, type: relationshipTypes[kind], target }).set(content);
  edit().updateRelationship(commandManager.document, relationship);
  return relationship;
}

/**
 * Gives a section a header or footer of its own for pages of a kind, within a command. It begins with the content that
 * these pages have shown until now. One that the section already names stays, unless it is empty.
 */
function continueStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind): void {
  const [shown, own] = [findStory(section, kind, "default"), section[kind].getByType(page)];
  if (!shown || (own && !isEmptyStory(own))) return;
  if (page === "first") keepFirstStoryAfter(section, kind);
  nameStory(section, kind, page, shown);
}

/** Lets the first pages of the sections after this one keep their header or footer when this one gets its own. */
function keepFirstStoryAfter(section: SectionNode, kind: HeaderFooterKind): void {
  const { nextSibling: next } = section;
  let heir = next;
  while (SectionIdentity.is(heir) && !heir[kind].getByType("first") && !heir.getTitlePg()) heir = heir.nextSibling;
  if (SectionIdentity.is(heir) && !heir[kind].getByType("first"))
    nameStory(next as SectionNode, kind, "first", findStory(heir, kind, "first"));
}

function nameStory(section: SectionNode, kind: HeaderFooterKind, page: PageKind, original?: ModelTreeNode): void {
  const { id } = createHeaderFooterPart(kind, original);
  trackingSwitch.plain.updateElement(section, { [kind]: { [`${page}Id`]: id } });
}

function isEmptyStory({ firstChild, lastChild }: ModelTreeNode): boolean {
  return firstChild === lastChild && !hasVisibleContent(firstChild as ParagraphNode);
}

/** Says whether the first page of a section has a header and a footer of its own. */
export const setDifferentFirstPage = command(
  { actionName: "setDifferentFirstPage", ignoresSelection: true },
  (section: SectionNode, titlePg: boolean) => {
    if (titlePg && !section.getTitlePg()) for (const kind of headerFooterKinds) continueStory(section, kind, "first");
    edit().updateSectionProperties(section, { titlePg });
  },
);

/** Says whether the even pages of the whole document have headers and footers of their own. */
export const setOddAndEvenPages = command(
  { actionName: "setOddAndEvenPages", ignoresSelection: true, revisionsNotSupported: true },
  (isOn: boolean) => {
    const { document } = commandManager;
    // A section that shares the header of odd pages with the one before it also shares that of even pages.
    for (const section of isOn && !document.settings.evenAndOddHeaders ? document.sections : [])
      for (const kind of headerFooterKinds)
        if (section[kind].getByType("default")) continueStory(section, kind, "even");
    edit().setNodeAsProperty(document, isOn, ["settings", "evenAndOddHeaders"]);
  },
);
