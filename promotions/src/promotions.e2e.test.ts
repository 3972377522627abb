/*
 * Drives a real document window against a test site and a test promotion service, to see how a
 * popup behaves while somebody types. Both servers are shared by the tests, and the service is
 * reset before each one.
 */
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { TestSite } from "@zorvy/session-editor/testing";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { examples } from "./testing/examples.ts";
import { TestPromoServices } from "./testing/TestPromoServices.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const POPUP = "[data-test-id=promopopup]";

describe.skipIf(whyNoWindows())("promotions of a served page", () => {
  let site: TestSite;
  let services: TestPromoServices;

  beforeAll(async () => {
    services = await TestPromoServices.open();
    site = await TestSite.start();
  });
  afterAll(() => {
    site.close();
    services.close();
  });
  beforeEach(() => services.reset());

  const open = async (name = "договор.docx") => {
    const file = await site.share(name, makeDocument(["Стороны"]), { promotions: services.settings });
    return DrivenDocument.of(await site.open(file, ANNA));
  };

  test("wait until the user pauses, take no key, and give the caret back", async () => {
    // Has to be set before the document opens, because the page asks for its promotions once it
    // has loaded.
    services.select({ format: "popup", promo: { ...examples.popup, name: "spring", keysetId: "example", type: 1 } });
    const anna = await open();
    await anna.clickAt("Стороны|");
    const isThere = () => anna.evaluate<boolean>(`!!document.querySelector("${POPUP}")`);
    // Typing goes on for at least 6 seconds, 20 words with 300 ms after each, and the popup must
    // stay away throughout.
    for (let word = 0; word < 20; word++) {
      await anna.type(" слово");
      // The third argument makes the promise resolve to true, which gives `waitFor` a truthy
      // result.
      await anna.waitFor("new Promise((resolve) => setTimeout(resolve, 300, true))");
      expect(await isThere()).toBe(false);
    }
    await anna.find(POPUP);
    await anna.press("Space", "Escape");
    await expect.poll(isThere).toBe(false);
    await anna.type("!");
    // The "!" directly follows the last word: the Space pressed in the popup didn't reach the
    // text, and the caret is back where it was.
    expect(await anna.text()).toContain(`Стороны${" слово".repeat(20)}!`);
  });
});
