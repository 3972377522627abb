/*
 * Turns a node and its descendants into indented text with ANSI colours. `pretty` starts the
 * recursion in `printNode`, which hands each child a longer prefix. Both rely on one colour map
 * that fills up while printing, so `pretty` empties it afterwards, whereas colours from direct
 * `printNode` calls stay until the map is cleared.
 */
import { service } from "@zorvy/signals";
import type { ModelTreeNode } from "./ModelTreeNode.ts";

export interface PrintOptions {
  /** Include the keys that order siblings. */
  withIndices?: boolean;
}

const colors = ["\x1b[36m", "\x1b[35m", "\x1b[33m", "\x1b[32m", "\x1b[34m", "\x1b[31m"];

/** Prints trees for a terminal or console, with one line per node and one colour per type. */
export class TreePrinter {
  static readonly BOLD = "\x1b[1m";
  static readonly RESET = "\x1b[0m";
  static readonly GREY = "\x1b[90m";

  readonly #nodeColorMap = new Map<string, string>();

  getColorForNodeType(typeName: string): string {
    let color = this.#nodeColorMap.get(typeName);
    if (!color) {
      // The map's size before insertion picks the colour, so types get colours in order of first
      // appearance. With six colours, the seventh type has 6 % 6 = 0 and shares the first one.
      color = colors[this.#nodeColorMap.size % colors.length]!;
      this.#nodeColorMap.set(typeName, color);
    }
    return color;
  }

  clearNodeColorMap(): void {
    this.#nodeColorMap.clear();
  }

  printNode(node: ModelTreeNode, options: PrintOptions = {}, prefix = "", isLast = true, nested = false): string {
    const { BOLD, RESET, GREY } = TreePrinter;
    const typeName = String(node._typeName);
    const extra = node.prettyExtra();
    const index = options.withIndices ? ` ${GREY}index ${node.index}${RESET}` : "";
    const start = nested ? `${prefix}${isLast ? "└── " : "├── "}` : "\n";
    const color = this.getColorForNodeType(typeName);
    let text = `${start}${color}${BOLD}${typeName}${RESET} (${node._id})${extra && ` [${extra}]`}${index}\n`;
    // Children of the root start without indentation. Deeper down, the vertical line continues
    // only while the node has later siblings.
    const inner = nested ? `${prefix}${isLast ? "    " : "│   "}` : "";
    for (const child of node.children) text += this.printNode(child, options, inner, child === node.tail, true);
    return text;
  }

  /** Returns the whole tree. Colours are assigned again for each call. */
  pretty(node: ModelTreeNode, options?: PrintOptions): string {
    const text = this.printNode(node, options);
    this.clearNodeColorMap();
    return text;
  }
}

export const treePrinter = service(TreePrinter);
