/*
 * Calls `initRum` with a fake `Lm.Rum`, first without `initErrors` and then with it, and checks
 * what reaches the two functions.
 */
import { afterEach, expect, it, vi } from "vitest";
import { initRum } from "./initRum.ts";

afterEach(() => vi.unstubAllGlobals());

it("initRum passes the settings of promotions to a script of the operator that supports error reports", () => {
  const [init, initErrors] = [vi.fn(), vi.fn()];
  const config = {
    platform: "desktop",
    service: "a",
    locale: "ru",
    requestId: "1",
    version: "2",
    project: "b",
    lmenv: "testing",
  };
  vi.stubGlobal("Lm", { Rum: { init } });
  initRum(config, "https://counter.example");
  // A script without `initErrors` is left alone entirely, `init` included.
  expect(init).not.toHaveBeenCalled();
  vi.stubGlobal("Lm", { Rum: { init, initErrors } });
  initRum(config, "https://counter.example");
  // `init` gets this as JSON text, so the order of the keys matters. The missing `uid` becomes "",
  // which also makes `loggedin` false.
  const additional = { uid: "", lang: "ru", consumer: "b", service: "a" };
  expect(init).toHaveBeenCalledWith(
    expect.objectContaining({ clicks: "https://counter.example", reqid: "1" }),
    expect.objectContaining({ rum_id: "ru.flyerbox", "-env": "testing", "-additional": JSON.stringify(additional) }),
  );
  expect(initErrors).toHaveBeenCalledWith(expect.objectContaining({ additional, loggedin: false }));
});
