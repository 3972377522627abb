/**
 * Builds the XML text of an Office theme with its colours, fonts and format styles. Small helpers
 * return fragments that nest: `color` writes a placeholder colour, `fill` and `gradient` wrap it,
 * and `line` wraps a fill. The large template is evaluated once, when the module loads, so the
 * font text must be defined above it, and later calls of `defaultTheme` only wrap the finished
 * string. The prefix `a` is not declared in the text, so a declaration has to be added before a
 * namespace-aware parser reads it.
 */
const fontsByScript = {
  Jpan: "ＭＳ Ｐゴシック",
  Hang: "굴림",
  Hans: "黑体",
  Hant: "微軟正黑體",
  Arab: "Arimo",
  Hebr: "Arimo",
  Thai: "Cordia New",
  Ethi: "Nyala",
  Beng: "Vrinda",
  Gujr: "Shruti",
  Khmr: "DaunPenh",
  Knda: "Tunga",
  Guru: "Raavi",
  Cans: "Euphemia",
  Cher: "Plantagenet Cherokee",
  Yiii: "Microsoft Yi Baiti",
  Tibt: "Microsoft Himalaya",
  Thaa: "MV Boli",
  Deva: "Mangal",
  Telu: "Gautami",
  Taml: "Latha",
  Syrc: "Estrangelo Edessa",
  Orya: "Kalinga",
  Mlym: "Kartika",
  Laoo: "DokChampa",
  Sinh: "Iskoola Pota",
  Mong: "Mongolian Baiti",
  Viet: "Arimo",
  Uigh: "Microsoft Uighur",
  Geor: "Sylfaen",
};

/**
 * The headings and the body text share this string, so a change here affects both. Names are
 * inserted without escaping and must not contain quotes, ampersands or angle brackets.
 */
const fonts = `
  <a:latin typeface="Arimo" panose="020B0604020202020204"/>
  <a:ea typeface=""/>
  <a:cs typeface=""/>
  ${Object.entries(fontsByScript)
    .map(([script, typeface]) => `<a:font script="${script}" typeface="${typeface}"/>`)
    .join("")}`;

/** Returns the placeholder for the colour to which a style is applied, with modifiers such as "tint 67000". */
function color(...modifiers: string[]): string {
  const children = modifiers.map((modifier) => {
    // "tint 67000" gives the element name `tint` and the value 67000, which is 67 % in thousandths
    // of a percent. The space is required: without it, the value would be written as "undefined".
    const [name, value] = modifier.split(" ");
    return `<a:${name} val="${value}"/>`;
  });
  return `<a:schemeClr val="phClr">${children.join("")}</a:schemeClr>`;
}

/**
 * Without arguments, this is the plain placeholder colour, as in the first entry of both fill
 * lists.
 */
function fill(...modifiers: string[]): string {
  return `<a:solidFill>${color(...modifiers)}</a:solidFill>`;
}

/** Returns a vertical gradient with three colours, at its start, middle and end. */
function gradient(...stops: [string[], string[], string[]]): string {
  // The three stops get the positions 0, 50000 and 100000, which are 0 %, 50 % and 100 %. The
  // tuple type keeps the last one at the end.
  const list = stops.map((modifiers, index) => `<a:gs pos="${index * 50_000}">${color(...modifiers)}</a:gs>`);
  // Angles are in 60000ths of a degree, so 5400000 is 90°, from top to bottom.
  return `
    <a:gradFill rotWithShape="1"><a:gsLst>${list.join("")}</a:gsLst><a:lin ang="5400000" scaled="0"/></a:gradFill>`;
}

/**
 * The width is in EMU, 12700 to a point: 6350, 12700 and 19050 are lines of 0.5, 1 and 1.5 points.
 */
function line(width: number): string {
  return `
    <a:ln w="${width}" cap="flat" cmpd="sng" algn="ctr">
      ${fill()}<a:prstDash val="solid"/><a:miter lim="800000"/>
    </a:ln>`;
}

/**
 * Shapes refer to the fill, line, effect and background styles by their position in these lists,
 * so reordering entries changes how shapes look. The schema demands at least three entries in each
 * list, which is why two effect styles are present though empty.
 */
const themeElements = `
  <a:themeElements>
    <a:clrScheme name="Стандартная">
      <a:dk1><a:sysClr val="windowText" lastClr="000000"/></a:dk1>
      <a:lt1><a:sysClr val="window" lastClr="FFFFFF"/></a:lt1>
      <a:dk2><a:srgbClr val="44546A"/></a:dk2>
      <a:lt2><a:srgbClr val="E7E6E6"/></a:lt2>
      <a:accent1><a:srgbClr val="4472C4"/></a:accent1>
      <a:accent2><a:srgbClr val="ED7D31"/></a:accent2>
      <a:accent3><a:srgbClr val="A5A5A5"/></a:accent3>
      <a:accent4><a:srgbClr val="FFC000"/></a:accent4>
      <a:accent5><a:srgbClr val="5B9BD5"/></a:accent5>
      <a:accent6><a:srgbClr val="70AD47"/></a:accent6>
      <a:hlink><a:srgbClr val="0563C1"/></a:hlink>
      <a:folHlink><a:srgbClr val="954F72"/></a:folHlink>
    </a:clrScheme>
    <a:fontScheme name="Стандартная">
      <a:majorFont>${fonts}</a:majorFont>
      <a:minorFont>${fonts}</a:minorFont>
    </a:fontScheme>
    <a:fmtScheme name="Стандартная">
      <a:fillStyleLst>
        ${fill()}
        ${gradient(
          ["lumMod 110000", "satMod 105000", "tint 67000"],
          ["lumMod 105000", "satMod 103000", "tint 73000"],
          ["lumMod 105000", "satMod 109000", "tint 81000"],
        )}
        ${gradient(
          ["satMod 103000", "lumMod 102000", "tint 94000"],
          ["satMod 110000", "lumMod 100000", "shade 100000"],
          ["lumMod 99000", "satMod 120000", "shade 78000"],
        )}
      </a:fillStyleLst>
      <a:lnStyleLst>${line(6350)}${line(12_700)}${line(19_050)}</a:lnStyleLst>
      <a:effectStyleLst>
        <a:effectStyle><a:effectLst/></a:effectStyle>
        <a:effectStyle><a:effectLst/></a:effectStyle>
        <a:effectStyle>
          <a:effectLst>
            <a:outerShdw blurRad="57150" dist="19050" dir="5400000" algn="ctr" rotWithShape="0">
              <a:srgbClr val="000000"><a:alpha val="63000"/></a:srgbClr>
            </a:outerShdw>
          </a:effectLst>
        </a:effectStyle>
      </a:effectStyleLst>
      <a:bgFillStyleLst>
        ${fill()}
        ${fill("tint 95000", "satMod 170000")}
        ${gradient(
          ["tint 93000", "satMod 150000", "shade 98000", "lumMod 102000"],
          ["tint 98000", "satMod 130000", "shade 90000", "lumMod 103000"],
          ["shade 63000", "satMod 120000"],
        )}
      </a:bgFillStyleLst>
    </a:fmtScheme>
  </a:themeElements>`;

/** Returns the theme of new files. Text documents add `extensions`. */
export function defaultTheme(extensions = ""): string {
  // `extensions` is inserted verbatim after the theme elements, where the schema expects the
  // optional parts of a theme. The root tag must stay at the start, because `readParts` adds the
  // namespace declarations to the first tag.
  return `<a:theme name="Тема Office">${themeElements}${extensions}</a:theme>`;
}
