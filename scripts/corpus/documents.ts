import { isPackageStub, type PackageSnapshot } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { type DocumentNode, readChunk, TextDocumentStructure, writeChunk, ZizoveModel } from "@zorvy/zizove";
import { difference, documentSpelling } from "./common/difference.ts";
import { rewriteEach } from "./common/rewriteEach.ts";

/**
 * Opens and saves every text document of a folder like the application: documents FROM TO [edited]. Reports documents
 * that can't be read, and parts whose meaning has changed. With "edited", all parts in the model are written again, as
 * after a change.
 */
export default async function rewriteDocuments([from, to, mode]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- documents FROM TO [edited]");
  await rewriteEach(from, to, /\.docx$/i, (source) => {
    const snapshot = save(source, open(source), mode === "edited");
    return { snapshot, changes: changesBetween(source, snapshot) };
  });
}

/** Reads a document in a plain model, and returns it in the form that the worker sends to the renderer. */
function open(source: PackageSnapshot): string {
  return new ZizoveModel({ reactive: false }).run(() => {
    const structure = new TextDocumentStructure();
    structure.init(source);
    return JSON.stringify(writeChunk(structure.toDocumentModel()));
  });
}

/** Creates the document from the result of `open`, as the renderer does, and returns the saved package. */
function save(source: PackageSnapshot, chunk: string, isEdited: boolean): PackageSnapshot {
  return new ZizoveModel().run(() => {
    const structure = new TextDocumentStructure();
    structure.init(source);
    const document = readChunk(JSON.parse(chunk)) as DocumentNode;
    if (isEdited) document.isAsRead = () => false;
    structure.updateFromDocumentModel(document);
    return structure.deserialize("main.json")["main.json"] as PackageSnapshot;
  });
}

function changesBetween(before: PackageSnapshot, after: PackageSnapshot): string[] {
  const changes: string[] = [];
  for (const [path, value] of Object.entries(before)) {
    const written = after[path];
    if (written === value || isPackageStub(value) || path === "[Content_Types].xml") continue;
    if (!written) changes.push(`${path}: gone`);
    else {
      const change = difference(asWritten(value as OOJSON), asWritten(written as OOJSON), documentSpelling);
      if (change) changes.push(`${path}: ${change}`);
    }
  }
  return changes;
}

const notes = new Set(["w:lastRenderedPageBreak", "w:proofState", "w:activeWritingStyle"]);

/**
 * Returns an element tree in the form that the program writes: with a separate run for each item, and without data that
 * only other programs use, white space attributes and lists of ignorable namespaces.
 */
function asWritten({ "mc:Ignorable": _, "xml:space": __, ...element }: OOJSON): OOJSON {
  const children: OOJSON[] = [];
  for (const child of element.c_ ?? []) {
    if (notes.has(child.t_)) continue;
    const written = asWritten(child);
    const inner = written.c_ ?? [];
    if (child.t_ !== "w:r") children.push(written);
    else {
      const properties = inner.filter(({ t_, c_ }) => t_ === "w:rPr" && c_?.length);
      for (const part of inner) if (part.t_ !== "w:rPr") children.push({ ...written, c_: [...properties, part] });
    }
  }
  return { ...element, c_: children } as OOJSON;
}
