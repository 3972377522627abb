import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { unwrap } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, unzipSync } from "fflate";
import type { DrivenApplication } from "./DrivenApplication.ts";
import type { DrivenWindow } from "./DrivenWindow.ts";
import { findServerModules } from "./findServerModules.ts";
import { makeDocument } from "./makeDocument.ts";
import { waitFor } from "./waitFor.ts";

/** The query parameters in the address of a web page from a server. */
const SESSION = new URLSearchParams({
  token: "secret",
  ttl: "9999999999999",
  "request-path": "lease.docx",
  json: JSON.stringify({ sessionId: "1", userId: 1, pellix: { service: "a", user: "1", sign: "b", ts: "1" } }),
  promo: "spring",
});

const FILES = {
  "заявление.docx": { make: () => makeDocument([""]), part: "word/document.xml" },
  "счёт.xlsx": { make: () => workbookFile({ sheets: { Data: "<sheetData/>" } }), part: "xl/sharedStrings.xml" },
};
export const LOCAL_FILES = Object.keys(FILES) as (keyof typeof FILES)[];

/** The correct result of `workLocally`. */
export const EXPECTED_LOCAL_RESULT = { isSaved: true, requests: [], modules: [], databases: [], promotions: 0 };

/**
 * Opens a local file, types into it with and without a network, and saves it. The window's address and storage look
 * like those of a web page from a server. Returns whether everything was saved, and all contacts of the window with a
 * server.
 */
export async function workLocally(application: DrivenApplication, name: keyof typeof FILES) {
  const { make, part } = FILES[name];
  application.setFlags(FeatureFlagKey.SMART_SERVICES_DROPDOWN, FeatureFlagKey.OPT_OUT_ONBOARDING_FORCE);
  const path = join(application.folder, name);
  writeFileSync(path, await make());
  const databasesIn = async (opened: DrivenWindow) =>
    (await opened.evaluate<{ name: string }[]>("indexedDB.databases()")).map((database) => database.name);
  // Databases that earlier windows may have created.
  const known = await databasesIn(application.startWindow);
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

  const origin = await window.evaluate<string>("location.origin");
  const work = {
    isSaved: strFromU8(unzipSync(readFileSync(copy))[part]!).includes("online offline"),
    requests: requests.filter((address) => !/^(data|blob):/.test(address) && new URL(address).origin !== origin),
    modules: await findServerModules(window),
    databases: (await databasesIn(window)).filter((database) => !known.includes(database)),
    promotions: await window.evaluate("document.querySelectorAll('[data-promo-name]').length"),
  };
  await window.close();
  return work;
}

/**
 * Reloads a window's web page with the address of a server session. Returns the list of its network requests, which
 * continues to grow.
 */
async function reloadWithSession(window: DrivenWindow): Promise<string[]> {
  const session = await window.session();
  const requests: string[] = [];
  session.on("Network.requestWillBeSent", ({ request }) => requests.push(request.url));
  await session.ask("Network.enable");
  /** The stored promotion that a web page from a server would show after loading. */
  const saved = { spring: { date: Date.now(), promo: { format: "popup", promo: { name: "spring" } } } };
  await window.evaluate(`localStorage.setItem("flyerbox_saved_promo", ${JSON.stringify(JSON.stringify(saved))})`);
  const birth = await window.evaluate("performance.timeOrigin");
  await window.evaluate(`void (location.search += "&${SESSION}")`);
  await waitFor("the page under its new address", async () => {
    const isNew = await window.evaluate(`performance.timeOrigin !== ${birth}`).catch(() => false);
    return isNew && window.isReady();
  });
  return requests;
}
