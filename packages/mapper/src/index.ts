export { PdfFile } from "./pdf/PdfFile.ts";
