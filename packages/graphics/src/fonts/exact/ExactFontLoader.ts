import { assert } from "@zorvy/utils";
import { type FontCoverage, matchCoverage, singleCodePoint } from "./FontCoverage.ts";

/** A font file, and the characters that must be drawn only with this font. */
export interface ExactFontDefinition {
  readonly id: string;
  readonly version: string;
  /** Whether the file may be distributed to users. */
  readonly usage: "test-only" | "distribution-approved";
  readonly loadTimeoutMs: number;
  readonly loadBytes: (signal: AbortSignal) => Promise<ArrayBuffer>;
  readonly weight: string;
  readonly style: string;
  readonly codepoints: Iterable<number>;
  readonly graphemes: Iterable<string>;
  readonly coverage?: FontCoverage;
}

export type ExactFontStatus = "loading" | "ready" | "failed" | "missing";

let count = 0;

/**
 * Loads a font from its bytes when the first of its characters is needed, under a name that documents can't contain.
 * Concurrent callers share the load. A failed load isn't repeated: destroy the loader and create another one.
 */
export class ExactFontLoader {
  readonly family = `ZorvyExactFont${++count}`;
  readonly #definition: ExactFontDefinition;
  readonly #codepoints: ReadonlySet<number>;
  readonly #graphemes: ReadonlySet<string>;
  readonly #onDestroy: (() => void) | undefined;
  readonly #lifetime = new AbortController();
  #status: ExactFontStatus = "loading";
  #loading: Promise<ExactFontStatus> | undefined;
  #face: FontFace | undefined;

  constructor(definition: ExactFontDefinition, onDestroy?: () => void) {
    const { id, version, usage, loadTimeoutMs } = definition;
    assert(Number.isSafeInteger(loadTimeoutMs) && loadTimeoutMs > 0, "A font load deadline is required");
    assert(id && version, "An exact font needs an ID and version");
    assert(usage === "test-only" || usage === "distribution-approved", "Font usage must be explicit");
    this.#definition = { ...definition };
    this.#codepoints = new Set(definition.codepoints);
    this.#graphemes = new Set(definition.graphemes);
    this.#onDestroy = onDestroy;
  }

  get status(): ExactFontStatus {
    return this.#status;
  }

  covers(grapheme: string): boolean {
    const { coverage } = this.#definition;
    if (coverage && matchCoverage(coverage, grapheme) !== undefined) return true;
    const code = singleCodePoint(grapheme);
    return this.#graphemes.has(grapheme) || (code !== undefined && this.#codepoints.has(code));
  }

  /** Returns the text that draws a grapheme in this font. */
  textFor(grapheme: string): string {
    const { coverage } = this.#definition;
    return (coverage && matchCoverage(coverage, grapheme)) ?? grapheme;
  }

  /** Returns whether the font can draw a grapheme, after it has been loaded. Returns "missing" if `signal` aborts. */
  async ready(grapheme: string, signal: AbortSignal): Promise<ExactFontStatus> {
    const ended = AbortSignal.any([signal, this.#lifetime.signal]);
    if (ended.aborted || !this.covers(grapheme)) return "missing";
    const status = await Promise.race([this.loadWithDeadline(), whenAborted(ended)]);
    return ended.aborted || !status ? "missing" : status;
  }

  /** Loads the font before its first use, without a time limit. */
  load(): Promise<ExactFontStatus> {
    return (this.#loading ??= this.#loadUntil(this.#lifetime.signal));
  }

  loadWithDeadline(): Promise<ExactFontStatus> {
    const deadline = AbortSignal.timeout(this.#definition.loadTimeoutMs);
    return (this.#loading ??= this.#loadUntil(AbortSignal.any([this.#lifetime.signal, deadline])));
  }

  destroy(): void {
    if (this.#lifetime.signal.aborted) return;
    this.#lifetime.abort();
    this.#end("missing");
    this.#onDestroy?.();
  }

  async #loadUntil(stop: AbortSignal): Promise<ExactFontStatus> {
    const isLoaded = await Promise.race([this.#loadFace(stop).catch(() => false), whenAborted(stop)]);
    if (isLoaded && !stop.aborted) this.#status = "ready";
    else this.#end(this.#lifetime.signal.aborted ? "missing" : "failed");
    return this.#status;
  }

  async #loadFace(stop: AbortSignal): Promise<boolean> {
    const { loadBytes, weight, style } = this.#definition;
    const bytes = await loadBytes(stop);
    // The load was aborted, so the late result is discarded.
    if (stop.aborted) return false;
    this.#face = new FontFace(this.family, bytes, { weight, style });
    document.fonts.add(this.#face);
    await this.#face.load();
    return true;
  }

  #end(status: ExactFontStatus): void {
    this.#status = status;
    if (this.#face) document.fonts.delete(this.#face);
    this.#face = undefined;
  }
}

function whenAborted(signal: AbortSignal): Promise<undefined> {
  return new Promise((resolve) => {
    if (signal.aborted) resolve(undefined);
    else signal.addEventListener("abort", () => resolve(undefined), { once: true });
  });
}
