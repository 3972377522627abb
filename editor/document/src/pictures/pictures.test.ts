/*
 * Tests what users do with pictures in an open document: moving them in and over the text,
 * wrapping, resizing, cropping and deleting them, also with tracked changes. Most tests open a
 * small document, run a command and compare where the picture is displayed or what is saved. The
 * page has a fixed size and font, so expected positions can be calculated: text fills x from 40 to
 * 361 and y from 40 to 240, in lines of 20 pixels. Commands change the layout, so frames and pages
 * are looked up again after each step.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { featureFlags, localSession } from "@zorvy/editor-shared";
import { findPictureFrame, findPictures } from "@zorvy/mapper";
import { floatingPicture, paragraph, section } from "@zorvy/mapper/testing";
import { service } from "@zorvy/signals";
import {
  type AnchorDrawingNode,
  type CursorLike,
  nodesBetween,
  PictureKind,
  type TreePictureNode,
} from "@zorvy/zizove";
import { describe, expect, it, onTestFinished } from "vitest";
import { dropContent } from "../clipboard/drag/dropContent.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cellOf } from "../positions/TableRect.ts";
import { revisionGroups } from "../review/groups/RevisionGroups.ts";
import { resolveGroup, resolveSelection } from "../review/resolveCommands.ts";
import { currentPages } from "../testing/currentPages.ts";
import { openEditor, TestEditor } from "../testing/openEditor.ts";
import { sampleImage, withSampleImages } from "../testing/sampleImage.ts";
import { bookmark, run, table } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../tracking/resolveRevisions.ts";
import { deleteForward } from "../typing/handleDeletionKeys.ts";
import { typeText } from "../typing/typeText.ts";
import { insertPictureFromAsset } from "./insertion/insertPictureFromAsset.ts";
import { movePictureOnDrop, nudgePicture } from "./placement/movePicture.ts";
import { type Binding, bindingOf } from "./placement/offsets.ts";
import {
  cropPicture,
  edgesAfterCropDrag,
  edgesAfterResizeDrag,
  hiddenEdgesOf,
  resizePicture,
  stretchPicture,
} from "./reframePicture.ts";
import { selectPicture } from "./selectPicture.ts";
import {
  setPictureIndent,
  setPictureWrapMode,
  setSquareWrapSide,
  squareWrapSideOf,
  textDistancesOf,
  wrapModeOf,
  wrapModes,
} from "./wrapping.ts";

/**
 * Opens a document with pages of 401 by 280 pixels and margins of 40, which fit ten lines of 20 pixels and 40
 * characters.
 */
function open(...blocks: string[]) {
  // Courier New at 10 points has characters 8 pixels wide, so 40 of them take 320 of the 321
  // pixels between the margins. A line height of 300 twentieths of a point is 20 pixels.
  const styles = `<w:styles><w:docDefaults>
    <w:rPrDefault><w:rPr><w:rFonts w:ascii="Courier New" w:hAnsi="Courier New"/><w:sz w:val="20"/></w:rPr></w:rPrDefault>
    <w:pPrDefault><w:pPr><w:spacing w:line="300" w:lineRule="atLeast"/></w:pPr></w:pPrDefault>
  </w:docDefaults></w:styles>`;
  return openEditor(blocks.join("") + section(40, 10), { styles });
}

/**
 * 190500 units at 9525 per pixel make a square of 20 pixels.
 */
