/** The numbers of characters and of paragraphs or rows below each other that fill any screen. */
const FIRST_SCREEN_CHARACTERS = 7_000;
const FIRST_SCREEN_LINES = 80;
/** No valid document has such deep nesting, and parsing an invalid one could take minutes. */
const MAX_DEPTH = 200;

/** Elements that are still valid without their last children, and the children after which they can be cut. */
const LISTS = new Set("document body sdt sdtContent customXml tbl footnotes endnotes comments".split(" "));
const ITEMS = new Set("p tr footnote endnote comment".split(" "));

interface Tag {
  /** The name with its prefix, as in the file. */
  name: string;
  localName: string;
  opens: boolean;
  closes: boolean;
  start: number;
  end: number;
}

/**
 * Returns the XML of a document's text, notes or comments with only enough content for the first screen. The text ends
 * with the properties of the section in which it was cut. Only reads the first tags and doesn't validate anything,
 * because the parser of the result does.
 */
export function truncateDocument(xml: string): string {
  const open: Tag[] = [];
  let [text, lines] = [0, 0];
  for (const tag of tagsOf(xml, 0)) {
    if (tag.opens && open.push(tag) > MAX_DEPTH) break;
    if (!tag.closes) continue;
    const opening = open.pop();
    if (tag.localName === "t" && opening && !tag.opens) text += tag.start - opening.end;
    if (!ITEMS.has(tag.localName) || !open.every(({ localName }) => LISTS.has(localName))) continue;
    if (++lines < FIRST_SCREEN_LINES && text < FIRST_SCREEN_CHARACTERS) continue;
    const close = ({ name, localName }: Tag) =>
      `${localName === "body" ? nextSection(xml, name.replace(/body$/, "sectPr"), tag.end) : ""}</${name}>`;
    return xml.slice(0, tag.end) + open.reverse().map(close).join("");
  }
  return xml;
}

/**
 * Returns the properties of the section, which follow its contents. They can contain the properties from before a
 * revision.
 */
function nextSection(xml: string, name: string, from: number): string {
  const start = xml.indexOf(`<${name}`, from);
  if (start < 0) return "";
  let depth = 0;
  for (const { opens, closes, end } of tagsOf(xml, start)) {
    depth += Number(opens) - Number(closes);
    if (!depth) return xml.slice(start, end);
  }
  return "";
}

function* tagsOf(xml: string, from: number): Generator<Tag> {
  const pattern = /<(\/?)((?:[\w.-]+:)?([\w.-]+))(?![\w.:-])(?:[^<>"']|"[^<"]*"|'[^<']*')*>/g;
  pattern.lastIndex = from;
  for (let match = pattern.exec(xml); match; match = pattern.exec(xml)) {
    const [whole, slash, name = "", localName = ""] = match;
    const closes = !!slash || whole.endsWith("/>");
    yield { name, localName, opens: !slash, closes, start: match.index, end: pattern.lastIndex };
  }
}
