import { type ParagraphNode, TableIdentity } from "@zorvy/zizove";
import type { Block } from "../flow/blocks.ts";
import type { FlowRoom, FlowTools } from "../flow/FlowTools.ts";
import type { Line } from "../paragraph/Line.ts";
import type { Anchor } from "../paragraph/ParagraphText.ts";
import { breakAround } from "./breakAround.ts";
import { type Float, moveFloat, ownSurroundings, type PlacedFloat, type Surroundings } from "./Float.ts";
import { layOutFloatingTable } from "./layOutFloatingTable.ts";
import { layOutFrame } from "./layOutFrame.ts";
import { Obstacles } from "./Obstacles.ts";
import { type AnchorLine, placeFloat } from "./placeFloat.ts";
import { readDrawingFloat } from "./readDrawingFloat.ts";

/** Where a paragraph, or the rest of one, begins in a flow. */
interface ParagraphStart {
  readonly node: ParagraphNode;
  readonly at: number;
  readonly y: number;
  readonly strip: number;
}

/**
 * The floats of one flow of text. Each gets its place when the text comes to its paragraph, and the text goes around it
 * from there on. `strip` is always the number of lines and rows that the flow has so far.
 */
export class FlowFloats {
  /** The room's surroundings, with what has been placed in them meanwhile. */
  surroundings: Surroundings;
  /** The flow's own floats, each with the strip that it is anchored in. */
  readonly #own: { readonly float: PlacedFloat; readonly strip: number }[] = [];

  constructor(
    private readonly tools: FlowTools,
    private readonly room: FlowRoom,
  ) {
    this.surroundings = room.surroundings ?? ownSurroundings(room.width);
  }

  /** The floats that belong to the first strips. */
  ofStrips(count: number): PlacedFloat[] {
    return this.#own.filter(({ strip }) => strip < count).map(({ float }) => float);
  }

  /**
   * Takes the frame or the floating table that begins with a block, and answers its last block. "full" when it belongs on
   * the next page; nothing when the block stands in the text.
   */
  takeBlock(block: Block, y: number, strip: number): Block | "full" | undefined {
    const { tools, room } = this;
    if (room.lastBlock) return undefined;
    const float = TableIdentity.is(block)
      ? layOutFloatingTable(tools, block, y, room)
      : layOutFrame(tools, block, room.width, this.surroundings.page.height);
    if (!float) return undefined;
    const placed = this.#place(float, y, { y, height: 0, characterX: 0 });
    if (!this.#mustTake(strip) && !this.#hasRoom(placed)) return "full";
    this.#add(float, placed, strip);
    return float.last;
  }

  /** Places the floats of a paragraph. Answers the strip at which the room has to end, since a float in it has none. */
  enterParagraph(start: ParagraphStart): number | undefined {
    for (const anchor of this.tools.paragraphs.read(start.node).anchors) {
      const float = anchor.at >= start.at ? readDrawingFloat(anchor) : undefined;
      if (!float) continue;
      const line = this.#findAnchor(anchor, start, this.surroundings);
      if (!line) return undefined;
      const placed = this.#place(float, start.y, line);
      if (this.room.overrunsDrawings) {
        this.#own.push({ float: placed, strip: line.strip });
        continue;
      }
      const moved = placed.obstacle ? this.#findAnchor(anchor, start, this.#with(placed)) : line;
      if (!this.#mustTake(line.strip) && !(moved && this.#hasRoom(placed))) return line.strip;
      this.#add(float, placed, (moved ?? line).strip);
    }
    return undefined;
  }

  /** The line that begins at a place in a paragraph's text, beside the floats or below them. */
  lineAt(node: ParagraphNode, at: number, y: number, strip: number): Line {
    const line = this.#lineAmong(this.surroundings, node, at, y);
    if (!this.#mustTake(strip) || y + line.height <= this.room.height || !this.surroundings.floats.length) return line;
    // The floats leave no room for a single line, and may do the same on every page. No text is pushed out of sight.
    this.surroundings = { ...this.surroundings, floats: [] };
    return this.#lineAmong(this.surroundings, node, at, y);
  }

  #lineAmong(surroundings: Surroundings, node: ParagraphNode, at: number, y: number): Line {
    const { paragraphs } = this.tools;
    const { width } = this.room;
    const line = paragraphs.lineAt(node, at, width);
    if (!surroundings.floats.length) return line;
    const obstacles = new Obstacles(surroundings, width);
    return obstacles.touch(y, line.height) ? breakAround(paragraphs.read(node), at, y, width, obstacles) : line;
  }

  /** The line that an anchor comes to stand in. Nothing when that is beyond the room. */
  #findAnchor(
    anchor: Anchor,
    start: ParagraphStart,
    around: Surroundings,
  ): (AnchorLine & { strip: number }) | undefined {
    for (let { at, y, strip } = start; ; strip++) {
      const { x, width, height, leading, to, isLast, endedBy, pieces } = this.#lineAmong(around, start.node, at, y);
      if (y + height - leading > this.room.height && !this.#mustTake(strip)) return undefined;
      if (anchor.at < to || isLast) {
        const behind = pieces.find(({ node }) => node?.prevSibling === anchor.node);
        return { strip, y, height, characterX: x + (behind?.x ?? (anchor.at === at ? 0 : width)) };
      }
      if (this.room.isColumn && (endedBy === "page" || endedBy === "column")) return undefined;
      at = to;
      y += height;
    }
  }

  #mustTake(strip: number): boolean {
    return strip === 0 && !this.room.mayStayEmpty;
  }

  #place(float: Float, paragraphY: number, line: AnchorLine): PlacedFloat {
    const { width, cellDepth, surroundings } = this.room;
    return (
      surroundings?.floats.find(({ layout }) => layout.node === float.node) ??
      placeFloat(float, { width, isInCell: cellDepth !== undefined, paragraphY, line }, this.surroundings)
    );
  }

  /** A float that goes with the text may hang into the bottom margin only if it is a picture with text beside it. */
  #hasRoom({ layout, obstacle, followsText }: PlacedFloat): boolean {
    const { y, page, deferred } = this.surroundings;
    if (deferred?.has(layout.node)) return false;
    if (!obstacle || !followsText) return true;
    const mayHang = obstacle.sides !== "none" && !obstacle.isSolid && !this.room.cellDepth;
    const bottom = layout.y + layout.height;
    return bottom <= y + this.room.height + 1 || (mayHang && bottom < page.y + page.height - 1);
  }

  #with(float: PlacedFloat): Surroundings {
    return { ...this.surroundings, floats: [...this.surroundings.floats, float] };
  }

  #add({ inner = [] }: Float, float: PlacedFloat, strip: number): void {
    const { layout, followsText } = float;
    this.#own.push({ float, strip });
    if (float.obstacle) this.surroundings = this.#with(float);
    for (const held of inner) {
      // Only the text in the same frame goes around what floats in a frame.
      const moved = { ...moveFloat(held, layout.x, layout.y), obstacle: undefined, reachesBack: false, followsText };
      this.#own.push({ float: moved, strip });
    }
  }
}
