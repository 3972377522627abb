/*
 * Runs the picture manager of an editing session against a server in memory, with a fake IndexedDB
 * for the pictures that wait to be sent. The tests steer the server in two ways: they replace
 * single handlers to force conflicts, refusals and lost responses, and they decide the check of a
 * picture through `judge` or `reportCheckResult`. Then they wait for the status of the asset
 * record, and compare what the server was asked and has stored.
 */
import "fake-indexeddb/auto";
import { sha256Of } from "@zorvy/editor-shared";
import type { AssetRecord } from "@zorvy/graphics";
import { UnsentPictures } from "@zorvy/session-client";
import { type StoredDocument, TestErrorResponse, type TestSessionServer } from "@zorvy/session-client/testing";
import { reaction, when } from "@zorvy/signals";
import { sleep, toBase64 } from "@zorvy/utils";
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { joinInMemory } from "../testing/joinInMemory.ts";
import { SessionAssetManager } from "./SessionAssetManager.ts";

/**
 * The contents differ, and so do their hashes, by which the tests tell the two pictures apart.
 */
const [gif, other] = ["GIF89a one", "GIF89a two"].map((text) => new Blob([text], { type: "image/gif" })) as [
  Blob,
  Blob,
];

let server: TestSessionServer;
let document: StoredDocument;
let assets: SessionAssetManager;

beforeEach(async () => {
  const session = await joinInMemory();
  onTestFinished(session.leave);
  ({ server, document } = session);
  assets = openManager();
});

function openManager(): SessionAssetManager {
  // Each further manager in a test acts as another web page in the same session.
  const manager = new SessionAssetManager();
  onTestFinished(manager.init());
  return manager;
}

/** Records all states that a picture goes through. */
function watch(record: AssetRecord): string[] {
  // Holds changes only: the state at the time of the call is missing. The suffix " shown" marks
  // the states in which the picture is trusted.
  const seen: string[] = [];
  onTestFinished(
    reaction(
      () => `${record.status}${record.isTrusted ? " shown" : ""}`,
      (state) => seen.push(state),
    ),
  );
  return seen;
}

it("an added picture is sent to the server, and shown after the server has checked it", async () => {
  // Without a verdict the picture stays in VERIFICATION until the test reports a result.
  server.judge = () => undefined;
  const answers: unknown[] = [];
  assets.onAnswered((answer) => answers.push(answer));
  const record = await assets.upload(gif);
  expect(assets.hasUnsent).toBe(true);
  const seen = watch(record);
  // Adding the same content again gives the existing record, so the server ends up with a single
  // picture.
  expect(record).toBe(await assets.upload(gif));
  await when(() => record.status === "VERIFICATION");
  expect(assets.hasUnsent).toBe(false);
  server.reportCheckResult(document, record.id, "SAFE");
  await when(() => record.isTrusted);
  expect(seen).toEqual(["VERIFICATION", "SAFE shown"]);
  expect([...document.assets.keys()]).toEqual([record.id]);
});

it("a picture of another user is downloaded as soon as the server has it, and shown after the check", async () => {
  // The server doesn't have picture 1 of user 7 yet. Status 404 makes the record UNTRUSTED, which
  // ends this wait while the download goes on retrying in the background.
  await assets.ensureDownload("7:1");
  const record = assets.getAsset("7:1")!;
  expect(record.status).toBe("UNTRUSTED");
  document.assets.set("7:1", { bytes: gif, status: "VERIFICATION" });
  server.reportCheckResult(document, "7:1", "SAFE");
  await when(() => record.isTrusted);
  expect(await record.source!.text()).toBe(await gif.text());
});

it.each(["at once", "later", "while the push channel is closed"])(
  "an unsafe picture is never shown (detected %s)",
  async (time) => {
    server.judge = () => (time === "at once" ? "UNSAFE" : undefined);
    const own = await assets.upload(gif);
    document.assets.set("7:1", { bytes: other, status: "VERIFICATION" });
    await assets.ensureDownload("7:1");
    const foreign = assets.getAsset("7:1")!;
    const seen = [watch(own), watch(foreign)];
    // Results are reported only after the upload has ended. In the case "at once" the picture is
    // already UNSAFE by then, and the report repeats the verdict.
    await when(() => own.status !== "UPLOADING");
    if (time === "while the push channel is closed") editingSession.push.disconnect();
    for (const id of ["7:1", own.id]) server.reportCheckResult(document, id, "UNSAFE");
    await when(() => own.status === "UNSAFE");
    // With the channel closed, only the user's own picture must learn the verdict. The foreign one
    // must merely stay hidden and without a source.
    if (time !== "while the push channel is closed") await when(() => foreign.status === "UNSAFE");
    expect(seen.flat().filter((state) => state.endsWith("shown"))).toEqual([]);
    expect([own.source, foreign.source]).toEqual([undefined, undefined]);
  },
);

