/*
 * Tests how pictures get into a document: from assets, from files and from web addresses. The
 * insertion tests open a real editor, run the commands and check the picture's size, the saved
 * relationships or the undo history. Downloads are answered by a mocked desktop service, so no
 * test needs a network. Several tests cover data that arrives late: the hash, size or id of an
 * image can change after its picture was inserted, and stored undo steps must follow.
 */
import { toastStore } from "@zorvy/design-system/core";
import { AssetManager, desktopService, documentAssets } from "@zorvy/editor-shared";
import { explainPictureFailure, RemotePictureAcquirer } from "@zorvy/editor-shared/testing";
import { assetManager } from "@zorvy/graphics";
import { service, when } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import { describe, expect, it } from "vitest";
import { commandManager } from "../../editing/CommandManager.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { startOf } from "../../positions/positions.ts";
import { openEditor } from "../../testing/openEditor.ts";
import { sampleBytes, sampleImage } from "../../testing/sampleImage.ts";
import { p, table } from "../../testing/xml.ts";
import { replaceAssetId } from "./assetPatch.ts";
import { insertPictureFromAsset } from "./insertPictureFromAsset.ts";
import { insertPicturesFromFiles } from "./insertPicturesFromFiles.ts";

// Done at module level, so that it applies before any test opens an editor.
service.override(assetManager, AssetManager);

/**
 * Nine bytes, because the last character takes three in UTF-8. The signature at the start is
 * enough for the type to be recognized as GIF.
 */
const gif = new TextEncoder().encode("GIF89a…");
const size = { width: 30, height: 20 };
/**
 * 600 twentieths of a point are 40 pixels, which reduces the first line from 400 to 360 pixels.
 */
const indent = '<w:ind w:firstLine="600"/>';
/**
 * A page of 600 by 600 pixels with margins of 100, which leaves 400 by 400 for text.
 */
const page = '<w:pgSz w:w="9000" w:h="9000"/><w:pgMar w:top="1500" w:right="1500" w:bottom="1500" w:left="1500"/>';

function answerFetches(answer: () => Promise<Result<Uint8Array, string>>): void {
  service.mock(desktopService, { api: { FetchImage: { ask: answer }, FetchPastedImage: { ask: answer } } as never });
}

describe("an inserted picture", () => {
  // The smaller of the two ratios decides, and it is at most 1. For 800 by 200 in a space of 400
  // by 400, the ratios are 0.5 and 2, so the result is 400 by 100. In the indented paragraph, 360
  // / 800 = 0.45 gives 360 by 180.
  it.each([
    ["keeps its size", "te|xt", [120, 60], [120, 60]],
    ["is no wider than its column", "te|xt", [800, 200], [400, 100]],
    ["is no higher than its page", "te|xt", [200, 800], [100, 400]],
    ["is no wider than its cell", "ce|ll", [800, 400], [86, 43]],
    ["is no wider than the first line of its paragraph", "in|dented", [800, 400], [360, 180]],
  ] as const)("%s", async (_, caret, [width, height], [cx, cy]) => {
    const editor = await openEditor(
      `${table(["cell"])}${p("text")}${p("indented", indent)}<w:sectPr>${page}</w:sectPr>`,
    );
    const picture = editor.select(caret).run(() => insertPictureFromAsset({ asset: sampleImage, width, height }))!;
    expect(picture.drawing!.extent).toEqual({ cx, cy });
  });

  it("shares a relationship with the same image only within its part of the document", async () => {
    // The footer is a part of its own with its own relationships, so an id from the body can't be
    // used there.
    const reference = '<w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>';
    const editor = await openEditor(p("text") + reference, { footer: `<w:ftr>${p()}</w:ftr>` });
    const insert = () => insertPictureFromAsset({ asset: sampleImage, ...size })!.embed;
    const inBody = insert();
    expect(insert()).toBe(inBody);
    editorSelection.setCaret(startOf(editor.document.traversableRoots[0]!));
    const inFooter = insert();
    // Finds the ids of relationships whose tag also contains "media", which leaves out those that
    // don't refer to images.
    const imagesOf = (part: string) => editor.savedPart(`_rels/${part}.xml.rels`)!.match(/rId-[\w-]+(?=[^>]*media)/g);
    expect([imagesOf("document"), imagesOf("footer")]).toEqual([[inBody], [inFooter]]);
  });

  it.each([false, true])(
    "gets the data of its image after the download (while the insertion is undone: %s)",
    async (isUndone) => {
      const editor = await openEditor(p("text"));
      answerFetches(async () => ok(gif));
      // Returns the asset before its data has arrived, so the picture is inserted without a hash
      // and has to be completed later.
      const asset = documentAssets().uploadByURLSync("https://example.com/picture");
      const { embed } = insertPictureFromAsset({ asset, ...size })!;
      const point = commandManager.currentPoint;
      // While the insertion is undone, the relationship exists just in the stored instructions, so
      // the new data has to be written there for redo to bring it back.
      if (isUndone) commandManager.undo();
      await when(() => asset.isTrusted);
      // patchAssetWhenFetched waits for the same condition. One more turn of the event loop lets
      // it finish before the checks.
      await new Promise(setImmediate);
      if (isUndone) commandManager.redo();
      expect(editor.document.rels.get(embed)).toMatchObject({
        target: expect.stringMatching(/\.gif$/),
        content: { hash: asset.hash, size: gif.length },
      });
      // The late data amends the existing step. A step of its own would move the current point,
      // and the user would have to undo twice.
      expect(commandManager.currentPoint).toBe(point);
    },
  );
});

