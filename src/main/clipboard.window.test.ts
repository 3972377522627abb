/*
 * Drives real application windows through cutting, copying, pasting, dragging and dropping, and
 * checks the outcome in the window's text, on the system's clipboard and in the saved files. One
 * application and one `window` serve the whole suite, so most tests begin with `clear`, and the
 * order matters: the crop test saves the picture that the screenshot test pasted. Expectations are
 * polled where the window answers later than the key press. Content from outside arrives through
 * `writeToClipboard` or drag events, and `xclip` reads back what another program would get.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { withResolvers } from "@zorvy/utils";
import { strFromU8, strToU8, unzipSync, zipSync } from "fflate";
import { assert, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { DrivenApplication, DrivenDocument, drawPicture, writeToClipboard } from "./testing/index.ts";

const OWN_TYPE = "web application/x-zorvy-document-2";

describe.skipIf(findWindowProblem())("the clipboard in real windows", () => {
  let application: DrivenApplication;
  let window: DrivenDocument;
  let png: Buffer;

  const create = async () => DrivenDocument.of(await application.create());
  // In these texts, `|` is the caret, `[` and `]` enclose the selection, `¶` ends a paragraph and
  // `◻` stands for a picture.
  const expectText = (text: string, where = window) => expect.poll(() => where.text()).toBe(text);
  const clear = async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Space");
    await expectText("|¶");
  };
  // Saves under a new random name, so no earlier file can be read by mistake, and returns the
  // document's XML with the bytes of its pictures. The path is then left in
  // `application.chosenPath`, where the crop test picks it up.
  const saved = async (from = window) => {
    assert((await application.saveAs(from, join(application.folder, `${crypto.randomUUID()}.docx`))).ok);
    const parts = unzipSync(readFileSync(application.chosenPath!));
    const images = Object.keys(parts).filter((path) => path.includes("media/"));
    return { xml: strFromU8(parts["word/document.xml"]!), images: images.map((path) => Buffer.from(parts[path]!)) };
  };
  // Reads the X11 clipboard from a separate process, so it sees what other programs are offered
  // rather than what the renderer believes it wrote.
  const offered = (type: string) =>
    execFileSync("xclip", ["-selection", "clipboard", "-o", "-t", type], { encoding: "utf8" });
  const expectCopied = (text: string, where = window) =>
    expect.poll(() => where.evaluate("navigator.clipboard.readText()")).toBe(text);

  beforeAll(async () => {
    application = await DrivenApplication.start();
    window = await create();
    await drawPicture(window, join(application.folder, "flag.png"));
    png = readFileSync(join(application.folder, "flag.png"));
  });

  test("keys cut, copy and paste in the order in which they are pressed, also without pauses", async () => {
    await window.type("one two");
    await window.select("[one ]");
    await window.press("Mod+KeyX");
    await expectText("|two¶");
    // Nothing waits between these keys: "!" is typed while the paste may still be reading the
    // clipboard, and must land after the pasted "one ", which gives "twoone !".
    await window.press("End", "Mod+KeyV");
    await window.type("!");
    await expectText("twoone !|¶");
  });

  test("text is moved by dragging, copied with Ctrl, and dropped from outside", async () => {
    await clear();
    await window.type("alpha beta gamma");
    await window.select("[alpha ]");
    await window.drag(await window.pointAt("al|pha"), await window.pointAt("|gamma"), {
      beforeRelease: () => window.find('[data-layer="drop-caret"]'),
    });
    await expectText("beta [alpha ]gamma¶");
    // With the modifier held, the selection is copied: "alpha " appears before "beta" and the
    // original stays.
    await window.drag(await window.pointAt("al|pha"), await window.pointAt("|beta"), { holding: "Mod" });
    await expectText("[alpha ]beta alpha gamma¶");
    await window.clickAt("al|pha");
    await expectText("al|pha beta alpha gamma¶");

    const items = [{ mimeType: "text/html", data: "<b>ray</b>" }];
    const event = { ...(await window.pointAt("gamma|")), data: { items, dragOperationsMask: 1 } };
    const session = await window.session();
    for (const type of ["dragEnter", "dragOver", "drop"] as const) {
      await session.ask("Input.dispatchDragEvent", { ...event, type });
    }
    await expectText("alpha beta alpha gamma [ray]¶");
  });

  test("pages return to their scroll position after text was dropped outside the window", async () => {
    await clear();
    await window.type(`${"\n".repeat(99)}alpha`);
    await window.select("[alpha]");
    const scrolled = () => window.evaluate<number>(`document.querySelector("article").scrollTop`);
    const [word, before] = [await window.pointAt("al|pha"), await scrolled()];
    // Holding the text above the top edge must scroll the pages up; releasing it before that would
    // let the final comparison pass without testing anything.
    const beforeRelease = () => expect.poll(scrolled).toBeLessThan(before);
    await window.drag(word, { x: word.x, y: -50 }, { beforeRelease });
    expect(await scrolled()).toBe(before);
  });

  test("a long touch opens the menu, selects a word, and drags selected text", async () => {
    await clear();
    await window.type("alpha beta gamma");
    const beforeMove = () => window.find("[role=menu]");
    await window.touch(await window.pointAt("al|pha"), undefined, { beforeMove });
    await expectText("[alpha] beta gamma¶");
    await window.press("Escape");
    // The finger moves once the menu shows that the long touch was recognized. Only "alpha" is
    // selected, yet the result has no stray space: the one after the word now precedes it.
    await window.touch(await window.pointAt("al|pha"), await window.pointAt("gamma|"), { beforeMove });
    await expectText("beta gamma [alpha]¶");
    await window.waitFor(`!document.querySelector("[role=menu]")`);
  });

  test("a screenshot is pasted and saved", async () => {
    await clear();
    await writeToClipboard("image/png", png);
    await window.press("Mod+KeyV");
    await expectText("◻|¶");
    expect((await saved()).images).toHaveLength(1);
  });

  test("other programs only receive the visible part of a cropped picture", async () => {
    await saved();
    const parts = unzipSync(readFileSync(application.chosenPath!));
    // `l` is counted in thousandths of a percent, so 50000 cuts the left half off. `$&` puts the
    // matched tag start back after the inserted element.
    const xml = strFromU8(parts["word/document.xml"]!).replace("<a:stretch", '<a:srcRect l="50000"/>$&');
    const path = join(application.folder, "cropped.docx");
    writeFileSync(path, zipSync({ ...parts, "word/document.xml": strToU8(xml) }));
    const opened = await application.open(path);
    assert(opened.ok);
    const cropped = await DrivenDocument.of(opened.payload);
    await expectText("|◻¶", cropped);
    await cropped.select("[◻]");
    await cropped.press("Mod+KeyC");
    const types = "navigator.clipboard.read().then(([item]) => item?.types.includes('text/html'))";
    await expect.poll(() => cropped.evaluate(types)).toBe(true);
    const image = execFileSync("xclip", ["-selection", "clipboard", "-o", "-t", "image/png"]);
    const [, inPage] = /<img src="data:image\/png;base64,([^"]*)"/.exec(offered("text/html"))!;
    // A PNG's width is a big-endian number at byte 16, after the 8-byte signature and the length
    // and type of the first chunk, 4 bytes each.
    const widthOf = (file: Buffer) => file.readUInt32BE(16);
    // Both the picture itself and the one embedded in the HTML must be half as wide, or the hidden
    // part would leave the program in one of them.
    expect([image, Buffer.from(inPage!, "base64")].map(widthOf)).toEqual(Array(2).fill(Math.round(widthOf(png) / 2)));
    await cropped.close();
  });

  test("a text can be saved while the server of its picture doesn't respond, and the next save includes the picture", async () => {
    // Resolves when the picture is requested, and hands over the response, which the test keeps
    // open until it wants the picture to arrive.
    const asked = withResolvers<ServerResponse>();
    const server = createServer((_, response) => asked.resolve(response));
    onTestFinished(() => {
      vi.unstubAllEnvs();
      server.close().closeAllConnections();
    });
    await once(server.listen(0, "127.0.0.1"), "listening");
    // Pasted addresses can't refer to a server on this computer, so the server acts as a proxy.
    vi.stubEnv("http_proxy", `http://127.0.0.1:${(server.address() as AddressInfo).port}`);
    await clear();
    await writeToClipboard("text/html", `<p>текст <img src="http://pictures.invalid/flag" width="40" height="20"></p>`);
    await window.press("Mod+KeyV");
    await expect.poll(() => window.text()).toContain("текст ◻");
    const response = await asked.promise;
    const { xml, images } = await saved();
    // The file has one picture already, but not the real one, whose bytes haven't been sent.
    expect([xml.includes("текст"), images.length, images[0]!.equals(png)]).toEqual([true, 1, false]);

    const stateOf = (state: string) => window.find(`[data-testid="save-state"][data-state="${state}"]`);
    await stateOf("saved");
    response.end(png);
    // The late picture counts as a change to the saved document, so the next save has something to
    // add.
    await stateOf("changed");
    expect((await saved()).images).toEqual([png]);
  });

  test("malicious HTML and a forged fragment run no scripts, and the document can still be saved", async () => {
    await clear();
    // Besides the scripts, this has nesting 5000 levels deep, a cell claiming a million columns
    // and rows, and 200 tables inside each other. The letters a to d must still arrive in order.
    const html = `<script>window.hacked = 1</script><img src="file:///etc/passwd" onerror="window.hacked = 1">
      <a href="javascript:window.hacked = 1">a</a>${"<div><b>".repeat(5000)}b${"</b></div>".repeat(5000)}
      <table><tr><td colspan="1000000" rowspan="1000000">c</table>${"<table><tr><td>".repeat(200)}d`;
    await writeToClipboard("text/html", html);
    await window.press("Mod+KeyV");
    await expect.poll(async () => (await window.text()).replace(/[¶|]/g, "")).toBe("abcd");
    await expect.poll(() => window.evaluate("document.body.innerText")).toMatch(/Вставлено не всё|Not everything/);

    // The fragment claims the application's own type but has content that doesn't fit it, so the
    // paste is expected to fall back to the plain text "e".
    const forged = JSON.stringify({ blocks: [{ _typeName: "DocumentNode" }], lists: {}, images: {} });
    await window.evaluate(`navigator.clipboard.write([new ClipboardItem({
      "${OWN_TYPE}": new Blob([${JSON.stringify(forged)}], { type: "${OWN_TYPE}" }), "text/plain": "e" })])`);
    await window.press("Mod+KeyV");
    await expect.poll(() => window.text()).toContain("e|");
    const { xml, images } = await saved();
    expect([await window.evaluate("window.hacked"), images, /javascript|passwd/.test(xml)]).toEqual([
      undefined,
      [],
      false,
    ]);
  });

  test("if the clipboard fails, cutting deletes nothing and the user is informed", async () => {
    await clear();
    await window.type("kept");
    // These assignments put own properties on the clipboard object that hide the prototype's
    // methods, so deleting them at the end restores the real ones for the next test.
    await window.evaluate(
      `void (navigator.clipboard.write = navigator.clipboard.read = () => Promise.reject(new Error()))`,
    );
    const expectToast = (words: RegExp) => expect.poll(() => window.evaluate("document.body.innerText")).toMatch(words);
    await window.select("[kept]");
    await window.press("Mod+KeyX");
    await expectToast(/Не удалось скопировать|Couldn't copy/);
    await window.press("Mod+KeyV");
    await expectToast(/Не удалось прочитать|Couldn't read/);
    await expectText("[kept]¶");
    await window.evaluate("delete navigator.clipboard.write, delete navigator.clipboard.read");
  });

  test("a web page's content is copied between windows with the menu and with keys, also after its source has closed", async () => {
    await clear();
    await writeToClipboard(
      "text/html",
      `<meta charset="utf-8"><h1>Итоги</h1><p><b style="color:#c00">важно</b> <a href="https://example.org/">сайт</a>
      <img src="data:image/png;base64,${png.toString("base64")}" data-wrap-type="wrapSquare" data-pos-offset-h="300"></p>
      <ol><li>один<ul><li>два</li></ul></li></ol>
      <table width="200"><tr><td colspan="2">шапка</td></tr><tr><td>a</td><td bgcolor="yellow">b</td></tr></table><p>конец</p>`,
    );
    await window.choose("edit", "paste");
    await expect.poll(() => window.text()).toContain("конец|");
    const [text, { xml: original }] = [await window.text(), await saved()];
    await window.press("Mod+KeyA");
    await window.choose("edit", "copy");
    await expectCopied("Итоги\nважно сайт \nодин\nдва\nшапка\t\na\tb\nконец");
    expect(offered("text/html")).toMatch(/<h1.*href="https.*<img src="data:image\/png.*<ol.*<ul.*<table.*colspan="2"/s);

    // The source is closed before anything is pasted, so the clipboard's content must outlive the
    // window that wrote it.
    await window.close();

    window = await create();
    // Both ways to paste start from the same empty document, because one undo takes back the whole
    // paste at the end of each round.
    for (const paste of [() => window.press("Mod+KeyV"), () => window.choose("edit", "paste")]) {
      await paste();
      await expectText(text);
      const { xml, images } = await saved();
      // These attributes may differ from save to save, so they are removed before comparing:
      // `<a:blip r:embed="rId5"/>` becomes `<a:blip/>`.
      const withoutIds = (text: string) => text.replace(/ (qix:_id|r:embed|id|name)="[^"]*"/g, "");
      expect([withoutIds(xml), images]).toEqual([withoutIds(original), [png]]);
      await window.press("Mod+KeyZ");
      await expectText("|¶");
    }
    // With Shift, only the text is pasted. The heading cell spans two columns and so leaves a tab
    // after "шапка" with nothing behind it.
    await window.press("Mod+Shift+KeyV");
    await expectText("Итоги¶важно сайт ¶один¶два¶шапка\t¶a\tb¶конец|¶");
  });
});
