import { type ParagraphNode, TableIdentity } from "@zorvy/zizove";
import type { Block } from "../document/blocks.ts";
import { breakLineAroundFloats } from "../floats/breakLineAroundFloats.ts";
import {
  createStandaloneSurroundings,
  type Float,
  moveFloat,
  type PageSurroundings,
  type PlacedFloat,
} from "../floats/Float.ts";
import { Obstacles } from "../floats/Obstacles.ts";
import { type FloatAnchorLine, placeFloat } from "../floats/placeFloat.ts";
import { readDrawingFloat } from "../floats/readDrawingFloat.ts";
import type { Line } from "../paragraph/Line.ts";
import type { FloatAnchor } from "../paragraph/ParagraphText.ts";
import type { FlowRegion, FlowTools } from "./FlowTools.ts";
import { layOutFloatingTable } from "./layOutFloatingTable.ts";
import { layOutFrame } from "./layOutFrame.ts";

/** The start of a paragraph, or of the rest of one, in a flow. */
interface ParagraphStart {
  readonly node: ParagraphNode;
  readonly at: number;
  readonly y: number;
  readonly strip: number;
}

/**
 * The floats of a flow. Each is positioned when the flow reaches its paragraph, and the following text flows around it.
 * `strip` is always the number of lines and rows in the flow so far.
 */
export class FlowFloats {
  /** The surroundings of the region, including the floats that have been positioned since then. */
  surroundings: PageSurroundings;
  /** The flow's own floats, with the strip that contains their anchor. */
  readonly #own: { readonly float: PlacedFloat; readonly strip: number }[] = [];
  /** The current paragraph, and its anchors whose lines haven't been added yet. */
  #start: ParagraphStart | undefined;
  #awaited: Map<FloatAnchor, PlacedFloat | "refused" | undefined> | undefined;

  constructor(
    private readonly tools: FlowTools,
    private readonly region: FlowRegion,
  ) {
    this.surroundings = region.surroundings ?? createStandaloneSurroundings(region.width);
  }

  /** Returns the floats that are anchored in the first `count` strips. */
  ofStrips(count: number): PlacedFloat[] {
    return this.#own.filter(({ strip }) => strip < count).map(({ float }) => float);
  }

