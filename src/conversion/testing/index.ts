/** For tests that need the data of a file that its page receives. */
export { openFile } from "../opening/openFile.ts";
