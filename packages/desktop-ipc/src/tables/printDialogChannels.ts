import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";

export const MAX_COPIES = 999;

const count = v.pipe(v.number(), v.safeInteger(), v.minValue(1));

const printOffer = v.object({
  /** The name of the document. */
  title: v.string(),
  /** The default printer is first. */
  printers: v.array(v.object({ name: v.string(), state: v.picklist(["ready", "paused", "refusing"]) })),
  pageCount: count,
  /** Labels for the choice between actual size and shrinking. */
  labels: v.object({ title: v.string(), actualSize: v.string(), shrinkToFit: v.string(), notice: v.string() }),
});
/** The document to print, and the available printers. */
export type PrintOffer = v.InferOutput<typeof printOffer>;

const printChoice = v.object({
  printer: v.string(),
  copies: v.pipe(count, v.maxValue(MAX_COPIES)),
  /** First and last pages, counted from 1, in ascending order and without overlaps. */
  ranges: v.pipe(v.array(v.tuple([count, count])), v.nonEmpty()),
  sides: v.picklist(["one-sided", "two-sided-long-edge", "two-sided-short-edge"]),
  sizing: v.picklist(["actualSize", "shrinkToFit"]),
});
/** The user's print settings. */
export type PrintChoice = v.InferOutput<typeof printChoice>;

/** The endpoints between the print dialog and the print helper, which is the main process of its window. */
export const printDialogChannels = () => ({
  GetOffer: defineEndpoint("print-dialog:get-offer", "main", { response: printOffer }),
  /** Reports that the dialog is visible. */
  Shown: defineEndpoint("print-dialog:shown", "main"),
  /** Closes the dialog. `null` cancels. */
  Answer: defineEndpoint("print-dialog:answer", "main", { request: v.nullable(printChoice) }),
});
