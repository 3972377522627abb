/*
 * Opens one shared file in two windows of a test site, types in the first and reads the second, so
 * that the edit has to pass through the session between them.
 */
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

  test("shows each what the other types", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { editing: "crdt" });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const boris = await DrivenDocument.of(await site.open(file, BORIS));
    // The bar marks where the caret goes: behind the word, so that the typed text continues it.
    await anna.clickAt("Стороны|");
    await anna.type(" договора");
    // Polls, as the edit reaches the other window some time after the typing ends.
    await expect.poll(() => boris.text()).toContain("Стороны договора");
  });
});
