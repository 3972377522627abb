import { event, logger, service } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import type { FontFamilyRecord } from "../catalogue/FontFamilyRecord.ts";
import { fontCatalogue, spellFamily, unknownFamily } from "../catalogue/fontCatalogue.ts";
import { parseStyleKey, type StyleKey, styleKeys, toStyleKey } from "../catalogue/styleKey.ts";
import { symbolFamilies } from "../catalogue/symbolFamilies.ts";
import { type DrawnFace, findFaces } from "../faces/findFaces.ts";
import { ships } from "../faces/fontFiles.ts";
import { parseFontString } from "../strings/parseFontString.ts";
import { isFamilyInstalled } from "./isFamilyInstalled.ts";

/** A document is shown after this time, though some of its fonts be still on their way. */
const LOAD_LIMIT_MS = 5000;

/** What a text asks for: "italic" and "bold" are the styles and weights that count. */
interface TextFont {
  readonly fontFamily: string;
  readonly fontStyle: string;
  readonly fontWeight: string;
}

/** What a page can do with a font family. */
export interface FontEntry {
  name: string;
  meta: FontFamilyRecord;
  /** Text is drawn in the family itself, not in a stand-in: it ships with the pages, or the user has it. */
  isAvailable: boolean;
  /** How many times wider than the page draws them its letters are, which is so with some stand-ins. */
  stretch: number;
}

/**
 * Sees to it that a page can draw every family that documents name, under that name: by the user's own fonts where the
 * program may not ship them, by the files that ship, or by a stand-in. Font strings therefore never need a second
 * family.
 */
export class FontRegistry {
  /** A family whose text was measured or drawn before its face was there, and looks different now. */
  readonly familyArrived = event<string>();

  readonly #entries = new Map<string, FontEntry>();
  readonly #stretches = new Map<string, number>();
  readonly #loads = new Map<string, Promise<void> | undefined>();
  /** The faces that no text has asked for yet. */
  readonly #spares = new Set<string>();

  getFont(name: string): FontEntry {
    let entry = this.#entries.get(name);
    if (!entry) {
      const meta = fontCatalogue.get(name) ?? { ...unknownFamily, name };
      const isProportional = !meta.isUnknown && meta.fallback !== "monospace";
      // The characters of symbol families are drawn as the signs that they stand for, which those families lack.
      const isAvailable = ships(name) || (!symbolFamilies.has(name) && isFamilyInstalled(name, isProportional));
      entry = { name, meta, isAvailable, stretch: isAvailable ? 1 : (meta.stretch ?? 1) };
      this.#entries.set(name, entry);
    }
    return entry;
  }

  /** The `stretch` of the family in a font string. It is fast enough to be asked for each word that is drawn. */
  stretchOf(fontString: string): number {
    let stretch = this.#stretches.get(fontString);
    if (stretch === undefined) {
      stretch = this.getFont(parseFontString(fontString, true).name).stretch;
      this.#stretches.set(fontString, stretch);
    }
    return stretch;
  }

  /** Loads a face at its first use. It is there at once, and nothing returned, when the user has the family. */
  loadFace(name: string, key: StyleKey): Promise<void> | undefined {
    const family = spellFamily(name);
    this.#spares.delete(idOf(family, key));
    return this.#load(family, key);
  }

  /**
   * Loads the bold and italic faces of all families that have a face in the page, one after another, before a text
   * needs them. It is for pages that may be without a network then.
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

  /** Loads the face that a text looks for. */
  loadFaceOf({ fontFamily, fontStyle, fontWeight }: TextFont): Promise<void> | undefined {
    return this.loadFace(fontFamily, toStyleKey(fontStyle, fontWeight));
  }

  /**
   * Loads the faces that texts look for. It ends when they are there, or after some seconds: the others arrive later.
   */
  async loadFonts(styles: Iterable<TextFont>): Promise<void> {
    await this.#waitFor(Array.from(styles, (style) => this.loadFaceOf(style)));
  }

  /** Waits as `loadFonts` does, for the faces of all texts that have been measured. */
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
      const isInstalled = this.getFont(family).isAvailable && !ships(family);
      this.#loads.set(id, isInstalled ? undefined : this.#loadShipped(family, key));
    }
    return this.#loads.get(id);
  }

  async #loadShipped(family: string, key: StyleKey): Promise<void> {
    const drawn = findFaces(family, key);
    // The page tries the faces that are declared alike from the last one added to the first, until one has the letter.
    const faces = drawn.map(({ file }) => new FontFace(family, `url("${file.address}")`, describe(key, drawn[0]!)));
    for (const face of faces.toReversed()) document.fonts.add(face);
    // A face that has failed once isn't loaded again. Their order counts, so all make way for new ones.
    const loadAgain = () => {
      const gone = faces.filter((face) => document.fonts.delete(face));
      if (gone.length) void this.#loadShipped(family, key);
    };
    const announce = async (loading: Promise<unknown>) => {
      try {
        await loading;
        if (!this.#spares.has(idOf(family, key))) this.familyArrived.fire(family);
      } catch (error) {
        logger.error("A font could not be loaded", "fonts", { error, additional: { family, key } });
        window.addEventListener("online", loadAgain, { once: true });
      }
    };
    // Few texts need the last resort, which is large. The page loads it by itself when it meets such a sign.
    const lastResort = faces.length > 1 ? faces.at(-1) : undefined;
    if (lastResort) {
      // Otherwise no text of the family would be drawn meanwhile.
      lastResort.display = "swap";
      void announce(lastResort.loaded);
    }
    await announce(Promise.all(faces.filter((face) => face !== lastResort).map((face) => face.load())));
  }
}

export const fontRegistry = service(FontRegistry);

const idOf = (family: string, key: StyleKey) => `${key} ${family}`;

/** What a face lacks of the style that is asked for is not declared, so that the page slants or emboldens it. */
function describe(key: StyleKey, { needsSlant, needsWeight }: DrawnFace): FontFaceDescriptors {
  const { style, weight } = parseStyleKey(key);
  return { style: needsSlant ? "normal" : style, weight: needsWeight ? "400" : String(weight) };
}
