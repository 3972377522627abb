/*
 * Opens small documents with a theme part and checks first the model, then the saved XML. The
 * theme is built from `slots`, so one table supplies both the input and the expected colours. The
 * checks of the model sit in the `change` callbacks given to `openAndSave`; two of these callbacks
 * also edit the document, and the saved part is compared afterwards.
 */
import { expect, it } from "vitest";
import { openAndSave } from "../../testing/openAndSave.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import type { TextNode } from "../inline/TextNode.ts";
import { SrgbColorValue } from "./ColorValue.ts";

/**
 * The third entry is what `getColor` must return. A hue of 14400000 is 240 degrees in units of
 * 1/60000, hence blue, and 50000 is 50%, hence 7F. `lumMod` leaves the result as it is, accent4
 * takes the colour of accent3, and accent5 and accent6 refer to each other, so they must end in
 * `undefined` instead of an endless lookup.
 */
const slots: [slot: string, notation: string, color: string | undefined][] = [
  ["dk1", `<a:sysClr lastClr="111111" val="windowText"/>`, "#111111"],
  ["lt1", `<a:sysClr val="window"/>`, undefined],
  ["dk2", `<a:scrgbClr b="100000" g="0" r="50000"/>`, "#7F00FF"],
  ["lt2", `<a:hslClr hue="14400000" lum="50000" sat="100000"/>`, "#0000FF"],
  ["accent1", `<a:srgbClr val="660000"><a:lumMod val="75000"/></a:srgbClr>`, "#660000"],
  ["accent2", `<a:prstClr val="dkSeaGreen"/>`, "#8FBC8B"],
  ["accent3", `<a:prstClr val="medSeaGreen"/>`, "#3CB371"],
  ["accent4", `<a:schemeClr val="accent3"/>`, "#3CB371"],
  ["accent5", `<a:schemeClr val="accent6"/>`, undefined],
  ["accent6", `<a:schemeClr val="accent5"/>`, undefined],
  ["hlink", `<a:prstClr val="green"/>`, "#008000"],
];
const fonts = (tag: string, family: string) =>
  `<a:${tag}><a:latin typeface="${family}"/><a:ea typeface=""/><a:cs typeface=""/></a:${tag}>`;
const theme =
  `<a:theme name="Plain"><a:themeElements><a:clrScheme name="Colours">` +
  slots.map(([slot, notation]) => `<a:${slot}>${notation}</a:${slot}>`).join("") +
  `</a:clrScheme><a:fontScheme name="Fonts">${fonts("majorFont", "Headline")}${fonts("minorFont", "Body")}` +
  `</a:fontScheme></a:themeElements></a:theme>`;

it("reads theme colours in every notation, and writes them unchanged except for edited ones", async () => {
  const change = ({ theme }: DocumentNode) => {
    expect(slots.map(([slot]) => theme!.colorScheme.getColor(slot))).toEqual(slots.map(([, , color]) => color));
    theme!.colorScheme.setColor("hlink", SrgbColorValue.new({ val: "0563C1" }));
  };
  const saved = await openAndSave("<w:p/>", { parts: { theme }, change });
  // Comparing the whole part shows that `lumMod`, the aliases and the fonts survive, and that only
  // the notation of hlink changes.
  expect(saved.part("theme.xml")).toBe(theme.replace(`prstClr val="green"`, `srgbClr val="0563C1"`));
});

it("displays text with the fonts and colours of the theme", async () => {
  // A theme font or colour wins over the plain value beside it. For the tint, 0x66 / 255 is 0.4,
  // so the lightness 0.2 of 660000 becomes 0.2 * 0.4 + 0.6 = 0.68, which is FF5C5C. The shade 0x80
  // roughly halves the lightness to 0.1, which is 330000.
  const runs: [properties: string, look: string][] = [
    [`<w:rFonts w:asciiTheme="minorHAnsi" w:hAnsiTheme="minorHAnsi"/>`, "Body #000000"],
    [`<w:rFonts w:hAnsi="Other"/>`, "Other #000000"],
    [`<w:rFonts w:hAnsi="Other" w:hAnsiTheme="majorEastAsia"/>`, "Headline #000000"],
    [`<w:rFonts w:asciiTheme="majorHAnsi"/><w:color w:val="FFFFFF" w:themeColor="text1"/>`, "Headline #111111"],
    [`<w:rFonts w:hAnsi="Other"/><w:color w:val="0" w:themeColor="accent1" w:themeTint="66"/>`, "Other #FF5C5C"],
    [`<w:rFonts w:hAnsi="Other"/><w:color w:val="0" w:themeColor="accent1" w:themeShade="80"/>`, "Other #330000"],
  ];
  const body = `<w:p>${runs.map(([properties]) => `<w:r><w:rPr>${properties}</w:rPr><w:t>a</w:t></w:r>`).join("")}</w:p>`;
  const change = ({ sections }: DocumentNode) => {
    const texts = [...sections[0]!.firstChild!.stableChildren] as TextNode[];
    const looks = texts
      .slice(0, runs.length)
      .map(({ renderStyle }) => `${renderStyle.fontFamily} ${renderStyle.color}`);
    expect(looks).toEqual(runs.map(([, formatting]) => formatting));
  };
  await openAndSave(body, { parts: { theme }, change });
});

it("colours the pages with a theme colour, and saves it", async () => {
  const change = (document: DocumentNode) => {
    // The two colours differ on purpose: the page must show accent1, while the saved element keeps
    // both values.
    document.background.update({ color: "#ff0000", themeColor: "accent1" });
    expect(document.sections[0]!.background).toBe("#660000");
  };
  const saved = await openAndSave("<w:p/>", { parts: { theme }, change });
  expect(saved.part("document.xml")).toMatch(/<w:background w:color="FF0000" w:themeColor="accent1"\/><w:body/);
});
