/*
 * Patches a zipped Word document in memory: drawing markup goes into the body, and the image and
 * the relationship that links them become parts of the archive.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from "fflate";

const schemas = "http://schemas.openxmlformats.org";
/**
 * In EMU, 9525 to a pixel at 96 dpi, so 900000 is about 94.5 pixels.
 */
const size = 'cx="900000" cy="900000"';
const picture = `<w:r><w:drawing><wp:inline xmlns:wp="${schemas}/drawingml/2006/wordprocessingDrawing"><wp:extent ${size}/><wp:docPr id="1" name="Печать"/><a:graphic xmlns:a="${schemas}/drawingml/2006/main"><a:graphicData uri="${schemas}/drawingml/2006/picture"><pic:pic xmlns:pic="${schemas}/drawingml/2006/picture"><pic:nvPicPr><pic:cNvPr id="1" name="Печать"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip xmlns:r="${schemas}/officeDocument/2006/relationships" r:embed="r1"/></pic:blipFill><pic:spPr><a:xfrm><a:ext ${size}/></a:xfrm></pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;

/** Adds a picture of 95 by 95 pixels after a text of a document that has no pictures yet. */
export function addPicture(document: Uint8Array, text: string, png: Uint8Array): Uint8Array {
  const parts = unzipSync(document);
  // Only the first match is replaced, and the text must end its run. `$&` keeps the matched text
  // before the picture.
  const body = strFromU8(parts["word/document.xml"]!).replace(`${text}</w:t></w:r>`, `$&${picture}`);
  // These entries replace parts of the same name entirely, including existing relationships. The
  // Id `r1` must match `r:embed`.
  return zipSync({
    ...parts,
    "word/document.xml": strToU8(body),
    "word/_rels/document.xml.rels": strToU8(
      `<Relationships xmlns="${schemas}/package/2006/relationships"><Relationship Id="r1" Type="${schemas}/officeDocument/2006/relationships/image" Target="seal.png"/></Relationships>`,
    ),
    "word/seal.png": png,
  });
}
