/*
 * Checks that `ArchiveReader`, fflate and a front-to-back reader can read what `ArchiveWriter`
 * produces, and that `ArchiveReader` refuses bad input with the expected reason. The archives are
 * built in memory, by the writer or by `zipSync`. The cases with damaged entries patch single
 * bytes in copies of one small archive, so their offsets depend on its names and sizes.
 */
import { inflateRawSync } from "node:zlib";
import { unwrap } from "@zorvy/utils";
import { strToU8, unzipSync, zipSync } from "fflate";
import { describe, expect, it } from "vitest";
import { ArchiveReader } from "./ArchiveReader.ts";
import { ArchiveWriter } from "./ArchiveWriter.ts";
import { packPart } from "./PackedPart.ts";

const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes);
/**
 * Returns pairs instead of an object, so that comparisons also cover the order of the entries.
 */
const readAll = (bytes: Uint8Array) => {
  const archive = unwrap(ArchiveReader.open(bytes));
  return archive.entries.map((entry) => [entry.path, text(unwrap(archive.read(entry)))]);
};

it("reads written entries in the same order", () => {
  const long = "Привет, ".repeat(100_000);
  const writer = new ArchiveWriter();
  const pieces = [
    ...writer.add("[Content_Types].xml", [strToU8("<Types/>")]),
    ...writer.add("word/media/рисунок.png", [strToU8("png")]),
    ...writer.add("word/document.xml", [strToU8(long), new Uint8Array(), strToU8("end")]),
    ...writer.add("empty", []),
    ...writer.finish(),
  ];
  const bytes = Buffer.concat(pieces);
  // The long text alone takes 14 bytes × 100,000 = 1.4 MB in UTF-8, so this holds only if the
  // entry is compressed.
  expect(bytes.length).toBeLessThan(20_000);
  expect(readAll(bytes)).toEqual([
    ["[Content_Types].xml", "<Types/>"],
    ["word/media/рисунок.png", "png"],
    ["word/document.xml", `${long}end`],
    ["empty", ""],
  ]);
});

it("copies compressed entries from another archive and from a page", async () => {
  const long = Array.from({ length: 50_000 }, (_, index) => `Привет ${index}, `).join("");
  // The two entries take both branches of `copy`: the deflated one is passed on as it is, the
  // stored one is wrapped anew by `add`.
  const source = unwrap(ArchiveReader.open(zipSync({ long: strToU8(long), stored: [strToU8("png"), { level: 0 }] })));
  const writer = new ArchiveWriter();
  const pieces = [
    ...source.entries.flatMap((entry) => [...writer.copy(entry.path, unwrap(source.readPacked(entry)))]),
    ...writer.copy("packed", await packPart([strToU8(long), strToU8("end")])),
    ...writer.copy("empty", await packPart([])),
    ...writer.finish(),
  ];
  const expected = { long, stored: "png", packed: `${long}end`, empty: "" };
  expect(readAll(Buffer.concat(pieces))).toEqual(Object.entries(expected));
  // fflate must agree, or a mistake common to the writer and `ArchiveReader` could go unnoticed.
  expect(text(unzipSync(Buffer.concat(pieces)).packed!)).toBe(expected.packed);
});

/** Reads an archive sequentially, like programs that don't use the directory at its end. */
function readFrontToBack(archive: Buffer): [string, string][] {
  const entries: [string, string][] = [];
  for (let at = 0; archive.readUInt32LE(at) === 0x04034b50; ) {
    const [flags, method] = [archive.readUInt16LE(at + 6), archive.readUInt16LE(at + 8)];
    const start = at + 30 + archive.readUInt16LE(at + 26) + archive.readUInt16LE(at + 28);
    const path = text(archive.subarray(at + 30, at + 30 + archive.readUInt16LE(at + 26)));
    // Deflated data marks its own end; stored data doesn't.
    if (method !== 8) throw new Error(`nothing tells where ${path} ends`);
    const { buffer, engine } = inflateRawSync(archive.subarray(start), { info: true }) as unknown as Inflated;
    entries.push([path, text(buffer)]);
    // `bytesWritten` counts the compressed bytes that the engine consumed, not its output. Flag 8
    // announces a descriptor after the data: signature, checksum and two sizes, 4 bytes each.
    at = start + engine.bytesWritten + (flags & 8 ? 16 : 0);
  }
  return entries;
}

interface Inflated {
  buffer: Buffer;
  engine: { bytesWritten: number };
}

