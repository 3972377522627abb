/*
 * Opens small word-processing packages written as literal element trees, changes their parts and
 * relationships, and compares what is written back. Most tests start from the `small` snapshot or
 * a variant of it, pass it through `open`, and then work on the structure, its main part or that
 * part's relationships. The tests share no state, because each call of `small` builds new objects
 * and each `open` a new structure. Identity checks with `toBe` tell a part that is passed through
 * from one that is converted, while `toEqual` compares content only.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { get } from "@zorvy/xsd-types";
import { describe, expect, it, vi } from "vitest";
import { documentContentTypes } from "../partTypes/contentTypes.ts";
import { relationshipTypes } from "../partTypes/relationshipTypes.ts";
import type { PackageSnapshot } from "../snapshot/PackageSnapshot.ts";
import { DocumentStructure } from "./DocumentStructure.ts";

type Link = [id: string, type: keyof typeof relationshipTypes, target: string, mode?: "External"];

/**
 * Builds the tree of a relationships part. The links keep their order, which decides the order of
 * targets and of written parts.
 */
function relationships(...links: Link[]): OOJSON {
  const children = links.map(([Id, type, Target, TargetMode]) => {
    const Type: string = relationshipTypes[type];
    // `TargetMode` is left out for internal links instead of being set to `undefined`, so that the
    // tree has the same keys as a parsed one.
    return { t_: "rel:Relationship", Id, Type, Target, ...(TargetMode && { TargetMode }) };
  });
  return { t_: "rel:Relationships", c_: children };
}

/**
 * Builds the table of content types. A `Default` row is keyed by file extension and an `Override`
 * row by the absolute part name, so the tag also selects the attribute.
 */
const table = (...children: [tag: "Default" | "Override", name: string, type: string][]): OOJSON => ({
  t_: "ct:Types",
  c_: children.map(([tag, name, ContentType]) => ({
    t_: `ct:${tag}`,
    [tag === "Default" ? "Extension" : "PartName"]: name,
    ContentType,
  })),
});

const picture = (id: string): OOJSON => ({ t_: "w:drawing", c_: [{ t_: "a:blip", "r:embed": id }] });
const body = (...children: OOJSON[]): OOJSON => ({
  t_: "w:document",
  c_: [{ t_: "w:body", c_: [{ t_: "w:p", c_: [{ t_: "w:r", c_: children }] }] }],
});

/**
 * Each entry covers a case of path lookup. `/Word/document.xml` and `media/image%201.png` match
 * only if case is ignored and the target is percent-decoded. Of the six relationships of the
 * document, four get a target: rId3 is external and rId5 refers to a part that isn't there. rId6
 * leads back to the document itself, which makes the graph cyclic. `gone.xml` has a content type
 * but no value, `data.bin` a value but no content type, and no relationship refers to
 * `orphan.xml`.
 */
const small = (): PackageSnapshot => ({
  "word/media/Image 1.PNG": { t_: "asset", index: 0 },
  "[Content_Types].xml": table(
    ["Default", "png", "image/png"],
    ["Override", "/word/document.xml", "application/vnd.openxmlformats-officedocument.wordprocessingml.document+xml"],
    ["Override", "/word/styles.xml", documentContentTypes.styles],
    ["Override", "/word/gone.xml", "application/xml"],
  ),
  "_rels/.rels": relationships(["rId1", "officeDocument", "/Word/document.xml"]),
  "word/document.xml": body(picture("rId2"), picture("rId2")),
  "word/_rels/document.xml.rels": relationships(
    ["rId1", "styles", "styles.xml"],
    ["rId2", "image", "media/image%201.png"],
    ["rId3", "hyperlink", "https://example.org", "External"],
    ["rId4", "media", "data.bin"],
    ["rId5", "footer", "missing.xml"],
    ["rId6", "header", "document.xml"],
  ),
  "word/styles.xml": { t_: "w:styles", c_: [{ t_: "w:style" }] },
  "word/data.bin": { t_: "asset", index: 1 },
  "word/orphan.xml": { t_: "w:styles" },
});

