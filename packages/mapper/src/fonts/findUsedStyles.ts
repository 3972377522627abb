import { stopCounter, type Task } from "@zorvy/utils";
import { type DocumentNode, type FontString, isTextNodeBase, type ModelTreeNode, nextInDocument } from "@zorvy/zizove";

/** How texts look that occur in a document, its headers and footers included. Texts that look the same share one. */
export function* findUsedStyles(document: DocumentNode, onFound?: (style: FontString) => void): Task<Set<FontString>> {
  const styles = new Set<FontString>();
  const counter = stopCounter(200);
  for (const root of document.localRoots) {
    let node: ModelTreeNode | undefined = root;
    while ((node = nextInDocument(node))) {
      const style = isTextNodeBase(node) && node.renderStyle;
      if (style && !styles.has(style)) {
        styles.add(style);
        onFound?.(style);
      }
      if (counter.incStopCounter()) yield;
    }
  }
  return styles;
}
