import { AnyHeaderFooterKind, SectionHeaderIdentity } from "../../common/identities.ts";
import type { SectionFooterNode } from "./SectionFooterNode.ts";
import type { SectionHeaderNode } from "./SectionHeaderNode.ts";
import type { HeaderFooterKind, SectionNode } from "./SectionNode.ts";
import type { PageKind } from "./SectionReference.ts";

/** The member of a section that has its header or footer for pages of a kind. */
export const headerFooterRootOrder = {
  header: { first: "firstPageHeader", even: "evenPageHeader", default: "defaultHeader" },
  footer: { first: "firstPageFooter", even: "evenPageFooter", default: "defaultFooter" },
} as const satisfies Record<HeaderFooterKind, Record<PageKind, keyof SectionNode>>;

/** The order in which the headers and footers of a section are walked. */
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

/** The first section that names a header or footer, and for which pages. */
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
