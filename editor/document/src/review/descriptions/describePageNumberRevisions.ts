/*
 * Turns a set of revisions into one sentence about page numbers: their position, whether the first
 * page shows one, and the starting number. Insertions and deletions decide whether that sentence
 * applies, while formatting changes are ignored. The first revised page number supplies the
 * paragraph, which leads to the alignment, the header or footer and its section.
 */
import {
  findAncestor,
  findHeaderFooterOwner,
  headerFooterKindOf,
  headerFooterRootOrder,
  type ModelTreeNode,
  PageNumberIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  type RevisionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { pageNumberFieldsIn } from "../../headers/insertPageNumbers.ts";
import { revisionKindOf } from "../groups/revisionsOn.ts";
import type { DescriptionLine } from "./DescriptionLine.ts";
import { t } from "./messages.ts";

/**
 * Any other alignment, or none, falls back to left at the lookup, so `both` gives left.
 */
const sides: Readonly<Record<string, "center" | "right">> = { center: "center", right: "right", end: "right" };

/**
 * Returns a single line if all revisions belong to inserting or deleting a page number in a header or footer, otherwise
 * `undefined`.
 */
export function describePageNumberRevisions(revisions: readonly RevisionNode[]): DescriptionLine | undefined {
  const written = revisions.filter((revision) => revisionKindOf(revision) !== "change");
  const containers = written.map((revision) => containerOf(revision.getTreeNode()!));
  const fields = written.filter((revision) => PageNumberIdentity.is(revision.getTreeNode()));
  // Empty input also ends here, so `fields[0]` exists below.
  if (!fields.length || containers.includes(undefined)) return undefined;
  const paragraph = containerOf(fields[0]!.getTreeNode()!)!;
  const story = paragraph.closestRoot;
  const { section } = findHeaderFooterOwner(story) ?? {};
  if (!section) return undefined;

  const kind = headerFooterKindOf(story)!;
  const isOnFirstPageOnly = containers.every(
    (container) => findHeaderFooterOwner(container!.closestRoot)?.page === "first",
  );
  // A single deletion among the revisions, or numbers on the first page only, makes this an
  // update.
  const isInserted = written.every((revision) => revisionKindOf(revision) === "ins") && !isOnFirstPageOnly;
  // With a title page, the first page has its own header or footer, so a number in the default one
  // doesn't count as shown there.
  const first = section[headerFooterRootOrder[kind][section.getTitlePg() ? "first" : "default"]];
  const isShown = pageNumberFieldsIn(first).length > 0;
  const text = t("page_numbers_summary", {
    position: t(`page_numbers_${kind}_${sides[paragraph.styles.getParagraphStyle("jc") ?? ""] ?? "left"}`),
    firstPage: t(isShown ? "page_numbers_first_page_shown" : "page_numbers_first_page_hidden"),
    start: section.getPgNumType()?.start ?? 1,
  });
  return {
    label: t(isInserted ? "label_page_numbers_insert" : "label_page_numbers_update"),
    text: [{ text }],
    kind: "change",
  };
}

/**
 * Returns the paragraph of a header or footer that contains a node, or `undefined` if the node is other text than the
 * page number.
 */
function containerOf(node: ModelTreeNode): ParagraphNode | undefined {
  // Spaces and digits pass, as does text directly after a page number. "Page " before the number
  // is a word and rules the description out.
  const isWord = TextIdentity.is(node) && /[^\s\d]/.test(node.value) && !PageNumberIdentity.is(node.prevSibling);
  return headerFooterKindOf(node.closestRoot) && !isWord
    ? (findAncestor(node, ParagraphIdentity.is) as ParagraphNode)
    : undefined;
}
