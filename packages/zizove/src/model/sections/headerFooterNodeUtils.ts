import { AnyHeaderFooterKind, SectionHeaderIdentity } from "../../common/identities.ts";
import type { SectionFooterNode } from "./SectionFooterNode.ts";
import type { SectionHeaderNode } from "./SectionHeaderNode.ts";
import type { HeaderFooterKind, SectionNode } from "./SectionNode.ts";
import type { PageKind } from "./SectionReference.ts";

/** The members of a section with the headers and footers for each kind of page. */
export const headerFooterRootOrder = {
  header: { first: "firstPageHeader", even: "evenPageHeader", default: "defaultHeader" },
  footer: { first: "firstPageFooter", even: "evenPageFooter", default: "defaultFooter" },
} as const satisfies Record<HeaderFooterKind, Record<PageKind, keyof SectionNode>>;

/** The traversal order of the headers and footers of a section. */
export const headerFooterTraversal = [
  "evenPageHeader",
  "defaultHeader",
  "evenPageFooter",
  "defaultFooter",
  "firstPageHeader",
  "firstPageFooter",
] as const satisfies readonly (keyof SectionNode)[];

export const headerFooterKinds = ["header", "footer"] as const satisfies readonly HeaderFooterKind[];
export const pageKinds = ["default", "even", "first"] as const satisfies readonly PageKind[];

export function isHeaderFooterNode(node: unknown): node is SectionHeaderNode | SectionFooterNode {
  return AnyHeaderFooterKind.is(node);
}

export function headerFooterKindOf(node: unknown): HeaderFooterKind | undefined {
  if (!isHeaderFooterNode(node)) return undefined;
  return SectionHeaderIdentity.is(node) ? "header" : "footer";
}

/** Returns the first section that uses a header or footer, and the kind of page. */
export function findHeaderFooterOwner(node: unknown): { section: SectionNode; page: PageKind } | undefined {
  const kind = headerFooterKindOf(node);
  const root = node as SectionHeaderNode;
  if (!kind || !root.hasRoot) return undefined;
  for (const section of root.root.sections ?? []) {
    for (const page of ["default", "first", "even"] as const) {
      if (section[kind].getByType(page) === node) return { section, page };
    }
  }
  return undefined;
}
