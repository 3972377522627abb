/*
 * Converts the text-like children of runs between file elements and nodes: text, tabs, symbols and
 * hyphens. The readers pass the id of the element to the new node, except for positional tabs, and
 * the writers ask `savedIdOf` for the id to store. Only text depends on context, since deleted
 * text has a tag of its own.
 */
import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { revisionsToWrite, revisionTag } from "../revisions/revisionElements.ts";
import { trackedChangesEnabled } from "../revisions/revisionSwitches.ts";
import { NoBreakHyphenNode } from "./NoBreakHyphenNode.ts";
import { SoftHyphenNode } from "./SoftHyphenNode.ts";
import { SpecialCharacterNode } from "./SpecialCharacterNode.ts";
import { TabNode } from "./TabNode.ts";
import { isSpaceSensitive, TextNode } from "./TextNode.ts";

/**
 * The flag `g` is needed to strip both ends in one call. No-break spaces aren't in the set, so
 * they survive, although `isSpaceSensitive` matches them.
 */
const outerSpace = /^[ \t\r\n]+|[ \t\r\n]+$/g;

/** Reads text. White space at either end is dropped unless `xml:space` preserves it. */
export function readText(element: Typed<"w:CT_Text">, _: unknown, context: ImportContext): ModelTreeNode {
  const { __tag, _id, content = "", space } = element;
  // With tracked changes switched off, deleted text is kept as a raw run child, so it doesn't turn
  // into ordinary text.
  if (__tag === "delText") {
    if (!trackedChangesEnabled) return context.keepRunChild(element);
    if (!context.revisionsBuilder.del) logger.warn("found delText not nested in del tag", "transformator");
  }
  const value = space !== "preserve" && isSpaceSensitive.test(content) ? content.replace(outerSpace, "") : content;
  return new TextNode(_id).setValue(value);
}

export function writeText(node: TextNode, context: ExportContext): TypedElement {
  const { del } = revisionsToWrite(node);
  const element: TypedElement = {
    __type: "w:CT_Text",
    // Text that was moved away isn't written as deleted text.
    __tag: del && revisionTag(del, context) === "del" ? "delText" : "t",
    _id: savedIdOf(node),
    content: node.value,
  };
  // The value comes from the text itself: "a " gets `preserve`, "a" gets no attribute. Without it,
  // `readText` would drop the space on the next import.
  if (node.space) element.space = node.space;
  return element;
}

export function readTab({ _id }: Typed<"w:CT_Empty">): TabNode {
  return new TabNode(_id);
}

export function readPositionalTab({ alignment, relativeTo, leader }: Typed<"w:CT_PTab">): TabNode {
  const node = new TabNode();
  // Setting `stop`, even with all three values undefined, makes `writeTab` choose `ptab` over
  // `tab`.
  node.stop = { alignment, relativeTo, leader };
  return node;
}

export function writeTab(node: TabNode): TypedElement {
  const _id = savedIdOf(node);
  const { stop } = node;
  return stop ? { __type: "w:CT_PTab", __tag: "ptab", ...stop } : { __type: "w:CT_Empty", __tag: "tab", _id };
}

/**
 * Any tag other than `softHyphen` gives a no-break hyphen.
 */
export function readHyphen({ _id, __tag }: Typed<"w:CT_Empty">): SoftHyphenNode | NoBreakHyphenNode {
  return __tag === "softHyphen" ? new SoftHyphenNode(_id) : new NoBreakHyphenNode(_id);
}

export function readSym({ _id, font, char }: Typed<"w:CT_Sym">): SpecialCharacterNode {
  const node = new SpecialCharacterNode(_id);
  node.font = font;
  // The code stays a string, so F0B7 is written back unchanged, although the node displays it as
  // B7.
  node.char = char;
  return node;
}

export function writeSym(node: SpecialCharacterNode): TypedElement {
  const { font, char } = node;
  return { __type: "w:CT_Sym", __tag: "sym", _id: savedIdOf(node), font, char };
}

/**
 * The tag is fixed when the writer is created. The class of the node isn't checked, so each writer
 * must be registered for the matching node.
 */
export function hyphenWriter(tag: "softHyphen" | "noBreakHyphen") {
  return (node: SoftHyphenNode | NoBreakHyphenNode): TypedElement => ({
    __type: "w:CT_Empty",
    __tag: tag,
    _id: savedIdOf(node),
  });
}
