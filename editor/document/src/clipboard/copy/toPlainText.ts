import { BreakIdentity, isTextNodeBase, NoBreakHyphenIdentity, SoftHyphenIdentity } from "@zorvy/zizove";
import { removeInvalidCharacters } from "../../typing/typeText.ts";
import type { CopiedBlock, CopiedLeaf } from "./copyContentOf.ts";

const characters = new Map<string | undefined, string>([
  [BreakIdentity._typeName, "\n"],
  [NoBreakHyphenIdentity._typeName, "\u2011"],
  [SoftHyphenIdentity._typeName, "\u00ad"],
]);

/** Returns plain text with line feeds between paragraphs and rows, and tabs between cells. */
export function toPlainText(blocks: readonly CopiedBlock[]): string {
  return blocks
    .map((block) => {
      if (!("rows" in block)) return block.leaves.map(leafTextOf).join("");
      return block.rows.map(({ cells }) => cells.map((cell) => toPlainText(cell.blocks)).join("\t")).join("\n");
    })
    .join("\n");
}

/** Returns the text of a leaf for other applications, without hidden text. */
export function leafTextOf({ node, text }: CopiedLeaf): string {
  if (!isTextNodeBase(node) || node.vanish) return "";
  return characters.get(node._typeName) ?? text ?? removeInvalidCharacters(node.value);
}
