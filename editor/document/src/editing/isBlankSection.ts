import { hasVisibleContent, ParagraphIdentity, type SectionNode } from "@zorvy/zizove";

/** Whether a section contains only an empty paragraph. */
export function isBlankSection({ firstChild, lastChild }: SectionNode): boolean {
  return firstChild === lastChild && ParagraphIdentity.is(firstChild) && !hasVisibleContent(firstChild);
}
