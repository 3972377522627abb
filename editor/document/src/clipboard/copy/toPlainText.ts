import { BreakIdentity, isTextNodeBase, NoBreakHyphenIdentity, SoftHyphenIdentity } from "@zorvy/zizove";
import { writable } from "../../typing/typeText.ts";
import type { CopiedBlock, CopiedLeaf } from "./contentIn.ts";

const characters = new Map<string | undefined, string>([
  [BreakIdentity._typeName, "\n"],
  [NoBreakHyphenIdentity._typeName, "\u2011"],
  [SoftHyphenIdentity._typeName, "\u00ad"],
]);

/** Line feeds stand between paragraphs and between rows, and tabs between cells. */
export function toPlainText(blocks: readonly CopiedBlock[]): string {
  return blocks
    .map((block) => {
      if (!("rows" in block)) return block.leaves.map(textOf).join("");
      return block.rows.map(({ cells }) => cells.map((cell) => toPlainText(cell.blocks)).join("\t")).join("\n");
    })
    .join("\n");
}

/** What other programs get of a leaf. Hidden text stays in the document. */
export function textOf({ node, text }: CopiedLeaf): string {
  if (!isTextNodeBase(node) || node.vanish) return "";
  return characters.get(node._typeName) ?? text ?? writable(node.value);
}
