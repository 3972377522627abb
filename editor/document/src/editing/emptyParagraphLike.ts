import { getOwnRunProps, ParagraphNode } from "@zorvy/zizove";
import { copyOf, withOwnStyles } from "../instructions/snapshots.ts";

/** Returns a new empty paragraph with the formatting of `model`. */
export function emptyParagraphLike(model: ParagraphNode): ParagraphNode {
  const { unsupported, pageBreakBefore, ...pPr } = copyOf(model.styles.ownStyles.getPPr());
  return ParagraphNode.new({
    ...withOwnStyles({ pPr }),
    tail: withOwnStyles({ rPr: copyOf(getOwnRunProps(model.glyphNode)) }),
  });
}
