/*
 * Runs the real sign-in window against a test account service, partly with key presses that
 * `xdotool` sends through the desktop. Before each test a new `SignInWindow` is wired to a new
 * `AuthManager`: the window reports an event, its callback passes that on to the manager, and
 * `ends` records how the attempt finished. The service and the host window are shared by all
 * tests. Faults, records and the stored session are reset in between, but a test that replaces the
 * service's account or the host has to put it back itself.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { app, createWindow, type Window } from "@zorvy/desktop-shell";
import {
  browseToCallback,
  findWindowProblem,
  prepareWindows,
  type ServiceFault,
  TestAccountService,
  trustTestServers,
  waitForKeyboard,
} from "@zorvy/desktop-shell/testing";
import { err, ok } from "@zorvy/utils";
import { generate } from "selfsigned";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import type { AuthConfig } from "../config/AuthConfig.ts";
import { testAuthConfig } from "../config/testing/testAuthConfig.ts";
import type { AccountSession } from "./AccountSession.ts";
import { AuthManager } from "./AuthManager.ts";
import { SignInWindow } from "./signInWindow/SignInWindow.ts";

describe.skipIf(findWindowProblem())("the sign-in window", () => {
  let service: TestAccountService;
  let config: AuthConfig;
  let host: Window;
  let manager: AuthManager;
  let stored: AccountSession | undefined;
  let signInWindow: SignInWindow;
  /** Records the addresses that are opened in the user's own browser. */
  const opened = vi.fn(async (_: string) => {});
  // Receives one call per ending: the name of the event, the failure, or `true` for a completed
  // sign-in.
  const ends = vi.fn();

  beforeAll(async () => {
    service = await TestAccountService.start();
    trustTestServers();
    config = { ...testAuthConfig, ...service.address };
    await prepareWindows(app, { "page.html": "<!doctype html><title>Host</title>" });
    host = await openHost();
  });
  afterAll(() => service.close());
  beforeEach(async () => {
    // Closes what the previous test left open before the records are cleared, so that nothing from
    // it counts towards the next test. Before the first test there is no window yet.
    await signInWindow?.destroy();
    service.faults.clear();
    ends.mockClear();
    stored = undefined;
    // Keeps the session in a variable instead of a file. Restoring finds nothing, and `commit`
    // exposes the session to the assertions through `stored`.
    const storage = {
      restore: async () => err("NOT_FOUND" as const),
      commit: async (session: AccountSession) => ok((stored = session)),
      clear: async () => ok((stored = undefined)),
    };
    manager = new AuthManager({ config, device: { deviceId: "0f8b6c2e", deviceName: "Product" }, storage });
    await manager.restore();
    signInWindow = new SignInWindow(config, {
      onPageLoaded: () => manager.markIdoraLoaded(),
      onCancel: () => {
        ends("cancel");
        void manager.cancelSignIn();
      },
      onCallback: (url) => void manager.completeSignIn(url).then((outcome) => ends(outcome.ok || outcome.error)),
      onExternal: (url, protocol) => void manager.openSignInInBrowser(url, protocol, opened),
      // Records what the manager makes of the failure, which `expectEnd` then compares with the
      // reason in its snapshot.
      onFailure: (failure) => ends(manager.failSignIn(failure)),
      onHostClosed: () => ends("host-closed"),
    });
  });

  const openHost = async () => {
    const window = createWindow({ width: 700, height: 600, show: true });
    await window.page.load(join(app.pageFolder, "page.html"));
    // All tests share this window, so a key that should have closed the one above it must not close it.
    window.on("close", (event) => event.prevent());
    return window;
  };
  // `startSignIn` and the call of `attach` run before the first `await`, so a caller that doesn't
  // wait can still cancel while the window is being opened. The result settles once the first page
  // has loaded or the attempt has ended.
  const start = async () => {
    const started = manager.startSignIn("hub");
    return signInWindow.attach(host, started.ok ? started.payload : "");
  };
  // Relies on the sign-in window being the last in the list. While it isn't open, this is the
  // host.
  const pageWindow = () => app.windows().at(-1)!;
  // The trailing `0` replaces the script's own result, such as the window that `open` returns. A
  // script that navigates may lose its page before it can answer, so a rejection is ignored.
  const run = (script: string) =>
    pageWindow()
      .page.mainFrame.evaluate(`${script}; 0`)
      .catch(() => {});
  const press = (...words: string[]) => execFileSync("xdotool", words);
  const signInAs = (login: string) =>
    run(`document.forms[0].login.value = "${login}"; document.forms[0].querySelector(".main").click()`);

  test("signs in with a typed password, and asks for it again the next time", async () => {
    // The second round finds the password field again only if the window has kept no cookies from
    // the first.
    for (const session of ["first", "second"]) {
      expect(await start(), session).toEqual(ok());
      expect(await pageWindow().findBounds()).toEqual(await host.findBounds());
      // `xdotool` types into whatever has the focus, so without this wait the keys could reach
      // another window.
      await waitForKeyboard(pageWindow());
      const isPasswordFocused = `document.activeElement.matches("[type=password]")`;
      await expect.poll(() => pageWindow().page.mainFrame.evaluate(isPasswordFocused)).toBe(true);
      // The browser's developer tools would reveal the contents of the page.
      press("key", "F12", "ctrl+shift+i", "ctrl+u");
      press("type", `${service.password}\n`);
      await expect.poll(() => manager.snapshot).toMatchObject({ kind: "authenticated", verification: "verified" });
      expect(service.secrets).toContain(stored!.accessToken);
      expect(stored!.profile).toMatchObject({ name: "Анна Иванова", email: "anna@example.org" });
      await signInWindow.destroy();
      expect(app.windows()).toEqual([host]);
      // Ends the session, so that the second round starts anonymous like the first.
      await manager.signOut();
    }
  });

  // Compares the whole list of calls, which also shows that the attempt ended just once. Both
  // "cancel", from the window, and "cancelled", from the manager, leave the snapshot without a
  // reason.
  const expectEnd = async (outcome: string) => {
    await expect.poll(() => ends.mock.calls).toEqual([[outcome]]);
    const reason = outcome.startsWith("cancel") ? {} : { reason: outcome };
    expect(manager.snapshot).toEqual({ kind: "anonymous", ...reason });
    await signInWindow.destroy();
    expect(app.windows()).toEqual([host]);
  };

  // The deny button yields "cancelled" because the service answers with a callback, whose result
  // comes from `completeSignIn`. The close button navigates to `CLOSE_URL`, which the window
  // itself reports as "cancel".
  test.each([
    ["location.href = 'https://elsewhere.example/'", "navigation-blocked"],
    ["location.href = location.href.replace('https', 'http')", "navigation-blocked"],
    ["open('https://elsewhere.example/')", "navigation-blocked"],
    ["document.querySelector('[name=deny]').click()", "cancelled"],
    ["document.getElementById('zorvy-desktop-auth-close').click()", "cancel"],
  ])("ends the sign-in if a page does %s", async (script, outcome) => {
    await start();
    await run(script);
    await expectEnd(outcome);
  });

  // The 404 still delivers a page, so it is caught by the status check in `AccountPages`, which
  // fails from 400 upwards.
  test.each<[ServiceFault, string]>([
    ["https://elsewhere.example/", "navigation-blocked"],
    ["file", "navigation-blocked"],
    [404, "idora-load-failed"],
  ])("ends the sign-in if the service responds with %s", async (fault, outcome) => {
    service.faults.set("/login", fault);
    await start();
    await expectEnd(outcome);
  });

  test("doesn't open if the sign-in is cancelled at once", async () => {
    const created = vi.fn();
    const stop = app.on("window-created", created);
    // Not awaited: `attach` is still waiting for the previous window to close when `destroy`
    // clears its attachment. It then returns "cancelled" before it creates a window, and `destroy`
    // itself fires no event.
    const starting = start();
    void manager.cancelSignIn();
    await signInWindow.destroy();
    expect([await starting, created.mock.calls, ends.mock.calls]).toEqual([err("cancelled"), [], []]);
    stop();
  });

  test("cancels the sign-in when the user closes it", async () => {
    await start();
    // The desktop closes the window that has the focus, which is the host's until then.
    await waitForKeyboard(pageWindow());
    press("key", "alt+F4");
    await expectEnd("cancel");
  });

  test("doesn't show a service with an untrusted certificate", async () => {
    const { private: key, cert } = await generate([{ name: "commonName", value: "127.0.0.1" }], { keyType: "ec" });
    const impostor = createServer({ key, cert }, (_, response) => response.end("Password?"));
    await once(impostor.listen(0, "127.0.0.1"), "listening");
    // The impostor's origin becomes the configured one. Otherwise `attach` would reject the
    // address as "invalid-config" before the certificate was ever examined.
    const oauthOrigin = `https://127.0.0.1:${(impostor.address() as AddressInfo).port}`;
    const window = new SignInWindow({ ...config, oauthOrigin }, { onFailure: ends } as any);
    expect(await window.attach(host, `${oauthOrigin}/authorize`)).toEqual(err("idora-load-failed"));
    expect(ends.mock.calls).toEqual([["idora-load-failed"]]);
    impostor.close();
  });

  test.each(["saml", "oidc"])(
    "continues in the user's own browser if an organisation signs on with %s",
    async (protocol) => {
      await start();
      await signInAs(`anna@${protocol}.example`);
      await expect.poll(() => manager.snapshot).toMatchObject({ phase: "browser" });
      await signInWindow.destroy();
      expect(app.windows()).toEqual([host]);
      // Plays the part of the user's own browser: it takes the address that was handed to `opened`
      // and returns the callback.
      const callback = await browseToCallback(opened.mock.lastCall![0], `anna@${protocol}.example`);
      expect(await manager.completeBrowserSignIn(callback)).toEqual(ok());
      expect(manager.snapshot).toMatchObject({ kind: "authenticated" });
    },
  );

  test("refuses a code without the secret of its own attempt, and the profile of another client", async () => {
    const begin = () => {
      const started = manager.startSignIn("hub");
      return started.ok ? started.payload : "";
    };
    const foreign = new URL(await browseToCallback(begin()));
    await manager.cancelSignIn();
    const own = new URL(begin());
    // With the state of the current attempt, the foreign code passes the callback check. It fails
    // only at the exchange, because it was requested with the challenge of another verifier.
    foreign.searchParams.set("state", own.searchParams.get("state")!);
    expect(await manager.completeSignIn(foreign.href)).toEqual(err("token-exchange-failed"));

    service.faults.set("/token", "https://elsewhere.example/");
    expect(await manager.completeSignIn(await browseToCallback(begin()))).toEqual(err("token-exchange-failed"));
    service.faults.clear();
    const { account } = service;
    service.account = { ...account, client_id: "another" };
    expect(await manager.completeSignIn(await browseToCallback(begin()))).toEqual(err("user-info-failed"));
    // `beforeEach` clears the faults but not the account, so it is restored here. The last sign-in
    // shows that the earlier failures don't block a new one.
    service.account = account;
    expect(await manager.completeSignIn(await browseToCallback(begin()))).toEqual(ok());
  });

  test("closes with the window that it covers", async () => {
    const first = host;
    host = await openHost();
    await start();
    // The host's `closed` event destroys the window above it, which `AccountPages` takes for a
    // cancellation. `SignInWindow` sees that the host is gone and reports "host-closed" instead.
    host.destroy();
    await expect.poll(() => ends.mock.calls).toEqual([["host-closed"]]);
    await expect.poll(() => app.windows()).toEqual([first]);
    // The later tests and `beforeEach` expect the shared host, not the destroyed one.
    host = first;
  });
});
