/*
 * Checks that XML parts become trees with fixed prefixes and that trees become XML again, mostly
 * by comparing literal text with literal trees and by reading written text back. The groups go
 * from reading and its errors, through namespaces that get numbered keys and attributes that list
 * prefixes, to writing and elements encoded in advance. A transformer carries its namespace
 * context from part to part, so tests about numbering or original prefixes pass one reader to
 * every call, while the others take a new one and start with an empty context.
 */
import { describe, expect, it, vi } from "vitest";
import {
  decodeXmlText,
  ElementEncoder,
  MixedContentError,
  type OOJSON,
  OoxmlTransformer,
  XmlSyntaxError,
} from "./index.ts";

const word = "http://schemas.openxmlformats.org/wordprocessingml/2006/main";
const markup = "http://schemas.openxmlformats.org/markup-compatibility/2006";

/**
 * The mocked `error` takes the place of the process logger, so a test that writes unknown prefixes
 * logs nothing.
 */
const transformer = () => new OoxmlTransformer({ error: vi.fn() });
/**
 * Pass a reader when the context must outlive the call, for example to write the tree afterwards.
 */
const read = (text: string, reader = transformer()) => reader.parseXML(text);

describe("reading", () => {
  it("gives names their fixed prefix, whatever prefix the file uses", async () => {
    // The default namespace and `ns1` are bound to the same namespace, so both give `w`. `on` has
    // no prefix and thus no namespace, even under a default one. The value "true" becomes a
    // boolean, but "1" stays a string, and the line breaks around `p` vanish as layout.
    const transitional = `<?xml version="1.0"?>\n<doc xmlns="${word}" xmlns:ns1="${word}">\n <p ns1:val="true" on="1"/>\n</doc>`;
    const tree = { t_: "w:doc", c_: [{ t_: "w:p", "w:val": true, on: "1" }] };
    expect(await read(transitional)).toEqual(tree);
    expect(await read(transitional.replaceAll(word, "http://purl.oclc.org/ooxml/wordprocessingml/main"))).toEqual(tree);
  });

  it("converts strict packages to transitional ones", async () => {
    // The last segment changes its spelling between the two forms, so replacing the start of the
    // address wouldn't be enough.
    const strict = "http://purl.oclc.org/ooxml/officeDocument/relationships/extendedProperties";
    const rels = `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Type="${strict}"/></Relationships>`;
    expect((await read(rels)).c_).toEqual([
      {
        t_: "rel:Relationship",
        Type: "http://schemas.openxmlformats.org/officeDocument/2006/relationships/extended-properties",
      },
    ]);
    // Both attributes belong to strict workbooks only, so they have to go once the namespace has
    // become transitional.
    const workbook = `<workbook xmlns="http://purl.oclc.org/ooxml/spreadsheetml/main" conformance="strict"><workbookPr dateCompatibility="0"/></workbook>`;
    expect(await read(workbook)).toEqual({ t_: "s:workbook", c_: [{ t_: "s:workbookPr" }] });
    // Here the namespace is an attribute's value, not a declaration, and must still match the
    // converted content.
    const drawing = `<graphicData xmlns="http://purl.oclc.org/ooxml/drawingml/main" uri="http://purl.oclc.org/ooxml/drawingml/picture"/>`;
    expect((await read(drawing)).uri).toBe("http://schemas.openxmlformats.org/drawingml/2006/picture");
  });

  // White space counts as layout only if it starts with a line feed, so a single blank is text. A
  // character reference such as `&#10;` or `xml:space="preserve"` keeps even a line feed. Line
  // ends are normalized to "\n", but a carriage return written as `&#13;` survives.
  it.each([
    ["<t> </t>", " "],
    ["<t>\n  </t>", undefined],
    ['<t xml:space="preserve">\n </t>', "\n "],
    ["<t>\nA note</t>", "\nA note"],
    ["<t>&#10;</t>", "\n"],
    ["<t>a<!-- no --> &lt;b <![CDATA[<i> ]]>&#x41;</t>", "a <b <i> A"],
    ["<t>one\r\ntwo&#13;</t>", "one\ntwo\r"],
  ])("keeps the text of %j", async (xml, text) => {
    expect((await read(xml)).v_).toBe(text);
  });

  it("keeps names that are also used by the tree itself", async () => {
    // A leading colon keeps these names apart from the tree's own keys: `t_` is stored as `:t_`.
    // `__proto__` becomes `:__proto__`, an ordinary key that doesn't touch the object's prototype.
    // The written text must have lost the colons again.
    const xml = '<asset __proto__="1" t_="2" c_="3" constructor="4" content="5"/>';
    const reader = transformer();
    const tree = await read(xml, reader);
    expect(tree).toMatchObject({ t_: ":asset", constructor: "4", content: "5" });
    expect(reader.parseOOJSON(tree)).toContain(xml);
  });

  // Each row pairs a text with a part of the expected message. `&constructor;` is there because
  // every plain object inherits a member of that name, which must not pass for a known entity.
  it.each([
    ["", "Empty or damaged file"],
    ["<!-- nothing -->", "Empty or damaged file"],
    ["</a>", "Unable to close the tag"],
    ["<a><b></a>", "closed by another tag"],
    ["<a>", "never closed"],
    ["<a/><b/>", "Second root"],
    ["<a/>text", "outside the root"],
    ["<a b='1' b='2'/>", "occurs twice"],
    ["<a b=1/>", "without quotes"],
    ["<a b='1", "never closed"],
    ["<a b='1'c='2'/>", "Malformed tag"],
    ["<1/>", "Malformed name"],
    ["<x:a/>", "No namespace"],
    ["<a>&constructor;</a>", "Unknown reference"],
    ["<a>&#0;</a>", "Unknown reference"],
    ["<a>\u0001</a>", "Forbidden character"],
    ['<!DOCTYPE a [<!ENTITY b "bb">]><a>&b;</a>', "Document type with declarations"],
    ["<a>".repeat(5000), "nested too deeply"],
  ])("rejects %.40j", async (xml, message) => {
    // Turns the rejection into a value, so that class and message can both be checked. If reading
    // succeeds, the tree fails the class check.
    const failure = await read(xml).catch((error) => error);
    expect(failure).toBeInstanceOf(XmlSyntaxError);
    expect(failure.message).toContain(message);
  });

  it("rejects text between elements, but not white space", async () => {
    await expect(read("<p>one <b/> two</p>")).rejects.toBeInstanceOf(MixedContentError);
    // `p` has no namespace here, so the blank between the two `b` elements may separate words and
    // counts as text.
    await expect(read("<p><b>one</b> <b>two</b></p>")).rejects.toBeInstanceOf(MixedContentError);
    // The same blanks inside `w:p` are dropped, since its schema has no text beside elements.
    const children = [{ t_: "w:r" }, { t_: "w:r" }];
    expect(await read(`<w:p xmlns:w="${word}"> <w:r/> <w:r/></w:p>`)).toEqual({ t_: "w:p", c_: children });
    // Misplaced text between elements of an office schema doesn't make a file unreadable.
    const stray = await read(`<w:p xmlns:w="${word}">a<w:r/>b<w:r/> </w:p>`);
    expect(stray).toEqual({ t_: "w:p", v_: "b", c_: children });
  });

  it("detects the encoding of a part", () => {
    const utf16 = (text: string) => new Uint8Array(Buffer.from(text, "utf16le"));
    expect(decodeXmlText(utf16("\ufeff<я/>"))).toBe("<я/>");
    expect(decodeXmlText(utf16("<я/>"))).toBe("<я/>");
    // `i ^ 1` swaps the bytes of each pair (0 with 1, 2 with 3), which turns little-endian UTF-16
    // into big-endian.
    expect(decodeXmlText(utf16("\ufeff<я/>").map((_, i, all) => all[i ^ 1]!))).toBe("<я/>");
    expect(decodeXmlText(new TextEncoder().encode("\ufeff<я/>"))).toBe("<я/>");
    const declared = '<?xml version="1.0" encoding="windows-1251"?>';
    // Through "latin1", `\xff` becomes the single byte 255, which is `я` in windows-1251.
    expect(decodeXmlText(Buffer.from(`${declared}<\xff/>`, "latin1"))).toBe(`${declared}<я/>`);
    // The same declaration over bytes that are really UTF-8: the bytes have to win over what is
    // declared.
    expect(decodeXmlText(Buffer.from(`${declared}<я/>`))).toBe(`${declared}<я/>`);
  });
});

