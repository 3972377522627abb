/*
 * Checks that instruction bundles edit a small document in place, keep the positions of its
 * secured pieces in step, and can be taken back exactly. Each case builds its own file with
 * `fileOf`, because the edits change it. Results are compared as compact strings from `textOf` and
 * `startsOf`, or with a second, untouched file. The tables cover single instructions with their
 * undo, and failures in the middle of a bundle; the tests after them cover placeholders that are
 * sent to other editors and the removal of a section.
 */
import { unwrap } from "@zorvy/utils";
import { expect, test } from "vitest";
import { applyDocumentBundle } from "./applyDocumentBundle.ts";
import type { DocumentFile, DocumentNode, SecuredPiece } from "./DocumentFile.ts";
import type { DocumentInstruction } from "./DocumentInstruction.ts";
import type { PlaceholderProvider } from "./placeholders.ts";

const paragraph = (...texts: string[]): DocumentNode => ({ t_: "p", c_: texts.map((v_) => ({ t_: "t", v_ })) });
/**
 * Start and end are the same path, so a piece covers one element: `piece(0, 2)` is the third text
 * of the first paragraph.
 */
const piece = (...s: number[]): SecuredPiece => ({
  s,
  e: s,
  ph: { t_: "ph", content: { phlHeights: [10], objects: {} } },
});

/** In this document, the second paragraph and the last text of the first one are secured. */
function fileOf(secured = piece(1)): DocumentFile {
  // The second paragraph has a `pPr` and the first has none, so undoing their union must bring
  // that field back.
  return {
    info: { type: "document" },
    document: {
      body: {
        c_: [paragraph("ab", "c", "d"), { ...paragraph("e", "f"), pPr: { jc: "right" } }, { t_: "tbl", c_: [] }],
      },
    },
    sections: { pay: { id: "pay", c_: [piece(0, 2), secured] } },
  };
}

/**
 * An element without any text is shown by its kind, such as `tbl` or `ph`.
 */
const textOf = ({ document }: DocumentFile) =>
  document.body.c_!.map(({ t_, c_ }) => c_?.map(({ v_ }) => v_).join() || t_).join("|");
const startsOf = ({ sections }: DocumentFile) => sections.pay?.c_.map(({ s }) => s.join(".")).join(" ");

// The expected strings are the body's texts and the starts of the secured pieces. Splitting the
// first paragraph at child 1 moves the piece at 0.2 to 1.1, and the one at 1 to 2. Uniting the two
// paragraphs moves the piece at 1 to 0.3, behind the three children already there. Splitting the
// secured paragraph itself adds a piece at 2.
test.each<[DocumentInstruction, string, string]>([
  [{ t: "spt", path: [0, 0], p: 0 }, ",ab,c,d|e,f|tbl", "0.3 1"],
  [{ t: "unt", path: [0, 0] }, "abc,d|e,f|tbl", "0.1 1"],
  [{ t: "spe", path: [0, 1] }, "ab|c,d|e,f|tbl", "1.1 2"],
  [{ t: "spe", path: [1, 1] }, "ab,c,d|e|f|tbl", "0.2 1 2"],
  [{ t: "une", path: [0] }, "ab,c,d,e,f|tbl", "0.2 0.3"],
  [{ t: "ie", path: [0], content: JSON.stringify(paragraph("x")) }, "x|ab,c,d|e,f|tbl", "1.2 2"],
  [{ t: "ie", path: [2], content: paragraph("x"), sectionId: "pay" }, "ab,c,d|e,f|x|tbl", "0.2 1 2"],
  [{ t: "de", path: [0] }, "e,f|tbl", "0"],
  [{ t: "is", path: [0, 0], p: 1, text: "x", sIds: ["unknown"] }, "axb,c,d|e,f|tbl", "0.2 1"],
  [{ t: "ds", path: [0, 0], p: 1, length: 1 }, "a,c,d|e,f|tbl", "0.2 1"],
  [{ t: "ue", path: [1], prop: "pPr", v: { ind: 1 }, merge: true }, "ab,c,d|e,f|tbl", "0.2 1"],
])("%j is applied and undone", (instruction, text, starts) => {
  const file = fileOf();
  const { rollback } = unwrap(applyDocumentBundle(file, { bundle: [instruction] }), (error) => error);
  expect([textOf(file), startsOf(file)]).toEqual([text, starts]);
  // The rollback passes through JSON first, so it has to work without undefined values and without
  // objects shared with the file.
  unwrap(applyDocumentBundle(file, JSON.parse(JSON.stringify(rollback))), (error) => error);
  expect(file).toEqual(fileOf());
});

