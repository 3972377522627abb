/*
 * Turns the revisions of one group into the labelled lines of its card. A group takes the first
 * form that fits: a page number line, a single line for a move, or separate lines for removed
 * text, added text, links and formatting, with a generic line if all of these are empty. Text is
 * gathered by turning revisions into their tree nodes, naming table parts, and passing the rest
 * through a filter that drops computed field results before they are summarised. Link lines can
 * also be had for a single revision.
 */
import {
  AnchorEndNode,
  type ChangeRevisionNode,
  ComplexFieldHyperlinkIdentity,
  FieldLockNode,
  isHiddenOrDeleted,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  type RevisionNode,
  TableCellIdentity,
  TableIdentity,
  TocIdentity,
} from "@zorvy/zizove";
import { addressOf, findLinkDestination } from "../../links/followLink.ts";
import type { LinkTarget } from "../../links/linksAt.ts";
import { isTablePart } from "../../tracking/RevisionCommands.ts";
import type { RevisionGroup } from "../groups/RevisionGroup.ts";
import { type RevisionKind, revisionKindOf } from "../groups/revisionsOn.ts";
import { collectChangeLabels } from "./collectChangeLabels.ts";
import type { DescriptionLine } from "./DescriptionLine.ts";
import { describePageNumberRevisions } from "./describePageNumberRevisions.ts";
import { t } from "./messages.ts";
import { t as propertyLabel } from "./propertyLabels.ts";
import {
  countNames,
  isComputedOnDisplay,
  type SummaryItem,
  summariseNodes,
  summarisePresentText,
} from "./summariseTextItems.ts";

/** The links of a group with more than this are only described by the group's text. */
const MAX_DESCRIBED_LINKS = 3;

/** Returns the lines of a group's card, at least one. */
export function describeGroup({ revisions, isMove }: RevisionGroup): DescriptionLine[] {
  const pageNumbers = describePageNumberRevisions(revisions);
  if (pageNumbers) return [pageNumbers];
  const ofKind = (kind: RevisionKind) => revisions.filter((revision) => revisionKindOf(revision) === kind);
  const [added, removed] = [summariseWritten(ofKind("ins")), summariseWritten(ofKind("del"))];
  if (isMove) return [{ label: t("label_move"), text: summariseMoved(ofKind("ins")), kind: "ins" }];

  const links = revisions.filter((revision) => ComplexFieldHyperlinkIdentity.is(revision.getTreeNode()));
  // With 4 links and some added text, no link gets a line; with 4 links and no text, all of them
  // do, as nothing else would tell of them.
  const linkLines =
    links.length > MAX_DESCRIBED_LINKS && (added.length || removed.length) ? [] : links.flatMap(describeLinkRevision);
  const isReplacement = added.length > 0 && removed.length > 0;
  const labels = new Set<string>();
  // Labels are gathered in one set, so a property changed by several revisions is named once. If
  // the group has a link, the change of character style is left out.
  for (const revision of ofKind("change"))
    collectChangeLabels(revision as ChangeRevisionNode, labels, links.length > 0);
  const format = labels.size ? [{ text: [...labels].join(", ") }] : [];
  const lines = (
    [
      { label: t(isReplacement ? "label_replace_from" : "label_delete"), text: removed, kind: "del" },
      { label: t(isReplacement ? "label_replace_to" : "label_insert"), text: added, kind: "ins" },
      ...linkLines,
      { label: t("label_format"), text: format, kind: "change" },
    ] as const
  ).filter(({ text }) => text.length);
  // The fallback takes its kind from the first revision, so a group must not be empty.
  return lines.length ? lines : [describeUnseen(revisionKindOf(revisions[0]!))];
}

/** Describes a group that has neither text nor named objects. */
function describeUnseen(kind: RevisionKind): DescriptionLine {
  if (kind === "change") return { label: t("label_format"), text: [{ text: propertyLabel("other") }], kind };
  return { label: t(kind === "ins" ? "label_insert" : "label_delete"), text: countNames([t("object")]), kind };
}

