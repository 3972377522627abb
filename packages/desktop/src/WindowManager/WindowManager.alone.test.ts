/*
 * Runs the window manager and the document opener against a fake shell, with fake documents and
 * real files in a temporary folder. Windows that the code creates collect in `shell.windows` and
 * documents in `documents`, in order of creation. A landing window has no document, so the two
 * lists can have different indexes for the same editor. A test plays the user and the renderer: it
 * settles `opening`, replaces `mayClose`, closes windows and calls `perform`. It then reads what
 * happened from the window flags, `closeOrder`, each document's `log` and the calls of
 * `shell.messageBox`.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { SaveType, UIAction, type UIActionMessage } from "@zorvy/desktop-ipc";
import { readRendererStateBootstrap } from "@zorvy/desktop-ipc/testing";
import { type LocatedFile, userFiles } from "@zorvy/desktop-shell";
import { FileOperationError } from "@zorvy/files";
import { logger, service } from "@zorvy/signals";
import { err, ok, withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { appSession } from "../appSession.ts";
import { bindDesktopConfig } from "../config/desktopConfig.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { DocumentOpener } from "./DocumentOpener.ts";
import type { EditedDocument, EditedDocumentOptions, OpenOutcome } from "./EditedDocument.ts";
import { type EditorWindow, WindowManager } from "./WindowManager.ts";

/**
 * Vitest moves `vi.mock` above the imports, and its factory reads `shell.messageBox` and
 * `shell.openFile` at once. The object must therefore be hoisted too, or it wouldn't exist yet. A
 * message box answers 0 unless a test says otherwise.
 */
const shell = vi.hoisted(() => ({
  windows: [] as any[],
  messageBox: vi.fn(async (..._: any[]) => 0),
  openFile: vi.fn(),
}));

// The original exports stay in place under the replaced ones, because the tests use the real
// `userFiles` to find the keys of files on disk.
vi.mock("@zorvy/desktop-shell", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  app: {
    title: "Product",
    whenReady: async () => {},
    // Reads `folder` at the time of the call, since each test gets a new one.
    path: () => folder,
    pageFolder: "",
    pageAddress: String,
  },
  dialogs: { messageBox: shell.messageBox, openFile: shell.openFile },
  // The class is declared further down and isn't initialized when the factory runs. Naming it
  // inside a function delays the access until a window is created.
  createWindow: (options: any) => new FakeWindow(options),
}));

/** A window that executes every method immediately. */
class FakeWindow {
  readonly listeners = new Map<string, ((event: any) => void)[]>();
  destroyed = false;
  visible = false;
  focused = 0;
  readonly page = {
    onWindowOpen() {},
    load: async () => {},
    mainFrame: { evaluate: async () => {} },
    // Subscribing returns a function that ends the subscription, as the window's own `on` does. No
    // event or message of a page is ever delivered here; tests call `perform` on the document
    // instead.
    on: () => () => {},
    onChannel: () => () => {},
    isDestroyed: () => this.destroyed,
  };

  constructor(readonly options: any) {
    shell.windows.push(this);
  }
  on(event: string, listener: (event: any) => void) {
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener]);
    // Adding and removing both store a new array, so a listener that removes itself during `emit`
    // doesn't make the running loop skip the next one.
    return () =>
      this.listeners.set(
        event,
        this.listeners.get(event)!.filter((other) => other !== listener),
      );
  }
  emit(event: string, value?: unknown) {
    for (const listener of this.listeners.get(event) ?? []) listener(value);
  }
  /**
   * Listeners run synchronously inside `emit`, so a call of `prevent` is known by the next line. A
   * prevented window stays until something calls `destroy` or closes it again.
   */
  close() {
    let prevented = false;
    this.emit("close", { prevent: () => (prevented = true) });
    if (!prevented) this.destroy();
  }
  destroy() {
    // Set before the event, so that listeners of "closed" already see the window as destroyed.
    // Unlike `close`, this method asks nobody.
    this.destroyed = true;
    this.emit("closed");
  }
  isDestroyed = () => this.destroyed;
  isVisible = () => this.visible;
  isMinimized = () => false;
  isMaximized = () => false;
  show = () => (this.visible = true);
  maximize = () => {};
  /**
   * Counts the calls, so that a test can tell one focus from several.
   */
  focus = () => this.focused++;
  /**
   * Every fake window reports these bounds, and they are the frame that the test of closing
   * expects to find in the settings.
   */
  findBounds = async () => ({ x: 40, y: 50, width: 1000, height: 700 });
}

