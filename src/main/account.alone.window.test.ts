/*
 * Drives the application's windows through signing in and out against a test account service. The
 * tests depend on their order: they share one application, start window and open document, the
 * first one starts signed out, and the later ones expect a signed-in user and leave one behind. If
 * a test fails, the hook before the next one restores that state. Console output is collected from
 * the beginning, because the last test searches it for secrets.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { inspect } from "node:util";
import { app, system } from "@zorvy/desktop-shell";
import {
  browseToCallback,
  findWindowProblem,
  shareRendererProcess,
  simulateSecondLaunch,
  TestAccountService,
  trustTestServers,
} from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";
import {
  DrivenApplication,
  DrivenDocument,
  type DrivenWindow,
  drawPicture,
  makeDocument,
  waitFor,
} from "./testing/index.ts";
import { EXPECTED_LOCAL_RESULT, LOCAL_FILES, workLocally } from "./testing/workLocally.ts";

/**
 * The double quotes matter: the selector is also put into a single-quoted string of a script that
 * runs in the window.
 */
const id = (name: string) => `[data-testid="${name}"]`;
const PROFILE = id("profile");

describe.skipIf(findWindowProblem())("an account", () => {
  let service: TestAccountService;
  let application: DrivenApplication;
  let hub: DrivenWindow;
  let editor: DrivenDocument;
  let path: string;
  /** Everything that the main process has printed. */
  const printed: string[] = [];

  beforeAll(async () => {
    for (const level of ["info", "warn", "error", "trace"] as const) {
      // Without unlimited depth, deeply nested objects would be printed as [Object], and a secret
      // inside one would escape the search in the last test.
      vi.spyOn(console, level).mockImplementation((...words) => void printed.push(inspect(words, { depth: null })));
    }
    service = await TestAccountService.start();
    trustTestServers();
    // The deployment "saas" needs an entry in `auth` for the chosen edition, or withBuildValues
    // throws. The service has to be started first, because its address goes in here.
    const values = { deployment: "saas", edition: "testing", auth: { testing: service.address } } as const;
    shareRendererProcess();
    application = await DrivenApplication.start({
      ...withBuildValues(config, values),
      fileConversionEntry: undefined,
    });
    hub = application.startWindow;
    path = join(application.folder, "письмо.docx");
    writeFileSync(path, makeDocument(["Раз два"]));
    await openEditor();
  });
  let wasCutShort = false;
  afterEach(({ task }) => {
    wasCutShort = task.result?.state === "fail";
  });
  beforeEach(async () => {
    // A failed test can leave faults, an account window or a half-finished sign-in behind. After a
    // passed one, the shared windows are kept as they are.
    if (!wasCutShort) return;
    service.faults.clear();
    for (const window of application.windows.slice(1)) await window.close();
    await hub.window.page.load(hub.window.page.url());
    await waitFor("the start window", () => hub.isReady());
    await openEditor();
    // All tests except the first start signed in.
    await hub.find(`${PROFILE}, ${id("sign-in")}`);
    // One of the two buttons exists by now, so if this one has no text, the user is still signed
    // in.
    if (await hub.textOf(id("sign-in"))) await signIn();
  });
  afterAll(() => {
    service.close();
    vi.restoreAllMocks();
  });

  const openEditor = async () => {
    editor = await DrivenDocument.of(unwrap(await application.open(path)));
  };
  const signIn = async () => {
    await hub.click(id("sign-in"));
    await (await accountWindow()).type(`${service.password}\n`);
    await shows(PROFILE, "Анна Иванова");
  };
  /** Returns the window with the account service's page as soon as its input has the focus. */
  const accountWindow = () =>
    waitFor("the account window", async () => {
      // The window is found by exclusion, so no other document may be open besides the editor.
      const window = application.windows.find(({ window }) => window !== hub.window && window !== editor.window);
      // The script can fail while the page is loading, which counts as not ready yet. Keys typed
      // before the input has the focus would be lost.
      const canType = window && (await window.evaluate(`!!document.querySelector("input:focus")`).catch(() => false));
      return canType ? window : undefined;
    });
  const shows = (selector: string, text: string) => expect.poll(() => hub.textOf(selector)).toContain(text);
  const comment = async (text: string) => {
    await editor.select("[два]");
    await editor.choose("review", "newComment");
    await editor.type(text);
    await editor.press("Mod+Enter");
    await expect.poll(() => editor.textOf(".tessel-comment-text")).toBe(text);
  };
  const savedParts = async () => {
    await editor.press("Mod+KeyS");
    // Right after the key press, the file on the disk may still be the old one.
    await editor.find(`${id("save-state")}[data-state="saved"]`);
    return unzipSync(readFileSync(path));
  };

  test("adds the user's name to the comments of a document that was open before, and keeps its pictures", async () => {
    await comment("до входа");
    const picture = join(application.folder, "flag.png");
    await drawPicture(editor, picture);
    await editor.dropFiles(await editor.pointAt("Раз|"), picture);
    await expect.poll(() => editor.text()).toContain("◻");

    await hub.click(id("sign-in"));
    const account = await accountWindow();
    await shows("h1", "Продолжите в окне входа");
    await account.type(`${service.password}\n`);
    await shows(PROFILE, "Анна Иванова");
    await shows(PROFILE, service.account.default_email);
    // An image has a natural width only once it has loaded, so the check fails if the avatar is
    // missing or broken.
    await hub.waitFor(`document.querySelector('${PROFILE} img')?.naturalWidth > 0`);

    await comment("после входа");
    const parts = await savedParts();
    const authors = strFromU8(parts["word/comments.xml"]!).matchAll(/w:author="([^"]*)"/g);
    // The comment from before the sign-in must not get the user's name afterwards, while the later
    // one has exactly this name.
    expect([...authors].map(([, name]) => name)).toEqual([expect.not.stringContaining("Анна"), "Анна Иванова"]);
    expect(Object.keys(parts).filter((name) => name.startsWith("word/media/"))).toHaveLength(1);
  });

  test.each(LOCAL_FILES)("loads nothing from a server into the window of a local file (%s)", async (name) => {
    expect(await workLocally(application, name)).toEqual(EXPECTED_LOCAL_RESULT);
  });

  test("is signed out, and signed in again from an editor with the password", async () => {
    await hub.click(PROFILE);
    await hub.click(id("sign-out"));
    await hub.find(id("sign-in"));
    await editor.choose("file", "signIn");
    (await accountWindow()).window.close();
    await hub.find(id("sign-in"));

    await signIn();
  });

  test("returns at the next start if its file can't be deleted, and the user is informed", async () => {
    const file = join(app.path("userData"), "auth-session-testing.bin");
    rmSync(file);
    // A folder can't be deleted as if it were a file, so signing out fails to remove the stored
    // session.
    mkdirSync(file);
    await hub.click(PROFILE);
    await hub.click(id("sign-out"));
    await shows(id("toast"), "Вы вышли только до следующего запуска");
    // The path must be free again before the next sign-in.
    rmSync(file, { recursive: true });

    await signIn();
  });

  test("of an organisation signs in through the system's browser", async () => {
    await hub.click(PROFILE);
    await hub.click(id("sign-out"));
    // Keeps a real browser from opening, and records the address that it would have received.
    const opened = vi.spyOn(system, "openExternal").mockResolvedValue();
    await hub.click(id("sign-in"));
    const account = await accountWindow();
    await account.click("input[name=login]");
    await account.press("Mod+KeyA");
    await account.type("anna@oidc.example\n");
    await shows("h1", "Продолжите в браузере");
    const callback = await browseToCallback(opened.mock.calls[0]![0]);
    // A callback with a different `state` belongs to another sign-in. It must neither complete the
    // current one nor end it, so the real callback still works afterwards.
    await simulateSecondLaunch(app, [callback.replace(/state=[^&]*/, "state=foreign")]);
    await shows("h1", "Продолжите в браузере");
    await simulateSecondLaunch(app, [callback]);
    await shows(PROFILE, "Анна Иванова");
    opened.mockRestore();
  });

  test("shows once why a sign-in has failed, and lets the user try again", async () => {
    await hub.click(PROFILE);
    await hub.click(id("sign-out"));
    // The password is accepted, but the request for the token gets the status 500. The fault is
    // removed once the error is displayed, so that the next attempt can succeed.
    const fail = async () => {
      service.faults.set("/token", 500);
      await hub.click(id("sign-in"));
      await (await accountWindow()).type(`${service.password}\n`);
      await shows("[role=alert] h1", "Не удалось войти");
      service.faults.clear();
    };
    await fail();
    await hub.click(id("leave-sign-in"));
    await hub.click(id("sign-in"));
    await (await accountWindow()).click("[name=deny]");
    // After the denial, the start window offers the sign-in again instead of the earlier error.
    await hub.find(id("sign-in"));

    await fail();
    await hub.click(id("retry-sign-in"));
    await (await accountWindow()).type(`${service.password}\n`);
    await shows(PROFILE, "Анна Иванова");
  });

  test("writes its secrets to no file and no report", async () => {
    application.chosenPath = join(application.folder, "отчёт.zip");
    await hub.click(id("save-report"));
    await expect.poll(() => application.errors.pop()).toContain("успешно сохранён");
    const folder = app.path("userData");
    const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
    // Latin-1 turns each byte into one character, so binary files can be searched too, and secrets
    // in ASCII stay recognisable.
    const texts = files.map(({ parentPath, name }) => readFileSync(join(parentPath, name), "latin1"));
    texts.push(
      ...printed,
      ...Object.values(unzipSync(readFileSync(application.chosenPath))).map((part) => strFromU8(part, true)),
    );
    // Proves that the search sees the log of the token exchange. Without this and the count of
    // secrets, the loop below could pass because there was nothing to find.
    expect(texts.some((text) => text.includes("OAuth token response"))).toBe(true);
    expect(service.secrets.size).toBeGreaterThan(5);
    for (const secret of service.secrets) expect(texts.some((text) => text.includes(secret))).toBe(false);
  });
});
