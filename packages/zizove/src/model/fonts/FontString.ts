import { computed } from "@zorvy/signals";
import { defaultFontFamily, defaultFontSize, defaultTextColor } from "./buildFontString.ts";
import { type FontAttributes, type FontStringHolder, fontStyleResolver } from "./FontStyleResolver.ts";

/** Answers what the character formatting of a place in the document is. */
export interface CharacterStyles {
  getCharStyle(path: string): any;
}

/** How the text of a run is drawn, read from its styles at each call. */
export class FontString implements FontAttributes, FontStringHolder {
  /** `getStyles` gives the styles that hold now. */
  constructor(private readonly getStyles: () => CharacterStyles) {}

  get styles(): CharacterStyles {
    return this.getStyles();
  }

  @computed get fontFamily(): string {
    return withoutFace(this.styles.getCharStyle("rFonts.value") || defaultFontFamily);
  }

  get fontSize(): number {
    return this.styles.getCharStyle("sz") ?? defaultFontSize;
  }

  get fontStyle(): "italic" | "normal" {
    return this.styles.getCharStyle("i") ? "italic" : "normal";
  }

  get fontWeight(): "bold" | "normal" {
    return this.styles.getCharStyle("b") ? "bold" : "normal";
  }

  get fontVariant(): "normal" {
    return "normal";
  }

  @computed get fontString(): string {
    return fontStyleResolver.getByStyle(this);
  }

  @computed get fontStringWithoutVertAlign(): string {
    return fontStyleResolver.getByStyle(this, { excludeVertAlign: true });
  }

  get vertAlign(): string {
    return this.styles.getCharStyle("vertAlign") ?? "baseline";
  }

  get color(): string {
    return this.styles.getCharStyle("color")?.value ?? defaultTextColor;
  }

  get underline() {
    return this.styles.getCharStyle("u");
  }

  get strike() {
    return this.styles.getCharStyle("strike");
  }

  get shd() {
    return this.styles.getCharStyle("shd");
  }

  get spacing() {
    return this.styles.getCharStyle("spacing");
  }
}

/** Files name a face of a family where the program chooses faces by weight and style. */
function withoutFace(name: string): string {
  return name.replace(/ (?:Light|Regular|Medium|Bold|SemiBold)(?: Italic)?$/, "");
}
