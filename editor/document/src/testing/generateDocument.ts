/*
 * Writes a document body as WordprocessingML strings, with one seeded random source choosing its
 * pieces, and packs it with the parts it refers to. SampleWriter goes from the body to blocks,
 * paragraphs and inline pieces; generateDocument then adds the content types, media parts and
 * relationships that the pictures name by id. Each choice takes the next random number, so adding,
 * removing or reordering a draw changes the documents that existing seeds give.
 */
import { contentTypes, type PackageSnapshot, relationshipTypes } from "@zorvy/core-contracts";
import { GREY_PICTURE } from "@zorvy/editor-shared";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { SeededRandom } from "@zorvy/utils/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { mixedDocumentParts } from "./mixedDocument.ts";
import {
  bookmark,
  checkBoxField,
  commented,
  control,
  del,
  equation,
  field,
  formField,
  ins,
  link,
  p,
  run,
  table,
} from "./xml.ts";

/**
 * The parts that pictures consist of, by the ids of their relationships: the image, a layer with effects, and an SVG
 * version.
 */
const media = {
  image: [relationshipTypes.image, "media/image1.png"],
  layer: [relationshipTypes.hdphoto, "media/hdphoto1.wdp"],
  svg: [relationshipTypes.image, "media/image2.svg"],
} as const;

/**
 * Content types by file extension. A package must declare a type for its parts, so a new kind of
 * file in the media list needs an entry here.
 */
const extensions = {
  rels: contentTypes.relationships,
  xml: contentTypes.xml,
  png: "image/png",
  svg: "image/svg+xml",
  wdp: "image/vnd.ms-photo",
};

const linkStyle =
  '<w:style w:type="character" w:styleId="Hyperlink"><w:name w:val="Hyperlink"/><w:rPr><w:color w:val="0563C1"/></w:rPr></w:style>';

/** Text formatting that the model doesn't represent, and some that it does. The order is random, as in files. */
const effects = [
  '<w14:glow w14:rad="63500"><w14:srgbClr w14:val="FF0000"/></w14:glow>',
  '<w14:shadow w14:blurRad="50800" w14:dist="38100"><w14:srgbClr w14:val="000000"/></w14:shadow>',
  '<w14:textOutline w14:w="9525"><w14:solidFill><w14:srgbClr w14:val="00B050"/></w14:solidFill></w14:textOutline>',
  '<w14:ligatures w14:val="standard"/>',
  '<w14:numForm w14:val="oldStyle"/>',
];
const usual = [
  "<w:b/>",
  "<w:bCs/>",
  "<w:emboss/>",
  '<w:color w:val="C00000"/>',
  '<w:kern w:val="28"/>',
  '<w:sz w:val="28"/>',
  '<w:szCs w:val="32"/>',
  '<w:u w:val="single"/>',
  '<w:lang w:val="en-US"/>',
];

/**
 * Generates a document of several pages with rare content: content controls around text and paragraphs, form fields,
 * fields whose code spans several paragraphs, equations between paragraphs, text and pictures with effects, and
 * sections that differ in more than their page setup.
 */
export async function generateDocument(seed: number): Promise<PackageSnapshot> {
  const writer = new SampleWriter(new SeededRandom(seed));
  // The style goes in before the closing tag, in a new string, so the shared parts that other
  // tests use stay as they are.
  const styles = mixedDocumentParts.styles!.replace("</w:styles>", `${linkStyle}</w:styles>`);
  const snapshot = await documentPackage(writer.body(), { ...mixedDocumentParts, styles });
  // The text effects use the w14 namespace. Marking it as ignorable lets a reader that doesn't
  // know it skip them instead of rejecting the file.
  (snapshot["word/document.xml"] as OOJSON)["mc:Ignorable"] = "w14";
  const types = (snapshot["[Content_Types].xml"] as OOJSON).c_!;
  for (const [Extension, ContentType] of Object.entries(extensions)) {
    types.unshift({ t_: "ct:Default", Extension, ContentType });
  }
  const links = (snapshot["word/_rels/document.xml.rels"] as OOJSON).c_!;
  // The keys become relationship ids and must match the r:embed values that the picture XML uses.
  // Targets are relative to the word folder, so media/image1.png is stored as
  // word/media/image1.png.
  for (const [Id, [Type, Target]] of Object.entries(media)) {
    links.push({ t_: "rel:Relationship", Id, Type, Target });
    snapshot[`word/${Target}`] = { t_: "embedded", contents: GREY_PICTURE };
  }
  // Pictures that can be clicked refer to this id. The target lies outside the package, hence the
  // external mode and no part for it.
  links.push({
    t_: "rel:Relationship",
    Id: "site",
    Type: relationshipTypes.hyperlink,
    Target: "http://x/",
    TargetMode: "External",
  });
  return snapshot;
}

