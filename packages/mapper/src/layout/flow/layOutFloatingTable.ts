import type { TableNode } from "@zorvy/zizove";
import { moveFloat } from "../floats/Float.ts";
import { type BlockFloat, createAxisPosition, FRAME_DEPTH } from "./BlockFloat.ts";
import { startOfBlock } from "./FlowPosition.ts";
import type { FlowRegion, FlowTools } from "./FlowTools.ts";

/**
 * Maximum nesting depth of floating tables. A table that is too long to float is laid out twice, as are all floating
 * tables in it.
 */
const MAX_DEPTH = 2;

/**
 * Lays out a floating table at `y` in its region. Returns `undefined` if the table doesn't float, or if it must be
 * divided. It is then part of the text, so that it can continue on the next page.
 */
export function layOutFloatingTable(
  tools: FlowTools,
  node: TableNode,
  y: number,
  region: FlowRegion,
): BlockFloat | undefined {
  const { position } = node;
  const { cellDepth, surroundings } = region;
  if (!position || (cellDepth ?? 0) > MAX_DEPTH) return undefined;
  const { horzAnchor = "text", vertAnchor = "margin", tblpX = 0, tblpY = 0, tblpXSpec, tblpYSpec } = position;
  const vertical = createAxisPosition(vertAnchor, tblpY, tblpYSpec);
  const height =
    vertical.relativeFrom && surroundings && !cellDepth ? surroundings.body.height : region.height - y - tblpY;
  const filled = tools.fill(startOfBlock(node), { width: region.width, height, cellDepth, lastBlock: node });
  const [table] = filled.blocks;
  if (!table || filled.rest || table.height > height) return undefined;

  const { overhang } = tools.tables.geometryOf(node, region);
  const { leftFromText = 0, topFromText = 0, rightFromText = 0, bottomFromText = 0 } = position;
  const size = { width: table.width, height: table.height };
  return {
    ...size,
    last: node,
    node,
    horizontal: createAxisPosition(horzAnchor, tblpX - overhang, tblpXSpec),
    vertical,
    wrap: { sides: "bothSides", left: leftFromText, top: topFromText, right: rightFromText, bottom: bottomFromText },
    depth: FRAME_DEPTH,
    avoidsOthers: true,
    content: { ...size, x: 0, y: 0, blocks: [{ ...table, x: 0 }] },
    inner: filled.floats.map((float) => moveFloat(float, -table.x, 0)),
  };
}
