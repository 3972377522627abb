/*
 * Turns the form of a compressed update back into its plain payload, by unpacking the gzipped JSON
 * of the main bundle and of each listed range.
 */
import type { UpdatePayload } from "../routes/inputs.ts";

/** Returns the payload of a compressed update. */
export async function readCompressedUpdate(form: FormData): Promise<UpdatePayload> {
  const { compressedRanges, ...payload } = JSON.parse(form.get("data") as string);
  const ranges = (compressedRanges ?? []) as string[];
  // The position in the list links a range to its form field: the second range is in
  // "rangeBundle1".
  const entries = ranges.map(async (range, index) => [
    range,
    await decompressJson(form.get(`rangeBundle${index}`) as Blob),
  ]);
  return {
    ...payload,
    bundle: await decompressJson(form.get("bundle") as Blob),
    ...(ranges.length && { rangeBundles: Object.fromEntries(await Promise.all(entries)) }),
  };
}

export function decompressJson(blob: Blob): Promise<any> {
  return new Response(blob.stream().pipeThrough(new DecompressionStream("gzip"))).json();
}
