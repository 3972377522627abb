import { writeEach } from "./common/writeEach.ts";

/** Opens every text document of a folder in the running application and exports it as PDF: pages FROM TO [NAME...]. */
export default function exportDocuments(words: string[]): Promise<void> {
  console.log("This runs the application. `npm run corpus -- layouts` gives the same lines in seconds, without it.");
  return writeEach(words, ".pdf", (application, window, path) => application.exportPdf(window, path));
}
