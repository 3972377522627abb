/*
 * Runs the registry against a fake browser, in which the array `faces` plays the role of
 * `document.fonts` and a canvas reports made-up widths. The tests read `faces` to see what was
 * declared and in which order, and replace `load` to delay loading or let it fail. The registry
 * adds faces in reverse order, so the first element is the one with rare symbols and the last is
 * the first choice.
 */
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { FontRegistry } from "./FontRegistry.ts";

interface FakeFace {
  family: string;
  source: string;
  descriptors: FontFaceDescriptors;
  load(): Promise<void>;
  isAskedFor: boolean;
}

let faces: FakeFace[];
let load: () => Promise<void>;

/** Simulates a computer with Arial and Courier New. The latter has the same widths as the browser's monospace font. */
beforeEach(() => {
  faces = [];
  load = async () => {};
  const context = {
    font: "",
    // `"Courier New", monospace` and `monospace` both give 2, so only the comparison with serif, 2
    // against 3, reveals that font. Consolas gives the same widths as both generic families and
    // counts as missing.
    measureText: () => ({
      width: context.font.includes("Arial") ? 1 : /Courier New|monospace/.test(context.font) ? 2 : 3,
    }),
  };
  vi.stubGlobal("document", {
    fonts: {
      add: (face: FakeFace) => faces.push(face),
      // Like the browser's method, it tells whether the face was there. The registry declares
      // faces again only if it could remove some.
      delete: (face: FakeFace) => faces.includes(face) && faces.splice(faces.indexOf(face), 1).length > 0,
    },
    // `isFamilyInstalled` keeps the first context it gets, so later tests measure with that one
    // too. Its widths must not depend on a single test.
    createElement: () => ({ getContext: () => context }),
  });
  vi.stubGlobal(
    "FontFace",
    class implements FakeFace {
      constructor(
        readonly family: string,
        readonly source: string,
        readonly descriptors: FontFaceDescriptors,
      ) {}
      isAskedFor = false;
      readonly #loading = withResolvers<void>();
      readonly loaded = this.#loading.promise;
      load() {
        this.isAskedFor = true;
        // Calls the variable `load`, not this method. It is read at each call, so a test can
        // change the behaviour midway. After a failure, `loaded` stays pending.
        return load().then(this.#loading.resolve);
      }
    },
  );
});
afterEach(() => void vi.unstubAllGlobals());

const style = (fontFamily: string, fontStyle: "normal" | "italic" = "normal") => ({
  fontFamily,
  fontStyle,
  fontWeight: "normal" as const,
});

test("the user's own fonts are preferred, and missing ones are loaded under the names in documents", async () => {
  const registry = new FontRegistry();
  const names = ["Arial", "Arimo", "Courier New", "Consolas", "Georgia"];
  // Arimo is available because it is shipped, the other two because their widths differ from a
  // generic family's.
  expect(names.filter((name) => registry.getFont(name).isAvailable)).toEqual(["Arial", "Arimo", "Courier New"]);
  await registry.loadFonts([style("Arial"), style("Georgia"), style("Georgia"), style("PT Mono", "italic")]);
  const declared = faces.map(({ family, source }) => `${family}: ${/([A-Za-z]+)[^/]*\.ttf/.exec(source)![1]}`);
  expect(declared).toEqual([
    ...["Georgia: DejaVuSans", "Georgia: Tinos", "Georgia: Merriweather", "Georgia: Gelasio"],
    ...["PT Mono: DejaVuSans", "PT Mono: Arimo", "PT Mono: PTMono"],
  ]);
  // Declared as upright, so that the browser slants it.
  expect(faces.at(-1)!.descriptors).toEqual({ style: "normal", weight: "400" });
});

test("a family name in another case gets no separate faces, which would also apply to the original name", async () => {
  const registry = new FontRegistry();
  // The three spellings share one load. "arial" must be respelled before the check, because the
  // fake canvas only knows "Arial".
  await registry.loadFonts(["calibri", "Calibri", "CALIBRI", "arial"].map((name) => style(name)));
  expect(faces.map(({ family, source }) => `${family}: ${/([A-Za-z]+)[^/]*\.ttf/.exec(source)![1]}`)).toEqual([
    ...["Calibri: DejaVuSans", "Calibri: Arimo", "Calibri: Carlito"],
  ]);
});

test("the face with rare symbols is loaded by the browser on demand, and then its family is reported as changed", async () => {
  const registry = new FontRegistry();
  await registry.loadFonts([style("PT Mono")]);
  expect(faces.map(({ isAskedFor }) => isAskedFor)).toEqual([false, true, true]);
  // Subscribed after `loadFonts`, whose own faces have already been reported by then.
  const arrived = new Promise((resolve) => registry.familyLoaded(resolve));
  // Stands for the browser, which finds a character that the other faces lack.
  void faces[0]!.load();
  expect(await arrived).toBe("PT Mono");
});

test("a document is shown after a time limit, and late fonts are reported", async () => {
  // Must precede `loadFonts`, which starts the timer of the time limit.
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  const { promise, resolve: arrive } = withResolvers<void>();
  load = () => promise;
  const registry = new FontRegistry();
  const arrived: string[] = [];
  registry.familyLoaded((family) => arrived.push(family));
  const loading = registry.loadFonts([style("Lora")]);
  await vi.advanceTimersByTimeAsync(5000);
  await loading;
  expect(arrived).toEqual([]);
  arrive();
  // Advances no time, but lets the pending promise callbacks run.
  await vi.advanceTimersByTimeAsync(0);
  expect(arrived).toEqual(["Lora"]);
  vi.useRealTimers();
});

test("the other faces of a family are loaded silently, unless text has requested one in the meantime", async () => {
  const registry = new FontRegistry();
  await registry.loadFonts([style("Lora"), style("Arial")]);
  const arrived = vi.fn();
  registry.familyLoaded(arrived);
  await registry.loadOtherFaces();
  const own = () => faces.filter(({ source }) => source.includes("Lora")).map(({ descriptors }) => descriptors);
  // One face comes from `loadFonts` and three from `loadOtherFaces`.
  expect(own()).toHaveLength(4);
  expect(faces.map(({ family }) => family)).not.toContain("Arial");
  expect(arrived).not.toHaveBeenCalled();

  await registry.loadFonts([style("PT Mono")]);
  arrived.mockClear();
  const { promise, resolve: arrive } = withResolvers<void>();
  load = () => promise;
  const loading = registry.loadOtherFaces();
  // `loadOtherFaces` is still waiting at its first face, one of Lora. The bold face is therefore
  // requested by text before its turn and doesn't become a spare, while the italic ones do and
  // stay silent.
  void registry.loadFace("PT Mono", "normal_700");
  arrive();
  await loading;
  expect(arrived.mock.calls).toEqual([["PT Mono"]]);
});

test("a face that couldn't be loaded offline is loaded again when the network is back", async () => {
  const error = vi.spyOn(console, "error").mockReturnValue();
  vi.stubGlobal("window", new EventTarget());
  load = () => Promise.reject(new DOMException("A network error occurred.", "NetworkError"));
  const registry = new FontRegistry();
  const arrived = vi.fn();
  registry.familyLoaded(arrived);
  await registry.loadFonts([style("PT Mono")]);
  // A copy, because the registry removes the failed faces from the array itself.
  const failed = [...faces];
  expect(error).toHaveBeenCalledOnce();

  load = async () => {};
  window.dispatchEvent(new Event("online"));
  // Nothing returns the promise of the second attempt, so the test has to poll.
  await expect.poll(() => arrived.mock.calls).toEqual([["PT Mono"]]);
  expect(faces.map(({ source }) => source)).toEqual(failed.map(({ source }) => source));
  expect(faces).not.toContain(failed[0]);
  // The listener was registered for one event, and the successful attempt added no other.
  window.dispatchEvent(new Event("online"));
  expect(faces).toHaveLength(failed.length);
});
