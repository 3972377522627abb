/** A screen shows less than either: so many characters of text, or so many paragraphs and rows below each other. */
const ENOUGH_TEXT = 7_000;
const ENOUGH_LINES = 80;
/** No sound document is nested so deeply, and looking through another one could take minutes. */
const MOST_DEPTH = 200;

/** What still makes sense when its last children are missing, and the children after which it may end. */
const LISTS = new Set("document body sdt sdtContent customXml tbl footnotes endnotes comments".split(" "));
const ITEMS = new Set("p tr footnote endnote comment".split(" "));

interface Tag {
  /** As it is written, and without its prefix. */
  name: string;
  localName: string;
  opens: boolean;
  closes: boolean;
  start: number;
  end: number;
}

/**
 * The XML of a document's text, notes or comments with only as much as fills the first screen. The text ends with the
 * properties of the section that it was cut in. This only looks at the first tags and checks nothing: whoever parses
 * the answer does.
 */
export function cutShort(xml: string): string {
  const open: Tag[] = [];
  let [text, lines] = [0, 0];
  for (const tag of tagsOf(xml, 0)) {
    if (tag.opens && open.push(tag) > MOST_DEPTH) break;
    if (!tag.closes) continue;
    const opening = open.pop();
    if (tag.localName === "t" && opening && !tag.opens) text += tag.start - opening.end;
    if (!ITEMS.has(tag.localName) || !open.every(({ localName }) => LISTS.has(localName))) continue;
    if (++lines < ENOUGH_LINES && text < ENOUGH_TEXT) continue;
    const close = ({ name, localName }: Tag) =>
      `${localName === "body" ? nextSection(xml, name.replace(/body$/, "sectPr"), tag.end) : ""}</${name}>`;
    return xml.slice(0, tag.end) + open.reverse().map(close).join("");
  }
  return xml;
}

/** The properties of a section stand at its end. They may hold the ones that they had before a tracked change. */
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
