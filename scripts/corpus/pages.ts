import { writeEach } from "./common/writeEach.ts";

/** Lets the running application open every text document of a folder and export its PDF: pages FROM TO [NAME...]. */
export default function pages(words: string[]): Promise<void> {
  console.log("This runs the application. `npm run corpus -- layouts` gives the same lines in seconds, without it.");
  return writeEach(words, ".pdf", (application, window, path) => application.exportPdf(window, path));
}
