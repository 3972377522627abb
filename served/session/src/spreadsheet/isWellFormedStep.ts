/*
 * Checks the shape of an instruction at run time, since one that was parsed from JSON has its type
 * only by assertion. Small schemas for numbers, paths and cut data are combined into one variant
 * per operation, and the field `t` decides which of them applies.
 */
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import * as v from "valibot";

/**
 * Negative numbers pass: whole columns, for one, have a negative row in their path.
 */
const whole = v.pipe(v.number(), v.integer());
/**
 * The sheet, then top, left, bottom and right. A4:B4 on the first sheet is [0, 3, 0, 3, 1]; a path
 * of four or six numbers fails.
 */
const range = v.strictTuple([whole, whole, whole, whole, whole]);
/**
 * A path of any length to an element of the workbook, which may mix indexes with names such as
 * "definedNames".
 */
const place = v.array(v.union([v.string(), v.number()]));
const cut = v.object({ srcPath: range, dstPath: range });
const merges = v.optional(v.array(v.object({ ref: v.string(), index: v.optional(whole) })));

const common = {
  sIds: v.optional(v.array(v.string())),
};
const onSheets = { ...common, path: v.strictTuple([whole]) };
const onCells = { ...common, path: range };
const shift = {
  ...onCells,
  md: v.enum(ShiftAxis),
  cols: v.optional(v.array(v.object({ min: whole, max: whole }))),
  options: v.optional(
    v.object({
      mergedUpdated: v.optional(
        v.array(v.object({ oldRef: v.nullable(v.string()), ref: v.nullable(v.string()), index: v.optional(whole) })),
      ),
      rowsColumnsMoveData: v.optional(cut),
    }),
  ),
};
/**
 * Pairs of a property's name and its value, which may be anything here.
 */
const lines = { ...onCells, props: v.array(v.strictTuple([v.string(), v.any()])) };

/**
 * An unknown `t` fails. Fields that aren't listed, such as `content`, don't make `v.object` fail,
 * so a new field with a fixed type has to be added here to be checked.
 */
const step: v.GenericSchema = v.variant("t", [
  v.object({ ...common, t: v.literal(SheetOp.UpdateElement), path: place, prop: v.union([v.string(), v.number()]) }),
  v.object({ ...common, t: v.literal(SheetOp.InsertElement), path: place }),
  v.object({ ...common, t: v.literal(SheetOp.DeleteElement), path: place }),
  v.object({ ...common, t: v.literal(SheetOp.MoveElement), path: place, newPath: place }),
  v.object({
    ...onCells,
    t: v.literal(SheetOp.UpdateCells),
    cutOptions: v.optional(cut),
    cutBack: v.optional(cut),
    movedRows: v.optional(v.array(v.strictTuple([whole, whole]))),
    mergedCellsToInsert: merges,
    mergedCellsToDelete: merges,
  }),
  v.object({ ...shift, t: v.literal(SheetOp.InsertCells) }),
  v.object({ ...shift, t: v.literal(SheetOp.DeleteCells) }),
  v.object({ ...lines, t: v.literal(SheetOp.UpdateColumns) }),
  v.object({ ...lines, t: v.literal(SheetOp.UpdateRows) }),
  v.object({
    ...onSheets,
    t: v.literal(SheetOp.AddWorksheet),
    name: v.string(),
    copyIndex: v.optional(whole),
    rollbackData: v.optional(v.object({ sheetId: v.optional(whole), entry: v.optional(v.looseObject({})) })),
  }),
  v.object({ ...onSheets, t: v.literal(SheetOp.DeleteWorksheet) }),
  v.object({ ...onSheets, t: v.literal(SheetOp.MoveWorksheet), newId: whole }),
]);

/**
 * Whether all fields of an instruction except its content have the right types. The content is validated when it is
 * inserted.
 */
export function isWellFormedStep(instruction: EditInstruction): boolean {
  return v.is(step, instruction);
}
