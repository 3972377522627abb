/*
 * Runs the viewer in real windows, embedded in a host page, against a test server. The tests type
 * into a document, save the draft with the shortcut and compare the page's text with what the
 * server has stored. Answers of the host and handlers of the server are replaced for a while to
 * cause failures or to act in the middle of a load. The server and the host are shared by the
 * tests, and only the windows are closed after each.
 */
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { buildPages, DrivenDocument, drawPicture, makeDocument } from "@zorvy/main/testing";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { FramedDocument, TestHost, TestSite } from "../testing/index.ts";
import { showsPicture } from "../testing/showsPicture.ts";

const TOAST = "[data-testid=toast]";
const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

describe.skipIf(findWindowProblem())("a draft in the viewer", () => {
  let site: TestSite;
  let host: TestHost;

  beforeAll(async () => {
    site = await TestSite.start({ pageFolder: await buildPages({ EDITING_MODE: "legacy", DRAFTS: true }) });
    host = await TestHost.start(site);
  });
  afterAll(() => site.close());
  afterEach(() => site.closeWindows());

  const open = async (name: string, editing: "legacy" | "crdt", services = {}) => {
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    const options = { profile: "viewer", editing, hostOrigins, services } as const;
    const file = await site.share(name, makeDocument(["Стороны"]), options);
    return { file, opened: await host.open(file, ANNA) };
  };
  /** Runs `act` while a web page waits for the first response to `route`. */
  const whileLoading = async (route: "downloadFile" | "downloadSnapshotFilePost", act: () => Promise<void>) => {
    const { handlers } = site.server;
    const usual = handlers[route]!;
    await new Promise<void>((resolve, reject) => {
      // The usual handler is put back before `act` runs, so only the first request is held up. It
      // is answered after `act` has settled, even if `act` fails. The failure then rejects the
      // outer promise and so reaches the test.
      handlers[route] = async (call) => {
        handlers[route] = usual;
        await act().then(resolve, reject);
        return usual(call);
      };
    });
  };

  test.each(["legacy", "crdt"] as const)("stays in the web page until it is saved as a copy (%s)", async (editing) => {
    // Both runs use the same server, and the copy is looked up by name below, so each needs a name
    // of its own.
    const name = `${editing}.docx`;
    const { file, opened } = await open(name, editing);
    const window = await FramedDocument.of(opened);
    // Forgets the requests made while opening, so that the empty list below proves that typing
    // sent nothing.
    site.server.asked.length = 0;
    await window.clickAt("Стороны|");
    await window.type(" договора");
    expect(await window.text()).toBe("Стороны договора|¶");
    expect(site.server.asked).toEqual([]);

    // A failure to save loses nothing.
    const { saveToStowly } = host.answers;
    host.answers.saveToStowly = () => {
      throw new Error("FILE_LOCKED");
    };
    // Without a copy, `save()` calls the saving off, which unblocks typing for the next words.
    await window.press("Mod+KeyS");
    await expect.poll(() => window.textOf(TOAST)).toContain("заблокирован");
    await window.type(" аренды");
    const path = join(tmpdir(), `flag-${crypto.randomUUID()}.png`);
    await drawPicture(window, path);
    await window.pickFiles(() => window.choose("insert", "insertPicture", "insertPictureFromFile"), path);
    await expect.poll(() => showsPicture(window)).toBe(true);

    host.answers.saveToStowly = saveToStowly;
    await window.press("Mod+Alt+KeyM");
    await window.waitFor(`document.activeElement.matches("textarea, [contenteditable]")`);
    await window.type("Почему?");
    // The comment is still being written, so this attempt leads to a message about it instead of a
    // copy.
    await window.press("Mod+KeyS");
    await expect.poll(() => window.textOf(TOAST)).toContain("комментарий");
    // The user continues to type at the same position.
    const typing = whileLoading("downloadSnapshotFilePost", () => window.type("!!"));
    // The keys finish the comment before they save. The handler for the snapshot was replaced
    // beforehand, so "!!" is typed while the page waits for the copy's content.
    await window.press("Mod+Enter", "Escape", "Mod+KeyS");
    await typing;
    await expect.poll(() => window.textOf(TOAST)).toContain("сохранено в Загрузки");
    // The switch has restarted the services, including the test API.
    const copy = await FramedDocument.of(window);
    // The text typed during the switch and the caret behind it have both survived.
    await expect.poll(() => copy.text()).toBe("Стороны договора аренды◻!!|¶");
    await expect.poll(() => showsPicture(copy)).toBe(true);
    const saved = site.server.documents.get(`Загрузки/${name}`)!;
    await expect.poll(() => saved.bundles.length).toBeGreaterThan(0);
    // The original has received no edit, whereas the copy has.
    expect(file.document.bundles).toEqual([]);
    // Boris opens the stored copy with the "web" profile, so his edit goes to the session that the
    // first window has joined, and has to appear there.
    const shared = { ...file, document: saved, settings: { ...file.settings, profile: "web" } } as const;
    const boris = await DrivenDocument.of(await site.open(shared, BORIS));
    await boris.select("|Стороны");
    await boris.type("1. ");
    await expect.poll(() => copy.text()).toContain("1. Стороны договора аренды◻!!");

    // Reloading the web page opens the copy.
    host.asked.length = 0;
    await window.evaluateInHost("frameApi.postRestart()");
    // The list was emptied before the restart, so this message can only come from the reloaded
    // page. Without the wait, the text could be read from the old one.
    await expect.poll(() => host.asked).toContain("notifyReady");
    await expect.poll(async () => (await FramedDocument.of(window)).text()).toContain("аренды◻!!¶");
  });

  test("is saved in its copy even if the web page can't switch to that", async () => {
    const opening = open("заявка.docx", "legacy", { onboardings: {} });
    // `opening` isn't awaited before this call, so the handler is replaced before the page asks
    // for the file. The characters typed during the download have to appear at the start of the
    // draft.
    await whileLoading("downloadFile", async () => (await opening).opened.type("1. "));
    const window = await FramedDocument.of((await opening).opened);
    host.answers.switch = () => {
      throw new Error("NOT_FOUND");
    };
    await window.clickAt("Стороны|");
    await window.type(" и цена");
    await expect.poll(() => window.textOf("[data-testid=onboarding]")).toContain("в черновике");
    // If the host returns no address for the copy, the user continues with the draft.
    const { saveToStowly } = host.answers;
    // A copy without `url` makes `save()` cancel before any switch, so the failing `switch` answer
    // isn't reached yet and the next save can begin.
    host.answers.saveToStowly = () => ({ name: "Копия.docx" });
    await window.press("Mod+KeyS");
    await expect.poll(() => window.textOf(TOAST)).toContain("Копия.docx сохранено");
    host.answers.saveToStowly = saveToStowly;
    // Now the copy has an address, so the switch is attempted and fails for good.
    await window.press("Mod+KeyS");
    await expect.poll(() => window.textOf(TOAST)).toContain("перезагрузите страницу");
    // Typing is blocked, because the text wouldn't be saved.
    await window.type("!");
    expect(await window.text()).toBe("1. Стороны и цена|¶");
    // The copy was made before the switch failed, so it holds the whole draft.
    const saved = JSON.stringify(site.server.documents.get("Загрузки/заявка.docx")!.files);
    expect(saved).toContain("1. Стороны и цена");
  });
});