/**
 * The model here is simply the raw tree of the main part. `written` serializes again on each call,
 * so a test can compare the output before and after a change. A snapshot without a main part
 * already fails in here, when `mainFile` is read.
 */
function open(snapshot = small()) {
  const structure = new DocumentStructure<OOJSON>({
    *toDocumentModelDeferred(mainFile) {
      yield;
      return mainFile.deserialize()!;
    },
    *updateFromDocumentModelDeferred(mainFile, model) {
      yield;
      mainFile.setSource(model);
    },
  });
  structure.init(snapshot);
  const written = () => structure.deserialize()["main.json"] as PackageSnapshot;
  return { structure, main: structure.mainFile, relationships: structure.mainFile.relationships!, written };
}

it("finds the parts of a package, ignoring the case of their names", () => {
  const { structure, main } = open();
  // The order is depth first: a part, its relationships, then their targets in the order of the
  // links. The document is reached a second time through rId6 and is skipped, so the cycle ends.
  // `data.bin` has no entry in the table and gets the type for unknown content.
  expect(Array.from(structure.iterate(), ({ path, contentType }) => [path, contentType])).toEqual([
    ["_rels/.rels", "application/vnd.openxmlformats-package.relationships+xml"],
    ["word/document.xml", documentContentTypes.document],
    ["word/_rels/document.xml.rels", "application/vnd.openxmlformats-package.relationships+xml"],
    ["word/styles.xml", documentContentTypes.styles],
    ["word/media/Image 1.PNG", "image/png"],
    ["word/data.bin", "application/octet-stream"],
  ]);
  expect(main.matchIdentity(get("w:CT_Document"), "document")).toBe(true);
});

it("writes unread parts unchanged, and only those that are reachable", () => {
  const source = small();
  const { structure, written } = open(source);
  const first = written();
  expect(Object.keys(first)).toEqual([
    "[Content_Types].xml",
    "_rels/.rels",
    "word/document.xml",
    "word/_rels/document.xml.rels",
    "word/styles.xml",
    "word/media/Image 1.PNG",
    "word/data.bin",
  ]);
  // Nothing has read the content of the document yet, so the very object from the snapshot is
  // written.
  expect(first["word/document.xml"]).toBe(source["word/document.xml"]);
  // Relationships are converted when the package is opened, so only equal content is expected
  // here, not the same object.
  expect(first["word/_rels/document.xml.rels"]).toEqual(source["word/_rels/document.xml.rels"]);
  // The overrides are built anew from the parts that are written, which drops the one for
  // `gone.xml`. The picture needs none, since the `png` default also covers its upper-case
  // extension.
  expect(first["[Content_Types].xml"]).toEqual(
    table(
      ["Default", "png", "image/png"],
      ["Default", "xml", "application/xml"],
      ["Default", "rels", "application/vnd.openxmlformats-package.relationships+xml"],
      ["Override", "/word/document.xml", documentContentTypes.document],
      ["Override", "/word/styles.xml", documentContentTypes.styles],
      ["Override", "/word/data.bin", "application/octet-stream"],
    ),
  );

  // Reading `content` converts the part. From then on it is written from its model, which gives an
  // equal tree but a new object.
  expect(structure.mainFile.content?.__type).toBe("w:CT_Document");
  expect(written()["word/document.xml"]).toEqual(source["word/document.xml"]);
  expect(written()["word/document.xml"]).not.toBe(source["word/document.xml"]);
});

// `preview.emf` can be reached only through the relationships of `data.bin`, so both entries would
// be lost if relationships were followed for XML parts alone.
it("keeps the relationships of assets", () => {
  const preview = { t_: "asset", index: 2 };
  const rels = relationships(["rId1", "image", "media/preview.emf"]);
  const { written } = open({ ...small(), "word/_rels/data.bin.rels": rels, "word/media/preview.emf": preview });
  expect(written()).toMatchObject({ "word/_rels/data.bin.rels": rels, "word/media/preview.emf": preview });
});