// Paths refer to the body after the leading split: `ab`, `c,d`, `e,f` and the table. The last case
// fails after its deletion has been carried out, so that has to be undone too.
test.each<[DocumentInstruction, string]>([
  [{ t: "une", path: [2] }, "Next element type expected"],
  [{ t: "spt", path: [1], p: 1 }, "Target element type expected to be t"],
  [{ t: "spe", path: [2, "pPr"] }, "Attempt to split property"],
  [{ t: "me", path: [0] }, "not supported yet"],
  [{ t: "ue", path: [0, "constructor", "prototype"], prop: "x", v: 1 }, "not found"],
  [{ t: "ie", path: [0], content: {}, sectionId: "toString" }, "not found sectionId"],
  [{ t: "ie", path: [0, 0], content: {}, sectionId: "pay" }, "paragraph insert only"],
  [{ t: "de", path: [2, 0], sIds: ["pay"] }, "Issue on security processing"],
  [{ t: "de", path: [0], sIds: ["pay"], uPh: { iO: [], iC: [] } }, "Issue with sId."],
])("%j fails, and the instructions before it are undone", (instruction, message) => {
  const file = fileOf();
  const result = applyDocumentBundle(file, { bundle: [{ t: "spe", path: [0, 1] }, instruction] });
  expect(result).toMatchObject({ error: { message: expect.stringContaining(message) } });
  expect(file).toEqual(fileOf());
});

test("a user who can see a section sends its new height to the others, who can't edit it", () => {
  const getPh: PlaceholderProvider = {
    describe: (_, { s }) => ({
      open: { s, phlHeights: [1], objects: {} },
      closed: { s, phlHeights: [10, 12], objects: {} },
    }),
    getLines: () => [14],
  };
  // There is no `positionV`, `rot` or `relativeHeight`, so the expected drawing has 0 for each.
  const graphicData = { picture: { spPr: { xfrm: { ext: { cx: 5, cy: 6 } } } } };
  const anchor = { t_: "wp_anchor", positionH: { posOffset: { v_: "3" } }, graphic: { graphicData } };
  const content = { t_: "p", c_: [{ t_: "r", c_: [{ choice: { drawing: { anchor } } }] }] };
  const bundle: DocumentInstruction[] = [
    { t: "is", path: [1, 0], p: 0, text: "x" },
    { t: "ie", path: [2], content, sectionId: "pay" },
  ];
  const { cmd } = unwrap(applyDocumentBundle(fileOf(), { bundle }, { getPh, isUserCommand: true }));

  // Here the second paragraph is hidden, so the bundle is refused as this editor's own command,
  // but accepted as the processed one from the other user.
  const other = fileOf({ ...piece(1), t_: "placeholderPiece" });
  expect(applyDocumentBundle(other, { bundle }, { isUserCommand: true }).ok).toBe(false);
  unwrap(applyDocumentBundle(other, cmd));
  expect(other.sections.pay!.c_.slice(1).map(({ ph }) => ph.content)).toEqual([
    { phlHeights: [10, 12], objects: {} },
    {
      phlHeights: [14],
      objects: { 0: { type: "picture", x: 3, y: 0, width: 5, height: 6, rotate: 0, relativeHeight: 0 } },
    },
  ]);
});

test("a section is replaced with its placeholders, unless one of them represents several elements", () => {
  const bundle: DocumentInstruction[] = [{ t: "rss", path: ["sections", "pay"] }];
  const [file, spanning] = [fileOf(), fileOf({ ...piece(1), ph: { ...piece(1).ph, span: 2 } })];
  // The unsupported `me` fails after the section has been replaced, so both its content and its
  // entry must come back.
  expect(applyDocumentBundle(file, { bundle: [...bundle, { t: "me", path: [0] }] }).ok).toBe(false);
  expect(file).toEqual(fileOf());
  expect([file, spanning].map((each) => applyDocumentBundle(each, { bundle }).ok)).toEqual([true, false]);
  expect([textOf(file), file.sections, textOf(spanning)]).toEqual(["ab,c,|ph|tbl", {}, "ab,c,d|e,f|tbl"]);
});
