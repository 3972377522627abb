import { spawnSync } from "node:child_process";
import { accessSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { readPackage } from "@zorvy/core-contracts";
import { namespaceByPrefix, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { findPackageFaults } from "./common/findPackageFaults.ts";
import { findUnopenableFiles } from "./common/findUnopenableFiles.ts";

/** The rules for validating a kind of file. */
interface FileKind {
  names: RegExp;
  /** The schemas of the validated parts, by the prefix of their root elements. */
  schemas: Record<string, string>;
  /** The elements and attributes of the standard. Programs may ignore all others. */
  standard: RegExp;
  findFaults?: typeof findPackageFaults;
}

const kinds: FileKind[] = [
  { names: /\.docx$/i, schemas: { w: "wml" }, standard: /^(w|m|r|wp|xml):|^[^:]*$/ },
  {
    names: /\.xlsx$/i,
    schemas: { a: "dml-main", s: "sml", xdr: "dml-spreadsheetDrawing", c: "dml-chart" },
    standard: /^(s|a|c|xdr|r):(?!extLst)|^[^:]*$/,
    findFaults: findPackageFaults,
  },
];

/**
 * Reports saved files with more errors than their originals: valid ORIGINALS SAVED SCHEMAS. A part must not have schema
 * errors that the original hasn't, and LibreOffice must open every file that it could open before. Requires xmllint and
 * soffice.
 */
export default async function validateSavedFiles([originals, saved, schemas]: string[]): Promise<void> {
  if (!originals || !saved || !schemas) throw new Error("usage: npm run corpus -- valid ORIGINALS SAVED SCHEMAS");
  let files = 0;
  let complaints = 0;
  for (const kind of kinds) {
    const names = readdirSync(saved).filter((name) => kind.names.test(name));
    files += names.length;
    for await (const complaint of findComplaints(kind, names, originals, saved, schemas)) {
      complaints++;
      console.log(complaint);
    }
  }
  console.log(`${files} files, ${complaints} complaints`);
  if (complaints) process.exitCode = 1;
}

async function* findComplaints(kind: FileKind, names: string[], originals: string, saved: string, schemas: string) {
  const folder = mkdtempSync(join(tmpdir(), "zorvy-valid-"));
  const schema = writeSchema(kind, folder, schemas);
  for (const name of names) {
    const errors = await findErrors(kind, join(saved, name), schema, folder);
    const known = errors.length ? await findErrors(kind, join(originals, name), schema, folder) : errors;
    const fresh = errors.filter((error) => !known.some((old) => isAlike(error, old)));
    for (const text of new Set(fresh.map(({ text }) => text))) yield `invalid  ${name}: ${text}`;
  }
  rmSync(folder, { recursive: true });
  const unopened = await findUnopenableFiles(saved, names);
  const neverOpened = await findUnopenableFiles(originals, [...unopened.keys()]);
  for (const [name, failure] of unopened) if (!neverOpened.has(name)) yield `unopened ${name}: LibreOffice ${failure}`;
}

/** Writes a schema that combines the public ones. They lack the location of the `xml:` attributes' schema. */
function writeSchema(kind: FileKind, folder: string, schemas: string): string {
  const xsd = 'xmlns="http://www.w3.org/2001/XMLSchema"';
  const xml = "http://www.w3.org/XML/1998/namespace";
  writeFileSync(join(folder, "xml.xsd"), `<schema ${xsd} targetNamespace="${xml}"><attribute name="space"/></schema>`);
  let imports = `<import namespace="${xml}" schemaLocation="xml.xsd"/>`;
  for (const [prefix, name] of Object.entries(kind.schemas)) {
    const location = pathToFileURL(resolve(schemas, `iso-29500/${name}.xsd`));
    // Without the schema, a file and its original would give the same error and so pass.
    accessSync(location);
    imports += `<import namespace="${namespaceByPrefix.get(prefix)}" schemaLocation="${location}"/>`;
  }
  writeFileSync(join(folder, "all.xsd"), `<schema ${xsd}>${imports}</schema>`);
  return join(folder, "all.xsd");
}

interface FileError {
  /** The message without its position. */
  text: string;
  part?: string;
}

/** xmllint ignores everything after a misplaced element, so fixing one may reveal another. */
function isAlike(error: FileError, old: FileError): boolean {
  const isMisplaced = ({ text }: FileError) => text.includes("This element is not expected");
  return error.text === old.text || (error.part === old.part && isMisplaced(error) && isMisplaced(old));
}

/** Returns each kind of error once per part. */
async function findErrors(kind: FileKind, path: string, schema: string, folder: string): Promise<FileError[]> {
  const transformer = new OoxmlTransformer();
  const read = await readPackage(readFileSync(path), transformer, () => ({ t_: "embedded", contents: "" }));
  if (!read.ok) return [{ text: "unreadable" }];
  const parts = Object.entries(read.payload).filter(([, { t_ }]) => t_.split(":")[0]! in kind.schemas);
  const files = parts.map(([, part], index) => {
    writeFileSync(
      join(folder, `${index}.xml`),
      transformer.parseOOJSON(withoutExtensions(part as OOJSON, kind.standard)),
    );
    return join(folder, `${index}.xml`);
  });
  const { stderr } = spawnSync("xmllint", ["--noout", "--schema", schema, ...files], {
    encoding: "utf8",
    maxBuffer: 2 ** 30,
  });
  if (stderr.includes("failed to compile")) throw new Error(stderr);
  const errors = new Map<string, FileError>();
  for (const [, index, error] of stderr.matchAll(/(\d+)\.xml:.*validity error : (.*?)(?: Expected is.*)?$/gm)) {
    const text = error!.replace(/\{http[^}]*\}/g, "");
    errors.set(index + text, { text, part: parts[Number(index)]![0] });
  }
  return [...errors.values(), ...Array.from(kind.findFaults?.(read.payload) ?? [], (text) => ({ text }))];
}

function withoutExtensions({ c_: children, ...element }: OOJSON, standard: RegExp): OOJSON {
  const own = Object.fromEntries(Object.entries(element).filter(([name]) => standard.test(name)));
  const kept = children?.filter(({ t_ }) => standard.test(t_) || t_ === "a:graphic");
  // The content of a drawing has separate schemas.
  return {
    ...own,
    c_: kept?.map((child) => (child.t_ === "a:graphic" ? emptyGraphic : withoutExtensions(child, standard))),
  } as OOJSON;
}

const emptyGraphic = { t_: "a:graphic", c_: [{ t_: "a:graphicData", uri: "none" }] } as OOJSON;