/** A document whose opening and closing the test controls. */
class FakeDocument implements EditedDocument {
  /**
   * Stays pending until the test resolves it, which keeps a document in the middle of opening for
   * as long as a test needs.
   */
  readonly opening = withResolvers<OpenOutcome>();
  readonly opened = this.opening.promise;
  isDirty = false;
  restored = undefined;
  isResolvingRecovery = false;
  followRename() {}
  /**
   * Tests replace this to refuse, to delay the answer or never to give one.
   */
  mayClose = async () => true;
  log: string[] = [];
  perform!: (action: UIActionMessage) => Promise<void>;

  constructor(readonly options: EditedDocumentOptions) {
    documents.push(this);
  }
  get kind() {
    return this.options.kind;
  }
  get path() {
    return this.options.path;
  }
  get needsCloseResolution() {
    return this.isDirty;
  }
  /**
   * Keeps the handler, so that a test can request actions as the renderer would.
   */
  init(perform: (action: UIActionMessage) => Promise<void>) {
    this.perform = perform;
  }
  /**
   * Compares keys instead of paths, so a symbolic link matches the file it points to. A document
   * with an empty path matches no file.
   */
  async isSameFile({ key }: LocatedFile) {
    return !!this.path && (await userFiles.findKey(this.path)) === key;
  }
  save = async () => void this.log.push("save");
  saveAs = async () => void this.log.push("save as");
  typeText = async () => true;
  writeRecoveryCopy = async () => void this.log.push("copy");
  /**
   * Records the document before asking `mayClose`, so a test can wait on `closeOrder` until the
   * question is asked, even if the answer is still pending.
   */
  prepareClose = () => {
    closeOrder.push(this);
    return this.mayClose();
  };
  close = async () => void this.log.push("closed");
}

const { DOC, XLS } = DocumentKind;
const fileContext = { emptyFileName: "New.docx", filters: [], defaultExt: "" };
let documents: FakeDocument[];
let closeOrder: FakeDocument[];
let folder: string;
let settings: SettingsManager;
let windows: WindowManager;
let opener: DocumentOpener;
/**
 * Answers that every file is a `DOC`, whatever its name, unless a test queues another result for
 * the next call.
 */
const plan = vi.fn<(path: string) => any>();

beforeEach(() => {
  vi.spyOn(logger, "info").mockImplementation(() => {});
  documents = [];
  closeOrder = [];
  // Empties the array in place, because `FakeWindow` adds to this same one.
  shell.windows.length = 0;
  folder = mkdtempSync(join(tmpdir(), "windows-"));
  bindDesktopConfig({
    identity: { productName: "Product", installerName: "product" },
    version: "1.0.0",
    authProtocol: "product",
    deployment: { kind: "off" },
    defaultWindow: "landing",
    openFileFilters: [],
    windows: {
      landing: { page: "start", bridgeScript: "" },
      [DOC]: { page: "doc", bridgeScript: "" },
      [XLS]: { page: "xls", bridgeScript: "" },
    },
    fileContexts: { [DOC]: fileContext, [XLS]: fileContext },
    fileConversionEntry: "",
  });
  settings = new SettingsManager(join(folder, "settings"));
  windows = new WindowManager(settings);
  plan.mockResolvedValue(ok({ kind: DOC }));
  opener = new DocumentOpener(windows, { plan, createDocument: (options) => new FakeDocument(options) });
});
afterEach(async () => {
  // Pending settings have to be written before their folder is removed below.
  await settings.flush();
  vi.restoreAllMocks();
  shell.messageBox.mockClear();
  service.destroy(appSession);
  rmSync(folder, { recursive: true });
});

/**
 * Writes a file that contains its own name and returns its full path. A name may include a
 * subfolder, which must exist already.
 */
const file = (name: string) => {
  writeFileSync(join(folder, name), name);
  return join(folder, name);
};
const editorOf = (document: FakeDocument): EditorWindow =>
  windows.editors.find((editor) => editor.document === document)!;

test("a file has one window, whatever path it is opened by", async () => {
  const path = file("a.docx");
  symlinkSync(path, join(folder, "link.docx"));
  const answers = await Promise.all([opener.openFile(path), opener.openFile(path)]);
  // Sorting compares the answers as text, which puts false before true. The test thus requires
  // that one of the two overlapping calls is refused, but not which one.
  expect(answers.sort()).toEqual([false, true]);
  expect(await opener.openFile(join(folder, "link.docx"))).toBe(true);
  expect(shell.windows).toHaveLength(1);
  // One focus in total for the three calls so far: the link leads to the window that already shows
  // the file.
  expect(shell.windows[0].focused).toBe(1);
  expect(await opener.openFile(file("b.docx"))).toBe(true);
  expect(windows.editors.map(({ document }) => document.path)).toEqual([path, join(folder, "b.docx")]);

  // Once quitting has been requested, a file is no longer opened.
  appSession.quit = { intent: "normal", phase: "requested" };
  expect(await opener.openFile(file("c.docx"))).toBe(false);
});

