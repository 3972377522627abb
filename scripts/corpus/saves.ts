import { writeEach } from "./common/writeEach.ts";

/**
 * Lets the running application open every document or workbook of a folder and save it unchanged: saves FROM TO
 * [NAME...].
 */
export default function saves(words: string[]): Promise<void> {
  return writeEach(words, undefined, (application, window, path) => application.saveAs(window, path));
}
