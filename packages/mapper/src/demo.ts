/*
 * Paints one page of sample text, shapes and pictures and writes it as a PDF when the module is
 * run. Lines of text come first and move a common height down the page, and the shapes and
 * pictures are placed below wherever that ends. The picture is read from a fixed path, so it must
 * exist beforehand.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { service } from "@zorvy/signals";
import { buildFontString } from "@zorvy/zizove";
import { paintText } from "./drawing/paintText.ts";
import { PdfFile } from "./pdf/PdfFile.ts";
import { FileRuler } from "./testing/FileRuler.ts";
import { readFontFile } from "./testing/readFontFile.ts";
import { fontRuler } from "./text/FontRuler.ts";
import { type TextLook, textMeasurer } from "./text/LayoutTextMeasurer.ts";

// Has to come before the first text is measured, so that widths are taken with this ruler.
service.override(fontRuler, FileRuler);
/**
 * Fields in `more` are spread last and so replace the defaults, as `caps` and `spacing` do below.
 */
const look = (
  family: string,
  size: number,
  style = "normal",
  weight = "normal",
  more: Partial<TextLook> = {},
): TextLook => ({
  fontString: buildFontString(family, size, style, weight),
  fontStringWithoutVertAlign: buildFontString(family, size, style, weight),
  vertAlign: "baseline",
  caps: undefined,
  spacing: undefined,
  ...more,
});
const pdf = new PdfFile({ title: "Проба пера", readFont: readFontFile });
await pdf.addPage(794, 1123, (context) => {
  let y = 80;
  // Moves down by the line spacing before painting, so `y` stays at the baseline of the last line.
  const line = (text: string, l: TextLook, color = "#000000") => {
    let x = 80;
    const m = textMeasurer.measure("x", l);
    y += m.lineSpacing;
    context.fillStyle = color;
    // Splits before and after each space without losing any: "a b" gives "a", " " and "b". Each
    // piece is painted where the measured widths of the previous ones end.
    for (const word of text.split(/(?= )|(?<= )/)) {
      paintText(context, word, x, y, l);
      x += textMeasurer.widthOf(word, l);
    }
    // A thin upright mark where the measured width ends. A gap or an overlap with the last letter
    // shows that measuring and painting differ.
    context.strokeStyle = "#ccd";
    context.lineWidth = 0.5;
    context.beginPath();
    context.moveTo(x, y - 12);
    context.lineTo(x, y + 3);
    context.stroke();
  };
  // Thirteen families in two styles each make 26 lines.
  for (const family of [
    "Times New Roman",
    "Arial",
    "Calibri",
    "Cambria",
    "Georgia",
    "Verdana",
    "Tahoma",
    "Courier New",
    "PT Astra Serif",
    "PT Mono",
    "Comic Sans MS",
    "Segoe UI",
    "Noto Sans",
  ])
    for (const [style, weight] of [
      ["normal", "normal"],
      ["italic", "bold"],
    ] as const)
      line(`${family}: Съешь ещё этих мягких булок → да выпей чаю. Office traffic №5`, look(family, 11, style, weight));
  line(
    "Маленькие Прописные и ВСЕ прописные",
    look("Times New Roman", 14, "normal", "normal", { caps: "small" }),
    "#aa0000",
  );
  line(
    "Маленькие Прописные и ВСЕ прописные",
    look("Times New Roman", 14, "normal", "normal", { caps: "normal" }),
    "#0000aa",
  );
  line("Вразрядку, с неразрывным пробелом и за́мок", look("Times New Roman", 14, "normal", "normal", { spacing: 2 }));
  context.fillStyle = "#3366cc80";
  context.beginPath();
  context.roundRect(80, y + 20, 200, 60, 12);
  context.fill();
  context.strokeStyle = "#cc3333";
  context.lineWidth = 3;
  context.setLineDash([9, 4]);
  context.strokeRect(300, y + 20, 150, 60);
  // Without this the arcs below would be dashed too.
  context.setLineDash([]);
  context.beginPath();
  // Three quarters of a circle, clockwise from the right to the top. It is left open, as the path
  // isn't closed.
  context.arc(540, y + 50, 30, 0, 1.5 * Math.PI);
  context.stroke();
  context.beginPath();
  context.arc(620, y + 50, 30, 0, 2 * Math.PI, true);
  // Still uses the half transparent blue set for the rounded rectangle, since only the stroke
  // style has changed since.
  context.fill();
  context.addLink(80, y + 20, 200, 60, "https://example.com/путь?a=1");
  const jpeg = readFileSync("/tmp/fonts/exp/p.jpg");
  // A plain object with just these three fields stands in for an image element, as there is no DOM
  // here.
  const image = {
    src: `data:image/jpeg;base64,${jpeg.toString("base64")}`,
    naturalWidth: 64,
    naturalHeight: 48,
  } as HTMLImageElement;
  // Saved and restored so that the transparency doesn't reach the next picture.
  context.save();
  context.globalAlpha = 0.5;
  context.drawImage(image, 80, y + 100, 128, 96);
  context.restore();
  // Only the top left quarter of the 64 by 48 picture, enlarged four times to the size of the
  // previous one.
  context.drawImage(image, 0, 0, 32, 24, 230, y + 100, 128, 96);
  context.save();
  // The origin moves to the centre first, and the picture starts at minus half its size, so it
  // turns about its own centre.
  context.translate(450, y + 150);
  context.rotate(0.4);
  context.drawImage(image, -64, -48, 128, 96);
  context.restore();
});
writeFileSync("/tmp/fonts/exp/demo.pdf", await pdf.finish());
