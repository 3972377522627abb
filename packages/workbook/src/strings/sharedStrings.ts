import type { RichTextNode } from "../nodes/PartNode.ts";

/** An item of the shared strings: its plain text, unless it has runs or phonetics. */
export type SharedString = string | RichTextNode;

/** A shared string, an inline string or the text of a note, without its formatting. */
export function textOfRichText(item: SharedString | undefined): string {
  if (typeof item === "string") return item;
  return item?.t?.v_ || (item?.r?.map((run) => run.t.v_).join("") ?? "");
}
