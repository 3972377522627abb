/*
 * Checks the section model without files: defaults of page settings, inheritance and copying of
 * headers, and the sections that share a page. `documentWith` builds documents in which the text
 * of a header is its relationship id, so an expected value such as `H` shows which header was
 * found, even after it was copied.
 */
import { expect, it } from "vitest";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { Relationship } from "../relationships/Relationship.ts";
import "../revisions/ChangeRevisionNode.ts";
import { fixReusedHeadersFooters } from "./fixReusedHeadersFooters.ts";
import { findHeaderFooterOwner } from "./headerFooterNodeUtils.ts";
import { SectionBorders } from "./SectionBorders.ts";
import { SectionHeaderNode } from "./SectionHeaderNode.ts";
import { SectionMargins } from "./SectionMargins.ts";
import { SectionNode } from "./SectionNode.ts";

it("page settings keep their defaults where a file doesn't set them", () => {
  const margins = SectionMargins.from({ top: 10 });
  // The left margin is 30 mm, which is about 113 pixels at 96 pixels per inch.
  expect([margins.top, margins.left, margins.header].map(Math.round)).toEqual([10, 113, 0]);
  const borders = SectionBorders.from({ zOrder: "back", top: { val: "double" } });
  expect([borders.display, borders.offsetFrom, borders.zOrder, borders.top?.val]).toEqual([
    "allPages",
    "page",
    "back",
    "double",
  ]);
});

const text = (value: string) => new ParagraphNode().append(TextNode.new({ value }));
const textOf = (root: ModelTreeNode | undefined) => (root?.firstChild?.firstChild as TextNode | undefined)?.value;

/**
 * Creates a document whose sections have these headers. `targets` maps relationship ids to targets, and the text of
 * each header is its relationship id.
 */
function documentWith(sections: Snapshot[], targets: Record<string, string>) {
  const document = new DocumentNode();
  for (const [id, target] of Object.entries(targets)) {
    document.rels.add(Relationship.new({ id, target }).set(new SectionHeaderNode().append(text(id))));
  }
  // The body text differs from the header ids, so it can't be mistaken for a header.
  for (const header of sections) document.append(SectionNode.new({ header }).append(text("body")));
  return document;
}

it("sections inherit the headers of previous sections for each kind of page", () => {
  const document = documentWith([{ defaultId: "H", firstId: "F" }, { defaultId: "G" }], { H: "h", F: "f", G: "g" });
  const [, second] = document.sections;
  expect([second!.defaultHeader, second!.firstPageHeader, second!.evenPageHeader].map(textOf)).toEqual([
    "G",
    "F",
    undefined,
  ]);
  // An inherited header is listed once, for the section that sets it, so `F` isn't repeated for
  // the second section.
  expect(document.traversableRoots.map(textOf)).toEqual(["H", "F", "G"]);
  // The second section has no `firstId` of its own, so the owner is the first section.
  expect(findHeaderFooterOwner(second!.firstPageHeader)).toEqual({ section: document.sections[0], page: "first" });
});

it("a header that is used several times is copied for each use", () => {
  // `H` and `H2` are separate relationships to the same part. The second section repeats the
  // default `H` and inherits it, but its first page needs a copy. `H2` follows `G`, so it isn't a
  // repetition of the previous header and gets a new target. The even page of the last section
  // needs a copy of `G`.
  const document = documentWith(
    [{ defaultId: "H" }, { defaultId: "H", firstId: "H" }, { defaultId: "G" }, { defaultId: "H2" }, { evenId: "G" }],
    { H: "h.xml", H2: "h.xml", G: "g.xml" },
  );
  fixReusedHeadersFooters(document);
  const headers = document.sections.map(({ defaultHeader, firstPageHeader, evenPageHeader }) => [
    defaultHeader,
    firstPageHeader,
    evenPageHeader,
  ]);
  expect(headers.map((roots) => roots.map(textOf))).toEqual([
    ["H", undefined, undefined],
    ["H", "H", undefined],
    ["G", "H", undefined],
    ["H2", "H", undefined],
    ["H2", "H", "G"],
  ]);
  expect(document.sections[1]!.header.defaultId).toBeUndefined();
  const relationships = [...document.rels.collection];
  // The five are `H`, its copy, `G`, `H2` with its new target and the copy of `G`.
  expect(new Set(relationships.map(({ target }) => target)).size).toBe(5);
  // Inherited headers are the same nodes, so the set counts them once.
  expect(new Set(headers.flat().filter(Boolean)).size).toBe(5);
});

it("continuous sections start on the page of the previous section", () => {
  const document = new DocumentNode();
  for (const type of ["continuous", "nextPage", "continuous", "continuous"]) document.append(SectionNode.new({ type }));
  const { sections } = document;
  // The first section has no predecessor and hosts itself. The last two both lead back to the
  // section at index 1, through one another.
  expect(sections.map(({ hostSection }) => sections.indexOf(hostSection))).toEqual([0, 1, 1, 1]);
  // A4 is 210 mm wide, and margins of 30 and 15 mm leave 165 mm, or about 624 pixels.
  expect(Math.round(sections[3]!.contentWidth)).toBe(624);
  const change = { diff: { type: "continuous", pgSz: { w: 1000 } } };
  sections[1]!.update({ change });
  // With the change applied, the section at index 1 is continuous too, so the chain now reaches
  // index 0. `getPgSz` returns the changed width, while `pgSz` still has the old one.
  expect([sections.indexOf(sections[3]!.hostSection), sections[1]!.getPgSz().w, sections[1]!.pgSz.w < 800]).toEqual([
    0,
    1000,
    true,
  ]);
  document.revisions.mode = "original";
  // In this mode the change is disregarded, so both results are those from before it.
  expect([sections.indexOf(sections[3]!.hostSection), sections[1]!.getPgSz().w]).toEqual([1, sections[1]!.pgSz.w]);
});
