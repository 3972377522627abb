import { boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import { viewport } from "@zorvy/graphics";
import { characterRangeBoxes, findPagePositions, type PageLayout } from "@zorvy/mapper";
import { computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { type SpellingError, TextIdentity } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { documentView } from "../view/DocumentView.ts";
import { spellcheckControllerRegistry } from "./SpellcheckControllerRegistry.ts";
import { spellingHighlightLayer } from "./SpellingHighlightLayer.ts";
import { RETRY_MS, spellingSwitch } from "./SpellingSwitch.ts";
import { errorAtSelection, errorPartOf } from "./spellingErrors.ts";
import { userDictionary } from "./UserDictionary.ts";
import { arePagesReady, pagesInBand, paragraphsOn } from "./viewportBand.ts";

/** The distance above and below the visible area that is checked as well, in screen pixels. */
const CHECKED_MARGIN = [500, 500] as const;
/** Minimum interval between two checks while the user types or scrolls. */
const PAUSE_MS = 150;
/** If the pages scroll by more pixels than this per frame, nobody can read them. */
const MAX_READABLE_SCROLL = 200;
const FIRST_MARKS = "spelling-first-marks";
const COLOR = "#E0281E";

/**
 * Checks the text around the visible pages, and underlines misspelt words. Other pages are checked when they are
 * scrolled near.
 */
export class AutoSpellcheck extends Initable {
  readonly checker = spellcheckControllerRegistry.instantiate();
  @observable.ref accessor #isTyping = false;
  #isBusy = false;
  #isRushing = false;
  #isResting = false;
  /** Whether the user was notified of a failure. Reset when a check succeeds or the user turns checking on. */
  #hasFailed = false;

  override init(): void {
    super.init();
    const view = documentView.pages!;
    this.onDestroy(() => spellcheckControllerRegistry.release(this.checker));
    let lastY = viewport.viewport.y;
    this.onDestroy(
      view.beforeRender(() => {
        this.#isRushing = Math.abs(viewport.viewport.y - lastY) > MAX_READABLE_SCROLL;
        lastY = viewport.viewport.y;
        // During fast scrolling, underlining words would take as long as drawing the pages. It happens in the first
        // slower frame.
        if (this.#isRushing) view.requestFrame();
        this.#markBand();
      }),
    );
    this.onDestroy(overlayLayers.add({ name: "spelling", zIndex: 41, shapesOn: (page) => this.#wavesOn(page) }));
    commandManager.emitter.subscribe("afterModelChange", ({ options }) => {
      this.#isTyping = options?.nature !== undefined;
    });
    editorSelection.onSet(() => {
      if (!commandManager.isChanging) this.#isTyping = false;
    });
    reaction(
      () => [spellingSwitch.isChecking, userDictionary.words, this.checker.speller.readyToWork],
      () => {
        this.#hasFailed = this.#isResting = false;
        view.requestFrame();
      },
    );
    reaction(
      () => (spellingSwitch.isChecking && !this.#isTyping ? this.atSelection : undefined),
      (error) => (spellingHighlightLayer.underCaret = error),
    );
  }

  @computed private get atSelection(): SpellingError | undefined {
    return errorAtSelection();
  }

  /** The word at the caret isn't underlined while it is being typed. */
  @computed private get beingTyped(): SpellingError | undefined {
    return this.#isTyping ? this.atSelection : undefined;
  }

  /**
   * Edits remove the underlines from their text. They must be restored before the next frame, or they would flicker.
   */
  #markBand(): void {
    if (!spellingSwitch.isChecking || this.#isResting || this.#isRushing) return;
    const markings = pagesInBand(...CHECKED_MARGIN)
      .flatMap(paragraphsOn)
      .map((paragraph) => this.checker.markKnown(paragraph));
    if (markings.some(({ unknown }) => unknown.length)) void this.#scanBand();
  }

  async #scanBand(): Promise<void> {
    if (this.#isBusy || spellcheckControllerRegistry.isOutranked(this.checker)) return;
    this.#isBusy = true;
    for (const page of arePagesReady(...CHECKED_MARGIN) ? pagesInBand(...CHECKED_MARGIN) : []) {
      const { status } = await this.checker.scan(paragraphsOn(page), { isQuiet: this.#hasFailed });
      if (status !== "failed") continue;
      this.#rest();
      break;
    }
    startTimer(() => {
      this.#isBusy = false;
      if (documentView.builder?.state !== "failed") this.#markBand();
    }, PAUSE_MS);
  }

  #rest(): void {
    this.#hasFailed = this.#isResting = true;
    startTimer(() => {
      this.#isResting = false;
      documentView.pages?.requestFrame();
    }, RETRY_MS);
  }

  #wavesOn(page: PageLayout): OverlayShape[] {
    if (!spellingSwitch.isChecking) return [];
    const { beingTyped } = this;
    const pieces = [...findPagePositions(page).lines.values()].flat().flatMap(({ line }) => line.pieces);
    const nodes = [...new Set(pieces.map(({ node }) => node))].filter(TextIdentity.is);
    const ranges = nodes.flatMap((node) =>
      [...node.spellingErrors].flatMap((error) =>
        error.ignored || error === beingTyped ? [] : errorPartOf(error, node),
      ),
    );
    if (ranges.length && !performance.getEntriesByName(FIRST_MARKS).length) performance.mark(FIRST_MARKS);
    return boxesToShapes(characterRangeBoxes(page, ranges), "wavy", COLOR);
  }
}

export const autoSpellcheck = service(AutoSpellcheck);
