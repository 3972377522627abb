/*
 * Tests pictures in a real window: the mouse and keyboard change them, and both the frame on the
 * screen and the saved file are checked. The tests share one application and one current document,
 * and they build on each other. The first leaves a selected picture for the second, and the last
 * one reopens the file that the third saved, so they must run in this order. Positions are given
 * relative to a page and turned into window coordinates just before use, because scrolling moves
 * the pages.
 */
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { pictureType } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { assert, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { type Box, DrivenApplication, DrivenDocument, drawPicture, type Point, packBody } from "./testing/index.ts";

const FRAME = '[data-testid="picture-frame"]';
const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const text = (count: number) => paragraph("Стороны договорились о нижеследующем. ".repeat(5)).repeat(count);
/**
 * Lengths are in twips, fifteen to a CSS pixel. A cell is about 267 pixels wide, so two of them
 * fit into the 540 pixels that margins of 60 leave on a page of 660.
 */
const cell = (content: string) => `<w:tc><w:tcPr><w:tcW w:w="4000" w:type="dxa"/></w:tcPr>${paragraph(content)}</w:tc>`;

/** Two pages of 660 by 330 pixels. The second starts with a row that is 100 pixels high. */
const body = `${text(3)}<w:p><w:pPr><w:pageBreakBefore/></w:pPr></w:p>
  <w:tbl><w:tblGrid><w:gridCol w:w="4000"/><w:gridCol w:w="4000"/></w:tblGrid>
  <w:tr><w:trPr><w:trHeight w:val="1500"/></w:trPr>${cell("левая")}${cell("правая")}</w:tr></w:tbl>${text(1)}
  <w:sectPr><w:pgSz w:w="9900" w:h="4950"/><w:pgMar w:top="450" w:right="900" w:bottom="450" w:left="900"/></w:sectPr>`;

describe.skipIf(findWindowProblem())("pictures in a window", () => {
  let application: DrivenApplication;
  // Replaced by open, so the helpers below act on the document that was opened last.
  let window: DrivenDocument;
  const fileAt = (name: string) => join(application.folder, name);

  const onPage = async (index: number, x: number, y: number): Promise<Point> => {
    const page = await window.evaluate<Box>(
      `document.querySelectorAll(".zrv-page")[${index}].getBoundingClientRect().toJSON()`,
    );
    return { x: page.x + x, y: page.y + y };
  };
  /** Expects the selected picture at this position relative to the corner of a page, and with this size. */
  const expectFrame = (index: number, ...box: number[]) =>
    expect
      .poll(async () => {
        const [{ x, y, width, height }, corner] = [await window.find(FRAME), await onPage(index, 0, 0)];
        // A value within one pixel of the expected one is replaced by it, so that toEqual accepts
        // rounding: 199.4 passes as 200. A value that is further off stays as measured and shows
        // up in the failure message.
        return [x - corner.x, y - corner.y, width, height].map((found, at) =>
          box[at] === undefined || Math.abs(found - box[at]) <= 1 ? box[at] : found,
        );
      })
      .toEqual(box);
  // Grabs the middle of the element, so the distance alone decides where it ends up.
  const dragBy = async (selector: string, x: number, y: number) => {
    const box = await window.find(selector);
    const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    await window.drag(from, { x: from.x + x, y: from.y + y });
  };
  // Each save gets a new file name, so no earlier file is overwritten. The result is read back
  // from the path the application has recorded, which the last test also uses to find its input.
  const saved = async () => {
    assert((await application.saveAs(window, fileAt(`${crypto.randomUUID()}.docx`))).ok);
    const parts = unzipSync(readFileSync(application.chosenPath!));
    const images = Object.keys(parts).filter((path) => path.includes("media/"));
    return { xml: strFromU8(parts["word/document.xml"]!), images: images.map((path) => Buffer.from(parts[path]!)) };
  };
  const wrap = async (mode: string) => {
    await window.rightClick(FRAME);
    await window.choose("pictureWrapping", `pictureWrapMode.${mode}`);
  };

  const open = async (name: string) => {
    const opened = await application.open(fileAt(name));
    assert(opened.ok);
    window = await DrivenDocument.of(opened.payload);
    // The expected positions depend on the layout of the window, so its size is fixed.
    await window.resize(1300, 950);
  };

  beforeAll(async () => {
    application = await DrivenApplication.start();
    writeFileSync(fileAt("отчёт.docx"), packBody(body));
    await open("отчёт.docx");
    // Draws the file that the later steps insert, serve and compare with. It needs a window, so it
    // comes after open.
    await drawPicture(window, fileAt("flag.png"));
  });

  test("a picture gets every kind of text wrapping, is moved to another page and into a cell, resized, cropped and undone", async () => {
    await window.pickFiles(() => window.choose("insert", "insertPicture", "insertPictureFromFile"), fileAt("flag.png"));
    await expect.poll(() => window.text()).toContain("◻");
    expect((await saved()).images).toEqual([readFileSync(fileAt("flag.png"))]);
    // The picture stands at the page margins, 900 / 15 = 60 and 450 / 15 = 30 pixels, and is 200
    // by 100 in size. The point 100, 80 is therefore inside it.
    await window.click(await onPage(0, 100, 80));
    await expectFrame(0, 60, 30, 200, 100);

    // The keys are tried in this order. Square wrapping comes last because the steps after the
    // loop move the picture freely. Behind and in front of the text are both written as wrapNone
    // and differ only in behindDoc.
    const modes = {
      wrapTopAndBottom: /<wp:wrapTopAndBottom/,
      behindText: /behindDoc="1".*<wp:wrapNone/,
      inFrontOfText: /behindDoc="0".*<wp:wrapNone/,
      inline: /<wp:inline/,
      wrapSquare: /<wp:wrapSquare/,
    };
    for (const [mode, written] of Object.entries(modes)) {
      await wrap(mode);
      await expectFrame(0, 60, 30, 200, 100);
      expect((await saved()).xml).toMatch(written);
    }

    // A picture next to the text can also be selected with the keyboard. It is scrolled into view if only the end of
    // its page was visible.
    await window.press("Escape");
    await expect.poll(() => window.textOf(FRAME)).toBeUndefined();
    // Leaves out the marks for the selection and for pictures, so that only typed characters
    // count. The comparison below shows that Tab has moved the focus and has not been typed into
    // the text.
    const words = async () => (await window.text()).replace(/[|[\]◻]/g, "");
    const before = await words();
    // In a window this low, scrolling by 200 pixels pushes the top of the page, where the picture
    // is, out of view.
    await window.resize(1300, 450);
    const pane = `document.querySelector("article")`;
    await window.evaluate(`${pane}.scrollTop = 200`);
    await window.press("Shift+F6", "Tab", "Shift+Tab");
    await window.find(FRAME);
    expect(await words()).toBe(before);
    await window.waitFor(`${pane}.scrollTop < 60`);
    await window.resize(1300, 950);

    await window.press("ArrowRight", "Shift+ArrowDown", "Mod+ArrowRight");
    // Together the three keys move the picture 6 pixels to the right and 5 down.
    await expectFrame(0, 66, 35, 200, 100);
    // The picture is grabbed 10 pixels inside its corner at 66, 35. Released at 210, 180, its
    // corner lands at 200, 170 on the second page.
    await window.drag(await onPage(0, 76, 45), await onPage(1, 210, 180));
    await expectFrame(1, 200, 170, 200, 100);
    await dragBy(FRAME, 130, -100);
    // The column border is near 60 + 267 = 327, so a left edge at 330 is in the second cell. The
    // pattern below checks that the anchor is written there, before the text of that cell.
    await expectFrame(1, 330, 70, 200, 100);
    expect((await saved()).xml).toMatch(/левая.*<w:tc>.*<wp:anchor.*правая/s);

    await dragBy('[data-picture-handle="se"]', -40, -20);
    await expectFrame(1, 330, 70, 160, 80);
    await window.choose("format", "picture", "cropPicture");
    // The handle of its left edge overlaps the border between the cells.
    const edge = await onPage(1, 322, 110);
    // The border handle of the table must be present here too. The drag then shows that the crop
    // handle wins: the left edge moves by 40, from 330 to 370, and the width shrinks from 160 to
    // 120.
    await window.hover(edge);
    await window.find('[data-handle="border"][data-type="column"]');
    await window.drag(edge, { x: edge.x + 40, y: edge.y });
    await expectFrame(1, 370, 70, 120, 80);
    // With the keyboard: from the top edge past the right one to the bottom edge, which is moved up.
    await window.press("Tab", "Tab", "ArrowUp", "Mod+ArrowUp", "ArrowLeft");
    // Only the height changes, by 6 pixels. ArrowLeft has no effect on a horizontal edge.
    await expectFrame(1, 370, 70, 120, 74);
    // While cropping is still active, two undo steps bring back these 6 pixels, and the crop of
    // the left edge stays.
    await window.press("Mod+KeyZ", "Mod+KeyZ");
    await expectFrame(1, 370, 70, 120, 80);
    await window.press("Enter");
    // The crop is stored in thousandths of a percent of the picture: 40 of 160 pixels are 25%,
    // written as 25000.
    expect((await saved()).xml).toMatch(/<a:srcRect l="25000"/);

    // The states in reverse order, one undo for each. The whole crop is a single step, and so are
    // the three arrow keys, because the last undo goes straight from 66, 35 to 60, 30.
    for (const [index, ...box] of [
      [1, 330, 70, 160, 80],
      [1, 330, 70, 200, 100],
      [1, 200, 170, 200, 100],
      [0, 66, 35, 200, 100],
      [0, 60, 30, 200, 100],
    ]) {
      await window.press("Mod+KeyZ");
      await expectFrame(index!, ...box);
    }
  });

  test("the panel sets the side and the distances, and Delete removes the picture from the file", async () => {
    // The frame is there because the test before has left the picture selected.
    await window.rightClick(FRAME);
    await window.choose("pictureWrapping", "pictureIndents");
    await expect.poll(() => window.hasFocus('[data-testid="picture-indentation-top-input"]')).toBe(true);
    await window.press("Mod+KeyA");
    await window.type("1\n");
    await window.click('[data-testid="picture-wrap-side"]');
    await window.click('[role="option"]');
    // The lookaheads accept the two attributes in either order within the same tag. One centimetre
    // is 360000 EMU, the unit of these distances.
    expect((await saved()).xml).toMatch(/<wp:wrapSquare(?=[^>]*wrapText="largest")(?=[^>]*distT="360000")/);

    await window.click(FRAME);
    await window.press("Delete");
    expect(await saved()).toEqual({ xml: expect.not.stringContaining("w:drawing"), images: [] });
  });

  test("a dropped file is inserted at the pointer, and a picture in a line is dragged to another position in the text", async () => {
    await drawPicture(window, fileAt("flag.webp"));
    // The point is just inside the left margin of the second page, so the picture goes before the
    // first word of the table.
    await window.dropFiles(await onPage(1, 61, 55), fileAt("flag.webp"));
    await expect.poll(() => window.text()).toContain("◻|левая");
    // The picture is converted, because many programs can't show its original format.
    expect((await saved()).images.map(pictureType)).toEqual(["image/png"]);
    await window.drag(await onPage(1, 100, 100), await onPage(0, 61, 35));
    await expectFrame(0, 60, 30, 200, 100);
    // The moved picture is still selected. Removing it leaves a document without pictures, which
    // the count in the next test relies on.
    await window.press("Backspace");
  });

  test("a text file, a folder and an invalid address each show a message, a valid address inserts a picture, and the document can be saved", async () => {
    // Only one address returns the picture, and others get a 404. Port 0 lets the system choose a
    // free port.
    const server = createServer(({ url }, response) =>
      url === "/flag" ? response.end(readFileSync(fileAt("flag.png"))) : response.writeHead(404).end(),
    );
    await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
    onTestFinished(() => void server.close());
    const messages = () => window.textOf(".tessel-toaster");

    // The name promises a picture but the content is plain text, so the extension alone must not
    // be enough to accept it.
    writeFileSync(fileAt("words.png"), "no picture");
    mkdirSync(fileAt("holiday"));
    await window.dropFiles(await onPage(0, 200, 40), fileAt("words.png"), fileAt("holiday"));
    // Lookaheads, because the two messages may appear in either order.
    const told = /(?=.*Файл «words.png»)(?=.*Папка «holiday»)/s;
    await expect.poll(messages).toMatch(told);

    await window.choose("insert", "insertPicture", "insertPictureFromAddress");
    await expect.poll(() => window.hasFocus('[data-testid="picture-address"]')).toBe(true);
    // The last letter of the address is left out on purpose, so the server answers 404. Adding "g"
    // later completes it in the same dialog.
    await window.type(`http://127.0.0.1:${(server.address() as AddressInfo).port}/fla\n`);
    await expect.poll(messages).toContain("Изображение не вставлено");
    // The button loses the focus while it is disabled, but the document behind the dialog must not receive it.
    await window.click('[data-testid="apply"]');
    // Once the button is enabled again, the second attempt has ended. A key typed now shows where
    // the focus went.
    await window.find('[data-testid="apply"]:enabled');
    await window.type("!");
    expect(await window.text()).not.toContain("!");
    await window.click('[data-testid="picture-address"]');
    await window.press("End");
    await window.type("g\n");
    await window.waitFor(`!document.querySelector('[data-testid="picture-address-dialog"]')`);
    const { xml, images } = await saved();
    expect([xml.match(/<wp:inline/g)?.length, images.length]).toEqual([1, 1]);
    expect(application.errors).toEqual([]);
  });

  test("a deleted picture of the opened file can be restored after a save without it, and flags let the panel place it relative to the page", async () => {
    await window.close();
    // The flags are set while no document is open, so that the next window starts with them.
    application.setFlags(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE, FeatureFlagKey.PICTURE_TEXT_WRAP_OFFSETS);
    copyFileSync(application.chosenPath!, fileAt("снова.docx"));
    await open("снова.docx");
    await window.click(await onPage(0, 280, 80));
    await window.press("Delete");
    // This save writes a file without the picture. The undo must still bring back its original
    // bytes, which the comparison at the end of this step checks.
    expect((await saved()).images).toEqual([]);
    await window.press("Mod+KeyZ");

    await wrap("inFrontOfText");
    await window.choose("format", "picture", "pictureSettings");
    await window.click('label:has([data-testid="picture-on-page"])');
    await window.click('[data-testid="picture-posOffsetH"]');
    await window.press("Mod+KeyA");
    // The comma is the decimal separator. 2.54 cm are one inch, which is 96 pixels on the screen
    // and 914400 EMU in the file. It is measured from the edge of the page and not from the
    // margin.
    await window.type("2,54\n");
    await expectFrame(0, 96, 30, 200, 100);
    expect(await saved()).toEqual({
      xml: expect.stringMatching(/<wp:positionH relativeFrom="page"><wp:posOffset>914400</),
      images: [readFileSync(fileAt("flag.png"))],
    });

    await window.close();
    copyFileSync(application.chosenPath!, fileAt("на странице.docx"));
    await open("на странице.docx");
    await window.click(await onPage(0, 110, 40));
    await window.press("ArrowRight");
    // The negative lookahead requires a new offset. The key has moved the picture, and its
    // position must still be stored relative to the page.
    expect((await saved()).xml).toMatch(/<wp:positionH relativeFrom="page"><wp:posOffset>(?!914400<)/);
  });
});
