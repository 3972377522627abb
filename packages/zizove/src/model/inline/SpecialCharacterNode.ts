import { field, hasType } from "../../common/fields.ts";
import { SpecialCharacterIdentity } from "../../common/identities.ts";
import { FontString } from "../fonts/FontString.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A character from a symbol font. */
@SpecialCharacterIdentity.identifyAndRegister
export class SpecialCharacterNode extends TextNodeBase {
  /** The character code in the font, as hexadecimal digits. */
  @field @hasType("string") accessor char: string | undefined;
  @field @hasType("string") accessor font: string | undefined;

  /** The formatting of the run, with the font of the character. */
  override get renderStyle(): FontString {
    return new FontString(this.styles, this.font);
  }

  /** Symbol fonts have their characters from F000 on. They are displayed with the same code minus F000. */
  get value(): string {
    const code = this.char ? Number.parseInt(this.char, 16) : Number.NaN;
    return Number.isFinite(code) && code >= 0 ? String.fromCodePoint(code % 0xf000) : "";
  }
}
