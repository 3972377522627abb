import { field, holds } from "../../common/fields.ts";
import { SpecialCharacterIdentity } from "../../common/identities.ts";
import { FontString } from "../fonts/FontString.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A character of a symbol font. */
@SpecialCharacterIdentity.identifyAndRegister
export class SpecialCharacterNode extends TextNodeBase {
  /** The character's code in the font, in hexadecimal digits. */
  @field @holds("string") accessor char: string | undefined;
  @field @holds("string") accessor font: string | undefined;

  /** The run's look, in the character's own font. */
  override get renderStyle(): FontString {
    return new FontString(this.styles, this.font);
  }

  /** Symbol fonts keep their characters from F000 on; they are shown by what stands at the same place from 0 on. */
  get value(): string {
    const code = this.char ? Number.parseInt(this.char, 16) : Number.NaN;
    return Number.isFinite(code) && code >= 0 ? String.fromCodePoint(code % 0xf000) : "";
  }
}