test("new documents have different names", async () => {
  for (const _ of [1, 2, 3]) await opener.openEmpty(DOC);
  const names = () => documents.map(({ options }) => options.newName);
  expect(names()).toEqual(["New.docx", "New 2.docx", "New 3.docx"]);
  await windows.close(editorOf(documents[1]!));
  // `path` is read from the options, so this gives the first document a file. Together with the
  // closed second document, that frees "New.docx" and "New 2.docx", while "New 3.docx" is still in
  // use.
  documents[0]!.options.path = file("a.docx");
  for (const _ of [1, 2]) await opener.openEmpty(DOC);
  expect(names().slice(3)).toEqual(["New.docx", "New 2.docx"]);
});

test("a file that is opened while its window closes gets another window", async () => {
  const path = file("a.docx");
  await opener.openFile(path);
  const leave = withResolvers<boolean>();
  documents[0]!.mayClose = () => leave.promise;
  shell.windows[0].close();
  const reopened = opener.openFile(path);
  // Waits until the second opening has reached the closing window. Answering earlier would test a
  // plain opening after the window is gone.
  await expect.poll(() => shell.windows[0].focused).toBe(1);
  leave.resolve(true);
  await opener.settle();
  expect(await reopened).toBe(true);
  expect(shell.windows.map(({ destroyed }) => destroyed)).toEqual([true, false]);
});

test("a failure to open a file is explained above a window that stays", async () => {
  vi.spyOn(logger, "error").mockImplementation(() => {});
  plan.mockResolvedValueOnce(err(new FileOperationError("FILE_PASSWORD_PROTECTED")));
  expect(await opener.openFile(file("locked.docx"))).toBe(false);
  // The failure came from `plan`, so there is no editor. The landing window is `shell.windows[0]`,
  // and the message appears above it.
  expect([windows.editors, windows.landing]).toEqual([[], shell.windows[0]]);
  await expect.poll(() => shell.messageBox.mock.calls).toHaveLength(1);
  expect(shell.messageBox.mock.calls[0]).toMatchObject([
    { message: "Файл защищён паролем", detail: expect.stringMatching(/^locked\.docx\n/) },
    shell.windows[0],
  ]);

  await opener.openFile(file("broken.docx"));
  shell.windows[0].close();
  const stay = new Set<unknown>();
  // Records the landing window at the moment the failed editor closes. It must exist by then, so
  // that the application isn't left without a window in between.
  shell.windows[1].on("closed", () => stay.add(windows.landing));
  documents[0]!.opening.resolve({ type: "failed", error: new FileOperationError("FILE_CORRUPTED") });
  await expect.poll(() => shell.messageBox.mock.calls).toHaveLength(2);
  expect(shell.windows.map(({ destroyed }) => destroyed)).toEqual([true, true, false]);
  expect([...stay]).toEqual([shell.windows[2]]);

  await opener.openFile(file("closed.docx"));
  await windows.close(editorOf(documents.at(-1)!));
  documents.at(-1)!.opening.resolve({ type: "failed", error: new FileOperationError("FILE_CORRUPTED") });
  // Nothing visible marks the absence of a message, so this lets the pending promise callbacks run
  // before the count is checked. It stays at 2, because the window was closed before its failure
  // arrived.
  await new Promise(setImmediate);
  expect(shell.messageBox).toHaveBeenCalledTimes(2);
});

test("a message isn't lost with a window that is closing", async () => {
  vi.spyOn(logger, "error").mockImplementation(() => {});
  for (const name of ["good.docx", "late.docx", "broken.docx"]) await opener.openFile(file(name));
  const [good, late, broken] = shell.windows;
  // The window takes a moment to close.
  broken.destroy = () => (broken.destroyed = true);
  // The window under the first dialog disappears while the dialog is shown, so the message has to
  // be shown again above another window.
  shell.messageBox.mockImplementationOnce(async () => {
    late.destroy();
    return 0;
  });
  for (const { opening } of documents.slice(0, 2)) opening.resolve({ type: "opened" });
  documents[2]!.opening.resolve({ type: "failed", error: new FileOperationError("FILE_CORRUPTED") });
  // The window of the broken file is already destroyed and is passed over. The message goes to
  // `late`, and after that window is gone, to `good`.
  await expect.poll(() => shell.messageBox.mock.calls.map(([, above]) => above)).toEqual([late, good]);
});

