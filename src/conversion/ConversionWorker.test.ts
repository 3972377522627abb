/*
 * Tests the conversion worker from both sides: commands of the main process go to `run`, while
 * `connectPage` plays a renderer over a message channel. The worker keeps the file that was opened
 * last and serves renderers, assets and saves from it, so opening comes before the rest.
 * `readSource` fetches that file as a renderer does, and `capture` turns it into what a renderer
 * sends for saving. The worker and its temporary folder are new for each test, so no opened file
 * carries over to the next one.
 */
import { randomBytes } from "node:crypto";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { type EncodedPackage, encodePackage, packageSnapshot, packPart } from "@zorvy/core-contracts";
import {
  BinaryTransfer,
  type ConversionReply,
  type ConversionResult,
  decodeValue,
  MessageChannelPort,
  type OpenedDocument,
  type OpenedSpreadsheet,
} from "@zorvy/desktop-ipc";
import { setLocale } from "@zorvy/i18n";
import { type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { runToEnd, unwrap } from "@zorvy/utils";
import { SpreadsheetPackage, unpackWorkbook } from "@zorvy/workbook";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, strToU8, unzipSync, zipSync } from "fflate";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { ConversionWorker } from "./ConversionWorker.ts";

const { DOC, XLS } = DocumentKind;
let worker: ConversionWorker;
let folder: string;

