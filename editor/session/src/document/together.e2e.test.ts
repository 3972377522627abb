import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

describe.skipIf(whyNoWindows())("a text document that two users edit", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  test("opens for both", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { editing: "crdt" });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const boris = await DrivenDocument.of(await site.open(file, BORIS));
    expect([await anna.text(), await boris.text()]).toEqual(["|Стороны¶", "|Стороны¶"]);
  });
});
