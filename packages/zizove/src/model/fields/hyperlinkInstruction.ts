/** The content of a HYPERLINK instruction. */
export interface HyperlinkInstruction {
  /** An address or path. */
  link?: string;
  /** The name of a bookmark in the linked file, or in the document itself if there is no `link`. */
  anchor?: string;
  tooltip?: string;
  /** The frame or window to open the target in. */
  tgtFrame?: string;
  /** All other switches, unchanged. */
  otherSwitches?: string;
}

const NAME = /^\s*hyperlink(?=[\s"\\])/i;
/** A quoted string, possibly without its closing quote; a switch; or a word. */
const PART = /\s*(?:"((?:\\["\\]|""|[^"])*)(?:"|$)|\\(\S)|([^\s"]+))/y;
const SWITCHES = { l: "anchor", o: "tooltip", t: "tgtFrame" } as const;

/** Parses an instruction such as `HYPERLINK "page.html" \l "part"`. Returns `undefined` if it isn't a link. */
export function readHyperlinkInstruction(text: string): HyperlinkInstruction | undefined {
  const name = NAME.exec(text);
  if (!name) return undefined;
  const result: HyperlinkInstruction = {};
  let member: keyof HyperlinkInstruction | undefined = "link";
  let others = "";
  PART.lastIndex = name[0].length;
  for (let part = PART.exec(text); part; part = PART.exec(text)) {
    const [whole, quoted, letter, word] = part;
    if (letter !== undefined) {
      member = SWITCHES[letter.toLowerCase() as keyof typeof SWITCHES];
      if (!member) others += whole;
    } else {
      const value = quoted?.replace(/\\(["\\])|""/g, (_, escaped) => escaped ?? '"') ?? word!;
      // A single unquoted letter is a typing error rather than an address.
      if (member && (quoted !== undefined || value.length > 1)) result[member] ??= value;
      else others += whole;
      member = undefined;
    }
  }
  if (others.trim()) result.otherSwitches = others.trim();
  return result.link || result.anchor ? result : undefined;
}

/** Returns an instruction that `readHyperlinkInstruction` parses to the same content. */
export function buildHyperlinkInstruction(content: HyperlinkInstruction): string {
  const { link, otherSwitches } = content;
  const parts = link ? [quote(link)] : [];
  for (const [letter, member] of Object.entries(SWITCHES)) {
    if (content[member]) parts.push(`\\${letter} ${quote(content[member])}`);
  }
  if (otherSwitches) parts.push(otherSwitches);
  return `HYPERLINK ${parts.join(" ")}`;
}

function quote(text: string): string {
  return `"${text.replace(/["\\]/g, "\\$&")}"`;
}
