import { type CellPath, MAX_COLUMNS, MAX_ROWS, ShiftAxis } from "@zorvy/ranges";
import { cloneFrom, createFromObject, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../InstructionContext.ts";
import { moveCorners } from "../references/followAnchors.ts";
import { Site } from "../references/Site.ts";
import { takeShapeId } from "./shapeIds.ts";

export type ShapeNode = PartNode<"v:CT_Shape">;

const TEXT_BOX = {
  id: "_x0000_t202",
  coordsize: "21600,21600",
  spt: 202,
  path: "m,l,21600r21600,l21600,xe",
  stroke: { joinstyle: "miter" },
  pathElement: { gradientshapeok: true, connecttype: "rect" },
};

/** The box that shows the note of a cell. */
export function noteShapeAt(context: InstructionContext, [sheet, row, col]: CellPath): Site<ShapeNode> | undefined {
  const index = context
    .worksheet(sheet)
    .legacyDrawing.vml.shapes.findIndex(
      ({ clientData: data }) => data?.ObjectType === "Note" && data.row?.v_ === row && data.column?.v_ === col,
    );
  return index < 0 ? undefined : drawingOf(context, sheet).at("shapes", index);
}

/** Gives a cell a box for its note: one that looks like another note's, or else the usual one. */
export function addNoteShape(context: InstructionContext, cell: CellPath, original = newNoteShape(cell)): void {
  const drawing = drawingOf(context, cell[0]);
  const id = takeShapeId(context, cell[0]);
  if (!drawing.value.shapetypes.some(({ id }) => id === TEXT_BOX.id))
    context.append([...drawing.path, "shapetypes"], TEXT_BOX);
  const shape = cloneFrom(original, { id, spid: undefined, type: `#${TEXT_BOX.id}` });
  const index = context.append([...drawing.path, "shapes"], shape);
  moveNoteShape(drawing.at("shapes", index), cell);
}

/** Gives a box to another cell of its sheet, from which it is as far as it was from its own. */
export function moveNoteShape(shape: Site<ShapeNode>, [, row, col]: CellPath): void {
  const data = shape.value.clientData!;
  const corners = data.anchor?.v_.split(",").map(Number) ?? [];
  if (corners.length === 8 && corners.every(Number.isInteger)) {
    const next = moveCorners(
      moveCorners(corners, ShiftAxis.Y, row - data.row!.v_!),
      ShiftAxis.X,
      col - data.column!.v_!,
    );
    shape.at("clientData", "anchor", "v_").set(next.join(", "));
  }
  shape.at("clientData", "row", "v_").set(row);
  shape.at("clientData", "column", "v_").set(col);
}

function drawingOf(context: InstructionContext, sheet: number): Site<PartNode<"v:CT_Part">> {
  return new Site(context, ["worksheet", sheet, "legacyDrawing", "vml"]);
}

function newNoteShape([, row, col]: CellPath): ShapeNode {
  const [top, left] = [Math.min(Math.max(row - 1, 0), MAX_ROWS - 5), Math.min(col + 1, MAX_COLUMNS - 4)];
  return createFromObject("v:CT_Shape", {
    style: "position:absolute;margin-left:60pt;margin-top:2pt;width:144pt;height:60pt;z-index:1;visibility:hidden",
    fillcolor: "#f2f3cb",
    strokecolor: "#81835a",
    insetmode: "auto",
    fill: { color2: "#fefefb", type: "gradient", fill: { ext: "view", type: "gradientUnscaled" } },
    shadow: { on: true, color: "silver", opacity: "0.5", obscured: true },
    pathElement: { connecttype: "none" },
    clientData: {
      ObjectType: "Note",
      moveWithCells: {},
      sizeWithCells: {},
      anchor: { v_: [left, 15, top, 2, left + 3, 15, top + 4, 2].join(", ") },
      autoFill: { v_: false },
      row: { v_: row },
      column: { v_: col },
    },
  });
}
