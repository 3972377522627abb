/*
 * Opens a local document and a local workbook in a running application, types into them, saves a
 * copy and checks that the page asked no other origin for anything. Before that, the page is
 * reloaded under an address full of session data and with a promotion in its storage, so that code
 * which acts on either would show up in the requests. Recording starts before the reload and goes
 * on until the final checks, so it covers loading, typing and saving.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, unzipSync } from "fflate";
import { describe, expect, test } from "vitest";
import { DrivenApplication, type DrivenWindow, makeDocument, servedModules, waitFor } from "./testing/index.ts";

/** What the address of a served page holds. */
const SESSION = new URLSearchParams({
  token: "secret",
  ttl: "9999999999999",
  "request-path": "lease.docx",
  json: JSON.stringify({ sessionId: "1", userId: 1, pellix: { service: "a", user: "1", sign: "b", ts: "1" } }),
  promo: "spring",
});

/** A promotion that a served page would show now. */
const SAVED_PROMOTION = { spring: { date: Date.now(), promo: { format: "popup", promo: { name: "spring" } } } };

/** Loads a window's page again under the address of a session, and answers the list of all that it asks for from then on. */
async function reloadWithSession(window: DrivenWindow): Promise<string[]> {
  const session = await window.session();
  const requests: string[] = [];
  // The listener is in place before the events are enabled and the page is reloaded, so the first
  // requests of the new page are recorded too.
  session.on("Network.requestWillBeSent", ({ request }) => requests.push(request.url));
  await session.ask("Network.enable");
  // The inner JSON is the stored value. The outer one turns it into a string literal for the
  // evaluated script.
  await window.evaluate(
    `localStorage.setItem("flyerbox_saved_promo", ${JSON.stringify(JSON.stringify(SAVED_PROMOTION))})`,
  );
  // Another load of the page has another time origin, so a changed value shows that the new page
  // answers and not the old one.
  const birth = await window.evaluate("performance.timeOrigin");
  await window.evaluate(`void (location.search += "&${SESSION}")`);
  await waitFor("the page under its new address", async () => {
    // An evaluation can fail while the page is being replaced. That counts as "not yet", and the
    // wait goes on.
    const isNew = await window.evaluate(`performance.timeOrigin !== ${birth}`).catch(() => false);
    return isNew && window.isReady();
  });
  // The listener keeps adding to this same array after the return, so the caller must read it only
  // when its own steps are done.
  return requests;
}

describe.skipIf(whyNoWindows())("a local file", () => {
  // The last column names the entry of the saved ZIP file in which the typed text must appear.
  test.each([
    ["письмо.docx", () => makeDocument([""]), "word/document.xml"],
    ["счёт.xlsx", () => workbookFile({ sheets: { Data: "<sheetData/>" } }), "xl/sharedStrings.xml"],
  ])(
    "has nothing to do with a server, whatever the address says and without a network (%s)",
    async (name, make, part) => {
      const application = await DrivenApplication.start();
      application.setFlags(FeatureFlagKey.SMART_SERVICES_DROPDOWN, FeatureFlagKey.OPT_OUT_ONBOARDING_FORCE);
      const path = join(application.folder, name);
      writeFileSync(path, await make());
      const window = unwrap(await application.open(path), (reason) => new Error(reason));
      const requests = await reloadWithSession(window);

      await window.type("online ");
      await window.evaluate(`{
      Object.defineProperty(navigator, "onLine", { value: false });
      dispatchEvent(new Event("offline"));
    }`);
      await window.type("offline\n");
      const copy = join(application.folder, `copy of ${name}`);
      unwrap(await application.saveAs(window, copy), (reason) => new Error(reason));
      expect(strFromU8(unzipSync(readFileSync(copy))[part]!)).toContain("online offline");

      const origin = await window.evaluate<string>("location.origin");
      // A data address has the origin "null" and would count as foreign below, although it needs
      // no connection.
      const asked = requests.filter((address) => !/^(data|blob):/.test(address)).map((address) => new URL(address));
      expect(asked.filter((address) => address.origin !== origin)).toEqual([]);
      expect(await servedModules(window)).toEqual([]);
      expect(await window.evaluate("indexedDB.databases()")).toEqual([]);
    },
  );
});