describe("namespaces without a fixed prefix", () => {
  it("are numbered once for all parts of a package", async () => {
    const reader = transformer();
    expect((await read('<foo:a xmlns:foo="urn:one"/>', reader)).t_).toBe("unk1:a");
    // `bar` is bound to a namespace that already has the key `unk1`, so the context keeps `foo`,
    // the first prefix seen. `urn:two` takes `unk2` on declaration, although no name uses it, and
    // so the next part starts at `unk3`.
    expect((await read('<bar:a xmlns:bar="urn:one" xmlns:b="urn:two"/>', reader)).t_).toBe("unk1:a");
    expect((await read('<a xmlns="urn:three"/>', reader)).t_).toBe("unk3:a");
    expect(reader.ctx).toEqual({
      unk1: { prefix: "foo", namespace: "urn:one" },
      unk2: { prefix: "b", namespace: "urn:two" },
      unk3: { prefix: "", namespace: "urn:three" },
    });
  });

  it("get their original prefixes back, with numbers if several had the same", async () => {
    const reader = transformer();
    const tree = await read(
      `<x:a xmlns:x="urn:one"><x:b xmlns:x="urn:two" x:c="1"/><w xmlns="urn:three"><v xmlns=""/></w><w:d xmlns:w="urn:four"/>` +
        `<w:e xmlns:w="${word}"/></x:a>`,
      reader,
    );
    const text = reader.parseOOJSON(tree);
    // The declarations move to the root, where a prefix can mean only one thing. `urn:one` keeps
    // `x`, so `urn:two` becomes `x2`, and `w` belongs to the word namespace, so `urn:four` becomes
    // `w2`. Default namespaces stay on their elements, and `v` needs `xmlns=""` to get out of the
    // one around it.
    expect(text).toBe(
      `<?xml version="1.0" encoding="UTF-8"?><x:a xmlns:w="${word}" xmlns:x="urn:one" xmlns:x2="urn:two" xmlns:w2="urn:four">` +
        `<x2:b x2:c="1"/><w xmlns="urn:three"><v xmlns=""/></w><w2:d/><w:e/></x:a>`,
    );
    expect(await read(text, reader)).toEqual(tree);
  });

  it("never make a file unreadable, even without their context", async () => {
    const error = vi.fn();
    const text = new OoxmlTransformer({ error }).parseOOJSON({ t_: "w:p", "unk7:a": "1" });
    expect(error).toHaveBeenCalledWith("Cannot handle namespace for prefix: unk7", "ooxml-transform");
    expect((await read(text)).t_).toBe("w:p");
  });
});

