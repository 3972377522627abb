// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { AssetManager, desktopService, documentAssets, GREY_PICTURE } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { pasteCells } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { err, fromBase64, ok, type Result, withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { readExternalContent } from "../clipboard/paste/readExternalContent.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { insertPictureFromAddress } from "./picturesFromWeb.ts";

const address = (name: string) => `https://example.com/${name}`;
/**
 * Each test settles these by hand and so decides when a download ends. They are renewed before
 * each test, because a promise can settle only once.
 */
const answers = {
  come: withResolvers<Result<Uint8Array, string>>(),
  fail: withResolvers<Result<Uint8Array, string>>(),
};

beforeEach(async () => {
  for (const name of ["come", "fail"] as const) answers[name] = withResolvers();
  // Looks the promise up at the time of the call, so a download gets the one made for the current
  // test.
  const ask = (url: string) => answers[url.endsWith("come") ? "come" : "fail"].promise;
  service.override(assetManager, AssetManager);
  service.mock(desktopService, { api: { FetchPastedImage: { ask } } as never });
  // Every decoded image measures 60 by 30, whatever its bytes; the size test below expects these
  // numbers.
  vi.stubGlobal("createImageBitmap", async () => ({ width: 60, height: 30 }));
  await openInPage({ sheets: { A: "<sheetData/>" } });
});
afterEach(() => {
  vi.unstubAllGlobals();
  service.destroy();
});

const anchors = () => commandManager.model.worksheet[0]!.drawing.wsDr.anchors;

it("pastes cells at once, and adds their pictures when these have been downloaded; a failed one leaves its cell empty", async () => {
  const html = `<table><tr><td>a<td><img src="${address("come")}"><td><img src="${address("fail")}"></table>`;
  const { table } = await readExternalContent({ html });
  // Both pastes in this test use the same `table`, so the second one reads picture values whose
  // downloads have already ended.
  const paste = () => commandManager.change({}, (context) => pasteCells(context, [0, 0, 0, 0, 0], table!));
  const cells = () =>
    [0, 1, 2].map((col) => commandManager.model.worksheet[0]!.sheetData.cell(0, col)?.v !== undefined);
  const pictures = () => Object.values(commandManager.model.zorvyRichData.richData).map(({ asset }) => asset.content);
  paste();
  // All three cells are filled before an answer has come, two of them with pictures.
  expect([cells(), pictures().length]).toEqual([[true, true, true], 2]);

  // Undone and redone while the downloads are running.
  commandManager.undo();
  // The answers settle while the paste is undone. The redo follows in the same synchronous run, so
  // code that awaits them goes on when the pictures are back in the model.
  answers.come.resolve(ok(fromBase64(GREY_PICTURE)));
  answers.fail.resolve(err("The server answered 404"));
  commandManager.redo();
  // The text and the downloaded picture stay, the failed cell is empty, and the one remaining
  // picture has a hash.
  const outcome = [[true, true, false], [expect.objectContaining({ hash: expect.any(String) })]];
  await expect.poll(() => [cells(), pictures()]).toEqual(outcome);
  expect(documentAssets().assets.map(({ status }) => status)).toEqual(["SAFE", "DELETED"]);
  expect(toastStore.toasts).toMatchObject([{ title: "Изображение не вставлено" }]);
  // Completing the pictures is no undo step of its own, so this undo takes back the paste itself.
  // The redo must bring back the completed state at once, hence no polling.
  commandManager.undo();
  commandManager.redo();
  expect([cells(), pictures()]).toEqual(outcome);
  commandManager.undo();
  // This puts the failed picture in again, so it has to be removed a second time.
  paste();
  await expect.poll(() => [cells(), pictures()]).toEqual(outcome);
});

it("inserts a picture at once, and updates its size when it has been downloaded", async () => {
  scrollStore.size = { width: 800, height: 600 };
  insertPictureFromAddress(address("come"));
  const size = () => anchors().map((anchor) => (anchor as { ext?: unknown }).ext);
  // The provisional side is 96 pixels, and the visible area of 800 by 600 leaves room for it
  // unscaled.
  expect(size()).toEqual([{ cx: 96, cy: 96 }]);
  answers.come.resolve(ok(fromBase64(GREY_PICTURE)));
  await expect.poll(size).toEqual([{ cx: 60, cy: 30 }]);
  // The redo must restore the insertion with the final size, not with 96 by 96.
  commandManager.undo();
  commandManager.redo();
  expect(size()).toEqual([{ cx: 60, cy: 30 }]);
});

it("inserts a picture in the size that it had on the web page", async () => {
  scrollStore.size = { width: 800, height: 600 };
  const html = `<img src="${address("come")}" width="120" style="height: 45pt">`;
  const { pictures } = await readExternalContent({ html });
  // A height of 45pt is 60 pixels, as 45 × 96 / 72 = 60.
  expect(pictures).toMatchObject([{ address: address("come"), size: { width: 120, height: 60 } }]);
  insertPictureFromAddress(address("come"), pictures[0]!.size);
  answers.come.resolve(ok(fromBase64(GREY_PICTURE)));
  await expect.poll(() => documentAssets().assets.map(({ status }) => status)).toEqual(["SAFE"]);
  // The size from the page wins over the 60 by 30 of the file.
  expect(anchors()).toMatchObject([{ ext: { cx: 120, cy: 60 } }]);
});
