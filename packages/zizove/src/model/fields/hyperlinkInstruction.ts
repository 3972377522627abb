/** What the instruction of a HYPERLINK field says. */
export interface HyperlinkInstruction {
  /** An address or a path. */
  link?: string;
  /** A bookmark in the link's target or, without a link, in the document itself. */
  anchor?: string;
  tooltip?: string;
  /** The frame or window that the target opens in. */
  tgtFrame?: string;
  /** Whatever else it says, as it stands. */
  otherSwitches?: string;
}

const NAME = /^\s*hyperlink(?=[\s"\\])/i;
/** A quoted text, which may lack its last quote, a switch, or a word. */
const PART = /\s*(?:"((?:\\["\\]|""|[^"])*)(?:"|$)|\\(\S)|([^\s"]+))/y;
const SWITCHES = { l: "anchor", o: "tooltip", t: "tgtFrame" } as const;

/** Reads an instruction such as `HYPERLINK "page.html" \l "part"`. Nothing for one that is no link. */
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
      // A lone letter is a slip of the pen, not an address.
      if (member && (quoted !== undefined || value.length > 1)) result[member] ??= value;
      else others += whole;
      member = undefined;
    }
  }
  if (others.trim()) result.otherSwitches = others.trim();
  return result.link || result.anchor ? result : undefined;
}

/** Writes the instruction so that it reads the same again. */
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