  /**
   * Positions the frame or floating table that starts with a block, and returns its last block. Returns "full" if it
   * belongs on the next page, and `undefined` if the block is part of the text.
   */
  takeBlock(block: Block, y: number, strip: number): Block | "full" | undefined {
    const { tools, region } = this;
    if (region.lastBlock) return undefined;
    const float = TableIdentity.is(block)
      ? layOutFloatingTable(tools, block, y, region)
      : layOutFrame(tools, block, region.width, this.surroundings.page.height);
    if (!float) return undefined;
    const placed = this.#place(float, y, { y, height: 0, characterX: 0 });
    if (!this.#mustTake(strip) && !this.#fits(placed)) return "full";
    const { layout, followsText } = placed;
    this.surroundings = this.#with(placed);
    this.#own.push({ float: placed, strip });
    for (const held of float.inner) {
      // Only the text in the frame flows around the floats in it.
      const moved = { ...moveFloat(held, layout.x, layout.y), obstacle: undefined, reachesBack: false, followsText };
      this.#own.push({ float: moved, strip });
    }
    return float.last;
  }

  /** Positions the floats of a paragraph before its lines are added, as long as there is space for their anchors. */
  enterParagraph(start: ParagraphStart): void {
    const { anchors } = this.tools.paragraphs.read(start.node);
    this.#start = start;
    this.#awaited = anchors.length ? new Map() : undefined;
    for (const anchor of anchors) if (anchor.at >= start.at) this.#awaited!.set(anchor, undefined);
    for (const anchor of this.#awaited?.keys() ?? []) {
      const float = readDrawingFloat(anchor);
      if (!float) continue;
      const line = this.#findAnchor(anchor, start, this.surroundings);
      if (!line) return;
      const placed = this.#place(float, start.y, line);
      const around = placed.obstacle && !this.region.overrunsDrawings ? this.#with(placed) : this.surroundings;
      const hasRoom = this.#fits(placed) && (around === this.surroundings || this.#findAnchor(anchor, start, around));
      if (!hasRoom && !this.#mustTake(line.strip)) {
        this.#awaited!.set(anchor, "refused");
        return;
      }
      this.#awaited!.set(anchor, placed);
      this.surroundings = around;
    }
  }

  /**
   * Adds the floats that are anchored in a line of the current paragraph. Returns false if one of them belongs on the
   * next page.
   */
  takeLine(line: Line, y: number, strip: number): boolean {
    for (const [anchor, known] of this.#awaited ?? []) {
      if (!holds(line, anchor)) break;
      if (known === "refused" && !this.#mustTake(strip)) return false;
      this.#awaited!.delete(anchor);
      // A line can have space although the position of its floats wasn't determined in advance. They must be positioned
      // now.
      const float = typeof known === "object" ? known : this.#placeLate(anchor, line, y);
      if (float) this.#own.push({ float, strip });
    }
    return true;
  }

  #placeLate(anchor: FloatAnchor, line: Line, y: number): PlacedFloat | undefined {
    const float = readDrawingFloat(anchor);
    return float && this.#place(float, this.#start!.y, toAnchorLine(line, anchor, y));
  }

  /** Returns the line that starts at `at` in a paragraph, next to or below the floats. */
  lineAt(node: ParagraphNode, at: number, y: number, strip: number): Line {
    const line = this.#lineAmong(this.surroundings, node, at, y);
    if (!this.#mustTake(strip) || y + line.height <= this.region.height || !this.surroundings.floats.length)
      return line;
    // The floats leave no space for even a single line, so this line ignores them all. The following lines still avoid
    // the floats of this text, but not others: those of a header would block every page.
    const given = this.region.surroundings?.floats ?? [];
    const floats = this.surroundings.floats.filter((float) => float.reachesBack || !given.includes(float));
    this.surroundings = { ...this.surroundings, floats };
    return this.tools.paragraphs.lineAt(node, at, this.region.width);
  }

  #lineAmong(surroundings: PageSurroundings, node: ParagraphNode, at: number, y: number): Line {
    const { paragraphs } = this.tools;
    const { width } = this.region;
    const line = paragraphs.lineAt(node, at, width);
    if (!surroundings.floats.length) return line;
    const obstacles = new Obstacles(surroundings, width);
    return obstacles.overlaps(y, line.height)
      ? breakLineAroundFloats(paragraphs.read(node), at, y, width, obstacles)
      : line;
  }

  /** Returns the line with an anchor, or `undefined` if it doesn't fit in the region. */
  #findAnchor(
    anchor: FloatAnchor,
    start: ParagraphStart,
    around: PageSurroundings,
  ): (FloatAnchorLine & { strip: number }) | undefined {
    for (let { at, y, strip } = start; ; strip++) {
      const line = this.#lineAmong(around, start.node, at, y);
      const { height, leading, to, endedBy } = line;
      if (y + height - leading > this.region.height && !this.#mustTake(strip)) return undefined;
      if (holds(line, anchor)) return { ...toAnchorLine(line, anchor, y), strip };
      if (this.region.isColumn && (endedBy === "page" || endedBy === "column")) return undefined;
      at = to;
      y += height;
    }
  }

  #mustTake(strip: number): boolean {
    return strip === 0 && !this.region.mayStayEmpty;
  }

  #place(float: Float, paragraphY: number, line: FloatAnchorLine): PlacedFloat {
    const { width, cellDepth, surroundings } = this.region;
    // Floats can only be outside their cell in older files.
    const isInCell = cellDepth !== undefined;
    const staysInCell = isInCell && !(float.leavesCell && this.tools.changes.compatibility.mode < 15);
    return (
      surroundings?.floats.find(({ layout, reachesBack }) => reachesBack && layout.node === float.node) ??
      placeFloat(float, { width, isInCell, staysInCell, paragraphY, line }, this.surroundings)
    );
  }

  /**
   * Whether a float fits. If it moves with its text, it can extend into the bottom margin only if it is a picture with
   * text next to it.
   */
  #fits({ layout, obstacle, followsText }: PlacedFloat): boolean {
    const { y, page, deferred } = this.surroundings;
    if (deferred?.has(layout.node)) return false;
    if (!obstacle || !followsText) return true;
    const mayHang = obstacle.sides !== "none" && !obstacle.isSolid && !this.region.cellDepth;
    const bottom = layout.y + layout.height;
    return bottom <= y + this.region.height + 1 || (mayHang && bottom < page.y + page.height - 1);
  }

  #with(float: PlacedFloat): PageSurroundings {
    return { ...this.surroundings, floats: [...this.surroundings.floats, float] };
  }
}

/** Whether an anchor is in a line, assuming that it isn't in any previous line. */
function holds({ to, isLast }: Line, { at }: FloatAnchor): boolean {
  return at < to || isLast;
}

function toAnchorLine({ x, width, height, from, pieces }: Line, anchor: FloatAnchor, y: number): FloatAnchorLine {
  const behind = pieces.find(({ node }) => node?.prevSibling === anchor.node);
  return { y, height, characterX: x + (behind?.x ?? (anchor.at === from ? 0 : width)) };
}