it("updates prefixes in the attributes that list them", async () => {
  const reader = transformer();
  const tree = await read(
    `<q:p xmlns:q="${word}" xmlns:mc="${markup}" xmlns:foo="urn:foo" xmlns:w14="urn:own" mc:Ignorable="w14 foo wp14 q"` +
      ` mc:ProcessContent="foo:* q:r" foo:a=""><mc:Choice Requires="foo q"/><q:r Requires="q"/></q:p>`,
    reader,
  );
  // `foo` gets `unk1` and this file's own `w14` gets `unk2`, in the order of declaration. `wp14`
  // is neither declared nor used, so it leaves the list, while `w14` stays because its prefix was
  // replaced. `Requires` lists prefixes on `mc:Choice` only, so the `q` on `w:r` is left alone.
  expect(tree).toEqual({
    t_: "w:p",
    "mc:Ignorable": "unk2 unk1 w",
    "mc:ProcessContent": "unk1:* w:r",
    "unk1:a": "",
    c_: [
      { t_: "mc:Choice", Requires: "unk1 w" },
      { t_: "w:r", Requires: "q" },
    ],
  });
  const text = reader.parseOOJSON(tree);
  expect(text).toContain('xmlns:w14="urn:own"');
  expect(text).toContain('mc:Ignorable="w14 foo w"');
  expect(await read(text, reader)).toEqual(tree);
});