it("a picture from the web is fetched by the server, and then downloaded by the web page", async () => {
  server.handlers.uploadUrlAsset = ({ user, body }) => {
    document.assets.set(`${user.id}:${body.index}`, { bytes: gif, status: "SAFE" });
    return { status: "SAFE" };
  };
  const source = await assets.waitForTrusted(assets.uploadByURLSync("https://example.com/one").id);
  expect(await source.text()).toBe(await gif.text());

  // The server can't access data URLs, so the web page uploads their content itself.
  const { id } = assets.uploadByURLSync(`data:image/gif;base64,${btoa(await other.text())}`);
  await assets.waitForTrusted(id);
  expect(await document.assets.get(id)!.bytes.text()).toBe(await other.text());
  const file = assets.uploadByURLSync("file:///etc/passwd");
  await when(() => file.status === "ERROR_UPLOAD");
  // Only the https address may reach this route: the data URL is uploaded as content, and the file
  // address fails without such a request.
  expect(server.asked.filter((name) => name === "uploadUrlAsset")).toHaveLength(1);
});

it("a check result that arrives before the response to the upload completes the upload", async () => {
  server.handlers.uploadUrlAsset = ({ user, body }) => {
    const id = `${user.id}:${body.index}`;
    document.assets.set(id, { bytes: gif, status: "SAFE" });
    server.reportCheckResult(document, id, "SAFE");
    // The response never comes, so only the pushed result can complete the upload.
    return new Promise(() => {});
  };
  await assets.waitForTrusted(assets.uploadByURLSync("https://example.com/one").id);
  expect(assets.hasUnsent).toBe(false);
});

it("an upload gets another number if the server has a different picture under its first one, and the document is notified", async () => {
  const { uploadAsset } = server.handlers;
  server.handlers.uploadAsset = (call) => {
    // Puts the normal handler back first, so that just one upload meets the conflict and the next
    // attempt succeeds.
    server.handlers.uploadAsset = uploadAsset;
    document.assets.set(`${call.user.id}:${call.body.get("index")}`, { bytes: other, status: "SAFE" });
    throw new TestErrorResponse(409);
  };
  const renamed = vi.fn();
  assets.onRenamed(renamed);
  const record = await assets.upload(gif);
  // Must be read before the conflict is resolved, because the same record then gets a new id.
  const from = record.id;
  await when(() => record.isTrusted);
  expect(renamed).toHaveBeenCalledExactlyOnceWith({ from, record });
  expect(assets.getUnsentAssetIndexes()).toEqual([record.reference.index]);
  assets.markIndexesAsSent([record.reference.index]);
  expect(assets.getUnsentAssetIndexes()).toEqual([]);
  // A silent picture isn't listed as unsent until the same content is added without `silent`. It
  // then appears under the number it already has.
  const silent = await assets.upload(new Blob(["silent"]), { silent: true });
  expect(assets.getUnsentAssetIndexes()).toEqual([]);
  await assets.upload(new Blob(["silent"]));
  expect(assets.getUnsentAssetIndexes()).toEqual([silent.reference.index]);
  expect(assets.getAsset(record.id)).toBe(record);
  // The old id now belongs to the server's different picture, which is downloaded like any other.
  await assets.ensureDownload(from);
  expect(await assets.getAsset(from)!.source!.text()).toBe(await other.text());
});

it("a picture is recognised as uploaded if the response was lost", async () => {
  const { uploadAsset } = server.handlers;
  server.handlers.uploadAsset = async (call) => {
    await uploadAsset!(call);
    // The picture is stored although the answer is an error: with one upload request in the list
    // it is 503, with two it is 409.
    throw new TestErrorResponse(server.asked.filter((name) => name === "uploadAsset").length > 1 ? 409 : 503);
  };
  server.judge = () => undefined;
  const record = await assets.upload(gif);
  await when(() => record.status === "VERIFICATION");
  // Here the conflict is with the picture's own content, so it must keep its number. A second key
  // would mean that it was uploaded twice.
  expect([...document.assets.keys()]).toEqual([record.id]);
});