it('doesn\'t mistake a root element called "asset" for a stub', () => {
  // The colon of the empty prefix distinguishes the element `:asset` from a stub, whose `t_` is
  // `asset`. Without an override the part has the plain XML type, so it is read without a schema
  // and is recognized as the main part only by its `officeDocument` relationship.
  const { main, written } = open({
    ...small(),
    "[Content_Types].xml": table(["Default", "xml", "application/xml"]),
    "word/document.xml": { t_: ":asset", ":t_": "1" },
  });
  expect(main.content?.__tag).toBe("asset");
  expect(written()["word/document.xml"]).toEqual({ t_: ":asset", ":t_": "1" });
});

it("converts between the main part and a model with the given transforms", () => {
  const { structure, written } = open();
  const model = structure.toDocumentModel();
  expect(model.t_).toBe("w:document");
  expect(structure.updateFromDocumentModel({ t_: "w:document" })).toBe(structure);
  expect(written()["word/document.xml"]).toEqual({ t_: "w:document" });
});

it("requires a table of content types, relationships and a main part", () => {
  expect(() => open({})).toThrow("Not found [Content_Types].xml in source");
  // An empty table is enough for `init`, which returns early if there are no package
  // relationships. The error comes from the `mainFile` getter.
  expect(() => open({ "[Content_Types].xml": table() })).toThrow("Main file is not defined");
});

