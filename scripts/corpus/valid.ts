import { spawnSync } from "node:child_process";
import { accessSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { readPackage } from "@zorvy/core-contracts";
import { namespaceByPrefix, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { findDocuments } from "./common/findDocuments.ts";
import { findUnopened } from "./common/findUnopened.ts";

/** The namespaces of the standard. A reader may pass over all others. */
const standard = /^(w|m|r|wp|xml):|^[^:]*$/;

/**
 * Names the saved documents that are worse than their originals: valid ORIGINALS SAVED SCHEMAS. No part may break a rule of the
 * public schemas that the original kept, and LibreOffice has to open whatever it opened before. Needs xmllint and soffice.
 */
export default async function valid([originals, saved, schemas]: string[]): Promise<void> {
  if (!originals || !saved || !schemas) throw new Error("usage: npm run corpus -- valid ORIGINALS SAVED SCHEMAS");
  const folder = mkdtempSync(join(tmpdir(), "zorvy-valid-"));
  const names = findDocuments(saved, []);
  const schema = writeSchema(folder, schemas);
  const complaints: string[] = [];
  for (const name of names) {
    const errors = await findErrors(join(saved, name), schema, folder);
    const known = errors.size ? await findErrors(join(originals, name), schema, folder) : errors;
    for (const error of errors) if (!known.has(error)) complaints.push(`invalid  ${name}: ${error}`);
  }
  rmSync(folder, { recursive: true });
  const unopened = await findUnopened(saved, names);
  const neverOpened = await findUnopened(originals, [...unopened.keys()]);
  for (const [name, failure] of unopened) {
    if (!neverOpened.has(name)) complaints.push(`unopened ${name}: LibreOffice ${failure}`);
  }
  console.log([...complaints, `${names.length} files, ${complaints.length} complaints`].join("\n"));
  if (complaints.length) process.exitCode = 1;
}

/** The published schema doesn't say where the attributes of XML itself are declared. */
function writeSchema(folder: string, schemas: string): string {
  const xsd = 'xmlns="http://www.w3.org/2001/XMLSchema"';
  const xml = "http://www.w3.org/XML/1998/namespace";
  const wml = pathToFileURL(resolve(schemas, "iso-29500/wml.xsd"));
  // Without the schema a file and its original would draw the same complaint, and so pass.
  accessSync(wml);
  writeFileSync(join(folder, "xml.xsd"), `<schema ${xsd} targetNamespace="${xml}"><attribute name="space"/></schema>`);
  const imports = `<import namespace="${xml}" schemaLocation="xml.xsd"/><import namespace="${namespaceByPrefix.get("w")}" schemaLocation="${wml}"/>`;
  writeFileSync(join(folder, "all.xsd"), `<schema ${xsd}>${imports}</schema>`);
  return join(folder, "all.xsd");
}

/** Each kind of error once, without its place. */
async function findErrors(path: string, schema: string, folder: string): Promise<Set<string>> {
  const transformer = new OoxmlTransformer();
  const read = await readPackage(readFileSync(path), transformer, () => ({ t_: "embedded", contents: "" }));
  if (!read.ok) return new Set(["unreadable"]);
  const parts = (Object.values(read.payload) as OOJSON[]).filter(({ t_ }) => t_.startsWith("w:"));
  const files = parts.map((part, index) => {
    writeFileSync(join(folder, `${index}.xml`), transformer.parseOOJSON(withoutExtensions(part)));
    return join(folder, `${index}.xml`);
  });
  const { stderr } = spawnSync("xmllint", ["--noout", "--schema", schema, ...files], {
    encoding: "utf8",
    maxBuffer: 2 ** 30,
  });
  if (stderr.includes("failed to compile")) throw new Error(stderr);
  const errors = [...stderr.matchAll(/validity error : (.*?)(?: Expected is.*)?$/gm)];
  return new Set(errors.map(([, error]) => error!.replace(/\{http[^}]*\}/g, "")));
}

function withoutExtensions({ c_: children, ...element }: OOJSON): OOJSON {
  const own = Object.fromEntries(Object.entries(element).filter(([name]) => standard.test(name)));
  const kept = children?.filter(({ t_ }) => standard.test(t_) || t_ === "a:graphic");
  // What a drawing shows has schemas of its own.
  return {
    ...own,
    c_: kept?.map((child) => (child.t_ === "a:graphic" ? emptyGraphic : withoutExtensions(child))),
  } as OOJSON;
}

const emptyGraphic = { t_: "a:graphic", c_: [{ t_: "a:graphicData", uri: "none" }] } as OOJSON;
