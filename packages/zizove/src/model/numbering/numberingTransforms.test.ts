/*
 * Tests lists through a complete round trip: a numbering part is opened, perhaps edited, and saved
 * again. The constants assemble that part from a picture bullet, one definition and four lists,
 * which differ just in how they override its first level. The tests check the labels in the opened
 * document, and then compare the saved part as an exact string.
 */
import { describe, expect, it } from "vitest";
import { ParagraphIdentity } from "../../common/identities.ts";
import { openAndSave } from "../../testing/openAndSave.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { Numbering } from "./Numbering.ts";

const bullet = `<w:numPicBullet w:numPicBulletId="0"><w:pict><v:shape id="dot"/></w:pict></w:numPicBullet>`;
const definition =
  `<w:abstractNum w:abstractNumId="0"><w:nsid w:val="0A1B2C3D"/><w:multiLevelType w:val="multilevel"/>` +
  `<w:lvl w:tplc="04190001" w:ilvl="0"><w:start w:val="3"/><w:numFmt w:val="decimal"/><w:pStyle w:val="Clause"/>` +
  `<w:lvlText w:val="%1. "/><w:lvlJc w:val="left"/><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr>` +
  `<w:rPr><w:b/></w:rPr></w:lvl></w:abstractNum>`;
/**
 * This level has a start but no text, so the template "%1. " still comes from the definition.
 */
const letters = `<w:lvl w:ilvl="0"><w:start w:val="2"/><w:numFmt w:val="lowerLetter"/></w:lvl>`;
/**
 * The lists 1 to 4 have no override, a new start, a replaced level, and both together.
 */
const overrides = ["", `<w:startOverride w:val="7"/>`, letters, `<w:startOverride w:val="2"/>${letters}`];
const lists = overrides.map(
  (override, index) =>
    `<w:num w:numId="${index + 1}"><w:abstractNumId w:val="0"/>` +
    (override ? `<w:lvlOverride w:ilvl="0">${override}</w:lvlOverride>` : "") +
    `</w:num>`,
);
const part = (...lists: string[]) => `<w:numbering>${bullet}${definition}${lists.join("")}</w:numbering>`;
const item = (list: number) =>
  `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="${list}"/></w:numPr></w:pPr></w:p>`;

describe("lists in a file", () => {
  it("continue or restart their numbering according to their overrides", async () => {
    let labels: unknown;
    await openAndSave([1, 1, 2, 2, 3, 4].map(item).join(""), {
      parts: { numbering: part(...lists) },
      // The labels are read while the document is open, because the result of `openAndSave` gives
      // access to the saved parts.
      change(document) {
        const paragraphs = [...document.sections[0]!.stableChildren].filter(ParagraphIdentity.is);
        labels = paragraphs.map((paragraph) => paragraph.numberingNode?.value);
      },
    });
    // List 1 starts at 3 as defined, and list 2 restarts at 7. The replaced level of list 3
    // doesn't restart the numbering despite its own start: it continues after 8 with the ninth
    // letter. List 4 has `startOverride`, and so begins at "b".
    expect(labels).toEqual(["3. ", "4. ", "7. ", "8. ", "i. ", "b. "]);
  });

  const addList = ({ numbering }: DocumentNode) =>
    numbering.addNumbering(Numbering.new({ numId: 5, abstractNumId: 0 }));
  const added = `<w:num w:numId="5"><w:abstractNumId w:val="0"/></w:num>`;

  it("are written completely after one was added", async () => {
    const saved = await openAndSave(item(1), { parts: { numbering: part(...lists) }, change: addList });
    // Adding a list must not lose anything else, including the picture bullet and the attributes
    // of the definition.
    expect(saved.part("numbering.xml")).toBe(part(...lists, added));
  });

  it("are kept unchanged if none was edited, and get a part only if there are any", async () => {
    // The reversed order would reveal a part that was written anew in the order of the ids.
    const unsorted = part(...lists.toReversed());
    expect((await openAndSave(item(1), { parts: { numbering: unsorted } })).part("numbering.xml")).toBe(unsorted);
    expect((await openAndSave(item(1))).part("numbering.xml")).toBeUndefined();
    const saved = await openAndSave(item(5), { change: addList });
    expect(saved.part("numbering.xml")).toBe(`<w:numbering>${added}</w:numbering>`);
  });
});
