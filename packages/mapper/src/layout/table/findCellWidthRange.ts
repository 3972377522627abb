import { sum } from "@zorvy/utils";
import { type TableCellNode, TableIdentity } from "@zorvy/zizove";
import { firstBlock, nextBlock } from "../document/blocks.ts";
import type { ParagraphCache } from "../paragraph/ParagraphCache.ts";
import { findWord } from "../paragraph/words.ts";

/** Maximum number of words that determine the width of a cell, because a cell can contain a whole document. */
const MAX_SAMPLED_WORDS = 200;

/** The range of useful widths for some content: from its longest word to its longest paragraph. */
export interface ContentWidthRange {
  min: number;
  max: number;
}

/** Returns the widths for the content of a cell, without the margins of the cell. */
export function findCellWidthRange(cell: TableCellNode, paragraphs: ParagraphCache): ContentWidthRange {
  const need = { min: 0, max: 0 };
  let left = MAX_SAMPLED_WORDS;
  for (let block = firstBlock(cell); block && left-- > 0; block = nextBlock(block)) {
    if (TableIdentity.is(block)) {
      need.max = Math.max(need.max, sum(block.getGrid() ?? []) || Number.MAX_SAFE_INTEGER);
      continue;
    }
    const paragraph = paragraphs.read(block);
    const { start, end, firstLine } = paragraph.format;
    let length = start + end + Math.max(0, firstLine);
    for (let at = 0; at < paragraph.text.length && left-- > 0; ) {
      const { width, space, to } = findWord(paragraph, at);
      need.min = Math.max(need.min, start + end + (at ? 0 : firstLine) + width);
      length += width + space;
      at = to;
    }
    need.max = Math.max(need.max, need.min, length);
  }
  return need;
}
