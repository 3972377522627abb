/** For tests that need the data of a file that its renderer receives. */
export { openFile } from "../opening/openFile.ts";