function summariseWritten(revisions: readonly RevisionNode[]): SummaryItem[] {
  const nodes = revisions.map((revision) => revision.getTreeNode()!);
  if (nodes.some(TocIdentity.is)) return countNames([t("contents")]);
  const parts = countNames(nameTableParts(nodes.filter(isTablePart)));
  // Inserting a table within a paragraph also inserts a paragraph mark, which isn't listed.
  const isBare = parts.length > 0 && nodes.every((node) => isTablePart(node) || ParagraphGlyphIdentity.is(node));
  // If anything but table parts and paragraph marks is among the nodes, the text follows the names
  // of the parts.
  return isBare ? parts : [...parts, ...summariseNodes(withoutFieldResults(nodes))];
}

/** Returns the present text of a moved range, including tracked insertions. */
function summariseMoved(revisions: readonly RevisionNode[]): SummaryItem[] {
  const nodes = revisions.map((revision) => revision.getTreeNode()!);
  const words = nodes.filter((node) => !ParagraphGlyphIdentity.is(node));
  // A leading paragraph mark is no start for the range, unless the group has nothing but marks.
  const [first, last] = [words[0] ?? nodes[0]!, nodes.at(-1)!];
  // Nodes between the two ends count even if they carry no revision of this group.
  const all = first === last ? nodes : [first, ...nodesBetween(first, last), last];
  const standing = all.filter((node) => !isHiddenOrDeleted(node));
  const isTold = !nodes.some(isTablePart) && standing.some(({ length }) => length > 0);
  return isTold ? summariseNodes(withoutFieldResults(standing)) : summariseWritten(revisions);
}

function nameTableParts(parts: readonly ModelTreeNode[]): string[] {
  if (parts.some(TableIdentity.is)) return [t("table")];
  const cells = parts.filter(TableCellIdentity.is);
  // Cells count by distinct grid column: cells in columns 2, 2 and 3 give two columns. Cells
  // without a known column count together as one.
  return cells.length
    ? Array.from(new Set(cells.map(({ meta }) => meta?.gridColumn)), () => t("column"))
    : parts.map(() => t("row"));
}

/**
 * Skips the results of fields that are computed when displayed: only the field itself is listed. Inserts paragraph
 * marks between the texts of different paragraphs and cells.
 */
function* withoutFieldResults(nodes: readonly ModelTreeNode[]): Generator<ModelTreeNode> {
  let [field, previous]: (ModelTreeNode | undefined)[] = [];
  for (const node of nodes) {
    // This must come before the skip below, or the field would stay open and swallow all that
    // follows it.
    if (node instanceof AnchorEndNode && node.start === field) field = undefined;
    if (field || !node.isLeaf) continue;
    // The mark is taken from the paragraph or cell just left, and need not be among the given
    // nodes.
    if (previous && previous.parent !== node.parent && !previous.isSentinel) yield previous.parent!.tail!;
    if (node instanceof FieldLockNode && isComputedOnDisplay(node)) field = node;
    // Skipped nodes don't become the previous one, so a field's results cause no paragraph marks.
    yield (previous = node);
  }
}

/** Returns the lines for the start marker of a link: whether it was inserted, removed or retargeted. */
export function describeLinkRevision(revision: RevisionNode): DescriptionLine[] {
  const link = revision.getTreeNode();
  if (!ComplexFieldHyperlinkIdentity.is(link)) return [];
  const kind = revisionKindOf(revision);
  const target = (to: Partial<LinkTarget>) => {
    const text = addressOf(to) ?? findLinkDestination(to)?.text;
    return text ? [{ text }] : countNames([t("object")]);
  };
  if (kind === "change") {
    // The node still holds the old target, while the new one is in the revision's result.
    return [
      { label: t("label_link_replace_from"), text: target(link), kind: "del" },
      { label: t("label_replace_to"), text: target((revision as ChangeRevisionNode).result), kind: "ins" },
    ];
  }
  const words = summarisePresentText(link, link.end);
  const text = words.length ? words : target(link);
  // The kind is "change" even for a removed link, so that its words aren't shown struck through.
  return [{ label: t(kind === "ins" ? "label_link_insert" : "label_link_delete"), text, kind: "change" }];
}