beforeEach(() => {
  worker = new ConversionWorker();
  folder = mkdtempSync(join(tmpdir(), "conversion-"));
});
afterEach(() => {
  worker.detachPage();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

/** Creates a package of these parts. Missing standard parts are added. */
function makeFile(parts: Record<string, string>): Uint8Array {
  const main = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
  // The given parts come last, so a test can replace the standard ones by using their names. The
  // main part isn't added: a caller that leaves out `word/document.xml` gets a package that lacks
  // it.
  const entries = {
    "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
      <Override PartName="/word/document.xml" ContentType="${main}"/></Types>`,
    "_rels/.rels": `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
      <Relationship Id="r1" Target="word/document.xml"
        Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument"/></Relationships>`,
    ...parts,
  };
  return zipSync(Object.fromEntries(Object.entries(entries).map(([path, text]) => [path, strToU8(text)])));
}
const documentXml = `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body/></w:document>`;

/**
 * Without `data` and with an empty path, a new document is created. The cast at the end checks
 * nothing, so another result, such as `kind-mismatch`, is returned as it is.
 */
const open = async (input: object) => {
  const conversion = unwrap(await worker.run("open", { kind: DOC, path: "", ...input })) as ConversionResult;
  return conversion as Extract<ConversionResult, { type: "opened" }>;
};

/** Connects a renderer to the worker, and returns its functions and listeners. */
function connectPage() {
  // Both ends live in this process: `port1` belongs to the pretended renderer and `port2` to the
  // worker.
  const { port1, port2 } = new MessageChannel();
  const port = new MessageChannelPort(port1);
  const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
  // There is room for one waiting request, so a test must await an answer before it asks the same
  // page again.
  let hear = (_reply: ConversionReply) => {};
  port.on("message", (frame) => {
    const message = transfer.accept(frame);
    // A message can take several frames. Until it is complete, `accept` returns nothing to hear.
    if (message) hear(unwrap(message) as ConversionReply);
  });
  port.start();
  const [onLost, onOpeningEncoded] = [vi.fn(), vi.fn()];
  // Attaching detaches the previous page, so after another call of `connectPage` the earlier page
  // gets no more answers.
  worker.attachPage(new MessageChannelPort(port2), { onLost, onOpeningEncoded });
  const ask = async (method: string, input: unknown) => {
    // The promise sets `hear` at once, before the request is sent, so the reply can't arrive
    // unheard.
    const reply = new Promise<ConversionReply>((resolve) => (hear = resolve));
    await transfer.send({ id: 5, method, input });
    return (await reply).result;
  };
  return { ask, transfer, onLost, onOpeningEncoded };
}
/**
 * Connects a new page on each call. The context is returned with the parts because a transformer
 * needs it to encode them again.
 */
const readSource = async () => {
  const { source } = unwrap(await connectPage().ask("openDocument", null)) as OpenedDocument;
  const snapshot = packageSnapshot(source.parts.map(([path, value]) => [path, decodeValue(value)]));
  return { snapshot, context: source.context };
};

/** Returns what a renderer sends when an unchanged document is saved. */
async function capture(kind: DocumentKind): Promise<EncodedPackage> {
  if (kind === DOC) {
    const { snapshot, context } = await readSource();
    return encodePackage(snapshot, Object.assign(new OoxmlTransformer(), { ctx: context }));
  }
  const pieces = unwrap(await connectPage().ask("openSpreadsheet", null)) as OpenedSpreadsheet;
  const { model, source } = await runToEnd(unpackWorkbook(pieces));
  // The parts of a workbook are produced from its model. Those that can be iterated are packed
  // below, and the others are passed on as they are.
  const parts = Object.entries(runToEnd(new SpreadsheetPackage(model, source).fromModelDeferred(model)));
  return Object.fromEntries(
    await Promise.all(parts.map(async ([path, part]) => [path, Symbol.iterator in part ? await packPart(part) : part])),
  );
}

describe("a new document", () => {
  test("is complete and has its own id", async () => {
    const { documentId, contents } = await open({});
    // A new document was read from no file, so there are no contents to describe.
    expect(contents).toBeUndefined();
    const settings = (await readSource()).snapshot["word/settings.xml"] as OOJSON;
    expect(settings["mc:Ignorable"]).toBe("w15 qix");
    const id = { t_: "qix:docId", "qix:val": `{${documentId}}` };
    // The order counts as well: the document's own id must be the last child of the settings,
    // directly after `w15:docId`.
    expect(settings.c_!.slice(-2)).toMatchObject([{ t_: "w15:docId" }, id]);
    expect((await open({})).documentId).not.toBe(documentId);
  });

  test.each([
    ["ru", "ru-RU"],
    ["en", "en-US"],
    ["en-GB", "en-GB"],
    ["en-RU", "en-US"],
    ["tr", "tr-TR"],
    ["kk", "kk-KZ"],
  ])("created in %s has the language %s", async (locale, mark) => {
    // Set before opening, because a new document gets its language when it is created. The locale
    // is shared by the whole process, so it is put back even if the test fails.
    setLocale(locale);
    onTestFinished(() => setLocale("ru"));
    await open({});
    const parts = JSON.stringify((await readSource()).snapshot);
    const marks = parts.matchAll(/"t_":"w:(lang|themeFontLang)","w:val":"(.*?)"/g);
    // Comparing the whole sorted list also finds a surplus mark: exactly one `lang` and one
    // `themeFontLang` may exist. A region that isn't supported falls back, so `en-RU` gives
    // `en-US`.
    expect(Array.from(marks, ([, element, value]) => [element, value]).sort()).toEqual([
      ["lang", mark],
      ["themeFontLang", mark],
    ]);
  });

  test("lists the latent styles that every office program has", async () => {
    await open({});
    const { snapshot } = await readSource();
    const styles = (snapshot["word/styles.xml"] as OOJSON).c_!.find(({ t_ }) => t_ === "w:latentStyles")!;
    // The declared count is text in an attribute and must agree with the number of children. The
    // set of names below shows that none of the 376 is a duplicate.
    expect([styles["w:count"], styles.c_!.length]).toEqual(["376", 376]);
    const names = styles.c_!.map((style) => style["w:name"]);
    expect(new Set(names).size).toBe(376);
    expect(styles.c_![names.indexOf("heading 9")]).toEqual({
      t_: "w:lsdException",
      "w:name": "heading 9",
      "w:semiHidden": "1",
      "w:uiPriority": "9",
      "w:unhideWhenUsed": "1",
      "w:qFormat": "1",
    });
    // The position in the list matters too: `Revision` and the three styles after it stand between
    // the first and the second medium list of the same accent.
    expect(names.slice(names.indexOf("Medium List 1 Accent 1")).slice(0, 6)).toEqual([
      "Medium List 1 Accent 1",
      "Revision",
      "List Paragraph",
      "Quote",
      "Intense Quote",
      "Medium List 2 Accent 1",
    ]);
  });
});

// An empty id and one that contains a path give way to `fallbackId`. `replaceId` wins even over a
// valid id: `{a-1}` becomes `new`.
test.each([
  ["a valid id", "{a-1}", {}, "a-1"],
  ["an id without braces", "a-1", {}, "a-1"],
  ["an empty id", "", { fallbackId: "known" }, "known"],
  ["a path", "{../../other}", { fallbackId: "known" }, "known"],
  ["an id to replace", "{a-1}", { replaceId: "new" }, "new"],
])("a file's id is only kept if it is a valid folder name: %s", async (_, stored, options, expected) => {
  const settings = `<w:settings xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"
    xmlns:q="https://lumoko.com/schemas/document/model"><q:docId q:val="${stored}"/><w:zoom/></w:settings>`;
  const data = makeFile({ "word/document.xml": documentXml, "word/settings.xml": settings });
  expect((await open({ data, ...options })).documentId).toBe(expected);
  const { c_: children } = (await readSource()).snapshot["word/settings.xml"] as OOJSON;
  // The file declares the prefix `q`, yet the element is found as `qix:docId`, so it is recognised
  // by its namespace and not by its prefix.
  const ids = children!.filter(({ t_ }) => t_ === "qix:docId").map((element) => element["qix:val"]);
  // The array has one element, so a replaced id must not remain beside the new one.
  expect(ids).toEqual([expect.stringContaining(expected)]);
});

test.each([
  ["a text", DOC, { totalEntries: 4, xmlEntries: 3, assetEntries: 1 }, "serializeMs"],
  ["a workbook", XLS, { reusedSniffBuffer: true }, "encodeMs"],
])("the opening of %s is measured", async (_, kind, counts, last) => {
  // The text has four entries: its main part, the picture, and the content types and relationships
  // that `makeFile` adds. Three of them are XML and one is an asset, as the table expects.
  const data = kind === DOC ? makeFile({ "word/document.xml": documentXml, "a.png": "a" }) : await workbookFile();
  const { dimensions } = await open({ kind, data });
  const stages = ["read", "unzip", "parseXml", "hashAssets", "docId", "convertMs", last];
  // Durations differ from run to run, so it is only checked that each stage has reported a number.
  // The last stage depends on the kind.
  const times = Object.fromEntries(stages.map((stage) => [stage, expect.any(Number)]));
  expect(dimensions).toMatchObject({ reusedSniffBuffer: true, fileSize: data.length, ...counts, ...times });
});

describe("files that can't be opened as requested", () => {
  test("a document of another kind is returned with its bytes", async () => {
    // The added content types still name a text's main part, but the file counts as a workbook
    // because of `xl/workbook.xml`.
    const data = makeFile({ "xl/workbook.xml": "<workbook/>" });
    expect(await open({ data })).toEqual({ type: "kind-mismatch", actual: XLS, data });
    // Nothing stays open after a mismatch, so a renderer that connects now is told so instead of
    // getting the previous file.
    expect(await connectPage().ask("openDocument", null)).toEqual({ ok: false, error: "File is closed" });
  });

  test("the main part of a document can have any name", async () => {
    const type = "application/vnd.ms-word.document.macroEnabled.main+xml";
    // Both standard parts are replaced, so nothing in the package points to the usual
    // `word/document.xml`.
    const data = makeFile({
      "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
        <Override PartName="/word/document2.xml" ContentType="${type}"/></Types>`,
      "word/document2.xml": documentXml,
      "_rels/.rels": `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
        <Relationship Id="r1" Target="word/document2.xml"
          Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument"/></Relationships>`,
    });
    expect(await open({ data })).toMatchObject({ type: "opened" });
  });

  test.each([
    ["a file that isn't an archive", strToU8("text"), "FILE_CORRUPTED", "not-an-archive"],
    ["an archive without a document", zipSync({ a: strToU8("a") }), "FILE_CORRUPTED", "missing-kind-marker"],
    ["broken XML", makeFile({ "word/document.xml": "<a>" }), "FILE_CORRUPTED", "damaged-xml"],
    [
      "a path outside the archive",
      makeFile({ "word/document.xml": documentXml, "../x": "" }),
      "FILE_CORRUPTED",
      "unsafe-path",
    ],
    [
      "an archive without content types",
      zipSync({ "word/document.xml": strToU8(documentXml) }),
      "FILE_CORRUPTED",
      /Content_Types/,
    ],
  ])("%s is refused", async (_, data, code, reason) => {
    // Calls the worker directly, because the helper `open` unwraps the result and these tests need
    // the error itself.
    const answer = await worker.run("open", { kind: DOC, path: "", data });
    expect(answer).toMatchObject({ ok: false, error: { code } });
    expect(!answer.ok && answer.error.reason).toMatch(reason);
  });

  test("a file that has changed can't replace the previous one", async () => {
    const path = join(folder, "a.docx");
    writeFileSync(path, makeFile({ "word/document.xml": documentXml }));
    const { contents } = await open({ path });
    // The digest of the first opening is accepted as long as the file is the same. One more entry
    // in the archive is enough for a refusal with `READ_ERROR`.
    expect(await open({ path, expectedDigest: contents!.digest })).toMatchObject({ type: "opened", contents });
    writeFileSync(path, makeFile({ "word/document.xml": documentXml, "new.xml": "<a/>" }));
    expect(await worker.run("open", { kind: DOC, path, expectedDigest: contents!.digest })).toMatchObject({
      error: { code: "READ_ERROR", reason: "Original archive changed since opening" },
    });
  });
});

test("a file whose beginning was read before is opened in its current state and measured like others", async () => {
  const path = join(folder, "a.docx");
  const write = (id: string) => {
    const settings = `<w:settings xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"
      xmlns:q="https://lumoko.com/schemas/document/model"><q:docId q:val="${id}"/></w:settings>`;
    writeFileSync(path, makeFile({ "word/document.xml": documentXml, "word/settings.xml": settings }));
  };
  write("before");
  // The worker keeps the package that it found here and hands it to the next `open`. The file
  // changes in between, and the later opening must return the id `after`, not what was read
  // before.
  unwrap(await worker.run("beginning", { path }));
  write("after");
  expect((await open({ path })).documentId).toBe("after");
  // The previous `open` has used up the kept package, so the beginning is read again. Unzipping
  // must still be reported when part of the work was done earlier.
  unwrap(await worker.run("beginning", { path }));
  expect((await open({ path })).dimensions).toMatchObject({ unzip: expect.any(Number) });
});

describe("a renderer", () => {
  // Runs after the outer `beforeEach`, which creates the worker. The pictures get their indexes in
  // the order of the archive: `a.png` is 0 and `b.png` is 1.
  beforeEach(() => open({ data: makeFile({ "word/document.xml": documentXml, "a.png": "a", "b.png": "bc" }) }));

  test("receives the document each time it asks, and assets by their indexes", async () => {
    const { ask } = connectPage();
    expect(await ask("openDocument", null)).toEqual(await connectPage().ask("openDocument", null));
    const page = connectPage();
    for (let times = 0; times < 2; times++) await page.ask("openDocument", null);
    const encoding = { durationMs: expect.any(Number), bytes: expect.any(Number) };
    // The page has asked twice but hears about the encoding once.
    expect(page.onOpeningEncoded.mock.calls).toEqual([[encoding]]);
    expect(await page.ask("asset", 1)).toEqual({ ok: true, payload: strToU8("bc") });
    // An index after the last asset is a valid request with an empty answer, unlike the negative
    // and the fractional one below.
    expect(await page.ask("asset", 2)).toEqual({ ok: true, payload: null });
    // The last two are refused because the open file is a text, which has another method, and
    // because a document is requested with `null` as the input.
    for (const [method, input] of [
      ["asset", -1],
      ["asset", 1.5],
      ["openSpreadsheet", null],
      ["openDocument", 1],
    ]) {
      expect(await page.ask(method as string, input)).toEqual({ ok: false, error: "Invalid conversion request" });
    }
    // A well-formed message with a wrong request gets an error as its answer and doesn't cost the
    // renderer its port.
    expect(page.onLost).not.toHaveBeenCalled();
  });

  test("loses its port if it doesn't wait for answers or sends an invalid request", async () => {
    // These messages break the form of a request itself: the first has a text as its id, the
    // second isn't an object.
    for (const message of [{ id: "5", method: "asset" }, null]) {
      const { transfer, onLost } = connectPage();
      void transfer.send(message);
      // The loss is reported some time after sending, and no reply comes that could be awaited.
      await expect.poll(() => onLost).toHaveBeenCalledOnce();
    }
  });
});

test("a file with damaged text is refused, and a damaged picture isn't shown", async () => {
  // The text to be damaged is in an XML comment, so the part stays well-formed and the parser
  // alone would accept it.
  const parts = unzipSync(makeFile({ "word/document.xml": `${documentXml}<!--text-->`, "a.png": "pixels" }));
  const changed = (word: string) => {
    // Level 0 stores the entries uncompressed, so a word can be found in the archive. It is
    // changed after zipping, so the entry no longer matches its checksum. Two bytes are
    // overwritten: `pixels` becomes `xxxels`.
    const bytes = Buffer.from(zipSync(parts, { level: 0 }));
    return bytes.fill("x", bytes.indexOf(word), bytes.indexOf(word) + 2);
  };
  const refusal = await worker.run("open", { kind: DOC, path: "", data: changed("text--") });
  expect(refusal).toMatchObject({ error: { code: "FILE_CORRUPTED" } });

  const warn = vi.spyOn(logger, "warn").mockImplementation(() => {});
  await open({ data: changed("pixels") });
  expect(await connectPage().ask("asset", 0)).toEqual({ ok: true, payload: null });
  expect(warn).toHaveBeenCalledWith(expect.anything(), expect.anything(), { additional: { path: "a.png" } });
  // The main process gets the bytes as they are, while the renderer above got `null` for the same
  // asset.
  expect(unwrap(await worker.run("asset", { index: 0 }))).toEqual(strToU8("xxxels"));
});

describe("a workbook", () => {
  const receive = async () => {
    const pieces = unwrap(await connectPage().ask("openSpreadsheet", null)) as OpenedSpreadsheet;
    return runToEnd(unpackWorkbook(pieces));
  };

  test("has its own id if it is new, also after its renderer is reloaded", async () => {
    const { documentId } = await open({ kind: XLS });
    // Each call of `receive` connects another page, as a reload does. Both must get the id that
    // was returned on opening, not one made up for each request.
    for (const { model } of [await receive(), await receive()]) {
      expect(JSON.stringify(model.workbook)).toContain(`{${documentId}}`);
    }
    expect((await open({ kind: XLS })).documentId).not.toBe(documentId);
  });

  test("is saved with the entries of its archive, and a damaged entry doesn't damage the saved file", async () => {
    const parts = { ...unzipSync(await workbookFile()), "a.png": strToU8("pixels") };
    const data = Buffer.from(zipSync(parts, { level: 0 }));
    data.fill("x", data.indexOf("pixels"), data.indexOf("pixels") + 2);
    await open({ kind: XLS, data });
    // Describes a save in which nothing has changed: every entry refers to the opened archive by
    // its position there. No bytes are sent along, so all of them must come from the file that the
    // worker holds.
    const snapshot = Object.fromEntries(Object.keys(parts).map((name, index) => [name, { t_: "asset", index }]));
    const page = connectPage();
    expect(unwrap(await page.ask("asset", 0))).toEqual(Object.values(parts)[0]);
    expect(unwrap(await page.ask("asset", snapshot["a.png"]!.index))).toBeNull();

    const path = join(folder, "saved.xlsx");
    unwrap(await worker.run("save", { path, document: { snapshot, assets: [] } }));
    // The renderer gets `null` for the damaged picture, but saving copies its bytes unchanged, so
    // the user loses nothing more.
    expect(unzipSync(new Uint8Array(readFileSync(path)))).toEqual({ ...parts, "a.png": strToU8("xxxels") });
    expect(unwrap(await worker.run("check", { path, kind: XLS }))).toBe(true);
  });
});

test("a document that its renderer has already loaded is available for another renderer, too", async () => {
  const replaceId = "known";
  const data = makeFile({ "word/document.xml": documentXml });
  // The caller says that its renderer has the document already. The worker must be able to serve
  // it all the same, with the replaced id in the settings.
  expect(await open({ data, replaceId, isLoaded: true })).toMatchObject({ documentId: replaceId });
  const { snapshot } = await readSource();
  expect(JSON.stringify(snapshot["word/settings.xml"])).toContain(`{${replaceId}}`);
  await open({ kind: XLS, data: await workbookFile(), replaceId, isLoaded: true });
  const pieces = unwrap(await connectPage().ask("openSpreadsheet", null)) as OpenedSpreadsheet;
  expect(JSON.stringify((await runToEnd(unpackWorkbook(pieces))).model.workbook)).toContain(`{${replaceId}}`);
});

describe("saving", () => {
  test("writes the document of the renderer, with the assets of the opened file and new ones", async () => {
    const data = makeFile({ "word/document.xml": documentXml, "word/old.png": "old" });
    await open({ data });
    const { snapshot, context } = await readSource();
    // Both pictures have the index 0. `userId` tells them apart: without it, the index refers to
    // the opened file, and with it, to the assets that are sent with the save.
    snapshot["word/new.png"] = { t_: "asset", index: 0, userId: 1 };
    const transformer = new OoxmlTransformer();
    transformer.ctx = context;
    const assets = [{ reference: { userId: 1, index: 0 }, bytes: strToU8("new") }];
    const path = join(folder, "saved.docx");
    const document = { snapshot: encodePackage(snapshot, transformer), assets };
    expect(await worker.run("save", { path, document })).toMatchObject({ ok: true });
    const written = unzipSync(readFileSync(path));
    // Compares arrays, so the entries must also be written in the order of the snapshot.
    expect(Object.keys(written)).toEqual(Object.keys(snapshot));
    expect([written["word/old.png"], written["word/new.png"]]).toEqual([strToU8("old"), strToU8("new")]);
  });

  test.each([DOC, XLS])("writes when a new document of kind %i was created and changed, and by whom", async (kind) => {
    const path = join(folder, "new");
    const properties = () => strFromU8(unzipSync(readFileSync(path))["docProps/core.xml"]!);
    // `document` is declared further down, which works because it isn't read before the first
    // call.
    const save = async (input: object) => unwrap(await worker.run("save", { path, document, ...input }));
    const firstSavedAt = Date.UTC(2026, 4, 1, 10);
    // Just the date is faked, so real timers keep running. The clock is a day after
    // `firstSavedAt`, which shows the source of each time: created on 1 May, modified on 2 May.
    // Months count from zero, so 4 is May.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.UTC(2026, 4, 2, 10) });
    await open({ kind });
    const document = { snapshot: await capture(kind), assets: [] };
    await save({ firstSavedAt, author: "Анна & Ко" });
    expect(properties()).toMatch(
      /<dcterms:created [^>]*>2026-05-01T10:00:00Z<.*<dcterms:modified [^>]*>2026-05-02T10:00:00Z</,
    );
    expect(properties()).toMatch(/<dc:creator>Анна &amp; Ко<.*<cp:lastModifiedBy>Анна &amp; Ко</);

    // Another user opens and saves the file.
    await open({ kind, path });
    // The worker now holds the saved file instead of the new document, so what is saved next must
    // be captured from it.
    document.snapshot = await capture(kind);
    vi.setSystemTime(Date.UTC(2026, 4, 3, 10));
    // The file already has a creator and a time of creation, and these win over the new input. The
    // second user appears just as the one who modified it.
    await save({ firstSavedAt: Date.now(), author: "Борис" });
    expect(properties()).toMatch(
      /<dcterms:created [^>]*>2026-05-01T10:00:00Z<.*<dcterms:modified [^>]*>2026-05-03T10:00:00Z</,
    );
    expect(properties()).toMatch(/<dc:creator>Анна &amp; Ко<.*<cp:lastModifiedBy>Борис</);
    // The file must not contain wrong numbers of pages and words either.
    const extended = strFromU8(unzipSync(readFileSync(path))["docProps/app.xml"]!);
    expect(extended).toContain(">Lumoko ");
    expect(extended).not.toMatch(/Pages|Words|Characters|TitlesOfParts/);
    vi.useRealTimers();
  });

  test("keeps the exact bytes of unchanged parts, unless they are in the strict format", async () => {
    // Writing this part anew could lose its details, such as the single quotes or the prefix `my`,
    // which occurs only inside a value.
    const schema = `<?form?><xsd:element xmlns:xsd="http://www.w3.org/2001/XMLSchema" xmlns:my="urn:my" type='my:date'/>`;
    const strict = '<theme xmlns="http://purl.oclc.org/ooxml/drawingml/main"/>';
    const parts = { "same.xml": schema, "changed.xml": "<a b='1' />", "strict.xml": strict };
    await open({ data: makeFile({ "word/document.xml": documentXml, ...parts }) });
    const { snapshot, context } = await readSource();
    // A new value marks the part as changed, so it is written anew: `<a b='1' />` becomes `<a
    // b="2"/>`. The strict part is written anew without a change, because its namespace has to be
    // replaced.
    snapshot["changed.xml"] = { t_: "a", b: "2" };
    const transformer = Object.assign(new OoxmlTransformer(), { ctx: context });
    const path = join(folder, "unchanged.docx");
    await worker.run("save", { path, document: { snapshot: encodePackage(snapshot, transformer), assets: [] } });
    const written = unzipSync(readFileSync(path));
    expect(Object.keys(parts).map((name) => Buffer.from(written[name]!).toString())).toEqual([
      schema,
      expect.stringContaining('<a b="2"/>'),
      expect.stringContaining("drawingml/2006/main"),
    ]);
  });

  // No file is opened here, so the index 7 can't be found. The signal of the last row is aborted
  // before the save begins.
  test.each([
    ["a missing asset", { "a.png": { t_: "asset", index: 7 } }, /Asset not found/],
    ["a path outside of the archive", { "../a.xml": strToU8("<a/>") }, "Invalid file snapshot"],
    ["a cancelled save", { "a.xml": randomBytes(4e6) }, "Stopped", AbortSignal.abort()],
  ])("doesn't change the file after %s", async (_, snapshot, reason, stop?: AbortSignal) => {
    const path = join(folder, "kept.docx");
    writeFileSync(path, "old");
    const answer = await worker.run("save", { path, document: { snapshot, assets: [] } }, stop);
    expect(answer).toMatchObject({ error: { code: "WRITE_ERROR" } });
    expect(!answer.ok && answer.error.reason).toMatch(reason);
    // The error alone isn't enough: a save that fails must leave the previous contents in place,
    // not an empty or a partly written file.
    expect(readFileSync(path, "utf8")).toBe("old");
  });
});