test("files that were opened together and failed are listed in one dialog", async () => {
  vi.spyOn(logger, "error").mockImplementation(() => {});
  windows.openLanding();
  // These two results are used up by the first two files, which fail in `plan` and get no
  // document. The list of documents therefore holds just `good` and `broken`.
  for (const reason of ["empty-file", "other-contents"]) {
    plan.mockResolvedValueOnce(err(new FileOperationError("UNSUPPORTED_FORMAT", { metadata: { reason } })));
  }
  for (const name of ["empty.docx", "photo.docx", "good.docx", "broken.docx"]) await opener.openFile(file(name));
  const [good, broken] = documents as [FakeDocument, FakeDocument];
  good.opening.resolve({ type: "opened" });
  broken.opening.resolve({ type: "failed", error: new FileOperationError("FILE_CORRUPTED") });
  await expect.poll(() => shell.messageBox.mock.calls).toHaveLength(1);
  const [{ title, message, detail }] = shell.messageBox.mock.calls[0] as any;
  expect([title, message]).toEqual(["Product", "Не удалось открыть несколько файлов"]);
  // The failures from planning and the later one from opening share a dialog, in the order in
  // which the files were opened.
  expect(detail).toMatch(/«empty.docx». Он пустой.*\n\n«photo.docx». По имени.*\n\n«broken.docx». Файл повреждён$/s);
});

test("a spreadsheet with the extension of a text document opens as a spreadsheet", async () => {
  const path = file("really.docx");
  await opener.openFile(path);
  const data = new Uint8Array([1]);
  // `plan` said `DOC`, but the contents say `XLS`. The bytes travel with the outcome and must
  // reach the second document, along with the same path.
  documents[0]!.opening.resolve({ type: "kind-mismatch", actual: XLS, data });
  await expect.poll(() => shell.windows[0].destroyed).toBe(true);
  expect(documents[1]!.options).toMatchObject({ path, kind: XLS, data });
});

test("a window closes when its document allows it, and asks once", async () => {
  await opener.openEmpty(DOC);
  const answer = withResolvers<boolean>();
  documents[0]!.mayClose = () => answer.promise;
  shell.windows[0].close();
  // The second request arrives while the first question is unanswered, and must not ask again:
  // `closeOrder` gets one entry.
  shell.windows[0].close();
  answer.resolve(false);
  await answer.promise;
  await expect.poll(() => closeOrder).toHaveLength(1);
  expect(shell.windows[0].destroyed).toBe(false);

  // A refusal isn't final. The same window can be asked again, this time through the renderer's
  // action.
  documents[0]!.mayClose = async () => true;
  await documents[0]!.perform({ type: UIAction.CLOSE_WINDOW });
  await expect.poll(() => shell.windows[0].destroyed).toBe(true);
  expect(documents[0]!.log).toEqual(["closed"]);
  await settings.flush();
  // A second manager on the same folder reads what was really written, not what the first one
  // holds in memory.
  expect(await new SettingsManager(settings.rootPath).user.get()).toEqual({
    lastFrame: { width: 1000, height: 700, maximized: false, position: { x: 40, y: 50 } },
  });
  for (const _ of [1, 2]) await opener.openEmpty(DOC);
  // The first new window takes the saved position 40, 50. The next is moved by 30 in both
  // directions to 70, 80, so that it doesn't cover the first exactly.
  const frames = shell.windows.slice(1).map(({ options: { width, position } }) => [width, position]);
  expect(frames).toEqual([
    [1000, { x: 40, y: 50 }],
    [1000, { x: 70, y: 80 }],
  ]);
});

test("a window whose renderer is gone closes without a dialog", async () => {
  await opener.openEmpty(DOC);
  const [editor] = windows.editors as [EditorWindow];
  // The answer never comes, so `closeAll` can finish only by noticing that the window was
  // destroyed.
  documents[0]!.mayClose = () => new Promise(() => {});
  const closing = windows.closeAll();
  await expect.poll(() => closeOrder).toHaveLength(1);
  editor.window.destroy();
  expect(await closing).toBe(true);
});