class SampleWriter {
  /**
   * Shared by controls, form fields, bookmarks, revisions and pictures, so that their ids differ
   * across the whole body. It is raised before use, so the first id given out is 2.
   */
  #id = 1;

  constructor(private readonly dice: SeededRandom) {}

  body(): string {
    const blocks = Array.from({ length: 12 + this.dice.below(20) }, () => this.#block());
    // The empty paragraph ends the body's content properly even if the last block is a table. The
    // properties of the last section follow it directly in the body, not in a paragraph.
    return p(run("a ") + commented(run(this.#words())) + run(".")) + blocks.join("") + p() + this.#section();
  }

  #block(depth = 0): string {
    const { dice } = this;
    // These are functions so that only the picked one runs and draws numbers; building them all
    // would recurse without end. Section breaks occur only at depth 0, which keeps them out of
    // cells and controls. Tables stop nesting blocks at depth 2, and a nested block is followed by
    // a paragraph because a cell must end with one.
    const kinds = [
      () => this.#paragraph(),
      () => this.#paragraph(),
      () => this.#paragraph(),
      () => `<m:oMathPara>${equation}</m:oMathPara>`,
      () => this.#longField(),
      () => (depth ? this.#paragraph() : p(run(this.#words()), this.#section())),
      () => this.#control(this.#block(depth + 1) + (dice.below(2) ? this.#paragraph() : "")),
      () =>
        table(
          [this.#paragraph(), this.#words()],
          [this.#words(), depth < 2 ? this.#block(depth + 1) + p() : p()],
        ).replace("<w:tblGrid>", `<w:tblPr><w:tblW w:w="0" w:type="auto"/></w:tblPr>$&`),
    ];
    return dice.pick(kinds)();
  }

  #paragraph(): string {
    const pieces = Array.from({ length: 1 + this.dice.below(5) }, () => this.#inline());
    // The separator needs xml:space, or its lone space could be dropped. The empty string is
    // listed twice, so half of the picks leave the paragraph without properties.
    return p(
      pieces.join('<w:r><w:t xml:space="preserve"> </w:t></w:r>'),
      this.dice.pick(["", "", '<w:jc w:val="both"/>', '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>']),
    );
  }

  #inline(): string {
    const text = () => run(this.#words(), this.#look());
    // Text is listed twice to make it more frequent. Revisions get their id by extending the first
    // opening tag, where $& puts back the matched text.
    const kinds = [
      text,
      text,
      () => this.#control(text()),
      () => (this.dice.below(3) ? formField(text(), ++this.#id) : checkBoxField(++this.#id)),
      () => bookmark(text(), ++this.#id),
      () => field("PAGE", "1"),
      () => link(this.#words()),
      () => equation,
      () => this.#picture(),
      () => ins(text()).replace("<w:ins", `$& w:id="${++this.#id}"`),
      () => del(run(this.#words())).replace("<w:del", `$& w:id="${++this.#id}"`),
    ];
    return this.dice.pick(kinds)();
  }

  #words(): string {
    return this.dice.pick(["слово", "два слова", "Иван Петров", "245,00", "a", "no end of words in a row"]);
  }

  #look(): string {
    const { dice } = this;
    if (dice.below(2)) return "";
    // Each entry is kept with a chance of one in three, independently of the others. Filtering
    // keeps the order of the lists, with the effects last.
    return usual.filter(() => !dice.below(3)).join("") + effects.filter(() => !dice.below(3)).join("");
  }

  /** Returns a content control around a block or a run. */
  #control(content: string): string {
    // The tag reads the counter before the id raises it: at 4, the control gets the tag name4 and
    // the id 5. Nested controls are finished first and no longer match the placeholder, so the
    // replacement reaches the outer one.
    return control(content).replace(
      '<w:tag w:val="name"/>',
      `<w:tag w:val="name${this.#id}"/><w:id w:val="${++this.#id}"/>`,
    );
  }

  /** Returns a conditional field whose code contains paragraph marks. */
  #longField(): string {
    const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
    const code = (text: string) => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
    const first = p(run("до ") + mark("begin") + code(' IF 1 = 1 "раз'));
    // The quoted text opens in the first paragraph and closes in the third, so the code holds two
    // paragraph marks. The result after the separator is random words, not what the condition
    // would give.
    return `${first}${p(code("два"))}${p(code('три" "" ') + mark("separate") + run(this.#words()) + mark("end") + run("."))}`;
  }

  #picture(): string {
    const { dice } = this;
    const id = ++this.#id;
    const layer =
      '<a:ext uri="{BEBA8EAE-BF5A-486C-A8C5-ECC9F3942E4B}"><a14:imgProps><a14:imgLayer r:embed="layer"><a14:imgEffect><a14:artisticBlur/></a14:imgEffect></a14:imgLayer></a14:imgProps></a:ext>';
    const svg = '<a:ext uri="{96DAC541-7B7A-43D3-8B79-37D633B846F1}"><asvg:svgBlip r:embed="svg"/></a:ext>';
    const extensions = dice.pick(["", layer, svg, layer + svg]);
    const click = dice.below(3) ? "" : '<a:hlinkClick r:id="site"/>';
    const crop = dice.below(3) ? "" : '<a:srcRect l="10000" r="25000"/>';
    const pic = `<pic:pic><pic:nvPicPr><pic:cNvPr id="${id}" name="Picture ${id}"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip
      r:embed="image">${extensions && `<a:extLst>${extensions}</a:extLst>`}</a:blip>${crop}<a:stretch><a:fillRect/></a:stretch></pic:blipFill>
      <pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="457200" cy="304800"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>
      </pic:spPr></pic:pic>`;
    // WRAP marks the place between extent and docPr where a floating picture needs its wrapping
    // element. An inline picture has none, so the mark is removed there.
    const inner = `<wp:extent cx="457200" cy="304800"/>WRAP<wp:docPr id="${id}" name="Picture ${id}">${click}</wp:docPr><a:graphic>
      <a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture">${pic}</a:graphicData></a:graphic>`;
    const frame = dice.below(3)
      ? `<wp:inline distT="0" distB="0" distL="0" distR="0">${inner.replace("WRAP", "")}</wp:inline>`
      : `<wp:anchor distT="0" distB="0" distL="114300" distR="114300" simplePos="0" relativeHeight="251658240" behindDoc="0"
        locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/><wp:positionH relativeFrom="column"><wp:posOffset>100007
        </wp:posOffset></wp:positionH><wp:positionV relativeFrom="paragraph"><wp:posOffset>50003</wp:posOffset></wp:positionV>${inner.replace(
          "WRAP",
          '<wp:wrapSquare wrapText="bothSides"/>',
        )}</wp:anchor>`;
    // Line breaks in the templates first shrink to one space, which still separates attributes.
    // The spaces between tags and after a digit then go, so that the position offsets contain
    // nothing but their number.
    return `<w:r><w:drawing>${frame
      .replace(/\s*\n\s*/g, (space) => (/\S/.test(space) ? space : " "))
      .replace(/> </g, "><")
      .replace(/(\d) </g, "$1<")}</w:drawing></w:r>`;
  }

  #section(): string {
    const { dice } = this;
    // The argument is built before the draw, so the line pitch takes a random number even if the
    // grid is left out.
    const some = (xml: string) => (dice.below(2) ? xml : "");
    const edge = (side: string) => `<w:${side} w:val="single" w:sz="4" w:space="24" w:color="auto"/>`;
    // The schema prescribes this order of elements, so a new one must go in its proper place and
    // not simply at the end.
    return [
      "<w:sectPr>",
      some('<w:footnotePr><w:numFmt w:val="lowerRoman"/><w:numRestart w:val="eachSect"/></w:footnotePr>'),
      some('<w:type w:val="continuous"/>'),
      `<w:pgSz w:w="${dice.pick([9000, 11906])}" w:h="${dice.pick([6000, 16838])}"/>`,
      '<w:pgMar w:top="1134" w:right="850" w:bottom="1134" w:left="1701" w:header="708" w:footer="708" w:gutter="0"/>',
      some(`<w:pgBorders w:offsetFrom="page">${["top", "left", "bottom", "right"].map(edge).join("")}</w:pgBorders>`),
      some('<w:lnNumType w:countBy="5" w:restart="newSection"/>'),
      some('<w:cols w:num="2" w:space="708"/>'),
      some('<w:vAlign w:val="center"/>'),
      some(`<w:docGrid w:type="lines" w:linePitch="${dice.pick([360, 480])}"/>`),
      "</w:sectPr>",
    ].join("");
  }
}
