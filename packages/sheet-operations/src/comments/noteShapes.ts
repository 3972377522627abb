import { type CellPath, MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { clamp, isEqual } from "@zorvy/utils";
import { cloneFrom, cloneFromPart, createFromObject, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { moveNoteShape, noteCellOf } from "../following/adjustAnchors.ts";
import { EditedField } from "../following/EditedField.ts";
import { allocateShapeId } from "./shapeIds.ts";

export type ShapeNode = PartNode<"v:CT_Shape">;

const TEXT_BOX = {
  id: "_x0000_t202",
  coordsize: "21600,21600",
  spt: 202,
  path: "m,l,21600r21600,l21600,xe",
  stroke: { joinstyle: "miter" },
  pathElement: { gradientshapeok: true, connecttype: "rect" },
};

/**
 * Returns the shape that shows the note of a cell. Shapes of an unsupported kind, such as rounded ones, are raw XML
 * elements.
 */
export function noteShapeAt(context: InstructionContext, [sheet, row, col]: CellPath): EditedField | undefined {
  const drawing = drawingOf(context, sheet);
  const index = drawing.value.shapes.findIndex(
    ({ clientData: data }) => data?.ObjectType === "Note" && data.row?.v_ === row && data.column?.v_ === col,
  );
  if (index >= 0) return drawing.at("shapes", index);
  return drawing.each("unsupported_.children_.*").find((shape) => isEqual(noteCellOf(shape), [row, col]));
}

/**
 * Copies the shape of a cell's note, so that another note can have the same formatting. Returns `undefined` for a shape
 * of an unsupported kind.
 */
export function copyNoteShape(context: InstructionContext, cell: CellPath): ShapeNode | undefined {
  const shape = noteShapeAt(context, cell);
  if (shape?.path.at(-2) !== "shapes") return undefined;
  return cloneFromPart(drawingOf(context, cell[0]).value.part_, "v:CT_Shape", shape.value);
}

/** Adds the shape for the note of a cell: a copy of `original`, or a default one. */
export function addNoteShape(context: InstructionContext, cell: CellPath, original = newNoteShape(cell)): void {
  const drawing = drawingOf(context, cell[0]);
  const shape = cloneFrom(original, newFieldsOn(context, cell[0]));
  const index = context.append([...drawing.path, "shapes"], shape);
  moveNoteShape(drawing.at("shapes", index), cell);
}

/** Moves the shape of a note to a cell of another sheet. */
export function moveNoteShapeToSheet(context: InstructionContext, shape: EditedField, cell: CellPath): void {
  const fields = Object.entries(newFieldsOn(context, cell[0]));
  const carried = shape.moveTo(cell[0]);
  for (const [name, value] of fields) carried.at(name).adapt(value);
  moveNoteShape(carried, cell);
}

/** Returns the fields that differ on each sheet. Adds the shape type that they refer to if it is missing. */
function newFieldsOn(context: InstructionContext, sheet: number) {
  const drawing = drawingOf(context, sheet);
  const id = allocateShapeId(context, sheet);
  if (!drawing.value.shapetypes.some(({ id }) => id === TEXT_BOX.id))
    context.append([...drawing.path, "shapetypes"], TEXT_BOX);
  return { id, spid: undefined, type: `#${TEXT_BOX.id}` };
}

function drawingOf(context: InstructionContext, sheet: number): EditedField<PartNode<"v:CT_Part">> {
  return new EditedField(context, ["worksheet", sheet, "legacyDrawing", "vml"]);
}

function newNoteShape([, row, col]: CellPath): ShapeNode {
  const [top, left] = [clamp(row - 1, 0, MAX_ROWS - 5), Math.min(col + 1, MAX_COLUMNS - 4)];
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
