import * as v from "valibot";

/** Whether a document has changes that aren't in its file. */
export enum DirtyState {
  DIRTY = -1,
  CLEAN = 1,
}

export enum FileInfoKind {
  DIRTY = 0,
  NAME = 1,
}

export const fileInfo = v.variant("infoType", [
  v.object({ infoType: v.literal(FileInfoKind.DIRTY), isDirty: v.boolean() }),
  v.object({ infoType: v.literal(FileInfoKind.NAME), filename: v.string() }),
]);
/** News about a window's file. */
export type FileInfo = v.InferOutput<typeof fileInfo>;

/** When the page's milestones were reached, in milliseconds since its time origin. */
export const openingMeasurements = v.object({
  timeOriginMs: v.number(),
  marks: v.record(v.string(), v.number()),
});
export type OpeningMeasurements = v.InferOutput<typeof openingMeasurements>;
