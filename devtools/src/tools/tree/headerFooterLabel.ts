/*
 * Lists the header and footer members of a section in a fixed order, and words each one's label
 * from its name, the section's title page flag and the document's setting for even pages.
 */
import type { SectionNode } from "@zorvy/zizove";

export const headerFooterMembers = [
  "defaultHeader",
  "firstPageHeader",
  "evenPageHeader",
  "defaultFooter",
  "firstPageFooter",
  "evenPageFooter",
] as const satisfies readonly (keyof SectionNode)[];

export type HeaderFooterMember = (typeof headerFooterMembers)[number];

/** Describes a header or footer of a section by the pages on which it appears. */
export function headerFooterLabel(member: HeaderFooterMember, section: SectionNode): string {
  // The setting belongs to the root, so a detached section counts as having no separate even
  // pages.
  const hasEven = section.hasRoot && section.root.settings?.evenAndOddHeaders;
  const pages = () => {
    if (member.startsWith("first")) return "page 1";
    if (member.startsWith("even")) return "even pages";
    // The default header gets what the others leave: without page 1 it starts at page 2, and
    // without the even pages too, at page 3.
    if (section.titlePg) return hasEven ? "odd pages 3+" : "pages 2+";
    return hasEven ? "odd pages" : "all pages";
  };
  return `${member.endsWith("Header") ? "header" : "footer"} · ${pages()}`;
}
