import { stopCounter, type Task } from "@zorvy/utils";
import {
  type DocumentNode,
  type FontString,
  isTextNodeBase,
  type ModelTreeNode,
  nextNodeInDocument,
} from "@zorvy/zizove";

/**
 * Returns the resolved formatting of all text in a document, including headers and footers. Text nodes with the same
 * formatting share one object.
 */
export function* findUsedStyles(document: DocumentNode, onFound?: (style: FontString) => void): Task<Set<FontString>> {
  const styles = new Set<FontString>();
  const counter = stopCounter(200);
  for (const root of document.localRoots) {
    let node: ModelTreeNode | undefined = root;
    while ((node = nextNodeInDocument(node))) {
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
