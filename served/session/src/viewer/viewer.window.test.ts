/*
 * Opens shared documents in real windows, inside the frame of a test host, and checks what the
 * user sees and what the host is asked for. One site and one host serve all of the tests, while
 * the windows are closed after each. A test therefore has to put back a server handler that later
 * tests need in its usual form, and to empty the list of the host's calls before it waits for a
 * call that may have been recorded already. The page works asynchronously, so most effects are
 * polled for.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { addPicture, makeDocument } from "@zorvy/main/testing";
import { TestErrorResponse } from "@zorvy/session-client/testing";
import { fromBase64 } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { FramedDocument, FramedWorkbook, TestHost, TestSite } from "../testing/index.ts";
import { showsPicture } from "../testing/showsPicture.ts";

const RED_DOT = fromBase64(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVQI12N45+ICAAOaAXd+1s4sAAAAAElFTkSuQmCC",
);
/** Records the file that the web page would save for the user. */
const NOTE_DOWNLOADS = `HTMLAnchorElement.prototype.click = async function () {
  const text = await (await fetch(this.href)).text();
  window.handedOver = [this.download, text.slice(0, 7)].join(", ");
}`;
const ANNA = { id: 1, name: "Анна", canEdit: true };

// The tests are skipped where `findWindowProblem` reports a reason why windows can't be used.
describe.skipIf(findWindowProblem())("a document in the frame of the viewer", () => {
  let site: TestSite;
  let host: TestHost;

  beforeAll(async () => {
    site = await TestSite.start();
    host = await TestHost.start(site);
  });
  afterAll(() => site.close());
  afterEach(() => site.closeWindows());

  const share = (name: string, profile: "web" | "viewer" = "viewer") => {
    // The host's page has another host name than the site but the same port, which is only known
    // once the server has started.
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    return site.share(name, addPicture(makeDocument(["Стороны"]), "Стороны", RED_DOT), { profile, hostOrigins });
  };

  test("is shown with its pictures, and can't be edited", async () => {
    const window = await FramedDocument.of(await host.open(await share("договор.docx"), ANNA));
    await expect.poll(() => showsPicture(window)).toBe(true);
    await window.clickAt("Стороны|");
    await window.type("x");
    // The message proves that the page has handled the key. Only then does the unchanged text
    // below show that typing has no effect.
    await expect.poll(() => window.textOf("[data-testid=toast]")).toContain("недоступно");
    expect(await window.text()).toBe("Стороны|◻¶");
  });

  test("is exported with the server's PDF file, or with one of the web page if there is none", async () => {
    const window = await FramedDocument.of(await host.open(await share("накладная.docx"), ANNA));
    await window.evaluate(NOTE_DOWNLOADS);
    site.server.handlers.downloadPrint = () => new Response("%PDF of the server");
    await window.choose("file", "exportPdf");
    // The recorder keeps seven characters of the content, so "%PDF of" can only come from the
    // handler above.
    await window.waitFor(`window.handedOver === "накладная.pdf, %PDF of"`);
    const { pollStatusPost } = site.server.handlers;
    // The document itself is still ready, and only its print has failed. So the page has to create
    // the file, which begins with a real PDF header instead of the handler's text.
    site.server.handlers.pollStatusPost = () => ({ status: { transformator: "READY", print: "FAILED" } });
    await window.choose("file", "exportPdf");
    await window.waitFor(`/^накладная.pdf, %PDF-1/.test(window.handedOver)`);
    site.server.handlers.pollStatusPost = pollStatusPost;
  });

  test("can be a workbook, which is shown, can't be edited, and is exported with the pages of the preview", async () => {
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    // The file has no stored result for B1, so the 6 that is expected below must have been
    // calculated from 2 * 3. If typing 5 into A1 had an effect, B1 would become 15.
    const rows = `<row r="1"><c r="A1"><v>2</v></c><c r="B1"><f>A1*3</f></c></row>`;
    const file = await workbookFile({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
    const shared = await site.share("смета.xlsx", file, { profile: "viewer", hostOrigins });
    const window = await FramedWorkbook.of(await host.open(shared, ANNA));
    await expect.poll(() => window.displayedText("B1")).toBe("6");
    await window.click(await window.centerOf("A1"));
    await window.type("5");
    await expect.poll(() => window.textOf("[data-testid=toast]")).toContain("недоступно");
    expect(await window.displayedText("B1")).toBe("6");

    await window.evaluate(NOTE_DOWNLOADS);
    // The server offers a PDF file here as well, but a workbook must not use it: the saved content
    // has to begin with "%PDF-1".
    site.server.handlers.downloadPrint = () => new Response("%PDF of the server");
    await window.choose("file", "exportPdf");
    await window.confirmPdf();
    await window.waitFor(`/^смета.pdf, %PDF-1/.test(window.handedOver)`);
  });

  test("notifies its host and uses its services even if it can be edited", async () => {
    const window = await FramedDocument.of(await host.open(await share("смета.docx", "web"), ANNA));
    // Other calls may have been recorded too, and the order doesn't matter.
    expect(host.asked).toEqual(expect.arrayContaining(["notifyReady", "handleRename"]));
    await window.evaluateInHost(`frameApi.postSettings({ isSharable: true })`);
    await window.click("[data-testid=share]");
    await expect.poll(() => host.asked).toContain("handleShare");
    await window.clickAt("Стороны|");
    await window.type(" и предмет");
    await window.choose("file", "saveCopy");
    await expect.poll(() => window.textOf("[data-testid=toast]")).toContain("смета.docx сохранено в Загрузки");
    const copy = site.server.documents.get("Загрузки/смета.docx")!;
    expect(JSON.stringify(copy.files)).toContain("Стороны и предмет");
    await window.choose("file", "saveCopyAndOpen");
    await expect.poll(() => host.asked).toContain("saveToStowlyAndRedirect");

    // The first start has already recorded "notifyReady". Without emptying the list, the poll
    // below would succeed before the page has restarted.
    host.asked.length = 0;
    await window.evaluateInHost("frameApi.postRestart()");
    await expect.poll(() => host.asked).toContain("notifyReady");
    // The restart has loaded a new page into the frame, so the document is looked up again. Its
    // text includes what was typed before.
    const loaded = await FramedDocument.of(window);
    expect(await loaded.text()).toContain("Стороны и предмет");

    // An edit that the server refuses doesn't prevent switching to the viewer.
    const { handlers } = site.server;
    // A shallow copy is enough, because the test replaces whole handlers. They are put back even
    // if an expectation fails.
    const usual = { ...handlers };
    onTestFinished(() => void Object.assign(handlers, usual));
    handlers.update = handlers.exchange = () => {
      throw new TestErrorResponse(400);
    };
    await loaded.type("!");
    // Waits until the page has reported the refused edit, so that the viewer is requested in that
    // state and not before it.
    await loaded.waitFor(`document.body.textContent.includes("Скопируйте содержимое")`);
    await loaded.choose("file", "openViewer");
    await expect.poll(() => host.asked).toContain("handleRedirectToPagora");
  });

  test("notifies its host of a change of mode, and is replaced by the editor that the user prefers", async () => {
    // The mock returns undefined at first, so the host doesn't accept a change of mode until an
    // answer is set below.
    const requestChangeMode = (host.answers.requestChangeMode = vi.fn());
    const window = await FramedDocument.of(await host.open(await share("план.docx", "web"), ANNA));
    await window.choose("view", "setMode.View");
    await expect.poll(() => window.textOf(".zrv-header")).toContain("Просмотр");
    // From here on the page passes true as the second argument of the request, as the recorded
    // calls at the end show.
    await window.evaluateInHost(`frameApi.postSettings({ userEditor: "only_office" })`);
    await window.choose("view", "setMode.Edit");
    // Without the host's consent the page stays and shows a message. With it, a new page starts
    // and reports that it is ready.
    await expect.poll(() => window.textOf("[data-testid=toast]")).toContain("Не удалось перейти");
    requestChangeMode.mockReturnValue({ accepted: true, mode: "EDIT" });
    host.asked.length = 0;
    await window.choose("view", "setMode.Edit");
    await expect.poll(() => host.asked).toContain("notifyReady");
    // The new web page starts in the session's previous mode.
    expect(requestChangeMode.mock.calls.slice(0, 3)).toEqual([
      ["VIEW", false],
      ["EDIT", true],
      ["EDIT", true],
    ]);
  });

  test("is shown by the viewer itself if its server can't prepare it", async () => {
    const redirect = (host.answers.requestPagoraRedirect = vi.fn());
    const ready = site.server.handlers.pollStatusPost;
    site.server.handlers.pollStatusPost = () => ({ status: { transformator: "FORBIDDEN" } });
    await host.open(await share("акт.docx"), ANNA);
    await expect.poll(() => redirect.mock.calls).toEqual([["forbidden", { initError: "TRANSFORMATOR_FAILED" }]]);
    // The next document must fail for its missing content, not for the status of its preparation.
    site.server.handlers.pollStatusPost = ready;

    const broken = await share("смета.docx", "web");
    delete broken.document.files["chunks.json"];
    await host.open(broken, ANNA);
    // The mock still holds the call for the first document, so this one is the second. Until it
    // arrives, the entry is undefined and the poll goes on.
    await expect.poll(() => redirect.mock.calls[1]).toEqual(["load-failed", { initError: "CAN_NOT_LOAD" }]);
  });

  test("doesn't communicate with an embedding page of another origin", async () => {
    host.asked.length = 0;
    // Record the warnings of the web page from the start.
    const warn = vi.spyOn(console, "warn");
    onTestFinished(() => warn.mockRestore());
    // This host name isn't among the origins with which the document was shared.
    await host.open(await share("счёт.docx"), ANNA, "other.user1.localhost");
    await expect.poll(() => warn.mock.calls.flat().join()).toContain("Can't redirect to old Pagora");
    // The warning has appeared by now, so the page did try to reach its host, and the empty list
    // isn't just the result of looking too early.
    expect(host.asked).toEqual([]);
  });
});
