import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { SharedString } from "../model/sharedStrings.ts";
import { fromRaw } from "../nodes/rawNodes.ts";
import { unescapeText } from "../nodes/xstring.ts";

/** Whether an element's attributes needn't be stored: `xml:space` is determined when writing. */
export function hasOnlySpaceAttribute(keys: readonly string[], count: number): boolean {
  return count === 0 || (count === 1 && keys[0] === "xml:space");
}

/** Reads the content of a shared or inline string. Nearly all consist of one `t`, for which no tree is created. */
export class RichTextReader {
  #text: string | undefined;
  #others: OOJSON[] | undefined;

  /** Whether a child is plain text, which must be passed to `setText`. All others must be passed to `add`. */
  takes(name: string, keys: readonly string[], count: number): boolean {
    return name === "s:t" && this.#text === undefined && hasOnlySpaceAttribute(keys, count);
  }

  setText(text: string): void {
    this.#text = text;
  }

  add(child: OOJSON): void {
    (this.#others ??= []).push(child);
  }

  /** Returns the string, and resets the reader for the next one. */
  finish(): SharedString {
    const [text, others] = [this.#text, this.#others];
    this.#text = this.#others = undefined;
    if (text !== undefined && !others) return unescapeText(text);
    const plain = text === undefined ? [] : [{ t_: "s:t", v_: text }];
    return fromRaw("s:CT_Rst", { t_: "s:si", c_: [...plain, ...(others ?? [])] });
  }
}
