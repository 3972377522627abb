import { assert } from "@zorvy/utils";
import { type FontCoverage, matchCoverage, singleCodePoint } from "./FontCoverage.ts";

/** A font file, and the characters that shall be drawn with it and no other. */
export interface ExactFontDefinition {
  readonly id: string;
  readonly version: string;
  /** Whether the file may be given to users. */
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
 * Loads one font from its bytes, under a name that no document can have, when the first of its characters is needed.
 * All who wait share the load. There is no second try: destroy the loader and make another.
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

  /** What to draw for the grapheme with this font. */
  textFor(grapheme: string): string {
    const { coverage } = this.#definition;
    return (coverage && matchCoverage(coverage, grapheme)) ?? grapheme;
  }

  /** Whether the font can draw the grapheme, once that is known. Who stops waiting is answered "missing". */
  async ready(grapheme: string, signal: AbortSignal): Promise<ExactFontStatus> {
    const ended = AbortSignal.any([signal, this.#lifetime.signal]);
    if (ended.aborted || !this.covers(grapheme)) return "missing";
    const status = await Promise.race([this.loadWithDeadline(), whenAborted(ended)]);
    return ended.aborted || !status ? "missing" : status;
  }

  /** Loads the font ahead of its first character, however long that takes. */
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
    // Bytes that come too late must leave nothing behind.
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