describe("writing", () => {
  it("uses the default namespace for package parts", () => {
    const relationships: OOJSON = { t_: "rel:Relationships", c_: [{ t_: "rel:Relationship", Id: "rId1" }] };
    expect(transformer().parseOOJSON(relationships)).toBe(
      '<?xml version="1.0" encoding="UTF-8"?><Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">' +
        '<Relationship Id="rId1"/></Relationships>',
    );
  });

  // A lone "\n" would be dropped as layout if it were written as it is. In the long text, seven
  // units are replaced by seven, so its length stays 200,000 while characters of one, three and
  // four UTF-8 bytes alternate.
  it.each([
    "R&D <b> \"quoted\" 'text' ]]>",
    "Ёж — 😀 \r\n\t",
    "\n",
    " \n ",
    "x".repeat(200_000).replaceAll("xxxxxxx", "xx€xx😀"),
  ])("keeps every text and value: %.20j", async (text) => {
    // The text is used as a value and as content, because a parser turns raw line breaks and tabs
    // in attributes into blanks.
    const tree = { t_: "w:t", "w:val": text, v_: text };
    expect(await read(transformer().parseOOJSON(tree))).toEqual(tree);
  });

  it("writes the code of characters that XML can't represent", async () => {
    // The first two come back as six visible characters each, not as the originals, and the lone
    // surrogate becomes U+FFFD.
    const tree = await read(transformer().parseOOJSON({ t_: "w:t", v_: "a\u000bb\uffff\ud800" }));
    expect(tree.v_).toBe("a\\u000Bb\\uFFFF\ufffd");
  });

  it.each([
    [{ t_: "w:p", "w14:paraId": "1", c_: [{ t_: "w:t", "xml:space": "preserve", v_: "a & ё " }, { t_: "m:r" }] }, true],
    [{ t_: "w:p", v_: "x".repeat(40_000) }, true],
    [{ t_: "w:p", v_: "x".repeat(70_000) }, false],
    [{ t_: "w:p", "w:id": "1" }, false],
    [{ t_: "w:p", c_: [{ t_: "unk1:a" }] }, false],
    [{ t_: "w:p", c_: [{ t_: "s:row" }] }, false],
    [{ t_: "w:p", "mc:Ignorable": "w14" }, false],
    [{ t_: "w:p", "w:a b": "" }, false],
  ] as [OOJSON, boolean][])("gives %.60j the same bytes when it was encoded before: %s", (element, isEncoded) => {
    // The callback picks out attributes that keep an element from being encoded, hence the `false`
    // for `w:id`.
    const encoder = new ElementEncoder((attribute) => attribute === "w:id");
    const encoded = encoder.encode(element);
    expect(Boolean(encoded)).toBe(isEncoded);
    if (!encoded) return;
    // The child stands before and after `r:c`, so its prefixes must be declared once and in the
    // same order, encoded or not.
    const partWith = (child: OOJSON) => transformer().parseOOJSON({ t_: "a:b", c_: [child, { t_: "r:c" }, child] });
    expect(partWith(encoded)).toBe(partWith(element));
    // An encoded element must also work as a child of another one that is encoded.
    expect(partWith(encoder.encode({ t_: "w:tc", c_: [encoded] })!)).toBe(partWith({ t_: "w:tc", c_: [element] }));
  });

  it("omits notes, and rejects invalid names and values", () => {
    const write = (element: OOJSON) => transformer().parseOOJSON(element);
    expect(write({ t_: "w:p", __note: "1", "w:a": true, "w:b": 2, c_: [] })).toContain('" w:a="true" w:b="2"/>');
    expect(() => write({ t_: "w:p", "w:a b": "" })).toThrow("can't name anything");
    expect(() => write({ t_: "w:p", "w:a": [] as OOJSON[] })).toThrow("has no text");
  });
});