it("the new id of an image also applies to undo and redo", async () => {
  const editor = await openEditor(p("text"));
  const asset = await documentAssets().upload(new Blob([gif], { type: "image/gif" }));
  const { embed } = insertPictureFromAsset({ asset, ...size })!;
  // Remembered before the next line overwrites it, because replaceAssetId looks for the old id
  // together with the hash.
  const from = asset.id;
  asset.id = "1:8";
  replaceAssetId(from, asset);
  // Redo applies the stored instruction again. If just the document had been changed, this would
  // bring back the old id.
  for (const step of ["undo", "redo"] as const) commandManager[step]();
  expect(editor.document.rels.get(embed)!.content).toMatchObject({ id: "1:8", hash: asset.hash });
});

it("image files replace the selection in one step, and the user is notified about other files", async () => {
  const editor = await openEditor(p("one two"));
  editor.select("one [two]");
  // The content decides, not the name or the declared type: the picture named "a.txt" and the GIF
  // without an extension are inserted, while the words declared as PNG are rejected.
  const files = [
    new File([sampleBytes], "a.txt"),
    new File(["words"], "b.png", { type: "image/png" }),
    new File([gif], "c"),
  ];
  expect(await insertPicturesFromFiles(files.map((blob) => ({ blob, size })))).toBe(true);
  expect(editor.text).toBe("one ◻◻|¶");
  expect(toastStore.toasts).toMatchObject([
    { title: expect.stringContaining("b.png"), children: explainPictureFailure("unsupported") },
  ]);
  // One undo removes both pictures and restores the deleted word with its selection.
  commandManager.undo();
  expect(editor.text).toBe("one [two]¶");
});

describe("a picture address", () => {
  // A promise that doesn't settle, for downloads that end by timeout or abort.
  const never = () => new Promise<never>(() => {});

  // The file address fails although its answer would be a valid GIF, so the reason must come from
  // the address itself. An SVG drawing counts as a general failure.
  it.each([
    ["general", "https://example.com/gone", async () => err("The server answered 404")],
    ["general", "https://example.com/drawing", async () => ok(new TextEncoder().encode("<svg >"))],
    ["unsafe", "file:///etc/passwd", async () => ok(gif)],
    ["timeout", "https://example.com/slow", never],
  ])('fails with "%s" for %s, and leaves no asset', async (reason, address, answer) => {
    answerFetches(answer);
    const { assets } = documentAssets();
    // Undefined lets the default limit apply. The timeout case gets a tiny one so that the test
    // doesn't have to wait.
    const acquirer = new RemotePictureAcquirer(reason === "timeout" ? 1 : undefined);
    expect(await acquirer.downloadAsset(address)).toEqual(err(reason));
    expect(documentAssets().assets).toEqual(assets);
  });

  it("is rejected with the caller's reason if the download is aborted", async () => {
    answerFetches(never);
    const controller = new AbortController();
    const fetching = new RemotePictureAcquirer().downloadBlob("https://example.com/slow", controller.signal);
    // Unlike the failures above, which are returned as results, an abort rejects the promise with
    // exactly this value.
    controller.abort("closed");
    await expect(fetching).rejects.toBe("closed");
  });
});
