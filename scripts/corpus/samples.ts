import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { encodePackage, writePackage } from "@zorvy/core-contracts";
import { generateDocument } from "@zorvy/document-editor/testing";
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";

/** Creates text documents with content that is rare in real ones, for the other checks: samples COUNT TO. */
export default async function createSampleDocuments([count, to]: string[]): Promise<void> {
  if (!Number(count) || !to) throw new Error("usage: npm run corpus -- samples COUNT TO");
  mkdirSync(to, { recursive: true });
  for (let seed = 1; seed <= Number(count); seed++) {
    const parts = encodePackage(await generateDocument(seed), new OoxmlTransformer());
    writeFileSync(join(to, `sample-${seed}.docx`), Buffer.concat([...writePackage(parts, () => undefined)]));
  }
}
