import { execFile } from "node:child_process";
import { extname, join } from "node:path";
import { promisify } from "node:util";
import { DocumentKind } from "@zorvy/constants";
import { app, createWindow } from "@zorvy/desktop-shell";
import { type Bounds, prepareDesktop, temporaryFolder } from "@zorvy/desktop-shell/testing";
import { buildApplication, DrivenWindow } from "@zorvy/main/testing";
import {
  type JoinedSession,
  listenOnLoopback,
  type NetworkTroubleOptions,
  type StoredDocument,
  TestSessionServer,
  type TestUser,
} from "@zorvy/session-client/testing";
import type { AppSettings } from "../settings/AppSettings.ts";
import { type ConvertedFile, convertFile } from "./convertFile.ts";
import { servePage } from "./servePage.ts";

type PageOptions = Partial<
  Pick<AppSettings, "editing" | "profile" | "staticSettings" | "hostOrigins" | "services" | "promotions" | "devtools">
>;

interface SiteOptions {
  troubles?: NetworkTroubleOptions;
  isVisible?: boolean;
  pageFolder?: string;
}

/** A file that has been uploaded to the site. */
export interface SharedFile extends ConvertedFile {
  readonly document: StoredDocument;
  readonly settings: Omit<AppSettings, "baseUrl">;
}

const PAGES = { document: "document_window", spreadsheet: "spreadsheet_window" } as const;

/**
 * A site where several users edit real files in real windows. It consists of a fake session server that also serves the
 * built web pages. Each user has a separate host name, so that the browser's storage is shared by the tabs of a user,
 * but not between users.
 *
 *     const site = await TestSite.start();
 *     const file = await site.share("lease.docx", makeDocument(["Lessor"]), { editing: "crdt" });
 *     const anna = await DrivenDocument.of(await site.open(file, { id: 1, name: "Anna", canEdit: true }));
 *     await anna.type("One");
 */
export class TestSite {
  static #browser: Promise<void> | undefined;

  private constructor(
    readonly server: TestSessionServer,
    readonly close: () => void,
    pageFolder: string,
  ) {
    server.serve = (request) => {
      const address = new URL(request.url);
      return servePage(pageFolder, address, this.#settings.get(address.searchParams.get("request-path") ?? ""));
    };
  }

  readonly #settings = new Map<string, SharedFile["settings"]>();

  /**
   * `isVisible` shows the windows to a developer; by default they open on a separate display. `pageFolder` can contain
   * another build of the web pages.
   */
  static async start({ troubles, isVisible = false, pageFolder }: SiteOptions = {}) {
    pageFolder ??= join(await buildApplication(), "renderer");
    TestSite.#browser ??= startBrowser(pageFolder, isVisible);
    const server = new TestSessionServer(troubles);
    const close = await listenOnLoopback(server);
    await TestSite.#browser;
    return new TestSite(server, close, pageFolder);
  }

  /** Uploads a file. The extension of `name` determines its kind, and `name` is also its path. */
  async share(name: string, data: Uint8Array, options: PageOptions = {}): Promise<SharedFile> {
    const isWorkbook = extname(name) === ".xlsx";
    const converted = await convertFile(isWorkbook ? DocumentKind.XLS : DocumentKind.DOC, data);
    const { document, settings } = this.keep(name, converted.files, options);
    for (let index = 0, bytes = converted.readAsset(0); bytes; bytes = converted.readAsset(++index)) {
      document.assets.set(`${index}`, { bytes: new Blob([bytes as Uint8Array<ArrayBuffer>]), status: "SAFE" });
    }
    return { ...converted, document, settings };
  }

  keep(name: string, files: object, options: PageOptions = {}): Pick<SharedFile, "document" | "settings"> {
    const document = this.server.addDocument(name);
    Object.assign(document.files, files);
    const settings = {
      environment: "testing",
      appName: extname(name) === ".xlsx" ? "spreadsheet" : "document",
      exps: [],
      profile: "web",
      editing: "legacy",
      ...options,
    } as const;
    this.#settings.set(name, settings);
    return { document, settings };
  }

  /** Returns the address at which a user can open a file. Each address has a new token. */
  addressFor({ document, settings }: SharedFile, user: TestUser): string {
    const { token, ttl, requestPath, session }: JoinedSession = this.server.join(document.requestPath, user);
    const { port } = new URL(this.server.origin);
    const address = new URL(`http://user${user.id}.localhost:${port}/${PAGES[settings.appName]}/index.html`);
    const parameters = {
      token,
      ttl,
      "request-path": requestPath,
      "resource-url": requestPath,
      json: JSON.stringify(session),
      type: settings.appName === "document" ? "DOCUMENT" : "SPREADSHEET",
    };
    for (const [name, value] of Object.entries(parameters)) address.searchParams.set(name, String(value));
    return address.href;
  }

  /** Opens a file in a new window. Resolves when the document is visible. */
  async open(file: SharedFile, user: TestUser, place?: Partial<Bounds>): Promise<DrivenWindow> {
    const driven = await this.startOpening(file, user, place);
    await driven.waitFor(`performance.getEntriesByName("zorvy:editorReady").length`);
    return driven;
  }

  /** Like `open`, but doesn't wait for the document. */
  async startOpening(file: SharedFile, user: TestUser, place?: Partial<Bounds>): Promise<DrivenWindow> {
    const driven = await openWindow(user.name, place);
    await driven.window.page.load(this.addressFor(file, user));
    return driven;
  }

  /** Closes the windows of all users, since hidden ones would slow down the others. */
  async closeWindows(): Promise<void> {
    const [, ...others] = app.windows();
    await Promise.all(others.map((window) => new DrivenWindow(window).close()));
  }
}

/** Opens an empty window, and logs its warnings and errors to the console. */
export async function openWindow(userName: string, place: Partial<Bounds> = {}): Promise<DrivenWindow> {
  const { x = 0, y = 0, width = 1280, height = 860 } = place;
  const driven = new DrivenWindow(createWindow({ width, height, position: { x, y }, show: true }));
  const session = await driven.session();
  // Lets several windows have the focus at the same time.
  await session.ask("Emulation.setFocusEmulationEnabled", { enabled: true });
  session.on("Runtime.consoleAPICalled", ({ type, args }) => {
    const words = args.map(({ value, description }) => value ?? description);
    if (type === "error" || type === "warning") console.warn(`${userName}:`, ...words);
  });
  return driven;
}

async function startBrowser(pageFolder: string, isVisible: boolean): Promise<void> {
  if (isVisible) {
    process.env.ZORVY_UNPACKAGED = "1";
    app.temporaryFolder = temporaryFolder();
  } else prepareDesktop();
  app.pageFolder = pageFolder;
  // Each window starts at the application's own host name, which has the same ending.
  app.webHosts = ["*user*.localhost"];
  app.startBrowser();
  await app.whenReady();
  if (isVisible) return;
  // When its last window is closed, the browser discards data, and a window that opens at that moment may be lost. This
  // window keeps it running.
  await createWindow({ width: 400, height: 300 }).page.open();
  // The display's real pointer would otherwise cause events in windows below another one.
  await promisify(execFile)("xdotool", ["mousemove", "9999", "9999"]);
}
