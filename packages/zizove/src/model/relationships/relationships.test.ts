/*
 * Opens small documents, saves them again and compares the ids in the text with those in the
 * relationship parts. Both tests rely on ids being unique only within one part.
 */
import { type PackageSnapshot, relationshipsPathFor, relationshipTypes } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { expect, test } from "vitest";
import { openAndSave } from "../../testing/openAndSave.ts";
import type { ComplexFieldHyperlink } from "../fields/ComplexFieldHyperlink.ts";

function addLink(snapshot: PackageSnapshot, part: string, Id: string, Target: string): void {
  // A part may have no relationships yet, so the list is created on first use and then shared by
  // later calls.
  const list = (snapshot[relationshipsPathFor(`word/${part}.xml`)] ??= { t_: "rel:Relationships", c_: [] }) as OOJSON;
  list.c_!.push({ t_: "rel:Relationship", Id, Type: relationshipTypes.hyperlink, Target, TargetMode: "External" });
}

const link = (id: string) => `<w:hyperlink r:id="${id}"><w:r><w:t>a</w:t></w:r></w:hyperlink>`;
/**
 * The space before the name keeps "Id" from matching the end of a longer attribute name. Missing
 * XML gives an empty list.
 */
const valuesOf = (attribute: string, xml = "") =>
  Array.from(xml.matchAll(new RegExp(` ${attribute}="([^"]*)"`, "g")), ([, value]) => value);

test("links that share a relationship get separate ones, relationships outside the model are kept, and unused links are removed", async () => {
  // The chunk refers to a relationship that the model doesn't contain, so its id must stay the
  // same in both places, although links that share an id are separated.
  const chunk = `<w:altChunk r:id="fontTable"/>`;
  const { body, part } = await openAndSave(`${chunk}${chunk}<w:p>${link("used")}${link("used")}</w:p>`, {
    parts: { fontTable: "<w:fonts/>" },
    prepare(snapshot) {
      for (const id of ["used", "unused"]) addLink(snapshot, "document", id, `http://x/${id}`);
    },
  });
  const used = valuesOf("r:id", body);
  const known = valuesOf("Id", part("_rels/document.xml.rels"));
  // The first link keeps its id and the second gets a generated one, which starts with "rId-".
  expect(used).toEqual(["fontTable", "fontTable", "used", expect.stringMatching(/^rId-/)]);
  expect(known).toEqual(expect.arrayContaining(used));
  expect(known).not.toContain("unused");
});

test("a link in a comment uses the relationships of the comments part", async () => {
  const { part } = await openAndSave(`<w:p>${link("same")}</w:p>`, {
    parts: { comments: `<w:comments><w:comment w:id="1"><w:p>${link("same")}</w:p></w:comment></w:comments>` },
    prepare(snapshot) {
      for (const name of ["document", "comments"]) addLink(snapshot, name, "same", `http://x/${name}`);
    },
    change({ comments }) {
      const [comment] = comments.collection;
      // Both parts use the id "same", so the target shows which list the link was resolved with.
      expect((comment!.firstChild!.firstChild as ComplexFieldHyperlink).link).toBe("http://x/comments");
      comment!.done = true;
    },
  });
  expect(part("comments.xml")).toContain(link("same"));
  // Exactly one target is expected: the link of the main part must not end up in the list of the
  // comments.
  expect(valuesOf("Target", part("_rels/comments.xml.rels"))).toEqual(["http://x/comments"]);
});