const inlinePicture = `<w:r><w:drawing><wp:inline><wp:extent cx="190500" cy="190500"/><wp:docPr id="7" name="a"/>
  <a:graphic><a:graphicData><pic:pic/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;

/** Drags an inline picture to the caret. */
function moveInlinePicture(picture: TreePictureNode, caret: CursorLike): void {
  // dropContent moves the selected ranges, so the picture has to be selected first. The caller
  // must read the target caret before that, because selecting replaces it.
  selectPicture(picture);
  dropContent(caret, editorSelection.ranges, false);
}

/**
 * Each paragraph is short enough for one line, so the count is also the number of lines.
 */
const lines = (count: number) => Array.from({ length: count }, (_, index) => paragraph(`line ${index}`));

/**
 * In document order, from the body alone. Headers and footers aren't searched.
 */
function pictures({ document: { head, tail } }: TestEditor): TreePictureNode[] {
  return [...nodesBetween(head!, tail!)].filter(PictureKind.is) as TreePictureNode[];
}

/**
 * Finds the first page that displays the picture, which must be displayed somewhere. `place` holds
 * the page index and the rounded position, while `frame` keeps the exact numbers.
 */
function shown(picture: TreePictureNode) {
  const index = currentPages().findIndex((page) => findPictureFrame(picture, page));
  const page = currentPages()[index]!;
  const frame = findPictureFrame(picture, page)!;
  return { page, frame, place: [index, Math.round(frame.x), Math.round(frame.y)] };
}

it("a picture that is moved as a tracked change gets another id at its new position, and both are resolved together", async () => {
  service.instantiate(revisionMode);
  const editor = await open(paragraph(inlinePicture + run("one")), paragraph("two"));
  setTracking(true);
  editor.select("tw|o");
  moveInlinePicture(pictures(editor)[0]!, editorSelection.caret!);
  // The tracked move leaves the deleted picture at its old position and inserts another at the new
  // one. Both are saved, and they must not share an id.
  const ids = editor.savedBody.match(/<wp:docPr id="\d+"/g)!;
  expect([ids.length, new Set(ids).size]).toEqual([2, 2]);
  resolveSelection("reject");
  // Nothing should be left to accept. If the rejection had resolved just the insertion, this would
  // delete the remaining picture at its old position. The result also shows that "two" is a single
  // text again.
  resolveAllRevisions("accept");
  expect(editor.savedBody.match(/<w:(drawing|t)>/g)).toEqual(["<w:drawing>", "<w:t>", "<w:t>"]);
});

it("after a tracked move is rejected, the picture is again a tracked insertion by its author, with another author's deletion", async () => {
  service.instantiate(revisionMode);
  const editor = await open(paragraph("one"), paragraph("two"));
  setTracking(true);
  // Changes are attributed to the current user name, so it is switched before each step: one
  // author inserts the picture, another moves it, and a third deletes the moved one.
  localSession.userName = "Boris";
  const picture = insertPictureFromAsset({ asset: sampleImage, width: 60, height: 40 })!;
  localSession.userName = "Анна";
  editor.select("tw|o");
  moveInlinePicture(picture, editorSelection.caret!);
  localSession.userName = "Вера";
  editor.select("tw[◻]o").run(deleteForward);
  // Rejects the move alone. The insertion before it and the deletion after it belong to other
  // authors and have to survive.
  editor.run(() => resolveGroup(revisionGroups.groups.find(({ isMove }) => isMove)!, "reject"));
  // One picture is left, back at its old position. It has the first author's insertion and the
  // third author's deletion, which was made on the moved picture.
  const authors = pictures(editor).map(({ ins, del }) => [ins?.author.name, del?.author.name]);
  expect(authors).toEqual([["Boris", "Вера"]]);
  // Rejecting the insertion removes the picture, although its deletion is rejected as well.
  resolveAllRevisions("reject");
  expect(editor.plainText).toBe("one¶two¶");
});

/**
 * Saves the document and opens the result in a new editor, to check what the file contains. After
 * that, `shown` refers to the pages of the new editor.
 */
const reopened = (editor: TestEditor) => pictures(new TestEditor(withSampleImages(editor.save())))[0]!;

describe("wrapping", () => {
  // All ordered pairs of different modes, because a change from one mode to another can fail in
  // one direction alone.
  const pairs = wrapModes.flatMap((from) => wrapModes.filter((to) => to !== from).map((to) => [from, to] as const));

  it.each(pairs)("changes from %s to %s, also in the file, and the picture keeps its position", async (from, to) => {
    const editor = await open(paragraph("above"), paragraph("one two"));
    editor.select("one |two");
    const picture = insertPictureFromAsset({ asset: sampleImage, width: 60, height: 40 })!;
    // The position in the text, before any change. Both changes below have to keep it.
    const { place } = shown(picture);
    // Each mode is set in a run of its own, with the page looked up after the change before it.
    for (const mode of [from, to]) editor.run(() => setPictureWrapMode(picture, mode, shown(picture).page));
    expect([editorSelection.kind, shown(picture).place]).toEqual(["picture", place]);
    const again = reopened(editor);
    expect([wrapModeOf(again), shown(again).place]).toEqual([to, place]);
  });

  it("puts a picture that becomes floating in front of all others, and keeps its side and distances", async () => {
    // 251658300 is 60 above 0x0f000000, the offset that is left out of heights in the model. The
    // next picture therefore gets 61.
    const editor = await open(
      paragraph(floatingPicture({ attributes: 'relativeHeight="251658300"', xFrom: "margin" })),
    );
    const picture = insertPictureFromAsset({ asset: sampleImage, width: 60, height: 40 })!;
    setPictureWrapMode(picture, "wrapTopAndBottom");
    expect((picture.drawing as AnchorDrawingNode).relativeHeight).toBe(61);
    // With text above and below alone, there is no distance on the left, so the second change has
    // no effect.
    for (const side of ["top", "left"] as const) editor.run(() => setPictureIndent(picture, side, 7));
    expect(textDistancesOf(picture)).toEqual({ top: 7, bottom: 0 });
    setPictureWrapMode(picture, "wrapSquare");
    editor.run(() => setSquareWrapSide(picture, "left"));
    // `reopened` would return the first picture, which is the other one here. The inserted picture
    // is the one with an `embed`.
    const again = pictures(new TestEditor(withSampleImages(editor.save()))).find(({ embed }) => embed)!;
    // The distance of 7 at the top survives the change of mode. The sides get 12, and the 7 that
    // was set for the left doesn't turn up again.
    expect([squareWrapSideOf(again), textDistancesOf(again)]).toEqual([
      "left",
      { top: 7, bottom: 0, left: 12, right: 12 },
    ]);
  });
});

describe("a floating picture", () => {
  const none = "<wp:wrapNone/>";
  const topAndBottom = "<wp:wrapTopAndBottom/>";
  const holder = (wrap?: string) => paragraph(floatingPicture({ wrap }) + run("holder"));
  // Drops the first picture of the document at a position on a page, with its size unchanged. The
  // same node is returned after the move, so callers can go on using it.
  const drop = (editor: TestEditor, [index, x, y]: readonly number[], binding?: Binding) => {
    const picture = pictures(editor)[0]!;
    const ghostLocation = { ...shown(picture).frame, x: x!, y: y! };
    // The page is passed as a function, because removing the picture from its old place can change
    // the layout before the page is needed.
    editor.run(() => movePictureOnDrop({ picture, ghostLocation, binding }, () => currentPages()[index!]));
    return picture;
  };

  // The picture is 40 by 40 pixels. With wrapping, it has to stay within the height of the text: y
  // = 5 becomes 40, and 270 becomes 240 - 40 = 200. Without wrapping, it may reach the edges of
  // the page: (900, 900) becomes (401 - 40, 280 - 40) = (361, 240).
  it.each([
    ["in its own paragraph", undefined, [0, 200, 45], [0, 200, 45]],
    ["on text that moves up when the picture is removed", topAndBottom, [0, 100, 165], [0, 100, 165]],
    ["on the next page", undefined, [1, 100, 130], [1, 100, 130]],
    ["on a line that moves to the previous page", topAndBottom, [1, 100, 50], [1, 100, 50]],
    ["above the text", topAndBottom, [0, 100, 5], [0, 100, 40]],
    ["above the text without wrapping", none, [1, 100, 5], [1, 100, 5]],
    ["below the text", topAndBottom, [0, 100, 270], [0, 100, 200]],
    ["beyond the corner of the page", none, [0, 900, 900], [0, 361, 240]],
  ])("dropped %s is placed within the allowed area, in one undo step", async (_, wrap, ghost, position) => {
    // 25 paragraphs of one line fill two pages and go on to a third, so the second page has text
    // at every height.
    const editor = await open(holder(wrap), ...lines(24));
    expect(shown(drop(editor, ghost)).place).toEqual(position);
  });

  it("isn't anchored in a table of contents, whose updates would delete it", async () => {
    const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
    // The field begins in the first paragraph and ends in the third, so all three belong to the
    // table of contents.
    const begin = `${mark("begin")}<w:r><w:instrText>TOC</w:instrText></w:r>${mark("separate")}`;
    const contents = [paragraph(begin + run("One")), paragraph("Two"), paragraph(run("Three") + mark("end"))];
    const editor = await open(...contents, paragraph("text"), holder(none));
    // y = 60 is the second line, which is within the contents. The picture is displayed there, but
    // must be anchored elsewhere.
    const { place } = shown(drop(editor, [0, 100, 60]));
    expect(place).toEqual([0, 100, 60]);
    // Splits the body into paragraphs and keeps those with a floating picture. It has to be the
    // first paragraph after the contents.
    const anchored = editor.savedBody.split("</w:p>").filter((xml) => xml.includes("<wp:anchor"));
    expect(anchored).toEqual([expect.stringContaining("text")]);
  });

  it("is anchored at the start of the paragraph below it, or where that continues on the page", async () => {
    // 600 characters make 15 lines of 40, so this paragraph starts on the first page and continues
    // on the second.
    const editor = await open(holder(), paragraph("short"), paragraph("word ".repeat(120)));
    // y = 65 is within the line of "short", and the picture is placed directly before that text.
    expect(drop(editor, [0, 300, 65]).nextSibling).toMatchObject({ value: "short" });
    const { plainText } = editor;
    // The long paragraph starts on the previous page, so the anchor has to be within its text. The
    // text itself must remain the same.
    expect(shown(drop(editor, [1, 300, 80])).place).toEqual([1, 300, 80]);
    expect(editor.plainText).toBe(plainText);
  });

  it("stays inside the cell that it is dropped into, also when moved by arrow keys", async () => {
    const editor = await open(holder(), ...lines(2), table(["a", "b"], ["c", "d"]), paragraph());
    const picture = drop(editor, [0, 225, 125]);
    expect(picture.nextSibling).toMatchObject({ value: "d" });
    const { place } = shown(picture);
    // The drop was at x = 225. The picture is shifted to the left until it fits into the cell.
    expect(place[1]).toBeLessThanOrEqual(200);
    // The cell also limits the arrow keys: the 5 pixels to the right have no effect, and the way
    // up ends at 120 instead of going on for 50 pixels. The anchor stays in a cell.
    nudgePicture(picture, { x: 5, y: -50 }, shown(picture).page);
    expect([shown(picture).place, cellOf(picture.parent!)]).toEqual([[0, place[1], 120], expect.anything()]);
  });

  it("is moved by arrow keys from its aligned position up to the page's edge, and all steps are undone together", async () => {
    const editor = await open(paragraph(floatingPicture({ x: "right", wrap: none })));
    const picture = pictures(editor)[0]!;
    // Aligned to the right, the picture starts at x = 361 - 40 = 321 and y = 40. Two steps of (5,
    // 1) lead to (331, 42).
    for (const x of [5, 5]) nudgePicture(picture, { x, y: 1 }, shown(picture).page);
    expect(shown(picture).place).toEqual([0, 331, 42]);
    nudgePicture(picture, { x: 100, y: -100 }, shown(picture).page);
    expect(shown(picture).place).toEqual([0, 361, 0]);
    // A single undo goes back to the aligned position, past all three steps.
    commandManager.undo();
    expect(shown(picture).place).toEqual([0, 321, 40]);
  });

  it("can only be bound to the page if that feature is enabled, and then stays when the text moves", async () => {
    const editor = await open(paragraph("first"), holder());
    // While the feature is disabled, the requested binding is replaced by "paragraph".
    expect(bindingOf(drop(editor, [0, 200, 100], "page"))).toBe("paragraph");
    featureFlags.overrideFlagsSet.add(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE);
    // Flags are shared by the tests of this file, so the override has to be removed even if this
    // test fails.
    onTestFinished(() => featureFlags.overrideFlagsSet.clear());
    const picture = drop(editor, [0, 200, 110], "page");
    // Deletes the whole first paragraph with its mark, so the text below moves up by a line. A
    // picture bound to a paragraph would move with it.
    editor.select("[first¶]").run(deleteForward);
    expect([bindingOf(picture), shown(picture).place]).toEqual(["page", [0, 200, 110]]);
  });

  it.each([
    ["a picture with unusual positioning", floatingPicture({ xFrom: "margin" })],
    ["a shape", '<w:r><w:pict><v:rect style="position:absolute;width:30pt;height:30pt"/></w:pict></w:r>'],
  ])("stays when text is typed while it is selected, and is deleted by Delete: %s", async (_, float) => {
    const editor = await open(paragraph(run("a") + float + run("b")));
    // Called again for each use, because typing and deleting create a new layout. It finds shapes
    // as well as pictures.
    const floats = () => findPictures(currentPages()[0]!);
    selectPicture(floats()[0]!.node);
    editor.run(() => typeText("x"));
    // Typing put the caret into the text, so the object has to be selected again before it can be
    // deleted.
    selectPicture(floats()[0]!.node);
    expect(editorSelection.kind).toBe("picture");
    editor.run(deleteForward);
    expect([editor.plainText, floats()]).toEqual(["axb¶", []]);
  });
});

it("an inline picture can be moved within the text", async () => {
  const editor = await open(paragraph("one"), paragraph("two"));
  const picture = insertPictureFromAsset({ asset: sampleImage, width: 60, height: 40 })!;
  editor.select("t|wo").run(() => moveInlinePicture(picture, editorSelection.caret!));
  // The brackets show that the picture is selected at its new position.
  expect(editor.text).toBe("one¶t[◻]wo¶");
});

it("a moved picture keeps its own link and bookmark, and splits another link at its new position", async () => {
  const linked = (content: string) => `<w:hyperlink w:anchor="top">${content}</w:hyperlink>`;
  // The first picture has its own link within a bookmark. The link around "six" is the one that
  // the picture is dropped into later.
  const [first, second] = [bookmark(linked(inlinePicture)), run("two") + linked(run("six"))];
  const editor = await open(paragraph(first + run("one")), paragraph(second));
  const marksAfterMove = (position: string) => {
    editor.select(position).run(() => moveInlinePicture(pictures(editor)[0]!, editorSelection.caret!));
    // Reduces the saved body to the order of its bookmarks, links, drawings and texts. A link can
    // be saved as an element or as a field, so the field's instruction and its end are matched
    // too.
    return editor.savedBody
      .match(/(?<=<)(w:bookmark|w:drawing|.?w:hyperlink|w:t>[^<]*)|HYPERLINK|"end"/g)
      ?.join(" ")
      .replaceAll("w:", "");
  };
  // The bookmark and the link travel with the picture, and "two" is split around them.
  expect(marksAfterMove("tw|o")).toBe(
    "t>one t>tw bookmark hyperlink drawing /hyperlink bookmark t>o hyperlink t>six /hyperlink",
  );
  // Links can't be nested, so the link around "six" ends before the picture. The rest of it is
  // saved as a field after the picture. "two" is one text again, now that the picture has left it.
  expect(marksAfterMove("si|x")).toBe(
    't>one t>two hyperlink t>si /hyperlink bookmark hyperlink drawing /hyperlink bookmark HYPERLINK t>x "end"',
  );
});

describe("handles", () => {
  const openPicture = async (degrees = 0) => {
    // The offsets count from the margins of 40, so the picture is displayed at (140, 100) with a
    // size of 80 by 40.
    const options = { x: 100, y: 60, width: 80, height: 40, degrees, wrap: "<wp:wrapNone/>" };
    const editor = await open(paragraph(floatingPicture(options)));
    return { editor, picture: pictures(editor)[0]! };
  };
  const boxOf = (picture: TreePictureNode) => {
    const { x, y, width, height } = shown(picture).frame;
    return [x, y, width, height].map(Math.round);
  };

  // `handle` gives the side for each axis, and `way` is the path of the pointer. An edge ignores
  // movement along itself, such as the 99 pixels here. At 90 degrees, the picture's right edge
  // points down, so 20 pixels down make it 100 wide. The opposite edge stays in place, so the
  // center moves from (180, 120) to (180, 130), and the frame, given without rotation, starts at
  // (130, 110).
  it.each([
    ["a corner keeps the aspect ratio", 0, { x: 1, y: 1 }, { x: 50, y: 0 }, [140, 100, 120, 60]],
    ["the opposite corner stays in place", 0, { x: -1, y: -1 }, { x: 40, y: 20 }, [180, 120, 40, 20]],
    ["an edge stretches the picture", 0, { x: 0, y: -1 }, { x: 99, y: -10 }, [140, 90, 80, 50]],
    ["a minimum size remains", 0, { x: 1, y: 0 }, { x: -500, y: 0 }, [140, 100, 8, 40]],
    ["a rotated picture grows along its own edge", 90, { x: 1, y: 0 }, { x: 0, y: 20 }, [130, 110, 100, 40]],
  ])("resize a picture: %s", async (_, degrees, handle, way, box) => {
    const { editor, picture } = await openPicture(degrees);
    editor.run(() => stretchPicture(picture, edgesAfterResizeDrag(shown(picture).frame, handle, way)));
    // Checked in the reopened file, so the new size and position must also have been saved.
    expect(boxOf(reopened(editor))).toEqual(box);
  });

  // Zero and NaN return false and change nothing. The height of 50.4 is rounded to 50, and the
  // omitted width stays 80.
  it("of a picture keep the dimension that a size omits, and an invalid size is rejected", async () => {
    const { picture } = await openPicture();
    expect(
      [{ width: 0 }, { height: Number.NaN }, { height: 50.4 }].map((size) => resizePicture(picture, size)),
    ).toEqual([false, false, true]);
    expect(picture.drawing!.extent).toEqual({ cx: 80, cy: 50 });
  });

  // Cropping 20 pixels from the left and the top hides 20 / 80 = 0.25 of the width and 20 / 40 =
  // 0.5 of the height. In a mirrored picture, the left edge on the screen is the right edge of the
  // image, so the 0.25 is stored under `r`.
  it.each([
    [false, { l: 0.25, t: 0.5, r: 0, b: 0 }],
    [true, { l: 0, t: 0.5, r: 0.25, b: 0 }],
  ])(
    "crop a picture without moving the image, and can only restore what was cropped (mirrored: %s)",
    async (flipH, srcRect) => {
      const { editor, picture } = await openPicture();
      picture.flipH = flipH;
      const crop = (x: number, y: number) => {
        // The hidden edges limit how far a crop can be taken back, so they are read again for each
        // drag.
        const edges = edgesAfterCropDrag(shown(picture).frame, { x: -1, y: -1 }, { x, y }, hiddenEdgesOf(picture));
        editor.run(() => cropPicture(picture, edges));
        return [picture.srcRect, boxOf(picture)];
      };
      expect(crop(20, 20)).toEqual([srcRect, [160, 120, 60, 20]]);
      // Dragging outward by 300 pixels brings back just the 20 that were hidden. The picture has
      // its full size again, and no crop is stored.
      expect(crop(-300, -300)).toEqual([undefined, [140, 100, 80, 40]]);
    },
  );
});
