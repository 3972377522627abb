import { tmpdir } from "node:os";
import { join } from "node:path";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, drawPicture, makeDocument } from "@zorvy/main/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

/** Whether a page shows something red, as the picture is. */
const showsPicture = (window: DrivenDocument) =>
  window.evaluate<boolean>(`[...document.querySelectorAll(".zrv-page canvas")].some((canvas) => {
    const { data } = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height);
    for (let at = 0; at < data.length; at += 4) if (data[at] === 0xee && data[at + 1] === 0x44) return true;
  })`);

describe.skipIf(whyNoWindows())("pictures that two users see", () => {
  let site: TestSite;
  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  test.each(["legacy", "crdt"] as const)(
    "reach the other when they are safe, and nobody when they are not (%s)",
    async (editing) => {
      const file = await site.share(`альбом ${editing}.docx`, makeDocument(["Снимки"]), { editing });
      const anna = await DrivenDocument.of(await site.open(file, ANNA));
      const boris = await DrivenDocument.of(await site.open(file, BORIS));
      const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
      await drawPicture(anna, path);
      site.server.judge = () => undefined;
      await anna.clickAt("Снимки|");
      await anna.pickFiles(() => anna.choose("insert", "insertPicture", "insertPictureFromFile"), path);
      await expect.poll(() => boris.text()).toContain("◻");
      const [id] = file.document.assets.keys();
      expect([await showsPicture(anna), await showsPicture(boris)]).toEqual([false, false]);
      site.server.tellVerdict(file.document, id!, "SAFE");
      await expect.poll(() => showsPicture(anna)).toBe(true);
      await expect.poll(() => showsPicture(boris)).toBe(true);
      site.server.tellVerdict(file.document, id!, "UNSAFE");
      await expect.poll(() => showsPicture(anna)).toBe(false);
      await expect.poll(() => showsPicture(boris)).toBe(false);
    },
  );
});
