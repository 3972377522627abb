/**
 * Generates the list of latent styles for the styles part of a new document. A compact table holds
 * one line for each group of styles, in the form "marks: names"; `accented` produces the lines for
 * the coloured table styles. Every line is then parsed, its number ranges are expanded, and each
 * name becomes one XML element. All of this happens once, when the module is loaded.
 */
const ACCENTS = ["", ...[1, 2, 3, 4, 5, 6].map((number) => ` Accent ${number}`)];

/** Returns table styles that exist once without a colour and once for each accent. Their priorities are consecutive. */
function accented(firstPriority: number, names: string): string[] {
  // Priorities start again for each accent: with 60 and 14 names, the plain styles get 60 to 73,
  // and so do those of "Accent 1". The result has the same form as the lines of the table, which
  // also searches it for one entry by its ending.
  return ACCENTS.flatMap((accent) =>
    names.split(", ").map((name, index) => `${firstPriority + index}: ${name}${accent}`),
  );
}

/**
 * The digit in each item is the place where the table puts "Grid Table " or "List Table ", so "5
 * Dark" becomes "Grid Table 5 Dark". A second digit in an item would get the prefix too.
 */
const gridAndListKinds = "1 Light, 2, 3, 4, 5 Dark, 6 Colorful, 7 Colorful";

/**
 * The styles that every office program knows by name, with their priorities. "hidden" styles aren't listed until they
 * are used, "semiHidden" ones never, and "quick" ones are in the gallery. "index 1-9" stands for nine styles.
 */
const table = [
  "0 quick: Normal",
  "9 quick: heading 1",
  "9 hidden quick: heading 2-9",
  "hidden: index 1-9",
  "39 hidden: toc 1-9",
  "hidden: Normal Indent, footnote text, annotation text, header, footer, index heading",
  "35 hidden quick: caption",
  "hidden: table of figures, envelope address, envelope return, footnote reference, annotation reference, line number",
  "hidden: page number, endnote reference, endnote text, table of authorities, macro, toa heading, List, List Bullet",
  "hidden: List Number, List 2-5, List Bullet 2-5, List Number 2-5",
  "7 quick: Title",
  "hidden: Closing, Signature",
  "1 hidden: Default Paragraph Font",
  "hidden: Body Text, Body Text Indent, List Continue, List Continue 2-5, Message Header",
  "8 quick: Subtitle",
  "hidden: Salutation, Date, Body Text First Indent, Body Text First Indent 2, Note Heading, Body Text 2-3",
  "hidden: Body Text Indent 2-3, Block Text, Hyperlink, FollowedHyperlink",
  "22 quick: Strong",
  "20 quick: Emphasis",
  "hidden: Document Map, Plain Text, E-mail Signature, HTML Top of Form, HTML Bottom of Form, Normal (Web)",
  "hidden: HTML Acronym, HTML Address, HTML Cite, HTML Code, HTML Definition, HTML Keyboard, HTML Preformatted",
  "hidden: HTML Sample, HTML Typewriter, HTML Variable, Normal Table, annotation subject, No List, Outline List 1-3",
  "hidden: Table Simple 1-3, Table Classic 1-4, Table Colorful 1-3, Table Columns 1-5, Table Grid 1-8, Table List 1-8",
  "hidden: Table 3D effects 1-3, Table Contemporary, Table Elegant, Table Professional, Table Subtle 1-2",
  "hidden: Table Web 1-3, Balloon Text",
  "39: Table Grid",
  "hidden: Table Theme",
  "semiHidden: Placeholder Text",
  "1 quick: No Spacing",
  ...accented(
    60,
    "Light Shading, Light List, Light Grid, Medium Shading 1, Medium Shading 2, Medium List 1, Medium List 2, " +
      "Medium Grid 1, Medium Grid 2, Medium Grid 3, Dark List, Colorful Shading, Colorful List, Colorful Grid",
  ).flatMap((style) =>
    style.endsWith(": Medium List 1 Accent 1")
      ? [style, "semiHidden: Revision", "34 quick: List Paragraph", "29 quick: Quote", "30 quick: Intense Quote"]
      : [style],
  ),
  "19 quick: Subtle Emphasis",
  "21 quick: Intense Emphasis",
  "31 quick: Subtle Reference",
  "32 quick: Intense Reference",
  "33 quick: Book Title",
  "37 hidden: Bibliography",
  "39 hidden quick: TOC Heading",
  ...[1, 2, 3, 4, 5].map((number) => `${40 + number}: Plain Table ${number}`),
  "40: Grid Table Light",
  ...accented(46, gridAndListKinds.replaceAll(/\d/g, "Grid Table $&")),
  ...accented(46, gridAndListKinds.replaceAll(/\d/g, "List Table $&")),
  "hidden: Mention, Smart Hyperlink, Hashtag, Unresolved Mention, Smart Link",
];

/**
 * For example, "9 hidden quick: heading 2-9" gives eight elements with priority 9, all with the
 * same attributes.
 */
const exceptions = table.flatMap((line) => {
  const [marks = "", names = ""] = line.split(": ");
  const words = marks.split(" ");
  // Without a number, the attribute is left out and the default of 99 from `w:defUIPriority`
  // applies.
  const priority = words.find((word) => /^\d/.test(word));
  const isHidden = words.includes("hidden");
  // "hidden" sets two attributes, because `w:unhideWhenUsed` is what makes the style appear once
  // it is used. "semiHidden" only sets the first.
  const attributes = [
    isHidden || words.includes("semiHidden") ? ' w:semiHidden="1"' : "",
    priority === undefined ? "" : ` w:uiPriority="${priority}"`,
    isHidden ? ' w:unhideWhenUsed="1"' : "",
    words.includes("quick") ? ' w:qFormat="1"' : "",
  ].join("");
  return names
    .split(", ")
    .flatMap(expandNumbers)
    .map((name) => `<w:lsdException w:name="${name}"${attributes}/>`);
});

/** Expands "toc 1-3" to "toc 1", "toc 2" and "toc 3". */
function expandNumbers(name: string): string[] {
  // The stem keeps its trailing space. Only single digits at the very end count as a range, so
  // "E-mail Signature" is returned unchanged, and so would be "toc 8-12".
  const [, stem, first, last] = /^(.*?)(\d)-(\d)$/.exec(name) ?? [];
  if (stem === undefined) return [name];
  // Both ends are included: "List 2-5" has 5 - 2 + 1 = 4 names.
  return Array.from({ length: Number(last) - Number(first) + 1 }, (_, index) => `${stem}${Number(first) + index}`);
}

/**
 * The count is taken from the expanded list, so it stays right when the table changes. Changing a
 * default here affects each style whose line doesn't set that attribute.
 */
export const latentStyles = `
  <w:latentStyles w:defLockedState="0" w:defUIPriority="99" w:defSemiHidden="0" w:defUnhideWhenUsed="0"
    w:defQFormat="0" w:count="${exceptions.length}">${exceptions.join("")}</w:latentStyles>`;
