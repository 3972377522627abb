/*
 * Tests `ExactFontLoader` without a browser: a `Set` stands in for `document.fonts`, and a small
 * class for `FontFace`. Its `load` rejects empty bytes, so a test chooses success or failure by
 * the size of the buffer that `loadBytes` delivers. The set shows which faces are still
 * registered.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { type ExactFontDefinition, ExactFontLoader } from "./ExactFontLoader.ts";

const fonts = new Set<unknown>();

beforeEach(() => {
  vi.stubGlobal("document", { fonts });
  vi.stubGlobal(
    "FontFace",
    class {
      constructor(
        readonly family: string,
        readonly bytes: ArrayBuffer,
      ) {}
      load = async () => {
        if (!this.bytes.byteLength) throw new Error("Not a font");
      };
    },
  );
});
afterEach(() => {
  fonts.clear();
  vi.unstubAllGlobals();
});

const define = (more: Partial<ExactFontDefinition> = {}): ExactFontDefinition => ({
  id: "signs",
  version: "1",
  usage: "test-only",
  loadTimeoutMs: 1000,
  loadBytes: async () => new ArrayBuffer(1),
  weight: "400",
  style: "normal",
  codepoints: [0x2764],
  graphemes: ["❤️"],
  coverage: {
    ranges: [
      [0x61, 0x7a],
      [0xe0, 0xff],
    ],
    normalizeSingles: true,
  },
  ...more,
});
/**
 * The controller isn't kept, so this signal never aborts.
 */
const signal = new AbortController().signal;

describe("a font for certain characters", () => {
  test("rejects incomplete definitions", () => {
    for (const loadTimeoutMs of [0, 1.5, undefined as never]) {
      expect(() => new ExactFontLoader(define({ loadTimeoutMs }))).toThrow("A font load deadline is required");
    }
    expect(() => new ExactFontLoader(define({ version: "" }))).toThrow("An exact font needs an ID and version");
    expect(() => new ExactFontLoader(define({ usage: "" as never }))).toThrow("Font usage must be explicit");
  });

  test("knows which graphemes it covers, and the text to draw for them", () => {
    const loader = new ExactFontLoader(define());
    const covered = ["a", "z", "e\u0301", "❤", "❤️", "A", "a\uFE0F", "ab", ""].filter((text) => loader.covers(text));
    expect(covered).toEqual(["a", "z", "e\u0301", "❤", "❤️"]);
    expect([loader.textFor("e\u0301"), loader.textFor("❤️")]).toEqual(["é", "❤️"]);
  });

  test("is loaded once, on first use, for all callers", async () => {
    const loadBytes = vi.fn(async () => new ArrayBuffer(1));
    const loader = new ExactFontLoader(define({ loadBytes }));
    // An uncovered character must be answered before the load starts.
    expect(await loader.ready("Ы", signal)).toBe("missing");
    expect(loadBytes).not.toHaveBeenCalled();
    const impatient = new AbortController();
    const answers = Promise.all([loader.ready("a", signal), loader.ready("b", impatient.signal)]);
    // Only the second caller gives up. The shared load doesn't depend on the signals of callers,
    // so the first one still gets its font.
    impatient.abort();
    expect(await answers).toEqual(["ready", "missing"]);
    expect([loadBytes.mock.calls.length, fonts.size, loader.status]).toEqual([1, 1, "ready"]);
  });

  test("removes its face when it fails, is late or is destroyed", async () => {
    const broken = new ExactFontLoader(define({ loadBytes: async () => new ArrayBuffer(0) }));
    expect(await broken.ready("a", signal)).toBe("failed");

    let deliver!: (bytes: ArrayBuffer) => void;
    const loadBytes = () => new Promise<ArrayBuffer>((resolve) => (deliver = resolve));
    const late = new ExactFontLoader(define({ loadBytes, loadTimeoutMs: 1 }));
    expect(await late.ready("a", signal)).toBe("failed");
    // These bytes arrive after the deadline of 1 ms and must not register a face any more.
    deliver(new ArrayBuffer(1));

    const onDestroy = vi.fn();
    const destroyed = new ExactFontLoader(define({ loadBytes }), onDestroy);
    // Calls `loadBytes` synchronously, so `deliver` already belongs to this loader when it is
    // destroyed.
    const answer = destroyed.ready("a", signal);
    destroyed.destroy();
    // The second call must have no effect: `onDestroy` is expected once.
    destroyed.destroy();
    deliver(new ArrayBuffer(1));
    expect([await answer, destroyed.status, onDestroy.mock.calls.length]).toEqual(["missing", "missing", 1]);
    expect(fonts.size).toBe(0);
  });
});