describe("relationships of a part", () => {
  it("are separated for each reference, and removed if they are unused", () => {
    const { main, relationships, written } = open();
    // Taken before the change, to show that the copied relationship leads to the same part object
    // as rId2.
    const image = relationships.targets.get("rId2");
    main.unifyRelationships();
    const ids = [...relationships.targets.keys()];
    // The first use of rId2 keeps its id and the second gets a random one. rId4 is gone because
    // the content doesn't use it, rId5 never had a target, and rId1 and rId6 stay, unused or not,
    // because their types aren't cleaned up.
    expect(ids).toEqual(["rId1", "rId2", "rId6", expect.stringMatching(/^rId-[\da-f-]{36}$/)]);
    expect(relationships.targets.get(ids[3]!)).toBe(image);
    expect([...main.availableRelationshipIds]).toContain(ids[3]);
    const document = JSON.stringify(written()["word/document.xml"]);
    // Splitting gives two pieces only if the id occurs exactly once.
    expect(document.split('"rId2"').length).toBe(2);
    expect(document).toContain(`"r:embed":"${ids[3]}"`);
    // Checked in `children`, because an external link has no entry in `targets` whether it is
    // removed or not.
    expect(relationships.children.map(({ Type }) => Type)).not.toContain(relationshipTypes.hyperlink);
  });

  it("stay single if several references use the same part", () => {
    // rId6 is a header relationship, which isn't of a cleanable type, so its second use keeps the
    // id. rId2 is used once and needs no copy.
    const document = body(picture("rId2"), picture("rId6"), picture("rId6"));
    const { main, written } = open({ ...small(), "word/document.xml": document });
    main.unifyRelationships();
    expect(written()["word/document.xml"]).toEqual(document);
  });

  it("are only found in relationship attributes, not in other attributes and texts", () => {
    const text = { t_: "w:t", v_: "rId2" };
    // The text and the bookmark name come after the picture. If they counted as references, they
    // would be second uses of rId2 and would be given new ids.
    const document = body(picture("rId2"), text, { t_: "w:bookmarkStart", "w:id": "1", "w:name": "rId2" });
    const { main, written } = open({ ...small(), "word/document.xml": document });
    main.unifyRelationships();
    expect(written()["word/document.xml"]).toEqual(document);
  });

  it("are also updated in the branches that the program doesn't display", () => {
    // rId4 is used only in this branch. It would be removed as unused if the search skipped
    // `mc:Choice`, while the second use of rId2 is in the fallback, so both branches must be
    // visited.
    const choice = { t_: "mc:Choice", Requires: "wps", c_: [{ t_: "wps:wsp", "r:id": "rId4" }] };
    const fallback = (id: string) => ({
      t_: "mc:Fallback",
      c_: [{ t_: "w:pict", c_: [{ t_: "v:shape", "r:id": id }] }],
    });
    const alternatives = (id: string) => ({ t_: "mc:AlternateContent", c_: [choice, fallback(id)] });
    const { main, relationships, written } = open({
      ...small(),
      "word/document.xml": body(picture("rId2"), alternatives("rId2")),
    });
    main.unifyRelationships();
    // A map keeps the order of insertion, so the last key is the id that was just created.
    const [id] = [...relationships.targets.keys()].slice(-1);
    expect([...relationships.targets.keys()]).toContain("rId4");
    expect(written()["word/document.xml"]).toEqual(body(picture("rId2"), alternatives(id!)));
  });

  it("are found by id, target or content type", () => {
    const { relationships } = open();
    const styles = relationships.targets.get("rId1");
    const Type = relationshipTypes.styles;
    expect(relationships.ensureRelationship({ Type, Target: "styles.xml", Id: "new" }, { ensureBy: "Target" })).toBe(
      styles,
    );
    // The relationship that was found by its target has taken the id `new`, and its old key must
    // not remain.
    expect(relationships.targets.has("rId1")).toBe(false);
    relationships.ensureRelationship({ Type, Target: "styles2.xml" });
    // Four targets from the start, still four after the change of id, and one more for
    // `styles2.xml`.
    expect(relationships.targets.size).toBe(5);
    // The match by content type returns the first styles part and moves it to the requested path.
    // Only one relationship of this type is left afterwards, so the one to `styles2.xml` is
    // dropped.
    expect(relationships.ensureRelationship({ Type, Target: "main.xml" }, { ensureBy: "contentType" })).toBe(styles);
    expect(styles?.path).toBe("word/main.xml");
    expect(relationships.children.filter((relationship) => relationship.Type === Type)).toHaveLength(1);
  });

  it("create new parts, which are written with their content types", () => {
    const { relationships, written } = open();
    const header = relationships.ensureRelationship(
      { Type: relationshipTypes.header, Target: "header1.xml" },
      { content: { __type: "w:CT_HdrFtr", __tag: "hdr" } },
    );
    // The chain gives `false` if the new part is of the wrong kind, which then fails the
    // comparison with the path.
    expect(header?.isOOXMLFile() && header.isContentFile() && header.ensureRelationships().path).toBe(
      "word/_rels/header1.xml.rels",
    );
    const Target = "https://example.org/a";
    expect(
      relationships.ensureRelationship(
        { Type: relationshipTypes.hyperlink, Target, TargetMode: "External" },
        { withFile: false },
      ),
    ).toBeUndefined();
    relationships.ensureRelationship(
      { Type: relationshipTypes.image, Target: "media/new.emf" },
      { content: { t_: "asset", index: 7 } },
    );
    // An absolute target and a relative one in different case resolve to the same path, so both
    // calls must return the one existing part.
    expect(relationships.addRelationship({ Id: "again", Target: "/word/media/new.emf" })).toBe(
      relationships.addRelationship({ Target: "media/New.emf" }, { t_: "asset", index: 7 }),
    );
    const snapshot = written();
    expect(snapshot["word/header1.xml"]).toEqual({ t_: "w:hdr" });
    expect(snapshot["word/media/new.emf"]).toEqual({ t_: "asset", index: 7 });
    // No default covers `emf`, so the part needs an override with its own image type.
    expect(JSON.stringify(snapshot["[Content_Types].xml"])).toMatch(/new\.emf","ContentType":"image\/x-emf"/);
    expect(JSON.stringify(snapshot["word/_rels/document.xml.rels"])).toContain(Target);
  });

  it("get the same unused names for the copies of a part each time a document is opened and written", () => {
    // `a` is used three times, so two copies of `c.d/chart` are needed. The number 1 is taken by
    // the target of `b`, so the first copy becomes `chart-2`. The number 3 is taken by `Chart-3`,
    // which no relationship refers to but which still blocks the name regardless of case, so the
    // second becomes `chart-4`. The dot in the folder name must not be mistaken for the start of
    // an extension.
    const source = {
      ...small(),
      "word/document.xml": body(...["a", "a", "a", "b"].map(picture)),
      "word/_rels/document.xml.rels": relationships(["a", "chart", "c.d/chart"], ["b", "chart", "c.d/chart-1"]),
      "word/c.d/chart": { t_: "asset", index: 1 },
      "word/c.d/chart-1": { t_: "asset", index: 2 },
      "word/c.d/Chart-3": { t_: "asset", index: 3 },
    };
    const { main, written } = open(source);
    main.separateParts();
    const charts = Object.keys(written()).filter((path) => path.includes("chart"));
    expect(charts.sort()).toEqual(["", "-1", "-2", "-4"].map((end) => `word/c.d/chart${end}`));
  });

  it("don't change a shared part for others", () => {
    const shared = relationships(["a", "image", "data.bin"], ["b", "image", "data.bin"]);
    const { relationships: file } = open({ ...small(), "word/_rels/document.xml.rels": shared });
    const Type = relationshipTypes.image;
    const other = file.targets.get("b");
    // Moving `data.bin` to the new path would also change what `b` refers to, so `a` has to get a
    // part of its own.
    file.ensureRelationship({ Id: "a", Type, Target: "media/other.png" });
    expect(file.targets.get("b")).toBe(other);
    expect(other?.path).toBe("word/data.bin");
    expect(file.targets.get("a")?.path).toBe("word/media/other.png");
  });
});

it("writes external parts separately, and finds their targets after they are loaded", async () => {
  const source = small();
  const rels = source["word/_rels/document.xml.rels"] as OOJSON;
  const { structure, main } = open({
    ...source,
    "word/_rels/document.xml.rels": { t_: "external", name: "rels.json", size: 1 },
  });
  // The package relationships, the document and its relationships part. The content of the latter
  // isn't loaded, so its targets are still unknown.
  expect([...structure.iterate()]).toHaveLength(3);
  await structure.downloadExternals(async (name) => (name === "rels.json" ? rels : undefined));
  expect(main.relationships?.targets.size).toBe(4);

  const written = structure.deserialize();
  expect(written["rels.json"]).toEqual(rels);
  // The stub in the snapshot carries the length of the serialized value, not the size of 1 it was
  // opened with.
  expect(written["main.json"]).toMatchObject({
    "word/_rels/document.xml.rels": { t_: "external", name: "rels.json", size: JSON.stringify(rels).length },
  });
  expect(structure.deserialize("all", { externalize: false }).all).toMatchObject({
    "word/_rels/document.xml.rels": rels,
  });

  // The callback returns the number of relationships, 6, instead of a real size, which shows that
  // its result is what ends up in the stub.
  const drained = await structure.deserializeDrainingExternals(async (_, value) => (value as OOJSON).c_!.length);
  expect(drained["word/_rels/document.xml.rels"]).toEqual({ t_: "external", name: "rels.json", size: 6 });
  expect(main.relationships?.hasDefinedContent).toBe(false);
  const write = vi.fn();
  // The content was released by the previous call, so the known size must be enough to write the
  // same stub again.
  expect(await structure.deserializeDrainingExternals(write, new Map([["rels.json", 6]]))).toEqual(drained);
  expect(write).not.toHaveBeenCalled();
  expect(() => main.releaseExternalContent()).toThrow("Cannot release content of a non-external OOXML file");
});

it("marks the pictures of a package as trusted", () => {
  const trusted: string[] = [];
  const { structure } = open();
  structure.setMediaFilesAsTrusted({ registerAsTrusted: (id) => trusted.push(id) });
  // Selects by kind of content and not by image type, so `data.bin` counts as well as the picture.
  // The check for more than zero keeps the test from passing with two empty lists.
  const pictures = [...structure.iterate()].filter((file) => file.isAssetFile() && file.isExternalAsset());
  expect([trusted.length, pictures.length > 0]).toEqual([pictures.length, true]);
});
