import { relationshipTypes } from "@zorvy/core-contracts";
import {
  type HeaderFooterKind,
  type ModelTreeNode,
  modelNodeRegistry,
  type PageKind,
  ParagraphNode,
  Relationship,
  SectionFooterNode,
  SectionHeaderNode,
  type SectionNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";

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

/** Adds a part with one empty paragraph to the document, within a command. No section names it yet. */
function createHeaderFooterPart(kind: HeaderFooterKind): Relationship {
  const id = modelNodeRegistry.getNextId();
  const isHeader = kind === "header";
  const name = id.replace("qix:", "");
  const target = isHeader ? Relationship.newHeaderTarget(name) : Relationship.newFooterTarget(name);
  const paragraph = new ParagraphNode();
  const content = (isHeader ? new SectionHeaderNode(id) : new SectionFooterNode(id)).append(paragraph);
  const relationship = Relationship.new({ id: `rId-${name}`, type: relationshipTypes[kind], target }).set(content);
  edit().updateRelationship(commandManager.document, relationship);
  return relationship;
}

/** Says whether the first page of a section has a header and a footer of its own. */
export const setDifferentFirstPage = command(
  { actionName: "setDifferentFirstPage", ignoresSelection: true },
  (section: SectionNode, titlePg: boolean) => edit().updateSectionProperties(section, { titlePg }),
);

/** Says whether the even pages of the whole document have headers and footers of their own. */
export const setOddAndEvenPages = command(
  { actionName: "setOddAndEvenPages", ignoresSelection: true, revisionsNotSupported: true },
  (isOn: boolean) => edit().setNodeAsProperty(commandManager.document, isOn, ["settings", "evenAndOddHeaders"]),
);
