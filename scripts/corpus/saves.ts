import { writeEach } from "./common/writeEach.ts";

/**
 * Opens every document and workbook of a folder in the running application and saves it unchanged: saves FROM TO
 * [NAME...].
 */
export default function saveUnchangedFiles(words: string[]): Promise<void> {
  return writeEach(words, undefined, (application, window, path) => application.saveAs(window, path));
}
