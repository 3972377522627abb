import * as v from "valibot";

/** Whether a document has unsaved changes. */
export enum DirtyState {
  DIRTY = -1,
  CLEAN = 1,
}

export enum FileInfoKind {
  DIRTY = 0,
  NAME = 1,
}

/** A change of the file's name or state. */
export const fileInfo = v.variant("infoType", [
  v.object({ infoType: v.literal(FileInfoKind.DIRTY), isDirty: v.boolean() }),
  v.object({ infoType: v.literal(FileInfoKind.NAME), filename: v.string() }),
]);

/** The stages of a renderer's startup until the document can be edited. */
const pageMarks = [
  "bootstrapStart",
  "openFileStart",
  "snapshotTransferStart",
  "snapshotDecodeStart",
  "snapshotDecoded",
  "snapshotReceived",
  "documentConverted",
  "documentSerialized",
  "spreadsheetModelReady",
  "editorReady",
  "editorReadyReportSent",
  "domInteractive",
  "domContentLoaded",
  "loadEventEnd",
  "firstPaint",
  "firstContentfulPaint",
] as const;
export type PageMark = (typeof pageMarks)[number];

const time = v.pipe(v.number(), v.finite(), v.minValue(0));

/** The times of the renderer's startup stages, in milliseconds since its time origin. */
export const openingMeasurements = v.object({
  timeOriginMs: time,
  marks: v.strictObject({
    navigationStart: v.literal(0),
    ...v.entriesFromList(pageMarks, v.optional(time)),
  }),
});
export type OpeningMeasurements = v.InferOutput<typeof openingMeasurements>;