it("a picture that is added offline is shown, and sent later, even by a web page that is opened later", async () => {
  sessionAppStore.enterOffline();
  const record = await assets.upload(gif);
  await when(() => record.isTrusted);
  expect(server.asked).toEqual([]);
  const kept = new UnsentPictures(() => editingSession.requestPath);
  // Waits until the picture is in the browser's storage, since the second manager can get it only
  // from there.
  await expect.poll(() => kept.getAll()).toHaveLength(1);
  const { store } = editingSession as { store: { sessionId: string | undefined } };
  const { sessionId } = store;
  // Without a session id the next manager must not show kept pictures. The short sleep gives a
  // premature load time to become visible.
  store.sessionId = undefined;
  const next = openManager();
  await sleep(50);
  expect(next.assets).toEqual([]);
  store.sessionId = sessionId;
  await when(() => next.getAsset(record.id)?.isTrusted === true);
  sessionAppStore.finishOffline();
  // Both managers hold the same unsent picture, yet the server must end up with one.
  await when(() => record.status === "SAFE" && next.getAsset(record.id)!.status === "SAFE");
  expect(document.assets.size).toBe(1);
  // Each poll opens a new manager, which stays empty once the sent picture is no longer kept.
  await expect.poll(async () => (await openManagerAndWait()).assets.length).toBe(0);
});

async function openManagerAndWait(): Promise<SessionAssetManager> {
  const manager = openManager();
  // Gives kept pictures time to load, so that an empty list means there are none.
  await sleep(50);
  return manager;
}

it("an upload is retried after the session is lost, but not after the server refuses the picture", async () => {
  const { uploadAsset } = server.handlers;
  server.handlers.uploadAsset = () => {
    server.handlers.uploadAsset = uploadAsset;
    // Status 401 isn't among the refusals, so the upload is tried again, while 413 below is one
    // and ends it.
    throw new TestErrorResponse(401, { persistentError: true });
  };
  const sent = await assets.upload(other);
  await when(() => sent.status === "SAFE");
  // Forgets the requests for the first picture, so that the list below shows a single attempt for
  // the second.
  server.asked.length = 0;
  server.handlers.uploadAsset = () => {
    throw new TestErrorResponse(413);
  };
  const record = await assets.upload(gif);
  await when(() => record.status === "ERROR_UPLOAD");
  expect(server.asked).toEqual(["uploadAsset"]);
});

it("the embedded pictures are requested again if the connection breaks", async () => {
  const types = { "-2:1": ["image/gif", ""] };
  const collection = new TextEncoder().encode(`[-23,"-2:1","${btoa(await gif.text())}",-3]\n`);
  let breaks = true;
  server.handlers.downloadSnapshotFilePost = ({ body }) => {
    if (body.fileName.endsWith(".json")) return new Response(JSON.stringify(types));
    if (!breaks) return new Response(collection);
    // Only the first stream breaks; the next request gets the whole collection.
    breaks = false;
    return new Response(new ReadableStream({ pull: (controller) => controller.error(new TypeError("network error")) }));
  };
  sessionAppStore.status = { timeline: 1 };
  await assets.ensureDownload("-2:1");
  // The first attempt has failed by now, so this waits for the retry, which follows after a delay
  // of 1000 milliseconds.
  await when(() => assets.getAsset("-2:1")!.isTrusted);
});

it("all embedded pictures are loaded in one stream, and a truncated stream fails", async () => {
  const line = async (blob: Blob) => toBase64(new Uint8Array(await blob.arrayBuffer()));
  const types = { "-2:1": ["image/gif", ""], "-2:2": ["image/gif", ""] };
  const collection = `[-23,"-2:1","${await line(gif)}"]\n["-2:2","${await line(other)}",-3]\n`;
  // The whole text has 63 characters, so this cuts off the last three. The first line is complete,
  // but the second one never ends, and its picture must count as failed.
  let content = collection.slice(0, 60);
  server.handlers.downloadSnapshotFilePost = ({ body }) =>
    new Response(body.fileName.endsWith(".json") ? JSON.stringify(types) : content);
  sessionAppStore.status = { timeline: 1 };
  const load = () => Promise.all(["-2:1", "-2:2"].map((id) => assets.ensureDownload(id)));
  await load();
  expect(assets.getAsset("-2:2")!.status).toBe("ERROR_DOWNLOAD");
  content = collection;
  server.asked.length = 0;
  await load();
  // One request for the types and one for the collection: both downloads wait for the same
  // loading.
  expect(server.asked).toHaveLength(2);
  expect(assets.assets.map(({ isTrusted, hash }) => [isTrusted, hash])).toEqual([
    [true, await sha256Of(gif)],
    [true, await sha256Of(other)],
  ]);
});