it("writes archives that can be read sequentially, including new pictures and those that another archive has stored", () => {
  const picture = "png".repeat(50_000);
  const source = unwrap(ArchiveReader.open(zipSync({ "old.png": [strToU8(picture), { level: 0 }] })));
  const writer = new ArchiveWriter();
  const pieces = [
    ...writer.copy("old.png", unwrap(source.readPacked(source.entries[0]!))),
    ...writer.add("new.png", [strToU8(picture), strToU8("end")]),
    ...writer.add("document.xml", [strToU8("<document/>")]),
    ...writer.finish(),
  ];
  expect(readFrontToBack(Buffer.concat(pieces))).toEqual([
    ["old.png", picture],
    ["new.png", `${picture}end`],
    ["document.xml", "<document/>"],
  ]);
});

it("reads archives of other programs", () => {
  const archive = zipSync({ "word/": new Uint8Array(), "xl\\book.xml": strToU8("a"), __proto__x: strToU8("b") });
  expect(readAll(Buffer.concat([archive]))).toEqual([
    ["xl/book.xml", "a"],
    ["__proto__x", "b"],
  ]);
});

describe("rejects", () => {
  const document = zipSync({ "a.xml": strToU8("a".repeat(100_000)), "b.xml": strToU8("b".repeat(1000)) });
  // The offset of the directory entry of `a.xml`: two entries of 46 bytes plus a 5-byte name
  // precede the end record of 22 bytes. Other name lengths or another file would shift the patches
  // below.
  const directory = document.length - 22 - 2 * (46 + 5);

  const changed = (at: number, value: number) => {
    const bytes = document.slice();
    bytes[at] = value;
    return bytes;
  };

  it.each([
    ["nothing", new Uint8Array(), "not-an-archive"],
    ["another kind of file", strToU8("%PDF-1.7 and so on, and on, and on"), "not-an-archive"],
    ["half an archive", document.subarray(0, -40), "not-an-archive"],
    ["an old office file", Uint8Array.of(0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1), "compound-file"],
    ["a path out of the archive", zipSync({ "word/./../../x": strToU8("") }), "unsafe-path"],
    ["a path from the root", zipSync({ "/x": strToU8("") }), "unsafe-path"],
    ["a path on a drive", zipSync({ "C:\\x": strToU8("") }), "unsafe-path"],
  ])("%s", (_, bytes, reason) => {
    expect(ArchiveReader.open(bytes)).toMatchObject({ ok: false, error: { reason } });
  });

  // In a directory entry, the flags are at 8, the method at 10, the checksum at 16 and the
  // declared size at 24. Clearing byte 26 turns 100,000 (0x0186a0) into 34,464, so `open` accepts
  // the archive and only inflating reveals the excess. Byte 40 is in the data of `a.xml`, which
  // starts at 30 + 5 = 35.
  it.each([
    ["an encrypted entry", changed(directory + 8, 1), undefined, "encrypted"],
    ["damaged data", changed(40, 0xff), undefined, "damaged"],
    ["other data than its checksum is of", changed(directory + 16, 0), undefined, "damaged"],
    ["an unknown method", changed(directory + 10, 99), undefined, "damaged"],
    ["a bomb that says it is small", changed(directory + 26, 0), 99_999, "too-large"],
  ])("%s", (_, bytes, limit, reason) => {
    const archive = unwrap(ArchiveReader.open(bytes, limit));
    const failure = { ok: false, error: { reason, path: "a.xml" } };
    // Data that was read ahead is verified by `read`.
    archive.readAhead(archive.entries[0]!);
    // `readPacked` must fail too: a failed `read` doesn't mark the entry as sound, so it is read
    // and verified again.
    expect([archive.read(archive.entries[0]!), archive.readPacked(archive.entries[0]!)]).toEqual([failure, failure]);
  });

  it("a long XML part that grows more than real ones, but not a picture", () => {
    // Zeros shrink about a thousandfold, so 200 times the compressed size stays below the 16 MiB
    // that any XML part may reach, and 20,000,000 bytes exceed that.
    const blank = new Uint8Array(20_000_000);
    const archive = unwrap(ArchiveReader.open(zipSync({ "document.xml": blank, "blank.bmp": blank })));
    const read = archive.entries.map((entry) => archive.read(entry));
    expect(read).toMatchObject([{ error: { reason: "too-large", path: "document.xml" } }, { ok: true }]);
  });

  it("entries that are too large together, but not an entry that is read repeatedly", () => {
    expect(ArchiveReader.open(document, 100_500)).toEqual({ ok: false, error: { reason: "too-large" } });
    // The true sizes, 101,000 bytes together, fail in `open`; the patched ones pass. Reading
    // `a.xml` leaves 500 bytes, too few for the 1000 of `b.xml`. Reading `a.xml` again first gives
    // back its 100,000.
    const archive = unwrap(ArchiveReader.open(changed(directory + 26, 0), 100_500));
    expect([0, 1, 0].map((index) => archive.read(archive.entries[index]!).ok)).toEqual([true, false, true]);
  });
});
