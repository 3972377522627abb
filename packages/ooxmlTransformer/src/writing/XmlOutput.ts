const PIECE = 65536;
const MAX_CHARACTER_BYTES = 6;

/** The replacements of characters that can't be written directly, by character code. */
type References = (string | undefined)[];

const control: References = Array.from({ length: 128 }, (_, code) => (code < 32 ? unwritable(code) : undefined));
const markupReferences: References = control.with(9, undefined).with(10, undefined).with(13, undefined);
const contentReferences: References = markupReferences
  .with(13, "&#xD;")
  .with(38, "&amp;")
  .with(60, "&lt;")
  .with(62, "&gt;");
const attributeReferences: References = contentReferences.with(9, "&#x9;").with(10, "&#xA;").with(34, "&quot;");

/** Returns the escape sequence for a character that XML can't represent, even as a reference. */
function unwritable(code: number): string {
  return `\\u${code.toString(16).toUpperCase().padStart(4, "0")}`;
}

/**
 * Collects XML as UTF-8 bytes in pieces. Joining the millions of short strings of a large part would take ten times as
 * long, mostly for garbage collection.
 */
export class XmlOutput {
  private buffer = new Uint8Array(PIECE);
  private length = 0;
  private pieces: Uint8Array[] = [];

  /** Whether a piece is full and can be taken. */
  get isReady(): boolean {
    return this.pieces.length > 0;
  }

  /** Returns the full pieces since the last call. With `all`, also the last, incomplete one. */
  take(all = false): Uint8Array[] {
    if (all && this.length > 0) this.finishPiece();
    const pieces = this.pieces;
    this.pieces = [];
    return pieces;
  }

  /** What was written since the last call, in an array of its own, or `undefined` if it was more than a piece. */
  takeBytes(): Uint8Array | undefined {
    if (this.isReady) {
      this.take(true);
      return undefined;
    }
    const bytes = this.buffer.slice(0, this.length);
    this.length = 0;
    return bytes;
  }

  /** Writes XML that is encoded already, of no more than a piece. */
  bytes(encoded: Uint8Array): void {
    if (encoded.length > PIECE - this.length) this.finishPiece();
    this.buffer.set(encoded, this.length);
    this.length += encoded.length;
  }

  markup(text: string): void {
    this.write(text, markupReferences);
  }

  /**
   * Writes the text between the quotes of an attribute. White space is written as references, because parsers would
   * convert it to spaces.
   */
  attributeValue(text: string): void {
    this.write(text, attributeReferences);
  }

  content(text: string): void {
    // Text that only consists of line breaks would be mistaken for indentation. A reference at its start prevents that.
    const isLines = text.charCodeAt(0) === 10 && /^[ \t\r\n]*$/.test(text);
    if (isLines) this.markup("&#xA;");
    this.write(isLines ? text.slice(1) : text, contentReferences);
  }

  private write(text: string, references: References): void {
    for (let start = 0; start < text.length; ) {
      const room = Math.floor((PIECE - this.length) / MAX_CHARACTER_BYTES);
      if (room > 0) start = this.writeUpTo(Math.min(start + room, text.length), start, text, references);
      else this.finishPiece();
    }
  }

  /**
   * Writes a part of the text that is short enough for the buffer. Returns the index where it has ended, which is after
   * `end` if a surrogate pair was there.
   */
  private writeUpTo(end: number, start: number, text: string, references: References): number {
    const { buffer } = this;
    let { length } = this;
    let i = start;
    for (; i < end; i++) {
      const code = text.charCodeAt(i);
      if (code < 0x80) {
        const reference = references[code];
        if (reference === undefined) buffer[length++] = code;
        else for (let k = 0; k < reference.length; k++) buffer[length++] = reference.charCodeAt(k);
      } else if (code < 0x800) {
        buffer[length++] = 0xc0 | (code >> 6);
        buffer[length++] = 0x80 | (code & 0x3f);
      } else if (code >= 0xfffe) {
        for (const character of unwritable(code)) buffer[length++] = character.charCodeAt(0);
      } else {
        let point = code;
        if (code >= 0xd800 && code < 0xe000) {
          point = text.codePointAt(i)!;
          // A lone surrogate isn't a character.
          if (point <= 0xffff) point = 0xfffd;
        }
        if (point > 0xffff) {
          i++;
          buffer[length++] = 0xf0 | (point >> 18);
          buffer[length++] = 0x80 | ((point >> 12) & 0x3f);
        } else buffer[length++] = 0xe0 | (point >> 12);
        buffer[length++] = 0x80 | ((point >> 6) & 0x3f);
        buffer[length++] = 0x80 | (point & 0x3f);
      }
    }
    this.length = length;
    return i;
  }

  private finishPiece(): void {
    this.pieces.push(this.buffer.subarray(0, this.length));
    this.buffer = new Uint8Array(PIECE);
    this.length = 0;
  }
}
