/** For tests that need a file as its page gets it. */
export { openFile } from "../opening/openFile.ts";
