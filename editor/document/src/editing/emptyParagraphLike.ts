import { getOwnRunProps, ParagraphNode } from "@zorvy/zizove";
import { copyProperties, createOwnStyles } from "../instructions/snapshots.ts";

/** Returns a new empty paragraph with the formatting of `model`. */
export function emptyParagraphLike(model: ParagraphNode): ParagraphNode {
  const { unsupported, pageBreakBefore, ...pPr } = copyProperties(model.styles.ownStyles.getPPr());
  return ParagraphNode.new({
    ...createOwnStyles({ pPr }),
    tail: createOwnStyles({ rPr: copyProperties(getOwnRunProps(model.glyphNode)) }),
  });
}
