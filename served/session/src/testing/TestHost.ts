import { resolve } from "node:path";
import { DrivenDocument, DrivenWorkbook } from "@zorvy/main/testing";
import type { TestUser } from "@zorvy/session-client/testing";
import { build } from "esbuild";
import type { HostApi, SavedCopy } from "../hostFrame/HostApi.ts";
import { EMPTY_METADATA } from "./convertFile.ts";
import { openWindow, type SharedFile, type TestSite } from "./TestSite.ts";

/** A document in the frame of a host. It fills the window, so that keys and pointer positions are the same. */
export class FramedDocument extends DrivenDocument {
  override evaluate<T = unknown>(script: string): Promise<T> {
    return super.evaluate<T>(inFrame(script));
  }

  evaluateInHost<T = unknown>(script: string): Promise<T> {
    return super.evaluate<T>(script);
  }
}

/** A workbook in the frame of a host. */
export class FramedWorkbook extends DrivenWorkbook {
  override evaluate<T = unknown>(script: string): Promise<T> {
    return super.evaluate<T>(inFrame(script));
  }

  evaluateInHost<T = unknown>(script: string): Promise<T> {
    return super.evaluate<T>(script);
  }
}

const inFrame = (script: string) => `frames[0].eval(${JSON.stringify(script)})`;

/**
 * A fake host, which shows documents in a frame and saves copies in a cloud drive.
 *
 *     const host = await TestHost.start(site);
 *     const window = await host.open(file, anna);
 *     expect(host.asked).toContain("notifyReady");
 */
export class TestHost {
  /** The methods that web pages have called, oldest first. */
  readonly asked: (keyof HostApi)[] = [];
  /**
   * The host's methods. Tests can replace them. The message of a thrown error becomes the type of the `BridgeError`.
   */
  readonly answers: { [Name in keyof HostApi]?: (...args: Parameters<HostApi[Name]>) => unknown };
  readonly #site: TestSite;

  private constructor(site: TestSite, script: string) {
    this.#site = site;
    this.answers = {};
    const { server } = site;
    const serve = server.serve;
    server.serve = (request) => {
      const { pathname } = new URL(request.url);
      const html = { headers: { "Content-Type": "text/html" } };
      // The text is needed: until a page has painted something itself, browsers may discard the first clicks and keys
      // in it and its frames.
      if (pathname === "/host.html") return new Response(`${STYLE}<body>Stowly<script>${script}</script>`, html);
      return pathname.startsWith("/host/") ? this.#answer(pathname.slice(6), request) : serve(request);
    };
  }

  static async start(site: TestSite): Promise<TestHost> {
    const entryPoints = [resolve("served/session/src/testing/hostPage.ts")];
    const { outputFiles } = await build({ entryPoints, bundle: true, write: false, format: "iife", target: "es2022" });
    return new TestHost(site, outputFiles[0]!.text.replaceAll("</script", "<\\/script"));
  }

  /**
   * Opens a file in the frame of the host. The host has the same origin as the file's web page unless `hostName` is
   * set.
   */
  async open(file: SharedFile, user: TestUser, hostName?: string): Promise<FramedDocument> {
    const page = new URL(this.#site.addressFor(file, user));
    page.searchParams.set("url", `stowly://${file.document.requestPath}`);
    page.searchParams.set("title", file.document.resourceName);
    const { server } = this.#site;
    const saveToStowly = (fileName: string, address: string) => this.#saveCopy(fileName, address, file);
    Object.assign(this.answers, {
      getPgrToken: () => ({ token: server.join(file.document.requestPath, user).token }),
      getUserInfo: () => ({ name: user.name, isAuthenticated: true }),
      saveToStowly,
      saveToStowlyAndRedirect: saveToStowly,
      switch: (_url, document) => {
        const { session, ...access } = server.join(decodeURIComponent(new URL(document).pathname.slice(1)), user);
        return { ...access, join: session };
      },
    } satisfies TestHost["answers"]);
    const host = new URL("/host.html", page);
    if (hostName) host.hostname = hostName;
    host.searchParams.set("page", page.href);
    const { window } = await openWindow(user.name);
    await window.page.load(host.href);
    return new FramedDocument(window);
  }

  /** Stores a saved copy as a separate document. */
  #saveCopy(fileName: string, address: string, { settings }: SharedFile): SavedCopy {
    const copy = this.#site.server.copies.get(new URL(address).searchParams.get("uploadToken")!);
    if (!copy?.isComplete) throw new Error("NOT_FOUND");
    const files = { ...copy.files, "metadata.json": EMPTY_METADATA };
    const { document } = this.#site.keep(`Загрузки/${fileName}`, files, { ...settings, profile: "web" });
    for (const [id, asset] of copy.assets) document.assets.set(id, asset);
    return { name: fileName, url: `https://stowly.example/${document.requestPath}`, path: "Загрузки" };
  }

  async #answer(name: string, request: Request): Promise<Response> {
    const operation = name as keyof HostApi;
    this.asked.push(operation);
    try {
      const args = (await request.json()) as never;
      return Response.json({ answer: await (this.answers[operation] as any)?.(...(args as unknown[])) });
    } catch (error) {
      return Response.json({ failure: (error as Error).message });
    }
  }
}

const STYLE =
  "<!doctype html><style>iframe { position: fixed; inset: 0; width: 100%; height: 100%; border: 0 }</style>";