test("a dialog closed by the end of the session is shown again if its window is still open", async () => {
  for (const _ of [0, 1]) await opener.openEmpty(DOC);
  const refusal = withResolvers<boolean>();
  for (const document of documents) document.mayClose = () => refusal.promise;
  for (const window of shell.windows) window.close();
  await expect.poll(() => closeOrder).toHaveLength(2);
  const closing = windows.closeAll();
  // Affects questions asked from now on. The two already asked still wait for `refusal`, which
  // answers false, so `closeAll` can return true only by asking both documents again.
  for (const document of documents) document.mayClose = async () => true;
  refusal.resolve(false);
  expect([await closing, windows.editors]).toEqual([true, []]);
});

test("a renderer gets the feature flags with its initial state", async () => {
  await opener.openEmpty(DOC);
  // The state is read back from the arguments that the window was created with, without any
  // message to the page.
  const state = readRendererStateBootstrap(shell.windows[0].options.pageArguments);
  expect(state["feature-flags"]).toEqual({ flags: [], revision: 0 });
});

test("closing all windows starts with the changed documents and stops at the first refusal", async () => {
  windows.openLanding();
  for (const _ of [0, 1, 2]) await opener.openEmpty(DOC);
  const [clean, dirty, other] = documents as [FakeDocument, FakeDocument, FakeDocument];
  dirty.isDirty = true;
  dirty.mayClose = async () => false;
  expect(await windows.closeAll()).toBe(false);
  // The changed document was created second but is asked first. Its refusal leaves all three
  // editors and the landing window open, and the other documents aren't asked.
  expect([closeOrder, windows.editors.length, windows.landing]).toEqual([[dirty], 3, shell.windows[0]]);
  dirty.mayClose = async () => true;
  expect(await windows.closeAll()).toBe(true);
  // The second attempt starts over: `dirty` is asked again, then the unchanged documents in order
  // of creation. The landing window closes as well.
  expect([closeOrder, windows.landing]).toEqual([[dirty, dirty, clean, other], undefined]);
});

test("no document is saved over a file that another window shows", async () => {
  const path = file("a.docx");
  await opener.openFile(path);
  await opener.openEmpty(DOC);
  const [shown, empty] = documents as [FakeDocument, FakeDocument];
  const write = vi.fn(async () => "written");
  // The refusal comes before `write` is called, so the file that the other window shows isn't
  // touched.
  expect(await empty.options.guardSaveTarget(path, write)).toMatchObject({ error: { code: "FILE_ALREADY_EXISTS" } });
  expect(write).not.toHaveBeenCalled();
  // The folder "new" doesn't exist, and that must not prevent a save to it.
  expect(await empty.options.guardSaveTarget(join(folder, "new", "b.docx"), write)).toBe("written");
  // A document may be saved over its own file; just the windows of other documents block a path.
  expect(await shown.options.guardSaveTarget(path, write)).toBe("written");
});

test("a renderer can request actions that need the application", async () => {
  await opener.openEmpty(DOC);
  const { perform, log } = documents[0]!;
  await perform({ type: UIAction.SAVE_FILE, saveType: SaveType.NEW_FILE });
  await perform({ type: UIAction.SAVE_FILE, saveType: SaveType.OVERRIDE });
  expect(log).toEqual(["save as", "save"]);
  const letters = join(folder, "letters");
  mkdirSync(letters);
  // The first dialog is cancelled and must open nothing. The second returns a file, which becomes
  // `documents[1]`.
  shell.openFile.mockResolvedValueOnce(null).mockResolvedValueOnce(file("letters/chosen.docx"));
  await perform({ type: UIAction.OPEN_FILE });
  await perform({ type: UIAction.OPEN_FILE });
  await perform({ type: UIAction.CREATE_FILE, kind: XLS });
  expect(documents.map(({ options }) => options.kind)).toEqual([DOC, DOC, XLS]);
  // The dialog starts in the folder of the open document, where the next file probably is.
  await documents[1]!.perform({ type: UIAction.OPEN_FILE });
  // The first two dialogs belong to a document without a file and start in the application's
  // folder. The third starts beside "chosen.docx".
  expect(shell.openFile.mock.calls.map(([options]) => options.folder)).toEqual([folder, folder, letters]);
  await perform({ type: UIAction.OPEN_MAIN });
  const signIn = vi.fn();
  windows.onSignInRequested(signIn);
  await perform({ type: UIAction.START_SIGN_IN });
  expect(signIn).toHaveBeenCalledOnce();
  // Three editors come first in the list. Both actions share the one landing window after them,
  // which is focused once.
  expect(shell.windows.slice(3)).toMatchObject([
    { focused: 1, options: { width: 800, height: 780, contentSizing: true } },
  ]);
});
