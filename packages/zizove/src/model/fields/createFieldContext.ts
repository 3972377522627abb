/*
 * Supplies what a field can learn from its position in the document tree: root, language and
 * section numbering. The members are closures that search the tree when called, so they follow
 * later changes to it; the remaining members come from the defaults.
 */
import { ParagraphIdentity, SectionIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findAncestor } from "../../common/walk.ts";
import type { Language } from "../properties/RunStylingProps.ts";
import { findHeaderFooterOwner } from "../sections/headerFooterNodeUtils.ts";
import type { SectionNode } from "../sections/SectionNode.ts";
import { defaultFieldContext, type FieldContext, type PageNumberStyle } from "./FieldContext.ts";

/** Returns the context of a field, with the document around `node` but without a layout. */
export function createFieldContext(field: ModelTreeNode, node = field): FieldContext {
  return {
    ...defaultFieldContext,
    field,
    getDocument: () => (node.hasRoot ? node.root : undefined),
    getLocale: (context) => languageAt(node) ?? context.getDefaultLocale(),
    // Without a layout, the position within the section has no influence: the result is the
    // section's start number, or else 1.
    getPageNumber: () => sectionAt(node)?.getPgNumType()?.start ?? 1,
    getPageNumberStyle: () => pageNumberStyleOf(sectionAt(node)),
  };
}

export function pageNumberStyleOf(section: SectionNode | undefined): PageNumberStyle {
  const numbering = section?.getPgNumType();
  // `fmt` is set after the spread, so that an undefined `fmt` in the section can't replace the
  // fallback.
  return { ...numbering, fmt: numbering?.fmt ?? "decimal" };
}

function languageAt(field: ModelTreeNode): string | undefined {
  const paragraph = findAncestor(field, ParagraphIdentity.is);
  const lang: Language | undefined = ParagraphIdentity.is(paragraph)
    ? paragraph.styles.getCharStyle("lang")
    : undefined;
  return typeof lang === "object" ? lang.val : lang;
}

/** Returns the section that contains the field, or that uses the header or footer with the field. */
function sectionAt(field: ModelTreeNode): SectionNode | undefined {
  // Inside a local root, the section comes from the owner of the header or footer, not from an
  // ancestor.
  if (field.hasLocalRoot) return findHeaderFooterOwner(field.localRoot)?.section;
  const section = findAncestor(field, SectionIdentity.is);
  return SectionIdentity.is(section) ? section : undefined;
}
