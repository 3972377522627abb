import { event, logger, service } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import type { FontFamilyRecord } from "../catalogue/FontFamilyRecord.ts";
import { fontCatalogue, toCatalogueSpelling, unknownFamily } from "../catalogue/fontCatalogue.ts";
import { parseStyleKey, type StyleKey, styleKeys, toStyleKey } from "../catalogue/styleKey.ts";
import { symbolFamilies } from "../catalogue/symbolFamilies.ts";
import { type AdjustedFace, findFaces } from "../faces/findFaces.ts";
import { isShippedFamily } from "../faces/fontFiles.ts";
import { parseFontString } from "../strings/parseFontString.ts";
import { isFamilyInstalled } from "./isFamilyInstalled.ts";

/** Time after which a document is shown even if some of its fonts are still loading. */
const LOAD_LIMIT_MS = 5000;

/** The font attributes of text. Only the values "italic" and "bold" make a difference. */
interface TextFont {
  readonly fontFamily: string;
  readonly fontStyle: string;
  readonly fontWeight: string;
}

/** The availability of a font family in a renderer. */
export interface FontEntry {
  name: string;
  meta: FontFamilyRecord;
  /** Whether text is drawn in the family itself, because it is shipped or installed, and not in a substitute. */
  isAvailable: boolean;
  /** Horizontal scale that text needs in the substitute, if any. */
  stretch: number;
}

/**
 * Makes every font family in documents available in the renderer under its own name: with the user's installed font, a
 * shipped file or a substitute. Font strings therefore never need a fallback family.
 */
export class FontRegistry {
  /** Fires with a family whose text was measured or drawn before its face was loaded, and must be laid out again. */
  readonly familyLoaded = event<string>();

  readonly #entries = new Map<string, FontEntry>();
  readonly #stretches = new Map<string, number>();
  readonly #loads = new Map<string, Promise<void> | undefined>();
  /** Faces that were loaded in advance and no text uses yet. */
  readonly #spares = new Set<string>();

  getFont(name: string): FontEntry {
    let entry = this.#entries.get(name);
    if (!entry) {
      const meta = fontCatalogue.get(name) ?? { ...unknownFamily, name };
      const isProportional = !meta.isUnknown && meta.fallback !== "monospace";
      // Text in symbol families is converted to Unicode symbols, which those families lack.
      const isAvailable =
        isShippedFamily(name) || (!symbolFamilies.has(name) && isFamilyInstalled(name, isProportional));
      entry = { name, meta, isAvailable, stretch: isAvailable ? 1 : (meta.stretch ?? 1) };
      this.#entries.set(name, entry);
    }
    return entry;
  }

  /** Returns the `stretch` of the family in a font string. Cached, because it is called for each word that is drawn. */
  stretchOf(fontString: string): number {
    let stretch = this.#stretches.get(fontString);
    if (stretch === undefined) {
      stretch = this.getFont(parseFontString(fontString, true).name).stretch;
      this.#stretches.set(fontString, stretch);
    }
    return stretch;
  }

  /** Loads a face on first use. Returns `undefined` if the user has installed the family. */
  loadFace(name: string, key: StyleKey): Promise<void> | undefined {
    const family = toCatalogueSpelling(name);
    this.#spares.delete(idOf(family, key));
    return this.#load(family, key);
  }

  /**
   * Loads the bold and italic faces of all used families in advance, one after another. For pages that may be offline
   * later.
   */
  async loadOtherFaces(): Promise<void> {
    for (const family of new Set(Array.from(this.#loads.keys(), (id) => id.slice(id.indexOf(" ") + 1)))) {
      for (const key of styleKeys) {
        const id = idOf(family, key);
        if (!this.#loads.has(id)) this.#spares.add(id);
        await this.#load(family, key);
      }
    }
  }

  /** Loads the face for the attributes of text. */
  loadFaceOf({ fontFamily, fontStyle, fontWeight }: TextFont): Promise<void> | undefined {
    return this.loadFace(fontFamily, toStyleKey(fontStyle, fontWeight));
  }

  /**
   * Loads the faces for the attributes of texts. Resolves when they are loaded, or after a time limit. The others
   * continue to load.
   */
  async loadFonts(styles: Iterable<TextFont>): Promise<void> {
    await this.#waitFor(Array.from(styles, (style) => this.loadFaceOf(style)));
  }

  /** Waits for the faces of all measured texts, with the same time limit as `loadFonts`. */
  async whenLoaded(): Promise<void> {
    await this.#waitFor([...this.#loads.values()]);
  }

  async #waitFor(loads: (Promise<void> | undefined)[]): Promise<void> {
    const tooLate = () => new VError("Timeout");
    await withTimeout(Promise.all(loads), LOAD_LIMIT_MS, tooLate).catch((error) =>
      logger.warn("Some fonts are late, the document is shown without them", "fonts", { error }),
    );
  }

  #load(family: string, key: StyleKey): Promise<void> | undefined {
    const id = idOf(family, key);
    if (!this.#loads.has(id)) {
      const isInstalled = this.getFont(family).isAvailable && !isShippedFamily(family);
      this.#loads.set(id, isInstalled ? undefined : this.#loadShipped(family, key));
    }
    return this.#loads.get(id);
  }

  async #loadShipped(family: string, key: StyleKey): Promise<void> {
    const drawn = findFaces(family, key);
    // For equal descriptors, the browser tries the faces in the reverse order of their addition until one contains the
    // character.
    const faces = drawn.map(({ file }) => new FontFace(family, `url("${file.address}")`, describe(key, drawn[0]!)));
    for (const face of faces.toReversed()) document.fonts.add(face);
    // A `FontFace` that has failed can't be loaded again. The order of faces matters, so all are replaced.
    const loadAgain = () => {
      const gone = faces.filter((face) => document.fonts.delete(face));
      if (gone.length) void this.#loadShipped(family, key);
    };
    const announce = async (loading: Promise<unknown>) => {
      try {
        await loading;
        if (!this.#spares.has(idOf(family, key))) this.familyLoaded.fire(family);
      } catch (error) {
        logger.error("A font could not be loaded", "fonts", { error, additional: { family, key } });
        window.addEventListener("online", loadAgain, { once: true });
      }
    };
    // The last face is large and few texts need it. The browser loads it when it finds a character that the others
    // lack.
    const lastResort = faces.length > 1 ? faces.at(-1) : undefined;
    if (lastResort) {
      // Otherwise, all text of the family would be invisible while it loads.
      lastResort.display = "swap";
      void announce(lastResort.loaded);
    }
    await announce(Promise.all(faces.filter((face) => face !== lastResort).map((face) => face.load())));
  }
}

export const fontRegistry = service(FontRegistry);

const idOf = (family: string, key: StyleKey) => `${key} ${family}`;

/** Declares only the style that the face has, so that the browser slants or emboldens it if necessary. */
function describe(key: StyleKey, { needsSlant, needsWeight }: AdjustedFace): FontFaceDescriptors {
  const { style, weight } = parseStyleKey(key);
  return { style: needsSlant ? "normal" : style, weight: needsWeight ? "400" : String(weight) };
}
