import type { ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { isHeading } from "../../lists/clauses.ts";
import { isListItem } from "../../lists/listDefinitions.ts";
import { NO_OUTLINE_LEVEL } from "../effectiveProperties.ts";
import { ensureOwnProps, isParagraph, withDescendants } from "../Fragment.ts";

/**
 * Assigns pasted paragraphs to lists of the document, within a command. If the caret is in a list, normal paragraphs
 * and a list at the start of the content join it, unless the content begins with a heading. `listFor` returns the
 * document's list for the other lists of the fragment.
 */
export function remapPastedNumbering(
  blocks: Snapshot[],
  target: ParagraphNode,
  listFor: (numId: number) => number | undefined,
): void {
  const item = isListItem(target) && !isHeading(target) ? target.numPr : undefined;
  const records = withDescendants(blocks)
    .filter(isParagraph)
    .map((paragraph) => ensureOwnProps(paragraph, "pPr"));
  const isPlain = ({ numPr, styleId, outlineLvl }: Snapshot) => !numPr && !styleId && outlineLvl === undefined;
  if (item && blocks.every(isParagraph) && records.every(isPlain)) {
    for (const pPr of records) Object.assign(pPr, { numPr: { ...item }, ind: undefined });
    return;
  }
  const { styles } = commandManager.document;
  const levelOf = ({ outlineLvl, styleId }: Snapshot): number =>
    outlineLvl ?? styles.getById(styleId)?.getParagraphStyle("outlineLvl") ?? NO_OUTLINE_LEVEL;
  const goesOn = item && isParagraph(blocks[0]) && levelOf(records[0]!) === NO_OUTLINE_LEVEL;
  const continued = goesOn ? records[0]!.numPr?.numId : undefined;
  for (const pPr of records) {
    const own = pPr.numPr?.numId;
    if (!own) continue;
    const numId = own === continued ? item!.numId : listFor(own);
    pPr.numPr = numId === undefined ? undefined : { ...pPr.numPr, numId };
  }
}
